#pragma once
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

inline constexpr Id 各界面[] = {弹窗名::宝箱开启界面, 弹窗名::核心选择界面, 弹窗名::整顿状态界面,
                                弹窗名::商店购买界面, 弹窗名::魔法治炼界面, 弹窗名::通用事件界面};

// Two heroes at a run's stops: the events without a fight. The test taps through each stop's panels.
class Stops : public Panels {
protected:
	主角色* 游侠 = nullptr;
	int 完成次数 = 0;
	std::vector<Ref<Button>> 前进按钮; // the test taps the first of these that can be pressed

	void SetUp() override {
		Panels::SetUp();
		界面->child("升级请求")->free_now(); // without this node, new levels don't pause the game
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

	// Starts the event and steps until one of its panels is open or the event has ended.
	void 走到(const Res<EncounterEventResource>& 事件) {
		完成次数 = 0;
		EXPECT_TRUE(获取<Event_system>().调试启动事件(事件));
		EXPECT_TRUE(等到(20, [this] { return 完成次数 || 有界面开着(); }));
	}
	bool 有界面开着() { return 开着的界面() > 0; }
	int 开着的界面() {
		return int(std::ranges::count_if(各界面, [this](Id 名称) {
			auto 这个 = 界面->child<CanvasNode>(名称);
			return 这个 && 这个->visible();
		}));
	}
	// Chooses the option with this number, and from then on always the last option, which leaves the event.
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
		if (可见.empty() || 可见.back()->按钮->disabled()) return; // the options are still sliding in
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
