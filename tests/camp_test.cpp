#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/save_system/save_manager.h"
#include "code/事件系统/event_system.h"
#include "engine/ui/label.h"
#include "objects/组件/营地/战斗入口.h"
#include "objects/组件/通用/遮罩.h"
#include "tests/camp.h"
#include "tests/loading.h"

// The camp between two runs: its pages, and the way into a run.
namespace {
class 营地 : public Camp {
protected:
	void SetUp() override {} // doesn't open the camp, since some tests need only one of its pages
	void 进营地() {
		tree.change_scene("objects/screen/main_screen");
		tree.step(0.1);
	}
	菜单页签& 页签() { return 找<菜单页签>("页签栏/页签"); }
	void 点(const char* 路径, double 秒 = 1) { Camp::点(找(路径), 秒); }
	void 点页签(const char* 名, double 秒 = 1) { 点(("页签栏/页签/" + std::string(名)).c_str(), 秒); }
	std::string 可见页面() {
		std::string 名单;
		for (Node* 页 : 找("页面").children())
			if (dynamic_cast<Control*>(页)->visible()) 名单 += 页->name().str();
		return 名单;
	}
};

TEST_F(营地, opens_at_the_battle_page_and_turns_to_others) {
	进营地();
	EXPECT_EQ(可见页面(), "战斗");
	std::vector<菜单页> 变化;
	页签().菜单页签变化.connect(页签(), [&](菜单页 页) { 变化.push_back(页); });
	点页签("战斗");
	EXPECT_TRUE(变化.empty());

	点页签("商店", 0.1);
	EXPECT_TRUE(页签().是否正在切换菜单页面());
	EXPECT_EQ(可见页面(), "战斗商店");
	tree.step(1);
	EXPECT_EQ(可见页面(), "商店");
	EXPECT_EQ(变化, std::vector{菜单页::商店});
	EXPECT_TRUE(找<遮罩>("营地幕").visible());
	auto& 页面 = 找("页面/商店");
	EXPECT_EQ(页面.shift(), Vec2());
	EXPECT_NEAR(页面.scale().x, 1, 1e-9);
	EXPECT_EQ(页面.tint.a, 1);
	点页签("战斗");
	EXPECT_FALSE(找<遮罩>("营地幕").visible());
	EXPECT_EQ(找("页面/战斗").tint.a, 1);
}

TEST_F(营地, of_tabs_that_are_tapped_while_a_page_turns_the_last_one_counts) {
	进营地();
	点页签("接入", 0.05);
	点页签("商店", 0.05);
	点页签("整备", 0.05);
	EXPECT_EQ(页签().获取当前菜单页签(), 菜单页::接入);
	tree.step(1.5);
	EXPECT_EQ(可见页面(), "整备");
	点页签("图鉴", 0.05);
	点页签("战斗", 0.05);
	点页签("图鉴"); // a tap while the pages are still sliding to 战斗
	EXPECT_EQ(可见页面(), "图鉴");
}

TEST_F(营地, the_shops_red_dot_goes_until_the_next_day_once_the_player_has_looked) {
	打开程序();
	进营地();
	auto 有红点 = [&] { return 找("页签栏/页签/商店/红点").visible(); };
	EXPECT_TRUE(有红点());
	{
		FullDisk 磁盘(tree);
		点页签("商店");
		EXPECT_TRUE(有红点());
	}
	点页签("商店");
	EXPECT_FALSE(有红点());
	进营地();
	EXPECT_FALSE(有红点());
	tree.clock().replace(tree.clock().unix_seconds() + 86400);
	进营地();
	EXPECT_TRUE(有红点());
}

// --- The way into a run

class 出发 : public 营地 {
protected:
	void SetUp() override { 打开程序(); }
	template <class T> T& 获取() { return *singleton<T>(tree.root()); }
	void 通关(std::initializer_list<Id> 难度) {
		for (Id 标识 : 难度) EXPECT_TRUE(获取<SaveManager>().标记事件难度已通关(标识));
	}
	void 解锁游侠() {
		玩家->发放渡鸦铜币(1000);
		玩家->发放奇迹晶石(100);
		EXPECT_TRUE(玩家->尝试购买商品(玩家->获取商品("partner_ranger")));
	}
	// Begins a run, leaves it after its first checkpoint, and returns to the camp.
	void 留下一局() {
		进营地();
		点入口("第一次游戏按钮");
		tree.step(0.5);
		ASSERT_TRUE(获取<SaveManager>().是否存在可继续本局());
		进营地();
	}
	void 点入口(const char* 名) {
		点(("页面/战斗/按钮/" + std::string(名)).c_str(), 0.3);
		finish_loading(tree);
	}
	void 回答(const char* 面板, const char* 答案) {
		点((std::string(面板) + "/面板/列/答案/" + 答案).c_str(), 0.3);
		finish_loading(tree);
	}
	std::string 可见按钮() {
		std::string 名单;
		for (Node* 按钮 : 找("页面/战斗/按钮").children())
			if (dynamic_cast<Control*>(按钮)->visible()) 名单 += 按钮->name().str() + " ";
		return 名单;
	}
	std::string 可选难度() {
		std::string 名单;
		for (Node* 牌 : 找("页面/战斗/难度选择/列表").children())
			if (dynamic_cast<Control*>(牌)->visible()) 名单 += 牌->find<Label>("名")->text() + " ";
		return 名单;
	}
	std::string 当前难度() { return 找<Label>("页面/战斗/选择难度按钮/名").text(); }
	bool 在战场() { return tree.current_scene()->scene_path() == "objects/screen/battle_screen"; }
};

TEST_F(出发, difficulties_open_one_after_the_other) {
	struct 情况 {
		std::initializer_list<Id> 新通关;
		const char *可选, *当前;
	};
	for (auto& [新通关, 可选, 当前] :
	     {情况{{}, "史莱姆王的踪迹 ", "史莱姆王的踪迹"}, 情况{{"slime_king_trace"}, "野生的小龙 ", "野生的小龙"},
	      情况{{"wild_dragon"}, "怪物巢穴 哥布林聚落 ", "怪物巢穴"},
	      情况{{"monster_nest"}, "怪物巢穴 哥布林聚落 ", "怪物巢穴"},
	      情况{{"goblin_settlement"}, "怪物巢穴 哥布林聚落 深入腹地 ", "怪物巢穴"}}) {
		通关(新通关);
		进营地();
		EXPECT_EQ(可选难度(), 可选);
		EXPECT_EQ(当前难度(), 当前);
	}
	点("页面/战斗/选择难度按钮");
	EXPECT_TRUE(找("页面/战斗/难度选择").visible() && 找("难度遮罩").visible());
	auto 牌 = 找("页面/战斗/难度选择/列表").children()[4]; // the card of 深入腹地
	tree.tap(dynamic_cast<Control*>(牌)->screen_rect().center());
	tree.step(0.5);
	EXPECT_EQ(当前难度(), "深入腹地");
	EXPECT_FALSE(找("页面/战斗/难度选择").visible() || 找("难度遮罩").visible());
	点("页面/战斗/选择难度按钮");
	点页签("图鉴");
	EXPECT_FALSE(找("页面/战斗/难度选择").visible() || 找("难度遮罩").visible());

	auto& 事件 = 获取<Event_system>();
	EXPECT_TRUE(事件.设置当前难度配置(事件.获取可用难度事件配置()[5]));
	进营地(); // the camp opens with the difficulty that was set last
	EXPECT_EQ(当前难度(), "深入腹地");
}

TEST_F(出发, a_run_that_was_left_is_offered_once_and_given_up_only_when_the_player_says_so) {
	进营地();
	EXPECT_EQ(可见按钮(), "第一次游戏按钮 ");
	留下一局();
	// This dialog opens only if there was a saved run when the program started.
	EXPECT_FALSE(找("继续游戏界面").visible());
	EXPECT_EQ(可见按钮(), "继续按钮 新游戏按钮 ");
	auto 旧局 = 获取<SaveManager>().获取本局存档摘要().run_id;

	点入口("新游戏按钮");
	回答("覆盖冒险确认弹窗", "取消");
	EXPECT_FALSE(找("覆盖冒险确认弹窗").visible());
	点入口("新游戏按钮");
	tree.tap({20, 760}); // a tap outside the dialog closes it
	tree.step(0.3);
	EXPECT_FALSE(找("覆盖冒险确认弹窗").visible());
	点入口("继续按钮");
	ASSERT_TRUE(在战场());
	EXPECT_EQ(获取<SaveManager>().获取当前对局标识(), 旧局);

	tree.step(0.5);
	进营地();
	点入口("新游戏按钮");
	回答("覆盖冒险确认弹窗", "确认");
	ASSERT_TRUE(在战场());
	tree.step(0.5);
	EXPECT_NE(获取<SaveManager>().获取本局存档摘要().run_id, 旧局);
	EXPECT_EQ(取提醒(), 文本());
}

TEST_F(出发, the_run_that_was_left_goes_only_when_the_new_one_is_saved) {
	留下一局();
	const auto 旧局 = 获取<SaveManager>().获取本局存档摘要().run_id;
	// Returns the id of the saved run that the game would find after a restart.
	auto 存着 = [&] {
		auto& 重启 = tree.root().make_child<SaveManager>("重启");
		auto 标识 = 重启.获取本局存档摘要().run_id;
		重启.free_now();
		return 标识;
	};
	点入口("新游戏按钮");
	点("覆盖冒险确认弹窗/面板/列/答案/确认", 0.1);
	EXPECT_EQ(存着(), 旧局);
	{
		FullDisk 磁盘(tree);
		LogCapture 日志;
		finish_loading(tree);
		tree.step(0.5);
		finish_loading(tree);
	}
	ASSERT_FALSE(在战场());
	EXPECT_EQ(取提醒(), 文本{"冒险没能开始：进度无法保存，请检查存储空间"});
	点入口("继续按钮");
	ASSERT_TRUE(在战场());
	EXPECT_EQ(获取<SaveManager>().获取当前对局标识(), 旧局);
}

TEST_F(出发, the_prompt_of_a_launch_leads_back_into_the_run) {
	EXPECT_TRUE(获取<SaveManager>().准备开始新本局(获取<Event_system>().获取可用难度事件配置()[0].get()));
	tree.change_scene("objects/screen/battle_screen");
	tree.step(0.5);
	进营地();
	ASSERT_TRUE(找("继续游戏界面").visible());
	回答("继续游戏界面", "取消");
	进营地();
	EXPECT_FALSE(找("继续游戏界面").visible());
	EXPECT_EQ(当前难度(), "史莱姆王的踪迹");
}

TEST_F(出发, the_party_must_fit_the_difficulty) {
	EventDifficultyProfileData 单人, 双人;
	双人.难度显示名称 = "深入腹地";
	双人.出战人数 = 2;
	auto 提示 = &战斗入口::获取队伍限制提示;
	EXPECT_EQ(提示(单人, false, true), "");
	EXPECT_EQ(提示(单人, true, false), "");
	EXPECT_EQ(提示(双人, true, true), "");
	EXPECT_EQ(提示(双人, false, true), "深入腹地需要两位角色出战。\n请先在商店解锁游侠，并在整备面板将游侠上阵。");
	EXPECT_EQ(提示(双人, true, false), "深入腹地是双人关卡。\n请先在整备面板将游侠上阵。");

	解锁游侠();
	进营地();
	点入口("第一次游戏按钮");
	EXPECT_FALSE(在战场());
	auto& 说明 = 找<Label>("队伍限制提醒界面/面板/列/评价说明");
	EXPECT_TRUE(说明.visible_in_tree() && 取提醒().empty());
	EXPECT_EQ(说明.text(), "该关卡仅限单人挑战。\n请先在整备面板将游侠下阵。");
	点("队伍限制提醒界面/面板/列/按钮栏/以后再说按钮");
	EXPECT_FALSE(说明.visible_in_tree());
	点页签("整备");
	点("页面/整备/游侠/栏/下阵");
	点页签("战斗");
	点入口("第一次游戏按钮");
	EXPECT_TRUE(在战场());
}

TEST_F(出发, stays_usable_when_the_battle_cant_be_loaded) {
	留下一局();
	auto& 入口 = 找<战斗入口>("页面/战斗");
	Id 战场 = std::exchange(入口.战斗场景路径, Id("没有的场景"));
	LogCapture 日志;
	auto 新冒险 = [&] {
		点入口("新游戏按钮");
		回答("覆盖冒险确认弹窗", "确认");
	};
	for (bool 继续 : {true, false}) {
		继续 ? 点入口("继续按钮") : 新冒险();
		EXPECT_EQ(取提醒(), 文本{"战斗场景加载失败，请重试"});
		EXPECT_FALSE(获取<Event_system>().是否正在等待存档恢复() || 获取<SaveManager>().是否等待战斗场景初始化());
	}
	EXPECT_EQ(可见按钮(), "继续按钮 新游戏按钮 ");
	入口.战斗场景路径 = 战场;
	新冒险();
	EXPECT_TRUE(在战场());
}

TEST_F(出发, a_run_that_is_refused_leaves_the_old_one_alone) {
	留下一局();
	EXPECT_TRUE(获取<SaveManager>().准备继续本局()); // as long as this run is prepared, no other run can begin
	点入口("新游戏按钮");
	回答("覆盖冒险确认弹窗", "确认");
	EXPECT_FALSE(在战场());
	EXPECT_EQ(取提醒(), 文本{"这次没能出发，请重试"});
	EXPECT_TRUE(获取<SaveManager>().是否存在可继续本局());
}

TEST_F(出发, the_ranger_goes_along_as_soon_as_she_is_hired_unless_the_player_says_no) {
	进营地();
	点页签("整备");
	auto& 名 = 找<Label>("页面/整备/游侠/栏/名");
	auto &上阵 = 找<Button>("页面/整备/游侠/栏/上阵"), &下阵 = 找<Button>("页面/整备/游侠/栏/下阵");
	EXPECT_EQ(名.text(), "？？？");
	EXPECT_TRUE(上阵.visible() && 上阵.disabled() && !下阵.visible());
	解锁游侠();
	EXPECT_EQ(名.text(), "游侠");
	EXPECT_TRUE(下阵.visible() && !上阵.visible());
	点("页面/整备/游侠/栏/下阵");
	EXPECT_TRUE(上阵.visible() && !上阵.disabled());
	进营地();
	EXPECT_FALSE(玩家->获取角色上阵选择("ranger_1"));
	点页签("整备");
	点("页面/整备/游侠/栏/上阵");
	EXPECT_TRUE(玩家->获取角色上阵选择("ranger_1"));
}

TEST_F(出发, a_run_that_a_tester_has_loaded_waits_for_him) {
	留下一局();
	获取<SaveManager>().设置恢复后需暂停核对(true);
	点入口("继续按钮");
	tree.step(0.5);
	ASSERT_TRUE(在战场() && tree.paused());
	auto 按钮 = tree.current_scene()->find<Button>("主视口窗/读取存档提示/列/继续按钮");
	ASSERT_TRUE(按钮);
	tree.tap(按钮->screen_rect().center());
	EXPECT_FALSE(tree.paused() || tree.current_scene()->find("主视口窗/读取存档提示"));
}
}
