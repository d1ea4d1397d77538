#pragma once
#include "code/奇迹系统/miracle_controller.h"
#include "code/奇迹系统/效果/最近普攻.h"
#include "code/战斗/命中判断.h"
#include "code/核心/数值文本.h"

// Base of effects that add 伤害加成 to the damage of the party's normal attacks.
class 普攻加伤 : public MiracleEffectResource {
	virtual double 伤害加成(MiracleController& 控制器) const = 0;

	double 修改造成伤害(const Record& 攻击数据, Node& 目标, double 当前伤害, MiracleController& 控制器) override {
		if (当前伤害 <= 0 || !是否普通攻击(攻击数据) || !是否英雄命中敌人(攻击数据, 目标)) return 当前伤害;
		const double 加成 = 伤害加成(控制器);
		if (加成 <= 0) return 当前伤害;
		if (!_已报告.是(攻击数据)) {
			_已报告.记下(攻击数据);
			控制器.通知奇迹触发(*this);
		}
		return 当前伤害 + 加成;
	}
	最近普攻 _已报告;
};
