#include "code/奇迹系统/miracle_controller.h"
#include "code/奇迹系统/miracle_item_resource.h"
#include "code/奇迹系统/miracle_sequence_modifier_effect_resource.h"

namespace {
// Strengthens a neighbour. Each golden or red item of another kind in the bar makes this modifier stronger.
class SilverCastingModifierEffect : public MiracleSequenceModifierEffectResource {
	double 获取有效倍率(MiracleController& 控制器) const override {
		auto 贵重 = [this](auto& 物品) { return 物品 && 物品->稀有度等级 >= 稀有度::金色 && !属于(*物品); };
		return MiracleSequenceModifierEffectResource::获取有效倍率(控制器) +
		       double(std::ranges::count_if(控制器.获取已装备奇迹物槽位(), 贵重));
	}
	FIELDS(SilverCastingModifierEffect, MiracleSequenceModifierEffectResource)
};
DEFINE_FIELDS(SilverCastingModifierEffect)
}
