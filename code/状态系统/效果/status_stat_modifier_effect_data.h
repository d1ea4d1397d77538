#pragma once
#include "code/状态系统/status_effect_data.h"

// Changes the fighter's values. Factors and defence count once for each stack; armour and extra swings count only once.
class StatusStatModifierEffectData : public StatusEffectData {
public:
	void 应用(StatusController& 控制器, StatusInstance& 实例) const override;
	void 移除(StatusController& 控制器, StatusInstance& 实例) const override;

	double 伤害承受倍率 = 1;
	double 攻击间隔倍率 = 1; // above 1: slower attacks
	double 临时防御加成 = 0;
	double 护甲百分比 = 0; // percent of his maximum health
	double 造成伤害倍率 = 1;
	double 最终伤害倍率 = 1;
	double 受到治疗倍率 = 1;
	double 护甲获取倍率 = 1;
	int 连击数加成 = 0;
	double 连击冷却缩减 = 0;

	FIELDS(StatusStatModifierEffectData, StatusEffectData, 伤害承受倍率, 攻击间隔倍率, 临时防御加成, 护甲百分比,
	       造成伤害倍率, 最终伤害倍率, 受到治疗倍率, 护甲获取倍率, 连击数加成, 连击冷却缩减)
};
