#include "objects/character/史莱姆.h"
#include "code/audio/sound_manager.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "code/战斗/在场.h"
#include "code/战斗/攻击键.h"
#include "engine/draw/particles.h"
#include "engine/physics/physics.h"
#include "engine/physics/ray.h"
#include "engine/system/log.h"
#include "engine/time/animation_player.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(史莱姆, field_range("撞击基础伤害", 0, 999999), field_range("撞击击退值", 0, 999999),
              field_range("撞击攻击间隔", 0, 10), field_range("前冲水平速度", 0, 3000),
              field_range("前冲弹起速度", -3000, 0), field_range("回弹水平速度", 0, 3000),
              field_range("回弹弹起速度", -3000, 0), field_range("撞击命中半径", 1, 128))

static constexpr Vec2 弹开速度{130, -190};

void 史莱姆::ready() {
	敌人::ready();
	if (!跳击触发范围) 跳击触发范围 = child<Area>("远程攻击范围");
	if (!状态机) 状态机 = child<StateMachine>("StateMachine");
	if (移动节点) {
		移动节点->控制模式 = ControlMode::AUTO_ROLE;
		移动节点->自动职业类型 = AutoRole::WARRIOR;
	}
	禁用武器攻击();
}

void 史莱姆::播放音效(Id 音效标识, int 最小间隔毫秒) const {
	if (auto 声音 = singleton<SoundManager>(*this)) 声音->play_sfx_at(音效标识, world_position(), 0, 0, 最小间隔毫秒);
}

// --- States

int 史莱姆::get_next_state(int state) {
	if (!属性节点) return state;
	auto 限制 = 获取行动限制(行动枚举::攻击);
	if (限制.原因 == 限制原因枚举::死亡) return 死亡;
	if (限制) return 受伤;
	switch (state) {
	case 前进:
	case 受伤: return 可以撞击() ? 撞击 : 前进;
	case 撞击: return _撞击阶段 == 撞击阶段枚举::未激活 ? 前进 : 撞击;
	}
	return state;
}

void 史莱姆::transition_state(int from, int to) {
	if (输出状态调试)
		log_info("[史莱姆][%s] 状态 %d -> %d (%s)", name().c_str(), from, to,
		         获取行动限制(行动枚举::攻击).说明().c_str());
	if (from == 撞击) _reset_slam_state();
	switch (to) {
	case 前进: return 更新待机动画状态();
	case 撞击: return _start_slam_state();
	case 受伤: _待进入受伤状态 = false; return 播放受伤动画();
	case 死亡: return 进入死亡();
	}
}

void 史莱姆::tick_physics(int state, double delta) {
	if (_抛出前遮罩 && state != 死亡 && on_floor()) 结束抛出();
	_撞击冷却剩余时间 = std::max(_撞击冷却剩余时间 - delta, 0.0);
	节奏.tick_agility_engagement(delta);
	if (state == 撞击) return 推进撞击();
	if (state == 死亡) return;
	// Whoever is seen for the first time has a moment before the first slam.
	if (auto 目标 = 前方目标(); 目标 && 目标->受击区域)
		节奏.update_agility_opening_wait_for_target(0, 查找属性(目标->受击区域.get()));
	// Another hit starts the animation anew.
	if (state == 受伤 && std::exchange(_待进入受伤状态, false)) 播放受伤动画();
}

double 史莱姆::前进方向() const { return 移动节点 ? 移动节点->获取前进符号() : 1; }

void 史莱姆::进入死亡() {
	if (std::exchange(_死亡流程已启动, true)) return;
	播放音效("SFX_ENEMY_SLIME_DEATH", 80);
	_待进入受伤状态 = false;
	待停止撞击();
	开始死亡流程(Record(_最近受击攻击数据));
}

// --- Being thrown

void 史莱姆::抛出(double 方向, double 水平速度, double 弹起速度) {
	if (!移动节点) return;
	if (!_抛出前遮罩) _抛出前遮罩 = mask();
	set_mask(mask() & ~layers::EnemyBodies);
	移动节点->开始跳击(方向, 水平速度, 弹起速度);
}

// One that comes down on a fellow bounces off him, away from the heroes, until it has a place of its own.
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

// --- Being hit

void 史莱姆::处理受击反馈(const Record& 攻击数据, const HitResult& 结果) {
	记录最近受击数据(攻击数据);
	if (_已死亡) return;
	if (结果.是否死亡) {
		_待进入受伤状态 = false;
	} else if (结果.最终伤害 > 0 || 攻击数据.get(攻击键::强制击退反馈)) {
		应用受击击退(攻击数据);
		待进入受伤状态();
	}
}

void 史莱姆::_进入控制状态表现() {
	待进入受伤状态();
	敌人::_进入控制状态表现();
}

void 史莱姆::待进入受伤状态() {
	待机打断();
	_reset_slam_state();
	_待进入受伤状态 = true;
}

void 史莱姆::待机打断() {
	if (动画播放器 && 动画播放器->current() == 受伤动画) 动画播放器->stop();
}

bool 史莱姆::_should_play_idle_animation() const {
	if (_待进入受伤状态 || _撞击阶段 != 撞击阶段枚举::未激活) return false;
	return !移动节点 || !(移动节点->是否正在跳击() || 移动节点->是否正在走路摇晃());
}

// --- Slams

bool 史莱姆::可以撞击() {
	if (_撞击冷却剩余时间 > 0 || _撞击阶段 != 撞击阶段枚举::未激活 || !移动节点) return false;
	if (!on_floor()) return false; // nobody leaps off while he is still thrown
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
	// An event holds it. It tries again later, not at once and for ever.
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
		移动节点->设置朝向符号(前进方向()); // it flew backwards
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
	// It may have been struck back.
	if (_撞击阶段 == 撞击阶段枚举::前冲) 开始回弹();
}

void 史莱姆::开始回弹() {
	_撞击阶段 = 撞击阶段枚举::回弹;
	if (移动节点) 移动节点->开始跳击(朝向点(_撞击起点), 回弹水平速度, 回弹弹起速度, true);
}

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

Record 史莱姆::构建撞击攻击数据(double 方向) const {
	Record 数据;
	数据.set(攻击键::基础伤害, 撞击基础伤害);
	数据.set(攻击键::击退值, 撞击击退值);
	数据.set(攻击键::击退方向, 方向);
	数据.set(攻击键::暴击伤害倍率, 2.0);
	数据.set(攻击键::攻击者属性, 属性节点);
	return 数据;
}

// --- Targets

std::optional<目标数据> 史莱姆::前方目标() {
	if (!敌人检测射线) return 选择撞击目标();
	敌人检测射线->refresh();
	return 建立目标(敌人检测射线->met());
}

std::optional<目标数据> 史莱姆::选择撞击目标() {
	if (!跳击触发范围) return {};
	return 范围内最近目标(*跳击触发范围, world_position(), [this](Node2D* 碰到的) { return 建立目标(碰到的); });
}

std::optional<目标数据> 史莱姆::建立目标(Node2D* 碰到的) const {
	if (!碰到的 || 碰到的 == this) return {};
	auto 受击区域 = dynamic_cast<HurtBox*>(碰到的);
	for (Node* 附近 : std::initializer_list<Node*>{碰到的, 碰到的->parent()})
		if (!受击区域 && 附近) 受击区域 = 附近->child<HurtBox>("HurtBox");
	auto 位置节点 = 受击区域 ? dynamic_cast<Node2D*>(受击区域->parent()) : nullptr;
	if (!位置节点) 位置节点 = 碰到的;
	目标数据 目标{受击区域, 位置节点, 受击区域 ? 受击点(*受击区域) : 位置节点->world_position()};
	return 位置节点 == this || !还活着(目标) ? std::nullopt : std::optional(目标);
}

bool 史莱姆::还活着(const 目标数据& 目标) {
	Node* 谁 = 目标.受击区域.get();
	if (!谁) 谁 = 目标.位置节点.get();
	return !谁 || 仍存活(谁);
}

std::optional<Vec2> 史莱姆::获取当前撞击目标位置() const {
	if (!还活着(_撞击目标)) return {};
	if (_撞击目标.受击区域) return 受击点(*_撞击目标.受击区域);
	return _撞击目标.位置节点 ? _撞击目标.位置节点->world_position() : _撞击目标.位置;
}

static const Shape* 开启的形状(const Collider& 谁) {
	for (const Shape* 形状 : 谁.shapes())
		if (形状->enabled()) return 形状;
	return nullptr;
}

Vec2 史莱姆::受击点(const HurtBox& 受击区域) {
	const Shape* 形状 = 开启的形状(受击区域);
	return 形状 ? 形状->world_position() : 受击区域.world_position();
}

double 史莱姆::形状半径(const Collider& 谁) {
	const Shape* 形状 = 开启的形状(谁);
	switch (形状 ? 形状->kind() : ShapeKind::Polygon) {
	case ShapeKind::Rectangle: return 形状->size().length() / 2;
	case ShapeKind::Circle: return 形状->radius();
	case ShapeKind::Capsule: return std::max(形状->radius(), 形状->height() / 2);
	case ShapeKind::Polygon: return 0;
	}
	return 0;
}

double 史莱姆::_get_hurt_box_hit_radius(const HurtBox* 受击区域) const { return 受击区域 ? 形状半径(*受击区域) : 0; }

bool 史莱姆::经过(Vec2 起点, Vec2 终点, Vec2 点, double 半径) {
	Vec2 路 = 终点 - 起点;
	double 长度平方 = 路.length_squared();
	double 位置 = 长度平方 > 0.001 ? std::clamp((点 - 起点).dot(路) / 长度平方, 0.0, 1.0) : 1;
	return (起点 + 路 * 位置).distance_to(点) <= std::max(半径, 0.001);
}
