#include "objects/character/史莱姆.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "code/战斗/命中几何.h"
#include "code/战斗/敌人招式.h"
#include "engine/draw/particles.h"
#include "engine/physics/physics.h"
#include "engine/physics/ray.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(史莱姆, field_range("撞击基础伤害", 0, 999999), field_range("撞击击退值", 0, 999999),
              field_range("撞击攻击间隔", 0, 10), field_range("前冲水平速度", 0, 3000),
              field_range("前冲弹起速度", -3000, 0), field_range("回弹水平速度", 0, 3000),
              field_range("回弹弹起速度", -3000, 0), field_range("撞击命中半径", 1, 128))

static constexpr Vec2 弹开速度{130, -190};

void 史莱姆::ready() {
	状态敌人::ready();
	if (!跳击触发范围) 跳击触发范围 = child<Area>("远程攻击范围");
	if (移动节点) {
		移动节点->控制模式 = ControlMode::AUTO_ROLE;
		移动节点->自动职业类型 = AutoRole::WARRIOR;
	}
	禁用武器攻击();
}

// --- States

int 史莱姆::选择状态(int state) {
	switch (state) {
	case 前进:
	case 受伤: return 可以撞击() ? 撞击 : 前进;
	case 撞击: return _撞击阶段 == 撞击阶段枚举::未激活 ? 前进 : 撞击;
	}
	return state;
}

void 史莱姆::transition_state(int from, int to) {
	if (from == 撞击) _reset_slam_state();
	状态敌人::transition_state(from, to);
	if (to == 撞击) _start_slam_state();
}

void 史莱姆::tick_physics(int state, double delta) {
	if (_抛出前遮罩 && state != 死亡 && on_floor()) 结束抛出();
	_撞击冷却剩余时间 = std::max(_撞击冷却剩余时间 - delta, 0.0);
	状态敌人::tick_physics(state, delta);
	if (state == 撞击) return 推进撞击();
	if (state == 死亡) return;
	// The wait before the first slam starts as soon as a new opponent is seen.
	if (auto 目标 = 前方目标(); 目标 && 目标->受击区域)
		节奏.update_agility_opening_wait_for_target(0, 查找属性(目标->受击区域.get()));
}

double 史莱姆::前进方向() const { return 移动节点 ? 移动节点->获取前进符号() : 1; }

void 史莱姆::死亡时() { 待停止撞击(); }

void 史莱姆::播放死亡音效() const { 播放音效("SFX_ENEMY_SLIME_DEATH", 80); }

// --- Being thrown

void 史莱姆::抛出(double 方向, double 水平速度, double 弹起速度) {
	if (!移动节点) return;
	if (!_抛出前遮罩) _抛出前遮罩 = mask();
	set_mask(mask() & ~layers::EnemyBodies);
	移动节点->开始跳击(方向, 水平速度, 弹起速度);
}

// A slime that lands on another enemy bounces off again, away from the heroes, until it lands on a free place.
void 史莱姆::结束抛出() {
	auto 挡着 = [&](const Ref<Body>& 同类) { return 同类->mask() & layer(); };
	if (!shapes().empty() && (*_抛出前遮罩 & layers::EnemyBodies)) {
		const Shape& 形状 = *shapes()[0];
		auto 脚下 = tree()->physics().bodies_in(形状.outline(), 形状.world_transform(),
		                                        {.mask = layers::EnemyBodies, .asker = this});
		if (移动节点 && std::ranges::any_of(脚下, 挡着)) return 移动节点->开始跳击(-前进方向(), 弹开速度.x, 弹开速度.y);
	}
	set_mask(*std::exchange(_抛出前遮罩, {}));
}

bool 史莱姆::_should_play_idle_animation() const {
	if (_待进入受伤状态 || _撞击阶段 != 撞击阶段枚举::未激活) return false;
	return !移动节点 || !(移动节点->是否正在跳击() || 移动节点->是否正在走路摇晃());
}

// --- Slams

bool 史莱姆::可以撞击() {
	if (_撞击冷却剩余时间 > 0 || _撞击阶段 != 撞击阶段枚举::未激活 || !移动节点) return false;
	if (!on_floor()) return false; // a thrown slime can't slam until it has landed
	auto 目标 = 前方目标();
	return 目标 && 目标->受击区域 && 节奏.update_agility_opening_wait_for_target(0, 查找属性(目标->受击区域.get()));
}

void 史莱姆::_start_slam_state() {
	auto 目标 = 前方目标();
	if (!目标 || !移动节点) return _reset_slam_state();
	撞击目标设定(*目标);
	_撞击起点 = _撞击上一帧位置 = world_position();
	_本次撞击已命中 = false;
	_撞击阶段 = 撞击阶段枚举::前冲;
	移动节点->开始跳击(朝向点(目标->位置), 前冲水平速度, 前冲弹起速度);
	// The slime doesn't leap while an event holds it. It then waits for the usual interval, instead of trying again in
	// every step.
	if (!移动节点->是否正在跳击()) _finish_slam_cycle();
}

void 史莱姆::推进撞击() {
	if (_撞击阶段 == 撞击阶段枚举::未激活) return;
	if (!移动节点) return _finish_slam_cycle();
	Vec2 位置 = world_position();
	bool 已落地 = !移动节点->是否正在跳击();
	if (_撞击阶段 == 撞击阶段枚举::前冲) {
		auto 目标位置 = 获取当前撞击目标位置();
		double 半径 = 撞击命中半径 + _get_hurt_box_hit_radius(_撞击目标.受击区域.get());
		if (目标位置 && 经过(_撞击上一帧位置, 位置, *目标位置, 半径))
			撞上(*目标位置);
		else if (!目标位置 || 已落地)
			开始回弹();
	} else if (已落地) {
		移动节点->结束跳击并停在();
		移动节点->设置朝向符号(前进方向()); // it has flown backwards until now
		_finish_slam_cycle();
	}
	_撞击上一帧位置 = 位置;
}

void 史莱姆::撞上(Vec2 目标位置) {
	if (std::exchange(_本次撞击已命中, true)) return;
	播放音效("SFX_ENEMY_SLIME_BUMP", 80);
	if (撞击特效) 撞击特效->restart();
	if (HurtBox* 受击区域 = _撞击目标.受击区域.get()) {
		Record 攻击数据 = 构建撞击攻击数据(朝向点(目标位置));
		受击区域->受到武器伤害(攻击数据);
	}
	// Reflected damage may have interrupted the slam. The slime still bounces off and waits for the usual interval.
	if (_撞击阶段 != 撞击阶段枚举::前冲) _撞击冷却剩余时间 = 撞击攻击间隔 + 回弹时间();
	开始回弹();
}

void 史莱姆::开始回弹() {
	_撞击阶段 = 撞击阶段枚举::回弹;
	if (移动节点) 移动节点->开始跳击(朝向点(_撞击起点), 回弹水平速度, 回弹弹起速度, true);
}

double 史莱姆::回弹时间() const { return 2 * std::abs(回弹弹起速度) / Physics::gravity; }

void 史莱姆::_finish_slam_cycle() {
	_撞击冷却剩余时间 = 撞击攻击间隔;
	_reset_slam_state();
}

void 史莱姆::_reset_slam_state() {
	_撞击阶段 = 撞击阶段枚举::未激活;
	_撞击目标 = {};
	_本次撞击已命中 = false;
}

void 史莱姆::待停止撞击() {
	if (移动节点) 移动节点->结束跳击并停在();
	_reset_slam_state();
}

Record 史莱姆::构建撞击攻击数据(double 方向) {
	return 敌人招式::攻击数据(*this, {.伤害 = 撞击基础伤害, .击退值 = 撞击击退值, .方向 = 方向});
}

// --- Targets

std::optional<目标数据> 史莱姆::前方目标() {
	if (!敌人检测射线) return 选择撞击目标();
	敌人检测射线->refresh();
	return 建立目标(敌人检测射线->met(), *this);
}

std::optional<目标数据> 史莱姆::选择撞击目标() {
	if (!跳击触发范围) return {};
	return 范围内最近目标(*跳击触发范围, world_position(), [this](Node2D* 碰到的) { return 建立目标(碰到的, *this); });
}

std::optional<Vec2> 史莱姆::获取当前撞击目标位置() const {
	if (!目标仍存活(_撞击目标)) return {};
	if (_撞击目标.受击区域) return 受击点(*_撞击目标.受击区域);
	return _撞击目标.位置节点 ? _撞击目标.位置节点->world_position() : _撞击目标.位置;
}

double 史莱姆::_get_hurt_box_hit_radius(const HurtBox* 受击区域) const { return 受击区域 ? 形状半径(*受击区域) : 0; }
