#pragma once
#include "code/武器/魔法球.h"

class StatusData;

// An orb that does less damage than others, but sets its target on fire if the target survives.
class 火焰球 : public 定点魔法球 {
public:
	火焰球() { 锁定瞄准点偏移 = {0, 15}; }
	void 初始化投射物(const 投射物配置& 配置) override;

	double 伤害倍率 = 0.5;
	Res<StatusData> 灼烧状态;
	double 灼烧持续时间 = 2;

	FIELDS(火焰球, 定点魔法球, 伤害倍率, 灼烧状态, 灼烧持续时间)

protected:
	void 命中结算后处理(HurtBox& 受击区域, const HitResult& 结算结果) override;
};
