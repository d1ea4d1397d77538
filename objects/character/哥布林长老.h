#pragma once
#include "code/战斗/敌人.h"
#include "code/武器/攻击目标.h"

class PackedScene;
class Timer;
class 基础远程武器节点;

// Shoots orbs. An elite who has lost a fifth of his health shoots a second orb after each one, unless he is hit or
// stunned in between.
class 哥布林长老 : public 敌人 {
public:
	void 处理受击反馈(const Record& 攻击数据, const HitResult& 结果) override;
	void 开始死亡流程(const Record& 攻击数据 = {}) override;

	bool 是否精英 = false;
	double 双发解锁生命比例 = 0.8; // unlocked once his health was below this share
	double 双发间隔 = 0.3;
	Ref<Timer> 第二发计时器; // without this timer there is no second orb
	Res<PackedScene> 连发特效场景;
	Ref<Node2D> 连发特效挂点;

	void ready() override;
	void exit() override;
	FIELDS(哥布林长老, 敌人, 是否精英, 双发解锁生命比例, 双发间隔, 第二发计时器, 连发特效场景, 连发特效挂点)

private:
	基础远程武器节点* 远程武器() const;
	void 检查血量(double 血量, double 最大血量);
	void 准备第二发(const 目标数据& 目标);
	void 射出第二发();
	void 取消第二发();

	bool _双发已解锁 = false, _正在补射 = false;
	std::optional<目标数据> _第二发目标; // target of the second orb; empty when no second orb is due
	Ref<Node2D> _连发特效;
};
