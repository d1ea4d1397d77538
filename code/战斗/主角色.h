#pragma once
#include "code/战斗/state_machine.h"
#include "code/战斗/战斗者.h"
#include "code/战斗/角色标识.h"
#include "engine/time/tween.h"

class Area;
class 装备组件;
struct 消耗支付结果;

// A hero. He walks on until an enemy stands before him, then fights. Hits interrupt him. He stands still while he is
// stunned, while his target is out of sight and during events. A lethal hit doesn't kill him immediately: `主角色倒下`
// decides whether he goes down, to be revived at the next rest station, or dies for good.
class 主角色 : public 战斗者, public 状态主人 {
public:
	enum class State : std::uint8_t { 前进, 普通攻击, 失去目标, 打开箱子, 受伤, 死亡 };

	Signal<const Record&> 受到命中; // a hit that has landed

	// The hero with this id, even if he is down; null if there is none.
	static 主角色* 查找(const Tree& 树, Id 标识);
	Id 获取存档角色标识() const { return 存档角色标识; }
	装备组件* 获取装备组件() const; // null if he has none

	// --- Being hit
	void 处理受击反馈(const Record& 攻击数据, const HitResult& 结果) override;
	// Interrupts whatever he does. The hurt animation plays in the next step, or now with `立即播放动画`.
	void 待机打断并进入受伤(bool 立即播放动画 = false);

	// --- His target is out of sight: he stands and waits until every source was removed or has run out
	void 设置失去目标状态来源(Id 来源标识, bool 是否启用, double 持续时间 = 10);
	bool 是否处于失去目标状态() const { return !_失去目标来源.empty(); }

	// --- An event keeps him standing, for some seconds or until 结束事件停留状态
	void 开始打开箱子状态(double 持续时间 = 3) { 开始事件停留状态(持续时间); }
	void 开始事件停留状态(double 持续时间 = 3, bool 手动结束 = false);
	void 结束事件停留状态();

	// --- Going down and being revived
	void 进入等待休息站复活状态();
	bool 是否等待休息站复活() const { return _等待休息站复活; }
	bool 尝试休息站复活(bool 恢复血量到满 = true, bool 恢复精力到满 = true);
	void 倒在路上();     // the hero lies there while the game is paused and the player decides whether to revive him
	void 起身();         // the hero stands up immediately, even while the game is paused
	void 应用复活落位(); // puts the revived warrior behind the ranger, if the ranger still stands

	// 询问主动技能消耗 returns what an active skill costs the hero, and whether he can pay it now.
	// 尝试支付主动技能消耗 also pays it.
	消耗支付结果 询问主动技能消耗(double 精力消耗, double 生命消耗 = 0) const;
	消耗支付结果 尝试支付主动技能消耗(double 精力消耗, double 生命消耗 = 0);
	// Call before a checkpoint is loaded into his components.
	void 准备从事件检查点恢复();

	void 设置连击数加成来源(Id 来源标识, int 加成) override { 节奏.连击数加成来源.设置(来源标识, 加成); }
	void 移除连击数加成来源(Id 来源标识) override { 节奏.连击数加成来源.移除(来源标识); }
	void 设置连击冷却缩减来源(Id 来源标识, double 缩减) override { 节奏.连击冷却缩减来源.设置(来源标识, 缩减); }
	void 移除连击冷却缩减来源(Id 来源标识) override { 节奏.连击冷却缩减来源.移除(来源标识); }

	Id 存档角色标识 = 角色标识::战士;
	Ref<Area> 攻击范围;       // only heroes who shoot have one
	Ref<CanvasNode> 血条节点; // hidden while he is down
	double 失去目标最长持续时间 = 10;
	double 死亡停留时间 = 0.2, 死亡淡出时间 = 0.8;

	void enter() override;
	void ready() override;
	void exit() override;
	int get_next_state(int state) override;
	void transition_state(int from, int to) override;
	void tick_physics(int state, double delta) override;
	FIELDS(主角色, 战斗者, 存档角色标识, 攻击范围, 血条节点, 失去目标最长持续时间, 死亡停留时间, 死亡淡出时间)

protected:
	void _进入控制状态表现() override { 待机打断并进入受伤(true); }
	行动限制 获取牵制() const override;

private:
	State 下一状态(State 状态);
	bool 可以出手();
	void 播放待机动画();
	void 停止武器();
	void 重新查找武器();

	// --- Enemies in front of him
	bool 前方有敌人();
	bool 是有效目标(Collider* 对象) const;
	Stats* 近处对手();

	// --- Reasons to stand still
	void 进入失去目标();
	void 锁定失去目标(bool 是否锁定);
	void 失去目标计时(double delta);
	void 清空失去目标来源();
	void 锁定事件(bool 是否锁定);

	// --- Death
	void 标记死亡();
	void 开始死亡流程();
	Task<> 倒下();
	void 休息站复活状态变化(bool 是否等待);
	void 复活表现();
	void 归队();

	struct 失去目标 {
		Id 来源;
		double 剩余时间;
	};
	std::vector<失去目标> _失去目标来源;
	double _打开箱子剩余时间 = 0;
	bool _事件停留手动结束 = false, _已锁定事件 = false;
	bool _死亡流程已启动 = false, _等待休息站复活 = false;
	RoutineToken _死亡流程令牌;
	Tween _死亡淡出补间;
	std::uint32_t _倒地前碰撞层 = 0, _倒地前碰撞遮罩 = 0;
};
