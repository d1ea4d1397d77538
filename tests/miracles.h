#pragma once
#include "code/奇迹系统/miracle_controller.h"
#include "code/奇迹系统/miracle_item_resource.h"
#include "code/核心/game.h"
#include "code/核心/global_data.h"
#include "code/物品/item_dic.h"
#include "tests/fighters.h"
#include "tests/partners.h"

// Heroes and enemies on a floor, and a real backpack with miracle items. The test names the items by their titles in
// the catalogue. An encounter begins and ends when the test says so.
class 奇迹战场 : public 战场 {
protected:
	struct 试进程 : Node, 安静进程 {
		Res<EncounterEventResource> 当前;
		Res<EncounterEventResource> 获取当前事件资源() const override { return 当前; }
	};
	// How often an item has reported a good effect, a bad effect, or help for a neighbouring item.
	struct 次数 {
		int 触发 = 0, 负面 = 0, 相助 = 0;
		bool operator==(const 次数&) const = default;
	};

	Game& game = tree.root().make_child<Game>("Game");
	GlobalData& 经济 = tree.root().make_child<GlobalData>("GlobalData");
	ItemDic& 目录 = tree.add_scene<ItemDic>("ItemDic");
	试进程& 进程 = tree.root().make_child<试进程>("Event_system");
	MiracleController& 奇迹 = tree.root().make_child<MiracleController>("MiracleSystem");
	背包& 包 = tree.root().make_child<背包>("背包");
	std::map<std::string, 次数> 报告; // by the items' titles

	奇迹战场() {
		奇迹.奇迹触发.connect(奇迹, [this](const 奇迹触发上下文& 上下文) { 记下(上下文, &次数::触发); });
		奇迹.奇迹负面触发.connect(奇迹, [this](const 奇迹触发上下文& 上下文) { 记下(上下文, &次数::负面); });
		tree.step(Tree::fixed_step); // lets the backpack report that it is empty
	}

	// Replaces all items of the miracle bar, from the left. "" leaves a slot free.
	void 装上(const std::vector<std::string>& 名称) {
		for (int i = 0; i < 背包::奇迹格数; i++) {
			auto 物品 = std::size_t(i) < 名称.size() ? 目录.获取物品(Id(名称[std::size_t(i)])) : nullptr;
			包.放入格子(背包::普通格数 + i, 物品);
		}
		tree.step(Tree::fixed_step);
	}
	// The item of this title in the miracle bar, or null.
	const MiracleItemResource* 栏内(std::string_view 名称) const {
		for (auto& 物品 : 奇迹.获取已装备奇迹物槽位())
			if (物品 && 物品->title == 名称) return 物品.get();
		return nullptr;
	}

	void 开战() {
		进程.当前 = make_resource<EncounterEventResource>();
		进程.事件开始(*进程.当前);
	}
	void 结束() {
		进程.事件完成(*进程.当前);
		进程.当前 = nullptr;
	}
	// Reports an enemy as killed; `凶手` is the killer, if there is one.
	void 击败(Node& 敌人, Node* 凶手 = nullptr) {
		Record 攻击;
		if (凶手) 攻击.set(攻击键::攻击者, 凶手);
		game.提交敌人被击败(敌人, 攻击);
		tree.step(Tree::fixed_step);
	}

	// Saves the run's items and miracles and reads them back, as a restart of the program would.
	void 存档后继续() {
		const Value 物品 = 包.导出本局存档(), 状态 = 奇迹.导出本局存档();
		奇迹.重置本局();
		EXPECT_TRUE(包.导入本局存档(物品));
		EXPECT_TRUE(奇迹.导入本局存档(状态));
		tree.step(Tree::fixed_step);
	}

private:
	void 记下(const 奇迹触发上下文& 上下文, int 次数::*怎样) {
		auto& 这件 = 报告[上下文.奇迹标识.str()];
		(上下文.修正目标槽位 ? 这件.相助 : 这件.*怎样)++;
	}
};
