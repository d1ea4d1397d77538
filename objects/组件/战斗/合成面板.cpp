/*
 * Decides what the forge would make from the inserted sand, an optional trophy and the chosen
 * category, and asks the forge controller to make it. 投入 gathers this input anew for each query,
 * so the text, the button and the action judge the same contents. A trophy with a series cost
 * takes precedence over the recipe that the amount of sand would give.
 */
#include "code/核心/玩家提醒.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "objects/组件/战斗/治炼页.h"

namespace {
// The page of the forge that makes new equipment from sand, or from sand and a trophy.
class 合成面板 : public 治炼页 {
public:
	合成面板() : 治炼页(锻砂格) {}

	操作结果 动手() override { return 熔炉()->尝试合成(投入()); }
	void 一键放入() override {
		const auto 系列 = 系列费用(投入());
		// Sand in the slot and in the backpack counts together: with 20 in the slot and 30 in the
		// backpack, the recipe is looked up for 50.
		const auto 最好 = MagicForgeController::获取合成配方(锻砂数量() + 背包锻砂());
		if (!系列 && !最好) return 提醒玩家(*this, "当前锻砂量不够");
		const int 费用 = 系列 ? *系列 : 最好->费用;
		if (!补足锻砂(费用)) 提醒玩家(*this, "魔法锻砂不足，需要" + std::to_string(费用) + "份");
	}

	std::vector<Ref<Button>> 选项列表; // one button for each 合成分类, in the same order

	void ready() override {
		治炼页::ready();
		for (std::size_t i = 0; i < 选项列表.size(); i++) 选项列表[i]->pressed.connect(*this, [=, this] { 选择(i); });
		选择(0);
	}
	FIELDS(合成面板, 治炼页, 选项列表)

private:
	enum { 材料格, 锻砂格 };

	void 选择(std::size_t 第几个) {
		_分类 = 合成分类(第几个);
		for (std::size_t i = 0; i < 选项列表.size(); i++) 选项列表[i]->set_on(i == 第几个);
		点亮(*操作按钮);
	}
	熔炉投入 投入() const override { return {{}, 获取内容(材料格).物品, 锻砂数量(), _分类}; }
	std::optional<int> 系列费用(const 熔炉投入& 放入) const {
		return 放入.材料 ? 熔炉()->获取系列合成费用(*放入.材料) : std::nullopt;
	}
	bool 可动手() const override { return 熔炉() && 熔炉()->可合成(投入()); }
	int 所属格(const Res<物品定义>& 物品) const override {
		return 熔炉()->获取系列合成费用(*物品) ? int(材料格) : 没有;
	}
	std::string 说明() const override {
		const auto 放入 = 投入();
		const std::string 当前 = "当前" + std::to_string(放入.锻砂) + "份";
		if (const auto 费用 = 系列费用(放入))
			return 放入.材料->title + "合成：消耗" + std::to_string(*费用) + "份锻砂（不受阶段限制），" + 当前;
		const auto 配方 = MagicForgeController::获取合成配方(放入.锻砂);
		if (!配方) return "按目标装备锻砂价值筛选，" + 当前;
		return "预计" + enum_names(稀有度())[std::size_t(配方->品质)].name.str() + "，执行消耗" +
		       std::to_string(配方->费用) + "份，" + 当前;
	}

	合成分类 _分类 = 合成分类::头盔;
};

DEFINE_FIELDS(合成面板)
}
