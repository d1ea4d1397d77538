#include "code/核心/玩家提醒.h"
#include "code/物品/relic_resource.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "objects/组件/战斗/治炼页.h"

namespace {
// The page of the forge that turns a piece of equipment into a better one, or strengthens a relic.
class 锻造面板 : public 治炼页 {
public:
	锻造面板() : 治炼页(锻砂格) {}

	操作结果 动手() override { return 熔炉()->尝试锻造(投入()); }
	void 一键放入() override {
		const auto 放入 = 投入();
		if (!放入.装备) return 提醒玩家(*this, "请先放入装备，再一键放入魔法锻砂");
		const bool 特殊 = 放入.材料 && 熔炉()->是特殊锻造材料(*放入.材料);
		const auto 目标 = 特殊 ? 熔炉()->获取特殊锻造费用(放入) : 熔炉()->获取有效栏内锻砂上限(放入);
		if (!目标) return 提醒玩家(*this, "当前装备与" + 放入.材料->title + "的品质不符合锻造条件");
		if (!补足锻砂(*目标)) 提醒玩家(*this, "背包中没有魔法锻砂");
	}

	FIELDS(锻造面板, 治炼页)

private:
	enum { 装备格, 材料格, 锻砂格 };

	熔炉投入 投入() const override {
		return {获取内容(装备格).物品.as<EquipmentResource>(), 获取内容(材料格).物品, 锻砂数量()};
	}
	bool 可动手() const override { return 熔炉() && 熔炉()->可锻造(投入()); }
	// A second relic of the same kind is a material.
	int 所属格(const Res<物品定义>& 物品) const override {
		if (熔炉()->是特殊锻造材料(*物品)) return 材料格;
		if (!物品.as<EquipmentResource>()) return 没有;
		auto 原有 = 获取内容(装备格).物品.as<RelicResource>();
		return 原有 && 相同(*原有, 物品.as<RelicResource>()) ? 材料格 : 装备格;
	}

	std::string 说明() const override {
		const auto 放入 = 投入();
		if (!放入.装备) return "放入装备、可选特殊材料与魔法锻砂";
		if (auto 圣遗物 = 放入.装备.as<RelicResource>()) return 圣遗物说明(*圣遗物, 放入);
		if (放入.材料) {
			const auto 费用 = 熔炉()->获取特殊锻造费用(放入);
			return 费用 ? 放入.材料->title + "锻造：消耗" + 份数(*费用) + "锻砂（不受阶段限制）" + 现有(放入)
			            : 放入.材料->title + "与当前装备的品质不符合锻造条件";
		}
		if (放入.装备->稀有度等级 == 稀有度::红色) return "该装备不能继续锻造";
		if (放入.装备->稀有度等级 == 稀有度::金色) return "继续锻造需要远古宝石";
		const auto 费用 = 熔炉()->获取锻造最低费用(*放入.装备);
		return 费用 ? "最少需要" + 份数(*费用) + "锻砂" + 现有(放入) : "没有可锻造的更高品质装备";
	}
	static std::string 圣遗物说明(const RelicResource& 圣遗物, const 熔炉投入& 放入) {
		if (auto 另一件 = 放入.材料.as<RelicResource>(); 相同(圣遗物, 另一件)) {
			const int 等级 = MagicForgeController::合并等级(圣遗物, *另一件), 上限 = 圣遗物.等级上限;
			return 等级 > 上限
			           ? "相同圣遗物可合并，但合并后" + std::to_string(等级) + "级超过等级上限" + std::to_string(上限)
			           : "合并两件相同圣遗物：获得" + std::to_string(等级) + "级圣遗物，无需锻砂";
		}
		if (放入.材料) return "圣遗物不能使用" + 放入.材料->title;
		return 圣遗物.是否满级() ? "已满级，可重铸：消耗" + 份数(圣遗物.获取重铸消耗锻砂()) + "锻砂" + 现有(放入)
		                         : "消耗" + 份数(圣遗物.获取下一级消耗锻砂()) + "锻砂" + 现有(放入);
	}
	static std::string 份数(int 锻砂) { return std::to_string(锻砂) + "份"; }
	static std::string 现有(const 熔炉投入& 放入) { return "，当前" + 份数(放入.锻砂); }
	static bool 相同(const RelicResource& 圣遗物, const Res<RelicResource>& 另一件) {
		return 另一件 && 另一件->获取唯一标识() == 圣遗物.获取唯一标识();
	}

	void 刷新() override {
		治炼页::刷新();
		操作按钮->set_text(操作名());
	}
	const char* 操作名() const {
		auto 圣遗物 = 获取内容(装备格).物品.as<RelicResource>();
		if (!圣遗物) return "锻造";
		if (相同(*圣遗物, 获取内容(材料格).物品.as<RelicResource>())) return "合并圣遗物";
		return 圣遗物->是否满级() ? "重铸圣遗物" : "升级圣遗物";
	}
};

DEFINE_FIELDS(锻造面板)
}
