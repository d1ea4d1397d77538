#include "code/audio/sound_manager.h"
#include "code/save_system/save_manager.h"
#include "code/核心/global_data.h"
#include "code/核心/玩家提醒.h"
#include "code/物品/item_dic.h"
#include "code/玩家数据/player_data.h"
#include "code/站点/chest_reward_data.h"
#include "code/站点/候选结算.h"
#include "code/站点/宝箱奖励控制器.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "objects/组件/战斗/主视口窗.h"
#include "objects/组件/战斗/刷新栏.h"
#include "objects/组件/战斗/宝箱开启界面.h"
#include "objects/组件/背包/背包面板节点.h"
#include "objects/组件/通用/卡牌容器.h"
#include "objects/组件/通用/箭头.h"
#include "tests/partners.h"

// The panel on which the player takes rewards from chests, altars and the forge.

namespace {
struct 提醒处 : Node, 玩家提醒 {};

// Each refresh of the rewards takes the last list from `之后`.
struct 试宝箱控制器 : 宝箱奖励控制器 {
	std::vector<Res<ChestRewardData>> 奖励;
	std::vector<std::vector<Res<ChestRewardData>>> 之后;
	std::string 经过;
	void 配置宝箱(Res<ChestRewardProfileData>, const std::optional<事件运行上下文>&, bool) override {}
	std::vector<Res<ChestRewardData>> 获取奖励列表() const override { return 奖励; }
	std::vector<Res<ChestRewardData>> 重新生成奖励() override {
		if (之后.empty()) return {};
		奖励 = 之后.back();
		之后.pop_back();
		return 奖励;
	}
	操作结果 尝试领取奖励(const Res<ChestRewardData>& 一件) override {
		auto 结果 = 一件->发放(*this);
		if (结果) 经过 += "+" + 一件->物品资源->title;
		return 结果;
	}
	操作结果 放弃奖励(const Res<ChestRewardData>& 一件) override {
		经过 += "-" + 一件->物品资源->title;
		return {};
	}
	bool 是否全部处理() const override { return true; }
};

struct 试熔炉 : Node, 候选结算 {
	std::vector<Res<物品定义>> 候选;
	操作结果 答复;
	std::string 经过;
	std::vector<Res<物品定义>> 获取待选候选() const override { return 候选; }
	int 获取候选费用(const Res<物品定义>& 一件) const override { return 一件 == 候选.front() ? 9 : 0; }
	int 获取放弃费用() const override { return 2; }
	操作结果 尝试确认候选(const Res<物品定义>& 一件) override { return 记("+" + 一件->title); }
	操作结果 尝试放弃候选() override { return 记("-"); }
	操作结果 尝试刷新候选() override {
		std::ranges::reverse(候选);
		return 记("~");
	}
	bool 候选可刷新() const override { return true; }
	bool 候选用简述() const override { return false; }

private:
	操作结果 记(const std::string& 什么) {
		经过 += 什么;
		return 答复;
	}
};

class Chest_panel : public testing::Test {
protected:
	TestTree tree;
	ItemDic& 目录 = tree.add_scene<ItemDic>("ItemDic");
	GlobalData& 经济 = tree.root().make_child<GlobalData>("GlobalData");
	SaveManager& 存档 = tree.root().make_child<SaveManager>("SaveManager");
	PlayerData& 玩家 = tree.root().make_child<PlayerData>("PlayerData");
	提醒处& 提醒 = tree.root().make_child<提醒处>("提醒");
	主视口窗& 窗 = tree.add_scene<主视口窗>("objects/组件/主视口窗");
	宝箱开启界面& 界面 = *窗.child<宝箱开启界面>("宝箱开启界面");
	背包& 包 = *背包::查找(tree);
	std::vector<std::string> 消息;
	int 关闭次数 = 0;

	Chest_panel() {
		提醒.消息提醒.connect(提醒, [this](const std::string& 文本) { 消息.push_back(文本); });
	}

	Res<ChestRewardData> 奖励(const char* 标识, int 数量 = 1) {
		auto 新的 = make_resource<ChestRewardData>(目录.获取物品(Id(std::string(标识))));
		新的.edit().数量 = 数量;
		return 新的;
	}
	宝箱结算上下文 上下文(Id 来源 = "tiered_chest") {
		宝箱结算上下文 新的;
		新的.source = 来源;
		新的.close_callable = [this] {
			关闭次数++;
			EXPECT_FALSE(tree.paused()) << "the game goes on before the event does";
		};
		return 新的;
	}
	void 开箱(const 宝箱开启界面::奖励列表& 列表) {
		EXPECT_TRUE(窗.播放宝箱开启界面(列表, 上下文()));
		tree.step(1);
	}

	// Returns the visible cards, with the chosen one in brackets, and the buttons. If the panel is closed, returns only
	// whether the game is paused.
	std::string 看到() const {
		if (!界面.visible()) return tree.paused() ? "paused" : "";
		std::string 全部;
		界面.each([&](Node& 节点) {
			auto 卡牌 = dynamic_cast<卡牌容器*>(&节点);
			auto 按钮 = dynamic_cast<Button*>(&节点);
			if (卡牌 && 卡牌->visible_in_tree() && 卡牌->tint.a > 0)
				全部 += 卡牌->选中光->visible() ? "[" + 卡牌->title->text() + "]" : 卡牌->title->text() + " ";
			if (按钮 && 按钮->visible_in_tree()) 全部 += "|" + 按钮->text();
		});
		return 全部;
	}
	void 点(const Control& 控件) {
		tree.tap(控件.screen_rect().center());
		tree.step(0.5);
	}
	Control& 牌(int 第几张) {
		auto& 容器 = 界面.单列->visible() ? *界面.单列 : *界面.双列;
		return static_cast<Control&>(*容器.children()[std::size_t(第几张)]);
	}
	std::vector<std::string> 取消息() { return std::exchange(消息, {}); }
};
using 文本 = std::vector<std::string>;
}

// --- Chests

TEST_F(Chest_panel, cards_have_room_for_what_every_item_says) {
	for (auto& 容器 : {界面.单列, 界面.双列}) {
		auto& 卡牌 = *容器->first<卡牌容器>();
		for (auto& 物品 : 目录.获取全部物品()) {
			卡牌.set_item_resource(物品);
			EXPECT_FALSE(卡牌.text->layout().cut()) << 物品->text;
		}
	}
}

TEST_F(Chest_panel, each_thing_is_taken_or_thrown_away) {
	auto& 控制器 = tree.root().make_child<试宝箱控制器>("箱");
	auto 结算 = 上下文();
	结算.chest_controller = 控制器;
	窗.播放宝箱开启界面({奖励("铁剑"), 奖励("小血瓶", 3), 奖励("金币", 12)}, 结算);
	EXPECT_TRUE(tree.paused());
	tree.step(0.4);
	EXPECT_EQ(界面.按钮容器->tint.a, 0) << "buttons that can't be pressed yet aren't seen";
	tree.hasty = true;
	auto& 背包处 = *窗.first<背包面板节点>();
	for (Control* 控件 : std::initializer_list<Control*>{界面.一键获取按钮.get(), 背包处.背包主格子.get(), &牌(0)})
		tree.tap(控件->screen_rect().center());
	tree.hasty = false;
	tree.step(1);
	EXPECT_EQ(看到(), "铁剑 小血瓶 ×3 金币 ×12 |全部拿走") << "a tap on a skill took nothing";
	EXPECT_FALSE(背包处.主面板->visible());

	点(牌(1));
	EXPECT_EQ(看到(), "铁剑 [小血瓶 ×3]金币 ×12 |获得|丢弃");
	EXPECT_GT(界面.箭头->screen_rect().position.y, 牌(1).screen_rect().end().y);
	const Rect 原处 = 牌(2).screen_rect();
	点(*界面.丢弃按钮);
	EXPECT_EQ(看到(), "铁剑 金币 ×12 ") << "who chooses does so to the end";
	EXPECT_TRUE(界面.继续提示->visible());
	EXPECT_EQ(牌(2).screen_rect(), 原处);
	点(牌(1));
	EXPECT_EQ(看到(), "铁剑 金币 ×12 ");
	点(牌(2));
	点(*界面.获得按钮);
	EXPECT_EQ(经济.coin(), 12);
	点(牌(0));
	EXPECT_EQ(关闭次数, 0);
	点(*界面.获得按钮);
	EXPECT_EQ(看到(), "");
	EXPECT_EQ(控制器.经过, "-小血瓶+金币+铁剑");
	EXPECT_EQ(包.获取物品总数量(*目录.获取物品("铁剑")), 1);
	EXPECT_EQ(关闭次数, 1);
}

TEST_F(Chest_panel, all_is_taken_at_once_as_long_as_there_is_room) {
	tree.add_scene("SoundManager");
	装满(包);
	包.放入格子(3, {});
	开箱({奖励("金币", 2), 奖励("铁剑"), 奖励("木剑"), 奖励("铁斧")});
	tree.tap(界面.一键获取按钮->screen_rect().center());
	tree.tap(牌(3).screen_rect().center());
	EXPECT_EQ(看到(), "金币 ×2 铁剑 木剑 铁斧 ") << "nothing can be chosen meanwhile";
	tree.step(1);
	EXPECT_EQ(看到(), "木剑 铁斧 ");
	EXPECT_TRUE(界面.继续提示->visible());
	EXPECT_EQ(取消息(), 文本{"背包已满，剩余物品需点击卡牌领取"});
	EXPECT_EQ(tree.heard("SFX_UI_CHEST_CARD_RESOLVE"), 2);

	点(牌(2));
	点(*界面.获得按钮);
	EXPECT_EQ(取消息(), 文本{"背包已满"});
	EXPECT_EQ(看到(), "[木剑]铁斧 |获得|丢弃");
	腾空(包);
	点(*界面.获得按钮);
	点(牌(3));
	点(*界面.获得按钮);
	EXPECT_EQ(看到(), "");

	开箱({奖励("铁剑"), 奖励("木剑")});
	点(*界面.一键获取按钮);
	tree.step(1);
	EXPECT_EQ(看到(), "");
	EXPECT_EQ(关闭次数, 2);
}

TEST_F(Chest_panel, has_room_for_six) {
	宝箱开启界面::奖励列表 列表;
	for (auto 标识 : {"木剑", "铁剑", "铁斧", "长枪", "蓝宝剑", "黑铁剑", "小血瓶"}) {
		列表.push_back(奖励(标识));
		窗.播放宝箱开启界面(列表, {});
		tree.step(1);
		const auto 牌数 = std::min<std::size_t>(列表.size(), 6);
		Rect 之前;
		for (std::size_t i = 0; i < 牌数; i++) {
			const Rect 这张 = 牌(int(i)).screen_rect();
			EXPECT_TRUE(这张.position.y >= 240 && 这张.end().y <= 640) << 列表.size();
			EXPECT_FALSE(这张.intersects(之前)) << 列表.size();
			之前 = 这张;
		}
	}
	EXPECT_EQ(看到(), "木剑 铁剑 铁斧 长枪 蓝宝剑 黑铁剑 |全部拿走");
}

TEST_F(Chest_panel, without_rewards_it_finds_some_or_closes) {
	auto 有种子 = 上下文();
	有种子.事件 = 事件运行上下文{.event_seed = 7};
	auto 打开 = [&](const 宝箱结算上下文& 结算) {
		窗.播放宝箱开启界面({}, 结算);
		tree.step(1);
		return 看到();
	};
	const auto 第一次 = 打开(有种子);
	EXPECT_EQ(打开(有种子), 第一次);
	EXPECT_NE(打开(上下文()), 第一次);

	目录.free_now();
	EXPECT_EQ(打开(上下文()), "");
	EXPECT_EQ(关闭次数, 1);
}

TEST_F(Chest_panel, a_choice_event_goes_on_even_if_the_player_had_paused) {
	for (auto 来源 : {Id("general_event"), Id("monster_bounty")}) {
		tree.hold_pause(窗);
		宝箱结算上下文 结算;
		结算.source = 来源;
		窗.播放宝箱开启界面({奖励("金币")}, 结算);
		tree.step(1);
		点(*界面.一键获取按钮);
		tree.step(0.5);
		EXPECT_EQ(tree.paused(), 来源 == "monster_bounty");
	}
}

// --- The choice of one thing out of three

TEST_F(Chest_panel, one_thing_must_be_taken_and_room_can_be_made_for_it) {
	auto& 控制器 = tree.root().make_child<试宝箱控制器>("箱");
	auto 结算 = 上下文();
	结算.chest_controller = 控制器;
	装满(包);
	auto& 背包按钮 = *窗.first<背包面板节点>()->背包主格子;
	窗.first<背包面板节点>()->请求打开背包();
	tree.step(0.1); // the backpack is still opening
	窗.播放事件奖励三选一({奖励("存钱罐"), 奖励("古代铜币"), 奖励("幸运铜片")}, 结算);
	tree.step(1.5);
	EXPECT_FALSE(窗.first<背包面板节点>()->主面板->visible());
	EXPECT_EQ(看到(), "存钱罐 古代铜币 幸运铜片 |刷新（x1）");
	EXPECT_EQ(界面.提醒标签->text(), "只能选择其中一项：");
	包.放入格子(背包::普通格数, 目录.获取物品("古代铜币"));

	点(牌(1));
	点(*界面.获得按钮);
	EXPECT_EQ(取消息(), 文本{"背包或奇迹物栏已满，无法获得当前物品"});
	EXPECT_EQ(看到(), "存钱罐 [古代铜币]幸运铜片 |就选它|刷新（x1）");
	点(背包按钮);
	EXPECT_TRUE(窗.first<背包面板节点>()->主面板->visible());
	包.放入格子(3, {});
	点(*窗.first<背包面板节点>()->关闭按钮);
	点(*界面.获得按钮);
	tree.step(0.5);
	EXPECT_EQ(看到(), "");
	EXPECT_EQ(控制器.经过, "+古代铜币");
	EXPECT_EQ(关闭次数, 1);
}

TEST_F(Chest_panel, others_are_paid_for_with_the_shared_refreshes) {
	auto& 控制器 = tree.root().make_child<试宝箱控制器>("箱");
	auto 结算 = 上下文();
	结算.chest_controller = 控制器;
	控制器.之后 = {{奖励("木剑"), 奖励("铁剑")}, {奖励("小血瓶")}};
	玩家.增加积累刷新次数(2);
	窗.播放事件奖励三选一({奖励("存钱罐"), 奖励("古代铜币"), 奖励("幸运铜片")}, 结算);
	tree.step(1);
	点(牌(0));
	点(*界面.刷新->刷新按钮);
	EXPECT_EQ(看到(), "小血瓶 |刷新（x2）");
	点(*界面.刷新->刷新按钮);
	EXPECT_EQ(看到(), "木剑 铁剑 |刷新（x1）");
	EXPECT_EQ(玩家.获取积累刷新次数(), 1);
	点(*界面.刷新->刷新按钮);
	EXPECT_EQ(看到(), "木剑 铁剑 |刷新（x1）") << "there was nothing else";
	EXPECT_EQ(取消息(), 文本{"暂时没有可刷新的奖励"});
}

// --- The forge

TEST_F(Chest_panel, the_forge_settles_its_choice_itself) {
	auto& 熔炉 = tree.root().make_child<试熔炉>("熔炉");
	熔炉.候选 = {目录.获取物品("铁剑"), 目录.获取物品("蓝宝剑")};
	玩家.增加积累刷新次数(1);
	auto 打开 = [&] {
		auto 结算 = 上下文({});
		结算.候选 = Ref<候选结算>(熔炉);
		熔炉.答复 = {};
		窗.播放物品三选一(作为奖励(熔炉.候选), 结算);
		tree.step(1);
	};
	打开();
	EXPECT_EQ(看到(), "铁剑 蓝宝剑 |刷新（x1）");
	点(*界面.刷新->刷新按钮);
	点(牌(1));
	EXPECT_EQ(看到(), "蓝宝剑 [铁剑]|获得|看广告换三次|放弃，赔2份砂");
	auto 标出 = [&](int 第几张) { return static_cast<卡牌容器&>(牌(第几张)).锻砂栏->visible(); };
	EXPECT_TRUE(标出(0) && !标出(1)) << "only one of them costs anything";
	for (auto 按钮 : {界面.获得按钮, 界面.丢弃按钮}) {
		熔炉.答复 = 失败("busy", "正在结算");
		点(*按钮);
		EXPECT_EQ(取消息(), 文本{"正在结算"});
		熔炉.答复 = {};
		点(*按钮);
		tree.step(0.5);
		EXPECT_EQ(看到(), "");
		打开();
		点(牌(0));
	}
	EXPECT_EQ(熔炉.经过, "~+铁剑+铁剑--");
	EXPECT_EQ(包.获取物品总数量(*熔炉.候选[0]), 0);

	LogCapture log;
	熔炉.free_now();
	点(*界面.获得按钮);
	tree.step(0.5);
	EXPECT_EQ(看到(), "");
	EXPECT_TRUE(log.has(LogLevel::Warning, "MagicForgeController"));
	EXPECT_EQ(关闭次数, 3);
}
