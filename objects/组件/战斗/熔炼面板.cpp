#include "code/核心/玩家提醒.h"
#include "code/物品/item_dic.h"
#include "code/物品/背包.h"
#include "engine/system/text.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "objects/组件/战斗/治炼页.h"

namespace {
// The page of the forge that melts items down to sand.
class 熔炼面板 : public 治炼页 {
public:
	熔炼面板() : 治炼页(没有) {}

	操作结果 动手() override {
		const auto 结果 = 熔炉()->尝试熔炼(放入的());
		if (结果) 提醒玩家(*this, "熔炼获得" + std::to_string(结果.锻砂) + "份魔法锻砂");
		return 结果;
	}
	// Puts in trophies, except the special materials for red pieces. All other items are left to the player's choice.
	void 一键放入() override {
		auto 包 = 背包::查找(*tree());
		auto 目录 = singleton<ItemDic>(*this);
		if (!包 || !目录) return;
		for (int 格号 = 0; 格号 < 背包::普通格数; 格号++) {
			const auto 物品 = 包->格子(格号).物品;
			if (!物品 || std::ranges::count(目录->获取全部经济物品(), 物品) == 0) continue;
			if (熔炉()->是特殊锻造材料(*物品) || !可以接收({.内容 = 物品})) continue;
			while (包->格子(格号) && 尝试快速接收({.内容 = 物品})) 包->从格子提取(格号, 1);
		}
	}

	FIELDS(熔炼面板, 治炼页)

private:
	std::vector<Res<物品定义>> 放入的() const {
		std::vector<Res<物品定义>> 列表;
		for (int 格 = 0; 格 < 格数(); 格++)
			if (auto& 内容 = 获取内容(格)) 列表.push_back(内容.物品);
		return 列表;
	}
	int 所属格(const Res<物品定义>& 物品) const override {
		if (!MagicForgeController::可熔炼(*物品)) return 没有;
		int 格 = 0;
		while (格 + 1 < 格数() && 获取内容(格)) 格++;
		return 格;
	}
	std::string 说明() const override {
		const auto 范围 = MagicForgeController::获取熔炼预估(放入的());
		return formatted("锻砂预估：%d / %d / %d", 范围.基础, 范围.中位数, 范围.潜在);
	}
	void 刷新() override {
		治炼页::刷新();
		一键放入按钮->set_disabled(int(放入的().size()) == 格数());
	}
};

DEFINE_FIELDS(熔炼面板)
}
