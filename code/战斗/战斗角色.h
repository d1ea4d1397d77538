#pragma once
#include "code/战斗/战斗者.h"
#include "engine/time/task.h"

// The base of enemies and of summoned allies: what happens when they are hit, stunned or killed. Their kinds override
// or extend the virtual functions.
class 战斗角色 : public 战斗者 {
public:
	void 处理受击反馈(const Record& 攻击数据, const HitResult& 结果) override;
	// Kills the fighter; only the first call counts. When it returns, he can neither be hit nor attack. Afterwards the
	// corpse falls, lies there, fades and is freed by itself. Without attack data, those of the last hit are used.
	virtual void 开始死亡流程(const Record& 攻击数据 = {});
	// Call this when a skill with its own knockback has killed the fighter. The corpse then flies by `击退数据`, not by
	// the knockback of the lethal hit.
	virtual void 注册致死后续击退(const Record& 击退数据);
	virtual void 禁用身体碰撞(bool 穿过地面 = false);

	Ref<Node2D> 死亡翻滚节点; // by default the first sprite of the fighter's graphics
	double 死亡击退倍率 = 3, 死亡弹起倍率 = 2;
	bool 启用死亡翻滚 = false;
	double 死亡翻滚量 = 360; // degrees
	bool 死亡掉出地面 = false;
	double 死亡后停留时间 = 1.5, 死亡落地淡出时间 = 0.8;

	void enter() override;
	void ready() override;
	void frame(double delta) override;
	FIELDS(战斗角色, 战斗者, 死亡翻滚节点, 死亡击退倍率, 死亡弹起倍率, 启用死亡翻滚, 死亡翻滚量, 死亡掉出地面,
	       死亡后停留时间, 死亡落地淡出时间)

protected:
	// Called when the fighter has no health left.
	virtual void _on_stats_dead() { 开始死亡流程(Record(_最近受击攻击数据)); }
	void 应用受击击退(const Record& 攻击数据) { 应用击退(攻击数据, 1, 1); }
	void 禁用武器攻击();
	// Returns the data of the last hit, with the knockback from `击退数据`. This knockback acts even if the hit did no
	// damage.
	Record 合并击退(const Record& 击退数据) const;
	// While this returns false, a corpse that has faded away isn't freed yet.
	virtual bool 可以离场() const { return true; }

private:
	void 应用击退(const Record& 攻击数据, double 力度倍率, double 弹起倍率);
	void 应用死亡击退(const Record& 攻击数据);
	void 开始死亡翻滚(double 击退方向);
	void 更新死亡翻滚(double delta);
	Task<> 倒下并离场();

	struct 翻滚 {
		double 速度 = 0, 减速 = 0; // rad/s, rad/s²
		double 剩余 = 0;           // rad
	} _翻滚;
};
