#include "code/战斗/stats.h"
#include "code/物品/equip_node.h"

namespace {
constexpr Key<bool> 生命支付{"沸血指环生命支付"};

// Active skills cost health instead of energy.
class BoilingBloodRingEffect : public EquipmentEffectResource {
	double 主动技能生命消耗百分比 = 10; // of the wearer's maximum health
	double 额外当前生命比例 = 0;        // additional price: a share of the wearer's present health

	bool 应用重铸(Id 重铸标识) override {
		if (重铸标识 == "boiling_blood_thin")
			主动技能生命消耗百分比 = 6, 额外当前生命比例 = 0;
		else if (重铸标识 == "boiling_blood_toll")
			主动技能生命消耗百分比 = 7, 额外当前生命比例 = 0.01;
		else
			return false;
		return true;
	}

	// Sets only 法力 (the older field for the price in energy) to 0, and leaves 精力 as it is. If another effect, such
	// as that of a bow, has changed 精力 before, the hero must still pay that energy.
	void 修改主动技能消耗(主动技能消耗& 消耗, EquipNode& 装备组件) override {
		auto 属性 = 装备组件.获取属性节点();
		if (!属性) return;
		const double 生命 = 属性->最大血量 * 主动技能生命消耗百分比 / 100 + 属性->血量 * 额外当前生命比例;
		消耗.法力 = 0;
		消耗.生命 = std::max(消耗.生命, 生命);
		消耗.是否改用生命 = true;
		消耗.标记.set(生命支付, 生命 > 0);
	}
	void 主动技能支付后处理(const 主动技能消耗& 消耗, EquipNode& 装备组件) override {
		if (消耗.标记.get(生命支付)) 报告圣遗物实际触发(装备组件, "生命施法");
	}

	FIELDS(BoilingBloodRingEffect, EquipmentEffectResource, 主动技能生命消耗百分比, 额外当前生命比例)
};

DEFINE_FIELDS(BoilingBloodRingEffect, field_range("主动技能生命消耗百分比", 0, 100),
              field_range("额外当前生命比例", 0, 1))
}
