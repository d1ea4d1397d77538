#include "code/事件系统/general_choice_event_resource.h"
#include "code/战斗/stats.h"
#include "code/核心/global_data.h"
#include "code/站点/chest_reward_data.h"
#include "code/站点/general_event_controller.h"
#include "code/站点/monster_bounty_event_data.h"
#include "code/站点/站点根节点.h"
#include "engine/time/routines.h"
#include "engine/ui/label.h"
#include "objects/组件/战斗/事件选项.h"
#include "objects/组件/战斗/通用事件界面.h"
#include "objects/组件/背包/背包面板节点.h"
#include "tests/panels.h"
#include "tests/partners.h"

namespace {
// Replaces the chest panel. It closes by itself after a moment and records what was in the chest.
struct 自关宝箱 : 试弹窗, 宝箱弹窗 {
	int 次数 = 0;
	std::vector<Res<物品定义>> 物品;
	void 打开(const 事件界面宿主::奖励列表& 奖励, 宝箱模式, const 宝箱结算上下文& 上下文) override {
		次数++;
		物品.clear();
		for (auto& 一份 : 奖励) 物品.push_back(一份->物品资源);
		start(关闭(上下文.close_callable));
	}
	Task<> 关闭(std::function<void()> 已关闭) {
		(void)co_await next_frame();
		关上();
		已关闭();
	}
};

class Choices : public Panels {
protected:
	int 完成次数 = 0;
	自关宝箱* 宝箱 = nullptr;

	void SetUp() override {
		Panels::SetUp();
		if (auto 真的 = 界面->child(弹窗名::宝箱开启界面)) 真的->free_now();
		界面->child("升级请求")->free_now(); // without this node, new levels don't pause the game
		宝箱 = &界面->make_child<自关宝箱>(弹窗名::宝箱开启界面);
		获取<Event_system>().事件完成.connect(tree.root(), [this] { 完成次数++; });
	}

	Res<GeneralChoiceEventResource> 读事件(const char* 名称) {
		return tree.resources().load<GeneralChoiceEventResource>(
		    Id(std::string("objects/event/事件资源/通用选择/") + 名称));
	}
	// A copy of the event with other values in its data.
	Res<GeneralChoiceEventResource> 改(Res<GeneralChoiceEventResource> 原来, const Value::Dict& 数值) {
		auto 事件 = copy_of(原来);
		auto 配置 = copy_of(原来->通用事件配置);
		for (auto& [字段, 值] : 数值) set_field(配置.edit(), Id(字段), 值);
		事件.edit().通用事件配置 = 配置;
		return 事件;
	}
	// Starts the event and steps until the party stands before it.
	GeneralEventController* 走到(Res<GeneralChoiceEventResource> 事件) {
		完成次数 = 0;
		EXPECT_TRUE(获取<Event_system>().调试启动事件(事件));
		等到(5, [&] { return 完成次数 || 面板开着(); });
		return tree.root().first<GeneralEventController>();
	}
	通用事件界面& 面板() { return *界面->first<通用事件界面>(); }
	bool 面板开着() { return 界面->first<通用事件界面>() && 面板().visible(); }
	void 选(GeneralEventController& 事件, Id 选项) {
		事件.选择选项(选项);
		事件.确认当前选项();
		tree.step(0.1);
	}
	void 杀敌() {
		for (auto 敌人 : tree.group("敌人"))
			if (auto 属性 = 敌人->child<Stats>("Stats")) 属性->设置血量(0);
	}
	// Taps through the panels until the event has ended. Where there is a choice, it chooses to leave.
	bool 玩到结束() {
		return 等到(20, [&] {
			杀敌();
			auto 事件 = tree.root().first<GeneralEventController>();
			if (事件 && !事件->获取界面状态().options.empty()) 选(*事件, 事件->获取界面状态().options.back().id);
			if (事件) 事件->继续当前结果();
			return 完成次数 > 0;
		});
	}
	void 收拾() {
		if (auto 根 = tree.root().first<站点根节点>()) 根->free_now();
	}
};
}

// --- The panel

TEST_F(Choices, the_panel_tells_its_story_and_then_takes_a_choice) {
	获取<GlobalData>().set_coin(2);
	auto& 背包按钮 = 按钮("背包面板节点/背包主格子");
	const Rect 原处 = 背包按钮.screen_rect();
	点("背包面板节点/背包主格子");
	tree.step(1);
	ASSERT_TRUE(界面->first("背包主面板")->is_ready());
	走到(读事件("可疑宝箱事件"));
	auto 选项 = [&](int i) -> 事件选项& { return *面板().选项按钮[std::size_t(i)]; };
	EXPECT_EQ(面板().正文标签->visible_characters, 0);
	EXPECT_TRUE(选项(0).按钮->disabled());

	tree.step(4);
	EXPECT_EQ(面板().正文标签->visible_characters, -1);
	EXPECT_EQ(面板().资源提示标签->text(), "金币：2　检查机关需要3金币");
	EXPECT_EQ(选项(1).原因->text(), "[金币不足]");
	EXPECT_TRUE(选项(1).按钮->disabled() && 面板().确认按钮->disabled());
	EXPECT_FALSE(界面->first<CanvasNode>()->visible() && 界面->child<CanvasNode>("技能面板节点")->visible());
	// The open backpack has made room for the panel, and the backpack's button stands in the row of the panel's
	// buttons.
	EXPECT_EQ(背包按钮.screen_rect().end(), 面板().确认按钮->screen_rect().end() + Vec2(64, 0));

	auto 点选 = [&](int i) { tree.tap(选项(i).screen_rect().center()); };
	点选(3);
	EXPECT_TRUE(选项(3).对勾->visible());
	点选(3);
	EXPECT_FALSE(选项(3).对勾->visible());
	点选(2);
	tree.hasty = true;
	auto 点确认处 = [&] { tree.tap(面板().确认按钮->screen_rect().center()), tree.step(0.15); };
	while (!面板().结果页面->visible()) 点确认处();
	// The button 继续 has just appeared in this place, and must ignore these taps.
	for (int 次 = 0; 次 < 2; 次++) 点确认处();
	tree.step(1);
	EXPECT_EQ(面板().结果标签->text(), "你拆下了还能使用的炉砂结晶，获得3锻砂。");
	EXPECT_TRUE(面板().结果页面->visible() && !面板().选择页面->visible() && !面板().资源提示栏->visible());
	tree.tap(面板().继续按钮->screen_rect().center());
	tree.step(1);
	EXPECT_FALSE(面板开着());
	EXPECT_TRUE(界面->child<CanvasNode>("技能面板节点")->visible());
	EXPECT_EQ(背包按钮.screen_rect(), 原处);
}

// --- The suspicious chest

TEST_F(Choices, what_a_chest_is_was_settled_before) {
	获取<GlobalData>().set_coin(10000);
	auto 事件 = 读事件("可疑宝箱事件");
	auto 揭晓 = [&](int 种子) {
		事件运行上下文 上下文;
		上下文.event_seed = 种子;
		auto& 站点 = tree.root().add(事件->创建站点(战士(), 上下文));
		auto& 控制器 = *站点.first<GeneralEventController>();
		控制器.选择选项("inspect");
		控制器.确认当前选项();
		tree.frame(0);
		auto 说明 = 控制器.获取界面状态().options[0].description;
		站点.free_now();
		return 说明;
	};
	std::map<std::string, int> 次数;
	for (int 种子 = 1; 种子 <= 300; 种子++) 次数[揭晓(种子)]++;
	EXPECT_NEAR(次数["机关安全，里面确实装着正常宝物。"], 165, 30);
	EXPECT_NEAR(次数["机关连接着埋伏，打开后会惊动敌人。"], 90, 25);
	EXPECT_NEAR(次数["箱子已经被拿空，但夹层里似乎还有东西。"], 45, 20);
	EXPECT_EQ(揭晓(7), 揭晓(7));
	EXPECT_EQ(获取<GlobalData>().coin(), 10000 - 302 * 3);
}

TEST_F(Choices, gold_is_seen_in_a_chest_only_while_it_lies_there) {
	for (bool 空的 : {false, true}) {
		SCOPED_TRACE(空的);
		auto& 控制器 = *走到(改(读事件("可疑宝箱事件"), {{"调试固定结果", 空的 ? "空箱" : "正常宝箱"}}));
		auto &打开的 = *控制器.find<CanvasNode>("../开"), &箱底 = *控制器.find<CanvasNode>("../开/空");
		选(控制器, "open");
		ASSERT_TRUE(等到(3, [&] { return 打开的.visible(); }));
		EXPECT_EQ(箱底.visible(), 空的);
		EXPECT_TRUE(玩到结束());
		EXPECT_TRUE(箱底.visible());
		收拾();
	}
}

TEST_F(Choices, sand_waits_for_room) {
	auto& 包 = *背包::查找(tree);
	装满(包);
	auto& 控制器 = *走到(读事件("可疑宝箱事件"));
	选(控制器, "dismantle");
	EXPECT_EQ(控制器.获取界面状态().result_text, "背包没有足够空间。整理背包后再次领取，箱子不会被提前拆掉。");
	控制器.继续当前结果();
	tree.step(1);
	EXPECT_EQ(控制器.获取界面状态().result_text, "背包仍没有空间。箱子保持原状，材料不会丢失。");
	auto& 箱子 = *控制器.find<CanvasNode>("../关");
	EXPECT_EQ(箱子.tint.a, 1);
	腾空(包);
	控制器.继续当前结果();
	tree.step(1);
	EXPECT_EQ(箱子.tint.a, 0);
	EXPECT_EQ(包.格子(0).数量, 3);
	EXPECT_TRUE(玩到结束());
}

TEST_F(Choices, a_tap_on_a_skill_opens_no_backpack_when_the_panel_has_just_come) {
	走到(读事件("可疑宝箱事件"));
	tree.step(0.3);
	tree.hasty = true;
	for (bool 打开 : {false, true}) {
		tree.tap(按钮("背包面板节点/背包主格子").screen_rect().center());
		tree.step(0.5);
		EXPECT_EQ(界面->first<背包面板节点>()->主面板->visible(), 打开);
	}
}

TEST_F(Choices, a_double_tap_skips_no_answer) {
	auto& 包 = *背包::查找(tree);
	装满(包);
	auto& 控制器 = *走到(改(读事件("可疑宝箱事件"), {{"调试固定结果", "空箱"}}));
	选(控制器, "open");
	ASSERT_TRUE(等到(5, [&] { return 面板().继续按钮->text() == "重试领取"; }));
	tree.step(1);
	腾空(包);
	tree.hasty = true;
	for (int 次 = 0; 次 < 2; 次++) tree.tap(面板().继续按钮->screen_rect().center()), tree.step(0.1);
	tree.step(1);
	EXPECT_EQ(面板().继续按钮->text(), "继续");
	EXPECT_TRUE(面板开着());
}

TEST_F(Choices, after_an_ambush_the_chest_opens_before_who_still_stands) {
	auto& 游侠 = 加入游侠();
	auto& 控制器 = *走到(改(读事件("可疑宝箱事件"), {{"调试固定结果", "伏击"}}));
	const double 血量 = 属性().血量;
	选(控制器, "open");
	控制器.继续当前结果();
	tree.step(0.4);
	EXPECT_NEAR(属性().血量, 血量 * 0.8, 0.5);
	EXPECT_EQ(取提醒().back(), "触发尖刺陷阱！全体角色受到当前血量20%的伤害");
	tree.step(3);
	属性().设置血量(0);
	杀敌();
	tree.step(0.3);
	杀敌();
	ASSERT_TRUE(等到(5, [&] { return 面板开着(); }));
	const double x = 游侠.position().x;
	EXPECT_LT(x, 控制器.world_position().x);
	tree.step(1);
	EXPECT_NEAR(游侠.position().x, x, 20);
	EXPECT_EQ(控制器.获取界面状态().continue_text, "领取并打开");
	控制器.继续当前结果();
	EXPECT_TRUE(等到(3, [&] { return 完成次数 == 1; }));
	ASSERT_EQ(宝箱->物品.size(), 1u);
	EXPECT_EQ(宝箱->物品[0]->稀有度等级, 稀有度::绿色);
}

TEST_F(Choices, spoils_wait_though_somebody_was_raised_in_the_ambush_and_is_far_ahead) {
	auto& 游侠 = 加入游侠();
	属性().设置血量(0);
	auto& 控制器 = *走到(改(读事件("可疑宝箱事件"), {{"调试固定结果", "伏击"}}));
	选(控制器, "open");
	控制器.继续当前结果();
	tree.step(3);
	EXPECT_TRUE(战士().尝试休息站复活()); // raises the fallen warrior in the middle of the fight
	战士().set_position(控制器.world_position() + Vec2{1000, 0});
	EXPECT_TRUE(等到(5, [&] {
		杀敌();
		return 面板开着();
	}));
	const double x = 战士().position().x;
	tree.step(1);
	EXPECT_NEAR(战士().position().x, x, 20) << "he doesn't walk off alone";
	ASSERT_TRUE(游侠.position().x < x && tree.root().first<GeneralEventController>());
	控制器.继续当前结果();
	EXPECT_TRUE(等到(3, [&] { return 完成次数 == 1; }));
	EXPECT_EQ(宝箱->物品.size(), 1u);
}

// --- Other events

TEST_F(Choices, a_well_takes_more_for_each_wish_and_answers_about_half) {
	std::map<std::string, int> 次数;
	for (int i = 0; i < 12; i++) {
		获取<GlobalData>().set_coin(40);
		auto& 控制器 = *走到(读事件("许愿池事件"));
		for (auto 标题 : {"免费许愿", "投入5金币许愿", "投入10金币许愿", "投入25金币许愿"}) {
			EXPECT_EQ(控制器.获取界面状态().options[0].title, 标题);
			宝箱->物品.clear();
			选(控制器, "wish");
			if (控制器.获取界面状态().有结果) {
				次数["没有"]++;
				控制器.继续当前结果();
			}
			EXPECT_TRUE(等到(2, [&] { return 完成次数 || (面板开着() && !控制器.获取界面状态().busy); }));
			if (宝箱->物品.size() == 1) 次数[std::string(宝箱->物品[0]->class_info().name.text())]++;
		}
		EXPECT_EQ(获取<GlobalData>().coin(), 0);
		EXPECT_TRUE(等到(1, [&] { return 完成次数 == 1; }));
		收拾();
	}
	EXPECT_NEAR(次数["没有"], 24, 9);
	for (auto 种类 : {"ItemResource", "MiracleItemResource", "RelicResource", "ConsumableResource"})
		EXPECT_GT(次数[种类], 0) << 种类;

	// Without the chest panel, the well can't hand over its reward and offers one more try.
	宝箱->free_now();
	获取<GlobalData>().set_coin(1000);
	for (int 重试 = 0; 重试 == 0;) {
		auto& 控制器 = *走到(读事件("许愿池事件"));
		while (!完成次数) {
			选(控制器, "wish");
			等到(1, [&] { return 完成次数 || !控制器.获取界面状态().busy; });
			重试 += 控制器.获取界面状态().continue_text == "重试领取";
			控制器.继续当前结果();
			tree.step(0.5);
		}
		收拾();
	}
}

TEST_F(Choices, a_bounty_is_agreed_on_or_torn_down) {
	auto& 悬赏 = 获取<Event_system>().状态.下一场战斗悬赏;
	auto& 控制器 = *走到(改(读事件("怪物悬赏令事件"), {{"迅捷移动速度倍率", 1.5}}));
	auto 选项 = 控制器.获取界面状态().options;
	EXPECT_EQ(选项[0].description, "下一战敌人快20%，每只多2金币。");
	EXPECT_EQ(选项[1].description, "下一战敌人生命+20%，清场得4锻砂。");
	EXPECT_EQ(选项[2].description, "下一战敌人变为2倍，胜利得银宝箱。");
	选(控制器, "armored_hunt");
	EXPECT_EQ(悬赏.类型, Id("armored_hunt"));
	EXPECT_TRUE(玩到结束());
	收拾();
	选(*走到(读事件("怪物悬赏令事件")), "tear_bounty");
	EXPECT_FALSE(悬赏);
}

TEST_F(Choices, a_curse_leaves_everybody_alive) {
	auto& 游侠 = *加入游侠().属性节点;
	const double 战士上限 = 属性().最大血量, 游侠上限 = 游侠.最大血量;
	for (double 概率 : {0.0, 1.0}) {
		属性().设置血量(50);
		游侠.设置血量(4);
		auto& 控制器 = *走到(改(读事件("探险家遗留物事件"), {{"诅咒概率", 概率}, {"诅咒文本", " "}}));
		选(控制器, "loot");
		EXPECT_TRUE(等到(2, [&] { return 控制器.获取界面状态().有结果; }));
		EXPECT_EQ(宝箱->物品.size(), 2u);
		EXPECT_EQ(控制器.获取界面状态().result_text,
		          概率 > 0 ? "遗物中涌出幽暗气息，全员最大生命值下降。" : "你小心翻遍遗物，除了收获之外并没有异样。");
		EXPECT_TRUE(玩到结束());
		收拾();
	}
	EXPECT_EQ(属性().最大血量, 战士上限 - 10);
	EXPECT_NEAR(属性().血量, 40, 1);
	EXPECT_EQ(游侠.最大血量, 游侠上限 - 10);
	EXPECT_NEAR(游侠.血量, 1, 0.5);
	EXPECT_EQ(获取<GlobalData>().获取全员最大生命诅咒扣减(), 10);
}

TEST_F(Choices, luck_tells_nothing_about_the_chest) {
	struct Case {
		const char* 事件;
		Id 选项;
		Value::Dict 数值;
		const char* 结果; // "": no text, but a chest
	};
	const Case 各例[] = {{"探险家遗留物事件", "loot", {{"诅咒概率", 0.5}, {"诅咒文本", "诅咒"}}, "诅咒"},
	                     {"可疑宝箱事件", "open", {{"正常宝箱概率", 0.5}, {"伏击概率", 0}}, ""}};
	for (auto& [名称, 选项, 数值, 结果] : 各例) {
		SCOPED_TRACE(名称);
		auto 事件 = 改(读事件(名称), 数值);
		int 次数 = 0, 装备在前 = 0;
		for (int 种子 = 1; 种子 <= 60; 种子++) {
			auto& 站点 = tree.root().add(事件->创建站点(战士(), {.event_seed = 种子}));
			站点.主角后方释放距离 = 1e6; // it stands far behind the party
			auto& 控制器 = *站点.first<GeneralEventController>();
			宝箱->物品.clear();
			选(控制器, 选项);
			等到(5, [&] { return 控制器.获取界面状态().有结果 || (!*结果 && !宝箱->物品.empty()); });
			if (控制器.获取界面状态().result_text == 结果) {
				次数++;
				装备在前 += bool(宝箱->物品.at(0).as<EquipmentResource>());
			}
			站点.free_now();
			tree.step(0.1);
		}
		EXPECT_NEAR(次数, 30, 12);
		EXPECT_NEAR(装备在前, 次数 * 0.45, 8) << "as often as in any of these chests";
	}
}
