#pragma once
#include "code/武器/武器组件.h"
#include "engine/core/math.h"
#include "engine/tree/node.h"

class AnimationPlayer;
class BasicMoveNode;
class Ray;
class Stats;
class 战斗者;
class 武器;

// The common base of the components of melee and ranged weapons. It keeps the weapon in the holder's hand, facing the
// same way, and chooses the clip of each attack. A heavy weapon trails behind the holder. The component is the direct
// child of its weapon.
class 武器摆位 : public Node, public 武器组件 {
public:
	bool 是否正在攻击() const override;
	void 设置自动攻击启用(bool 是否启用) override;
	double 获取武器攻击频率() const override;
	void 设置技能动作锁定(bool 是否锁定) override { _技能动作锁定 = 是否锁定; }

	// If these are empty, the holder's components are used.
	Ref<Ray> 敌人检测射线;
	Ref<Stats> 攻击者属性;
	Ref<BasicMoveNode> 移动节点;
	Ref<AnimationPlayer> 动画播放器; // the player of the weapon's own clips

	bool 自动攻击启用 = true;
	Vec2 固定偏移{12, -7};
	bool 自动挂到持有者图形节点 = true; // true: the weapon moves and turns with the holder's graphics
	bool 图形素材默认朝左 = false;
	int 挂载显示层级 = 0;

	bool 启用惯性拖拽 = false;
	double 最大拖拽距离 = 6;
	double 拖拽速度上限 = 120, 静止判定速度 = 3; // the holder's speed, in px/s
	double 拖拽平滑速度 = 10, 回正平滑速度 = 18; // 1/s; higher values follow faster

	void ready() override;
	FIELDS(武器摆位, Node, 敌人检测射线, 攻击者属性, 移动节点, 动画播放器, 自动攻击启用, 固定偏移,
	       自动挂到持有者图形节点, 图形素材默认朝左, 挂载显示层级, 启用惯性拖拽, 最大拖拽距离, 拖拽速度上限,
	       静止判定速度, 拖拽平滑速度, 回正平滑速度)

protected:
	// --- In each fixed step
	void 冷却计时(double delta);
	void 更新朝向();
	void 更新位置(double delta);

	// --- Attacks
	// False while the weapon is attacking, while a skill moves the weapon, and while the holder can't attack. A holder
	// who is only hurt can attack here.
	bool 可以开始攻击() const;
	// Chooses one of the weapon's clips at random by their weights; empty if there is none to play.
	Id 选择攻击动画() const;
	// Stops the clip and returns the weapon to its resting pose.
	void 收势();
	// The layers that the weapon may hit.
	std::uint32_t 获取攻击遮罩() const;
	// The attack data that all hits of this weapon have in common.
	Record 武器攻击数据(Id 攻击类型, std::int64_t 普通攻击编号) const;

	// True if the weapon is a child of the holder's graphics, so it is flipped with them when he turns.
	bool 已挂载() const;

	Ref<武器> _武器;
	Ref<战斗者> _持有者; // null: the component does nothing
	double _当前朝向 = 1;
	double _自动攻击冷却剩余时间 = 0;
	bool _技能动作锁定 = false;

private:
	void 挂到手上();
	void 翻转();
	Vec2 基础位置() const;
	double 持有者朝向() const;

	Vec2 _武器原始缩放{1, 1};
};
