#include "code/事件系统/general_choice_event_resource.h"
#include "code/战斗/stats.h"
#include "code/核心/global_data.h"
#include "code/站点/general_event_data.h"
#include "objects/组件/战斗/事件选项.h"
#include "objects/组件/战斗/商店购买界面.h"
#include "objects/组件/战斗/宝箱开启界面.h"
#include "objects/组件/战斗/弹窗.h"
#include "objects/组件/战斗/整顿面板.h"
#include "objects/组件/战斗/核心选择界面.h"
#include "objects/组件/战斗/通用事件界面.h"
#include "objects/组件/战斗/魔法治炼界面.h"
#include "objects/组件/通用/卡牌容器.h"
#include "tests/panels.h"

// Whatever two heroes come upon beside fights: they stop, the player does something about it, and the run goes on.

namespace {
constexpr Id 各界面[] = {弹窗名::宝箱开启界面, 弹窗名::核心选择界面, 弹窗名::整顿状态界面,
                         弹窗名::商店购买界面, 弹窗名::魔法治炼界面, 弹窗名::通用事件界面};

class Stops : public Panels {
protected:
	主角色* 游侠 = nullptr;
	int 完成次数 = 0;
	std::vector<Ref<Button>> 前进按钮; // the first one that can be pressed leads on

	void SetUp() override {
		Panels::SetUp();
		界面->child("升级请求")->free_now(); // new levels would pause the game
		获取<GlobalData>().set_coin(1000);
		获取<Event_system>().事件完成.connect(tree.root(), [this] { 完成次数++; });
		游侠 = &加入游侠();
		auto& 宝箱 = *界面->first<宝箱开启界面>();
		auto& 选择 = *界面->first<通用事件界面>();
		前进按钮 = {宝箱.一键获取按钮,
		            宝箱.获得按钮,
		            界面->first<核心选择界面>()->选择核心按钮,
		            界面->first<整顿面板>()->出发按钮,
		            界面->first<商店购买界面>()->出发按钮,
		            界面->first<魔法治炼界面>()->出发按钮,
		            选择.继续按钮,
		            选择.确认按钮};
	}

	std::vector<Res<EncounterEventResource>> 全部事件() {
		std::vector<Res<EncounterEventResource>> 列表;
		for (Id 路径 : tree.resources().paths_in("objects/event/事件资源/")) {
			auto 事件 = tree.resources().load<EncounterEventResource>(路径);
			if (事件->事件类型 != EventType::ENEMY) 列表.push_back(事件);
		}
		for (auto 结果 : {"正常宝箱", "伏击", "空箱"}) {
			auto 事件 = copy_of(
			    tree.resources().load<GeneralChoiceEventResource>("objects/event/事件资源/通用选择/可疑宝箱事件"));
			auto 配置 = copy_of(事件->通用事件配置);
			EXPECT_TRUE(set_field(配置.edit(), "调试固定结果", 结果));
			事件.edit().通用事件配置 = 配置;
			列表.push_back(事件);
		}
		return 列表;
	}

	// Until its panel is open, or it is over.
	void 走到(const Res<EncounterEventResource>& 事件) {
		完成次数 = 0;
		EXPECT_TRUE(获取<Event_system>().调试启动事件(事件));
		EXPECT_TRUE(等到(20, [this] { return 完成次数 || 有界面开着(); }));
	}
	bool 有界面开着() {
		return std::ranges::any_of(各界面, [this](Id 名称) {
			auto 这个 = 界面->child<CanvasNode>(名称);
			return 这个 && 这个->visible();
		});
	}
	// Chooses this option, and then whatever comes last, which is to leave.
	void 玩到结束(std::size_t 选项) {
		EXPECT_TRUE(等到(40, [&] {
			杀敌();
			if (!按下前进()) 选一个(选项);
			return 完成次数 > 0;
		}));
	}
	bool 按下前进() {
		for (auto& 按钮 : 前进按钮)
			if (按钮 && 按钮->visible_in_tree() && !按钮->disabled())
				return tree.tap(按钮->screen_rect().center()), true;
		return false;
	}
	void 选一个(std::size_t& 选项) {
		auto 选择 = 界面->first<通用事件界面>();
		if (!选择 || !选择->visible()) return 选牌();
		std::vector<Ref<事件选项>> 可见;
		std::ranges::copy_if(选择->选项按钮, std::back_inserter(可见), [](auto& 这个) { return 这个->visible(); });
		if (可见.empty() || 可见.back()->按钮->disabled()) return; // still on their way
		tree.tap(可见[std::min(std::exchange(选项, 可见.size()), 可见.size() - 1)]->screen_rect().center());
	}
	void 选牌() {
		卡牌容器* 第一张 = nullptr;
		界面->each([&](Node& 节点) {
			auto 卡牌 = dynamic_cast<卡牌容器*>(&节点);
			if (!第一张 && 卡牌 && 卡牌->visible_in_tree()) 第一张 = 卡牌;
		});
		if (第一张) tree.tap(第一张->screen_rect().center());
	}
	std::size_t 数选项() {
		return std::size_t(
		    std::ranges::count_if(界面->first<通用事件界面>()->选项按钮, [](auto& 这个) { return 这个->visible(); }));
	}
	void 杀敌() {
		for (auto 敌人 : tree.group("敌人"))
			if (auto 属性 = 敌人->child<Stats>("Stats")) 属性->设置血量(0);
	}
	void 都走着() {
		EXPECT_TRUE(等到(2, [this] { return !有界面开着() && !tree.paused(); }));
		const double x = 游侠->position().x;
		EXPECT_TRUE(等到(2, [this] { return 走着(); }));
		EXPECT_GT(游侠->position().x, x);
	}
};
}

// In parts, which run side by side.
class AllStops : public Stops, public testing::WithParamInterface<std::size_t> {
public:
	static constexpr std::size_t 份数 = 6;
};
INSTANTIATE_TEST_SUITE_P(Data, AllStops, testing::Range(std::size_t(0), AllStops::份数));

TEST_P(AllStops, lead_on_even_when_they_vanish_and_with_every_option) {
	const auto 全部 = 全部事件();
	ASSERT_GT(全部.size(), 份数);
	for (std::size_t 第几个 = GetParam(); 第几个 < 全部.size(); 第几个 += 份数) {
		auto& 事件 = 全部[第几个];
		SCOPED_TRACE(事件->获取提示文本());
		LogCapture log;
		走到(事件);
		获取<Event_system>().状态.当前事件场景节点->free_now(); // its panel is open
		玩到结束(0);
		都走着();
		for (std::size_t 选项 = 0, 选项数 = 1; 选项 < 选项数; 选项++) {
			SCOPED_TRACE(选项);
			走到(事件);
			EXPECT_FALSE(走着());
			if (事件->事件类型 == EventType::GENERAL_CHOICE) 选项数 = 数选项();
			玩到结束(选项);
			都走着();
		}
		EXPECT_EQ(log.count(LogLevel::Warning), 0);
	}
}

TEST_F(Stops, lead_on_when_something_is_wrong_with_them) {
	using 字典 = Value::Dict;
	const std::string 物件 = "objects/event/物件/", 组合 = "objects/event/站点组合/", 通用 = "objects/event/通用事件/";
	auto 宝箱 = [&](const char* 字段, Value 值) {
		return 字典{{"类", "TreasureChestEventResource"}, {"宝箱场景", 物件 + "宝箱"}, {字段, 值}};
	};
	auto 选择 = [&](const char* 场景, Value 配置) {
		return 字典{{"类", "GeneralChoiceEventResource"}, {"通用事件场景", 物件 + 场景}, {"通用事件配置", 配置}};
	};
	struct 一种 {
		字典 事件;
		const char* 日志;
	};
	for (auto& [定义, 日志] : {
	         // Empty profiles
	         一种{宝箱("宝箱奖励配置", 字典()), "没有生成有效奖励"},
	         {宝箱("宝箱自定义物品标识列表", Value::List{"没有"}), "没有解析到有效物品"},
	         {选择("探险家遗留物", 字典{{"类", "ExplorerRelicEventData"}, {"奖励配置", 字典()}}), "没有生成有效奖励"},
	         {选择(
	              "可疑宝箱",
	              字典{{"类", "SuspiciousChestEventData"}, {"调试固定结果", "正常宝箱"}, {"正常宝箱奖励配置", 字典()}}),
	          "没有生成有效奖励"},
	         // Data of another kind
	         {选择("许愿池", 通用 + "怪物悬赏令事件"), "不是 WishingWellEventData"},
	         {选择("怪物悬赏令", 通用 + "许愿池事件"), "不是 MonsterBountyEventData"},
	         {选择("探险家遗留物", 通用 + "许愿池事件"), "不是 ExplorerRelicEventData"},
	         {选择("可疑宝箱", 通用 + "许愿池事件"), "不是 SuspiciousChestEventData"},
	         {字典{{"类", "ShopEventResource"},
	               {"商店组合资源", 组合 + "熔炉1"},
	               {"商店概率配置", "objects/商店/阶段/商铺1_后期"}},
	          "站点与界面不符"},
	         {字典{{"类", "MagicForgeEventResource"},
	               {"魔法熔炉组合资源", 组合 + "商铺1"},
	               {"魔法熔炉阶段配置", "objects/熔炉/阶段/魔法熔炉_后期"}},
	          "站点与界面不符"},
	     }) {
		SCOPED_TRACE(日志);
		LogCapture log;
		走到(tree.define<EncounterEventResource>(定义));
		玩到结束(0);
		EXPECT_TRUE(log.has(LogLevel::Warning, 日志));
		都走着();
	}

	for (Id 名称 : 各界面) 界面->child(名称)->free_now();
	for (auto& 事件 : 全部事件()) {
		SCOPED_TRACE(事件->获取提示文本());
		LogCapture log;
		走到(事件);
		EXPECT_TRUE(log.has(LogLevel::Warning, "界面"));
		都走着();
	}
}
