/*
 * Moves an arrow through its states: flight, fall, landing, fading and the return to the pool,
 * with being stuck in a body as a separate state. A launch fills one record with everything that
 * belongs to this flight, and each fixed step acts on the state stored there. Damage is dealt at
 * most once per flight, on contact or when the flight time runs out. Landing stops the fixed
 * steps, and a routine does the rest. Settings from the launch configuration take precedence over
 * the arrow's own fields.
 */
#include "code/武器/arrow_projectile.h"
#include "code/audio/sound_manager.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "engine/draw/particles.h"
#include "engine/time/routines.h"
#include "engine/time/tween.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(ArrowProjectile, field_range("重量", 0, 100), field_range("单位重量速度贡献", -2000, 2000),
              field_range("单位重量抛物线高度贡献", -2000, 2000), field_range("最小飞行速度", 1, 4000),
              field_range("最小抛物线高度", 0, 2000), field_range("最短飞行时间", 0.05, 5),
              field_range("锁定落点命中半径", 0, 200), field_range("默认飞行重力", 0, 5000),
              field_range("命中坠落水平保留比例", 0, 1), field_range("命中坠落最小下落速度", 0, 1000),
              field_range("坠落重力", 0, 5000), field_range("兜底地面Y", -5000, 5000),
              field_range("落地表面回退距离", 0, 40), field_range("落地停留时间", 0, 10), field_range("淡出时间", 0, 5),
              field_range("箭身半厚度", 0, 10), field_range("命中直接掉落概率", 0, 1),
              field_range("命中反弹系数", 0, 1), field_range("命中切向保留比例", 0, 1),
              field_range("最大反弹速度", 0, 1000), field_range("命中后重力", 1, 5000),
              field_range("命中表面间隙", 0, 20), field_range("最大翻转角速度", 0, 1440),
              field_range("翻转阻尼", 0, 10), field_range("插地最小倾角", 0, 90), field_range("插地最小速度", 0, 1000),
              field_range("箭尖插地深度", 0, 10), field_range("插身最大偏角", 1, 44), field_range("正面插身概率", 0, 1),
              field_range("箭尖插身深度", 0, 10), field_range("插身停留时间", 0.1, 5),
              field_range("头顶区域比例", 0, 0.5), field_range("头顶平行角度", 0, 45))

void ArrowProjectile::ready() { set_fixed_enabled(false); }

// --- Launch

void ArrowProjectile::初始化投射物(const 投射物配置& 配置) {
	// A pooled arrow still carries data of its last flight. This must come before the lines that
	// fill the record.
	_飞行 = {};
	接受目标(配置);
	auto 英雄 = dynamic_cast<主角色*>(_发射者.get());
	_飞行.游侠箭 = 英雄 && 英雄->获取存档角色标识() == 角色标识::游侠;
	_飞行.锁定目标位置 = 配置.锁定目标位置;

	Vec2 起点 = 配置.起点.value_or(world_position()), 给定目标 = 配置.目标位置.value_or(起点);
	_目标位置 = 配置.锁定目标位置 ? 给定目标 : 获取当前目标位置(给定目标);
	set_world_position(起点);
	应用弹道配置(配置, 起点);
	_飞行.状态 = 运行状态::飞行;
	更新速度朝向();
	// The arrow has jumped to its start, so it must not be drawn gliding there from its old place.
	reset_interpolation();
	配置武器尾迹(配置.武器尾迹场景);
	set_fixed_enabled(true);
}

void ArrowProjectile::应用弹道配置(const 投射物配置& 配置, Vec2 起点) {
	// A given velocity is used as it is; the arrow's weight and arc settings then play no part.
	if (配置.初始速度) {
		_飞行.速度 = *配置.初始速度;
		_飞行.飞行重力 = std::max(配置.飞行重力.value_or(默认飞行重力), 0.0);
		_飞行.最大飞行时间 = std::max(配置.最大飞行时间.value_or(0), 最短飞行时间);
	} else
		应用自身弹道(配置, 起点);

	_飞行.坠落重力 = std::max(配置.坠落重力.value_or(坠落重力), 0.0);
	_飞行.地面检测遮罩 = 配置.地面检测遮罩.value_or(地面检测遮罩);
	_飞行.兜底地面Y = 配置.兜底地面Y.value_or(兜底地面Y);
	_飞行.落地表面回退距离 = std::max(配置.落地表面回退距离.value_or(落地表面回退距离), 0.0);
	_飞行.落地停留时间 = std::max(配置.落地停留时间.value_or(落地停留时间), 0.0);
	_飞行.淡出时间 = std::max(配置.淡出时间.value_or(淡出时间), 0.0);
}

// Computes an arc: after `时间` the arrow is at the target, and halfway it is `高度` px above the straight line.
void ArrowProjectile::应用自身弹道(const 投射物配置& 配置, Vec2 起点) {
	// With the default fields, weight 1 and no extras, the speed is 160 px/s and the height 28 px.
	// A target 320 px away at the same level is reached in 2 s. Gravity becomes 8 * 28 / 4 = 56
	// and the upward speed 56. After 1 s the arrow has risen 56 - 28 = 28 px.
	double 飞行速度 = std::max(重量 * 单位重量速度贡献 + 配置.额外飞行速度, 最小飞行速度);
	double 高度 = 配置.平射 ? std::max(配置.平射抛物线高度, 0.0)
	                        : std::max(重量 * 单位重量抛物线高度贡献 + 配置.额外抛物线高度, 最小抛物线高度);
	// The lower limit also keeps the divisions below from dividing by zero when the arrow starts
	// at its target.
	double 时间 = std::max(起点.distance_to(_目标位置) / std::max(飞行速度, 1.0), 最短飞行时间);
	_飞行.最大飞行时间 = 时间;
	_飞行.飞行重力 = 8 * 高度 / (时间 * 时间);
	_飞行.速度 = (_目标位置 - 起点) / 时间 - Vec2{0, _飞行.飞行重力 * 时间 / 2};
}

// --- Flight

void ArrowProjectile::fixed(double delta) {
	switch (_飞行.状态) {
	case 运行状态::飞行: 更新飞行(delta); break;
	case 运行状态::坠落: 更新坠落(delta); break;
	case 运行状态::插身: 更新插身(delta); break;
	default: break;
	}
	// Runs after the step, so the trail stops in the same step in which the flight ends.
	if (_飞行.状态 != 运行状态::飞行) 停止武器尾迹();
}

ArrowProjectile::一段路 ArrowProjectile::推进(double delta, double 重力) {
	// Exact for constant gravity, so the arc doesn't depend on the length of a step. The old
	// velocity is needed here; it changes only afterwards.
	Vec2 起点 = world_position(), 终点 = 起点 + _飞行.速度 * delta + Vec2{0, 重力 * delta * delta / 2};
	_飞行.速度.y += 重力 * delta;
	return {起点, 终点};
}

void ArrowProjectile::更新速度朝向() {
	if (_飞行.速度.length_squared() > 0.001) set_rotation(_飞行.速度.angle());
}

void ArrowProjectile::更新飞行(double delta) {
	_飞行.已飞行时间 += delta;
	if (!_飞行.锁定目标位置) _目标位置 = 获取当前目标位置(_目标位置);
	if (启用命中反弹) return 更新碰撞飞行(delta);

	auto [起点, 终点] = 推进(delta, _飞行.飞行重力);
	// A fighter takes precedence over the ground if both lie on the way of this step.
	if (HurtBox* 命中 = 检测飞行段命中(起点, 终点)) {
		set_world_position(终点);
		结算命中伤害(命中);
		return 开始坠落(true);
	}
	if (auto 落点 = 检测地面命中(起点, 终点)) return 落地到位置(*落点);
	set_world_position(终点);
	更新速度朝向();
	if (!飞行结束()) return;
	// The time is up without a contact: the arrow's own target is still hurt if it is near enough.
	结算命中伤害();
	开始坠落(false);
}

// The tolerance keeps rounding errors in the summed time from adding one more step.
bool ArrowProjectile::飞行结束() const { return _飞行.已飞行时间 >= _飞行.最大飞行时间 - TimePassed::rounding; }

HurtBox* ArrowProjectile::获取当前受击区域() const {
	HurtBox* 区域 = _目标受击区域.get();
	if (!区域 || !_飞行.游侠箭) return 区域;
	bool 存在 = !区域->freeing() && 区域->parent() && !区域->parent()->freeing();
	return 存在 && 区域->属性节点 && 区域->属性节点->是否存活() ? 区域 : nullptr;
}

// An arrow without a locked place follows its target, so it counts as near at any distance.
bool ArrowProjectile::目标仍在落点内() const {
	return !_飞行.锁定目标位置 || 获取当前目标位置(_目标位置).distance_to(_目标位置) <= 锁定落点命中半径;
}

void ArrowProjectile::结算命中伤害(HurtBox* 命中受击区域) {
	if (_飞行.已结算伤害) return;
	// A box that was really met is used directly. Without one, a target that has moved too far
	// away gives null, and the arrow misses.
	HurtBox* 区域 = 命中受击区域 || !目标仍在落点内() ? 命中受击区域 : 获取当前受击区域();
	if (!区域 || !可命中(*区域)) return;
	// Set before the damage is dealt, so that anything this triggers can't make the arrow hurt
	// twice.
	_飞行.已结算伤害 = true;
	检查插身命中结果(区域->受到武器伤害(_攻击数据));
	播放命中音效();
}

void ArrowProjectile::播放命中音效() { 播放音效(*this, "SFX_PROJECTILE_ARROW_HIT", world_position(), 0, 0, 45); }

// --- Falling, landing and returning to the pool

void ArrowProjectile::开始坠落(bool 是否命中后坠落) {
	if (_飞行.状态 == 运行状态::落地 || _飞行.状态 == 运行状态::淡出) return;
	_飞行.状态 = 运行状态::坠落;
	if (是否命中后坠落) {
		_飞行.速度.x *= 命中坠落水平保留比例;
		// y points down, so this makes even a rising arrow drop at once.
		_飞行.速度.y = std::max(_飞行.速度.y, 命中坠落最小下落速度);
	}
	// Without any fall gravity the arrow would keep floating; it takes that of its flight, or at
	// least 1.
	if (approximately_equal(_飞行.坠落重力, 0)) _飞行.坠落重力 = std::max(_飞行.飞行重力, 1.0);
	更新速度朝向();
}

void ArrowProjectile::更新坠落(double delta) {
	constexpr double 最长坠落时间 = 10; // s; an arrow that falls for longer has no ground below it
	_飞行.已坠落时间 += delta;
	if (_飞行.已坠落时间 > 最长坠落时间) return 归还到对象池();
	if (启用命中反弹) return 更新碰撞坠落(delta);

	auto [起点, 终点] = 推进(delta, _飞行.坠落重力);
	if (auto 落点 = 检测地面命中(起点, 终点)) return 落地到位置(*落点);
	set_world_position(终点);
	更新速度朝向();
}

void ArrowProjectile::落地到位置(Vec2 落点, std::optional<Vec2> 接触本地点) {
	// Landing twice would start a second fading routine.
	if (_飞行.状态 == 运行状态::落地 || _飞行.状态 == 运行状态::淡出) return;
	// Only an arrow that tumbled after a hit can lie flat. It sticks if its angle and speed allow
	// that; other arrows are just moved back along their flight direction.
	bool 翻滚 = 启用命中反弹 && _飞行.命中后翻转, 插地 = 翻滚 && 是否能够插地(接触本地点), 平躺 = 翻滚 && !插地;
	// Read before the velocity is cleared below; an arrow at rest uses its rotation instead.
	Vec2 飞行方向 = _飞行.速度.length_squared() > 0.001 ? _飞行.速度.normalized() : 朝向();
	if (插地)
		set_world_position(落点 - 箭尖偏移() + Vec2{0, 箭尖插地深度});
	else if (!平躺)
		set_world_position(落点 - 飞行方向 * _飞行.落地表面回退距离);
	if (箭头图形) 箭头图形->set_visible(平躺);

	_飞行.速度 = {};
	_飞行.翻转角速度 = 0;
	_飞行.状态 = 运行状态::落地;
	set_fixed_enabled(false);
	start(落地后淡出(平躺 ? std::optional(落点) : std::nullopt));
}

Task<> ArrowProjectile::落地后淡出(std::optional<Vec2> 平躺落点) {
	if (平躺落点) {
		constexpr double 半圈 = std::numbers::pi;
		// Rounds to the nearest half turn, so the arrow lies down by the shorter way: 100 degrees
		// becomes 180, 80 becomes 0.
		double 倾斜 = rotation(), 平躺 = std::round(倾斜 / 半圈) * 半圈;
		贴地转动(倾斜, *平躺落点);
		auto 躺下 = tween(*this);
		躺下.run(倾斜, 平躺, 0.14, [this, 落点 = *平躺落点](double 角度) { 贴地转动(角度, 落点); });
		躺下.ease(Ease::QuadOut);
		if (!co_await wait_for(躺下)) co_return;
	}
	if (_飞行.落地停留时间 > 0 && !co_await wait_seconds(_飞行.落地停留时间)) co_return;
	_飞行.状态 = 运行状态::淡出;
	if (_飞行.淡出时间 > 0) {
		auto 淡出 = tween(*this).to("tint.a", 0, _飞行.淡出时间).ease(Ease::SineOut);
		if (!co_await wait_for(淡出)) co_return;
	}
	归还到对象池();
}

void ArrowProjectile::归还到对象池() { 投射物池::收回(*this); }

void ArrowProjectile::重置对象池状态() {
	set_fixed_enabled(false);
	停止武器尾迹();
	接受目标({});
	_飞行 = {};
	// The launch doesn't reset this flag, because it is set before it. Without this line the next
	// user of the arrow would inherit it.
	_允许穿过非锁定受击框 = false;
	if (箭头图形) 箭头图形->set_visible(true);
	// Undoes the fading; otherwise the next flight would be invisible.
	tint.a = 1;
	set_rotation(0);
	set_visible(false);
}

// --- Trail

// Keeps the present trail if it was made from the same scene.
void ArrowProjectile::配置武器尾迹(const Res<PackedScene>& 场景) {
	// Freed at once, so that the reference is empty and the next step can make a new trail.
	if (_武器尾迹 && (!场景 || 场景->path().empty() || _武器尾迹->scene_path() != 场景->path())) _武器尾迹->free_now();
	if (!_武器尾迹 && 场景)
		if (auto 尾迹 = 场景->make<Node2D>()) _武器尾迹 = add(std::move(尾迹));
	if (!_武器尾迹) return;
	_武器尾迹->set_position(箭尾局部偏移);
	_武器尾迹发射中 = true;
	for (Node* 子 : _武器尾迹->children())
		if (auto 粒子 = dynamic_cast<Particles*>(子)) 粒子->restart();
}

void ArrowProjectile::停止武器尾迹() {
	// Acts once per launch. The trail node stays, so a later launch with the same scene can
	// restart it.
	if (!std::exchange(_武器尾迹发射中, false) || !_武器尾迹) return;
	for (Node* 子 : _武器尾迹->children())
		if (auto 粒子 = dynamic_cast<Particles*>(子)) 粒子->set_emitting(false);
}
