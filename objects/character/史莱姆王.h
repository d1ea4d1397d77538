#pragma once
#include "code/战斗/穿过对手.h"
#include "engine/system/random.h"
#include "engine/time/tween.h"
#include "objects/character/史莱姆.h"

class PackedScene;
class 主角色;

// The boss of the slimes. He slams like all slimes, and also leaps onto the nearest hero, however far away. During the
// leap all heroes lose sight of him. At half his health he splits: he throws out a group of slimes, and from then on
// more of them at intervals. While he leaps or splits, hits neither push nor interrupt him, but a stun does. Locks and
// collision masks are always restored after a leap or split, even if it was interrupted.
class 史莱姆王 : public 史莱姆 {
public:
	static constexpr int 跳击状态 = 4, 分裂状态 = 5; // in addition to those of State

	void 禁用身体碰撞(bool 穿过地面 = false) override;
	// Switches collisions between him and his target on again, as soon as the two no longer overlap.
	void 恢复跳击实体碰撞() { _穿过对手.结束(); }

	// --- The leap, in s, px and px/s
	double 跳击冷却 = 20;
	double 跳击伤害倍率 = 1.5, 跳击击退值 = 900;
	double 跳击最高点 = 120; // px above his place or the target's, whichever is higher
	double 跳击额外命中半径 = 24, 跳击最大水平速度 = 900;

	// --- The split, and what he throws out
	double 分裂生命比例 = 0.5, 分裂动作时间 = 0.7;
	// Seconds between two summons, and the chance that he summons one normal slime instead of two small ones.
	double 周期召唤冷却 = 13, 周期召唤普通史莱姆概率 = 0.5;
	Res<PackedScene> 普通史莱姆场景, 迷你史莱姆场景;
	Vec2 普通史莱姆召唤缩放{3, 3}, 迷你史莱姆召唤缩放{3, 3};
	double 召唤出生前方偏移 = 12, 召唤出生上方偏移 = 10;
	// In each pair: the speed of the first slime in a group, and how much faster each following slime is.
	double 召唤抛出水平速度 = 240, 召唤抛出速度间隔 = 42;
	double 召唤抛出上抛速度 = -340, 召唤上抛速度间隔 = 38;
	double 召唤最小向上比例 = 0.18;

	bool 强化 = false;
	double 强化周期召唤冷却 = 1.7, 强化周期召唤普通史莱姆概率 = 0.3;

	// --- Particles when he takes off, lands and summons
	Ref<Particles> 起跳特效, 落地特效, 召唤特效;

	void ready() override;
	void exit() override;
	void transition_state(int from, int to) override;
	void tick_physics(int state, double delta) override;
	FIELDS(史莱姆王, 史莱姆, 跳击冷却, 跳击伤害倍率, 跳击击退值, 跳击最高点, 跳击额外命中半径, 跳击最大水平速度,
	       分裂生命比例, 分裂动作时间, 周期召唤冷却, 周期召唤普通史莱姆概率, 普通史莱姆场景, 迷你史莱姆场景,
	       普通史莱姆召唤缩放, 迷你史莱姆召唤缩放, 召唤出生前方偏移, 召唤出生上方偏移, 召唤抛出水平速度,
	       召唤抛出速度间隔, 召唤抛出上抛速度, 召唤上抛速度间隔, 召唤最小向上比例, 强化, 强化周期召唤冷却,
	       强化周期召唤普通史莱姆概率, 起跳特效, 落地特效, 召唤特效)

protected:
	int 选择状态(int state) override;
	void 中断动作() override;
	void 播放死亡音效() const override { 播放音效("SFX_BOSS_SLIMEKING_DEATH", 500); }
	bool 不受打断(int state) const override { return state == 跳击状态 || state == 分裂状态; }
	void _on_stats_dead() override;
	void _start_slam_state() override;
	void _reset_slam_state() override;
	double _get_hurt_box_hit_radius(const HurtBox* 受击区域) const override;

private:
	// --- The leap
	void 开始王者跳击();
	void 推进跳击();
	void 尝试跳击命中(Vec2 起点, Vec2 终点);
	void 取消跳击();
	void 按住主角色();
	void 放开主角色();

	// --- The split
	void 检查分裂(double 血量, double 最大血量);
	void 开始分裂();
	void 推进分裂(double delta);
	void 取消分裂(bool 允许重试);
	Vec2 图形缩放(Vec2 倍率 = {1, 1}) const;
	void 启用周期召唤();
	double 当前召唤冷却() const;
	void 周期召唤();
	void 抛出史莱姆(bool 迷你, int 序号);

	double _跳击冷却剩余时间 = 0;
	Ref<HurtBox> _跳击目标受击框;
	Vec2 _跳击上一帧位置;
	bool _跳击已命中 = false, _跳击状态完成 = false;
	Id _跳击失去目标来源标识;
	std::vector<Ref<主角色>> _跳击失去目标角色引用;
	穿过对手 _穿过对手{*this}; // lets him pass through the target of his leap or slam

	bool _分裂待触发 = false, _分裂已触发 = false;
	bool _分裂已生成 = false, _分裂状态完成 = false;
	double _分裂经过时间 = 0;
	Tween _分裂补间;
	Vec2 _图形基础缩放{1, 1};

	bool _周期召唤已启用 = false;
	double _周期召唤冷却剩余时间 = 0;
	Random _召唤随机;
};
