#pragma once
#include "code/武器/攻击目标.h"
#include "objects/character/状态敌人.h"

class Area;
class Particles;

// A small enemy without a weapon. It hops forward until somebody stands before it, leaps at him, hits him once, and
// bounces back to where it came from.
class 史莱姆 : public 状态敌人 {
public:
	enum State : int { 前进, 撞击, 受伤, 死亡 }; // derived classes add states of their own

	史莱姆() : 状态敌人(受伤, 死亡) {}
	// Throws the slime over other enemies, so that they don't pile up.
	void 抛出(double 方向, double 水平速度, double 弹起速度);

	Ref<Area> 跳击触发范围;  // used to find targets if the slime has no ray
	Ref<Particles> 撞击特效; // drops that fly where it bumps into somebody

	// --- The slam, in px, px/s and seconds
	double 撞击基础伤害 = 5, 撞击击退值 = 120;
	double 撞击攻击间隔 = 1.45; // from the end of one slam to the next
	double 前冲水平速度 = 220, 前冲弹起速度 = -220;
	double 回弹水平速度 = 180, 回弹弹起速度 = -150;
	double 撞击命中半径 = 18; // the radius of the target is added

	void ready() override;
	void transition_state(int from, int to) override;
	void tick_physics(int state, double delta) override;
	FIELDS(史莱姆, 状态敌人, 跳击触发范围, 撞击特效, 撞击基础伤害, 撞击击退值, 撞击攻击间隔, 前冲水平速度, 前冲弹起速度,
	       回弹水平速度, 回弹弹起速度, 撞击命中半径)

protected:
	int 选择状态(int state) override;
	void 中断动作() override { _reset_slam_state(); }
	void 死亡时() override;
	void 播放死亡音效() const override;
	bool _should_play_idle_animation() const override;

	// --- Slams
	virtual void _start_slam_state();
	virtual void _reset_slam_state(); // call this after an interrupted slam: the next one may start immediately
	void _finish_slam_cycle(); // call this after a finished slam: the next one has to wait for 撞击攻击间隔
	void 待停止撞击();
	Record 构建撞击攻击数据(double 方向);

	// --- Targets
	std::optional<目标数据> 选择撞击目标(); // the nearest target around the slime
	void 撞击目标设定(const 目标数据& 目标) { _撞击目标 = 目标; }
	std::optional<Vec2> 获取当前撞击目标位置() const;
	virtual double _get_hurt_box_hit_radius(const HurtBox* 受击区域) const;

	目标数据 _撞击目标;

private:
	enum class 撞击阶段枚举 : std::uint8_t { 未激活, 前冲, 回弹 };

	bool 可以撞击();
	std::optional<目标数据> 前方目标();
	void 推进撞击();
	void 撞上(Vec2 目标位置);
	void 开始回弹();
	double 回弹时间() const; // seconds that the bounce lasts
	double 前进方向() const; // towards the heroes
	void 结束抛出();

	std::optional<std::uint32_t> _抛出前遮罩; // collision mask to restore when the thrown slime lands; otherwise empty
	double _撞击冷却剩余时间 = 0;
	撞击阶段枚举 _撞击阶段 = 撞击阶段枚举::未激活;
	Vec2 _撞击起点, _撞击上一帧位置;
	bool _本次撞击已命中 = false;
};
