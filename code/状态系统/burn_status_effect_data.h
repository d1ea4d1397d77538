#pragma once
#include "code/状态系统/status_effect_data.h"

// Fire that hurts the fighter again and again for a fixed amount, whatever protects him.
class BurnStatusEffectData : public StatusEffectData {
public:
	static constexpr Id 灼烧状态标识 = "burning";

	void 应用(StatusController& 控制器, StatusInstance& 实例) const override;
	void 移除(StatusController& 控制器, StatusInstance& 实例) const override;
	void 更新(StatusController& 控制器, StatusInstance& 实例, double 经过时间) const override;

	double 每跳固定伤害 = 4;
	double 跳伤间隔 = 1;

	FIELDS(BurnStatusEffectData, StatusEffectData, 每跳固定伤害, 跳伤间隔)

private:
	bool 造成跳伤(StatusController& 控制器, const StatusInstance& 实例) const;
};
