#pragma once
#include "code/奇迹系统/miracle_controller.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/命中判断.h"
#include "code/战斗/在场.h"

// Base of effects that multiply the damage of all heroes. Fallen heroes are included, because they may be revived.
class 全队增伤 : public MiracleEffectResource {
protected:
	explicit 全队增伤(Id 来源) : _来源(来源) {}
	virtual double 倍率(MiracleController& 控制器) const = 0; // 1: no change

	void 应用(MiracleController& 控制器) {
		const double 现在 = 倍率(控制器);
		for (主角色& 角色 : 全队(*控制器.tree())) 角色.属性节点->设置造成伤害倍率来源(_来源, 现在);
	}
	void 激活时(MiracleController& 控制器) override { 应用(控制器); }
	void 编排数值变化时(MiracleController& 控制器) override { 应用(控制器); }
	void 停用时(MiracleController& 控制器) override {
		for (主角色& 角色 : 全队(*控制器.tree())) 角色.属性节点->移除造成伤害倍率来源(_来源);
	}

	// 当前伤害 already includes the factor, so this only reports that the item has acted.
	double 修改造成伤害(const Record& 攻击数据, Node& 目标, double 当前伤害, MiracleController& 控制器) override {
		if (当前伤害 > 0 && 是否英雄命中敌人(攻击数据, 目标)) 报告(控制器);
		return 当前伤害;
	}
	virtual void 报告(MiracleController& 控制器) {
		const double 现在 = 倍率(控制器);
		if (approximately_equal(现在, 1)) return;
		if (现在 < 1)
			控制器.通知奇迹负面触发(*this);
		else
			控制器.通知奇迹触发(*this);
	}

private:
	const Id _来源;
};
