#include "objects/character/紫菱龙.h"
#include "code/audio/sound_manager.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/命中几何.h"
#include "code/战斗/敌人招式.h"
#include "code/特效/敌人特效.h"
#include "code/状态系统/status_data.h"
#include "engine/core/mixed_in_fields.h"
#include "engine/physics/ray.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(紫菱龙, mixed_in_fields<紫菱龙, 喷火字段>(), mixed_in_fields<紫菱龙, 紫菱龙阶段字段>(),
              field_range("半血前灼烧时间", 0, 60), field_range("半血后灼烧时间", 0, 60),
              field_range("撞击冷却", 0.05, 60), field_range("撞击伤害", 0, 999999), field_range("撞击击退值", 0, 3000),
              field_range("撞击最大距离", 16, 2000), field_range("撞击停止距离", 0, 500),
              field_range("撞击位移时间", 0.03, 5), field_range("普通攻击冷却", 0, 60),
              field_range("普通攻击伤害", 0, 999999), field_range("普通攻击击退值", 0, 3000),
              field_range("普通攻击命中时间", 0.01, 5), field_range("普通攻击动作时间", 0.02, 5),
              field_range("头部晃动角度", -180, 180))

static constexpr double 喷火循环音量 = -2, 喷火音效淡出时间 = 0.08; // dB, s

void 紫菱龙::ready() {
	状态敌人::ready();
	播放音效("SFX_BOSS_DRAGON_INTRO", 800, 0.03);
	if (!远程攻击范围) 远程攻击范围 = child<Area>("远程攻击范围");
	if (!撞击检测射线) 撞击检测射线 = child<Ray>("撞击检测线");
	if (!头部视觉节点) 头部视觉节点 = 图形节点;
	_阶段.准备();
	if (移动节点) {
		移动节点->控制模式 = ControlMode::AUTO_ROLE;
		移动节点->自动职业类型 = AutoRole::ARCHER;
	}
	if (头部视觉节点) {
		_头部基础位置 = 头部视觉节点->position();
		_头部基础旋转 = 头部视觉节点->rotation();
	}
	if (远程攻击范围) 远程攻击范围->set_watches(true);
	if (Ray* 射线 = 撞击检测射线.get()) {
		射线->enabled = 射线->meets_bodies = 射线->meets_areas = true;
		if (射线->mask <= layers::World) 射线->mask = 获取攻击遮罩(); // the ray still has its default mask
		_撞击射线基础目标 = 射线->target;
		撞击射线转向();
	}
}

void 紫菱龙::exit() { 中断动作(); }

// --- States

int 紫菱龙::选择状态(int state) {
	if (state == 受伤) return 前进;
	if (state != 前进) return _动作.剩余时间 > 0 ? state : 前进;
	const bool 起手完成 = 近战起手完成();
	if (_撞击冷却剩余时间 <= 0 && 起手完成 && 撞击目标()) return 撞击;
	if (前方目标()) return 起手完成 && _普通攻击冷却剩余时间 <= 0 ? 普通攻击 : 前进;
	return _喷火冷却剩余时间 <= 0 && 射程内有目标() ? 喷火 : 前进;
}

void 紫菱龙::transition_state(int from, int to) {
	if (to != 死亡) 结束动作(from); // death interrupts it, without the closing sound of the fire
	状态敌人::transition_state(from, to);
	if (to == 喷火) 开始喷火();
	if (to == 撞击) 开始撞击();
	if (to == 普通攻击) 开始普通攻击();
}

void 紫菱龙::tick_physics(int state, double delta) {
	for (double* 冷却 : {&_喷火冷却剩余时间, &_撞击冷却剩余时间, &_普通攻击冷却剩余时间})
		*冷却 = std::max(*冷却 - delta, 0.0);
	_阶段.更新(delta);
	撞击射线转向();
	状态敌人::tick_physics(state, delta);
	if (state == 前进) 更新待机动画状态();
	// When a hero comes close, 近战起手完成 starts the dragon's wait. It is called here for this effect, not for its
	// result.
	if (state == 前进 || state == 受伤) return void(近战起手完成());
	_动作.剩余时间 = std::max(_动作.剩余时间 - delta, 0.0);
	if (state == 撞击) 推进撞击();
	if (state == 普通攻击 && _动作.剩余时间 <= 普通攻击动作时间 - 普通攻击命中时间) 动作普通攻击命中();
}

std::string 紫菱龙::状态名称(int state) const {
	auto 名称 = enum_names(State());
	return std::size_t(state) < 名称.size() ? 名称[std::size_t(state)].name.str() : std::to_string(state);
}

bool 紫菱龙::_should_play_idle_animation() const {
	return !_待进入受伤状态 && _动作.剩余时间 <= 0 && 状态敌人::_should_play_idle_animation();
}

void 紫菱龙::死亡时() { _阶段.结束(); }

void 紫菱龙::播放死亡音效() const { 播放音效("SFX_BOSS_DRAGON_DEATH", 800, 0.02); }

void 紫菱龙::进入半血() {
	播放音效("SFX_BOSS_DRAGON_PHASE2", 500, 0.02);
	_喷火冷却剩余时间 *= _阶段.技能冷却倍率();
	_撞击冷却剩余时间 *= _阶段.技能冷却倍率();
	写调试日志("进入精英半血二阶段");
}

// --- Targets

std::optional<目标数据> 紫菱龙::射线目标(Ray* 射线) {
	if (!射线 || !射线->refresh()) return {};
	auto 目标 = 建立目标(射线->met(), *this);
	return 目标 && 目标->受击区域 ? 目标 : std::nullopt;
}

std::optional<目标数据> 紫菱龙::撞击目标() {
	auto 目标 = 射线目标(撞击检测射线.get());
	return 目标 ? 目标 : 前方目标();
}

bool 紫菱龙::射程内有目标() {
	if (!远程攻击范围) return 前方目标().has_value();
	auto 可烧 = [this](auto& 碰到的) { return 碰到的受击框(碰到的.alive(), *this) && 仍存活(碰到的.get()); };
	return std::ranges::any_of(远程攻击范围->areas(), 可烧) || std::ranges::any_of(远程攻击范围->bodies(), 可烧);
}

bool 紫菱龙::近战起手完成() {
	auto 目标 = 撞击目标();
	return 目标 && 节奏.update_agility_opening_wait_for_target(0, 查找属性(目标->受击区域.get()));
}

std::uint32_t 紫菱龙::获取攻击遮罩() const {
	if (攻击遮罩) return 攻击遮罩;
	if (敌人检测射线 && 敌人检测射线->mask) return 敌人检测射线->mask;
	return 远程攻击范围 && 远程攻击范围->mask() ? 远程攻击范围->mask() : layers::HeroHurtBoxes;
}

double 紫菱龙::攻击方向() const { return 移动节点 && 移动节点->获取朝向符号() < 0 ? -1 : 1; }

void 紫菱龙::撞击射线转向() {
	if (撞击检测射线) 撞击检测射线->target = {std::abs(_撞击射线基础目标.x) * 攻击方向(), _撞击射线基础目标.y};
}

// --- Actions

void 紫菱龙::开始动作(State 哪个, double 时间, const 目标数据& 目标) {
	_动作 = {时间, 时间, 目标.受击区域, 目标.位置节点};
	if (移动节点) 移动节点->设置事件锁定(true);
	写调试日志("开始动作: %s", 状态名称(哪个).c_str());
}

void 紫菱龙::结束动作(int 哪个) {
	if (哪个 != 喷火 && 哪个 != 撞击 && 哪个 != 普通攻击) return;
	if (哪个 == 喷火) 停止喷火音效(true);
	if (哪个 == 撞击 && 受击框) 受击框->设置临时碰撞禁用(false);
	if (移动节点) 移动节点->设置事件锁定(false);
	_动作 = {};
}

// Called when the dragon is hit, stunned, killed or removed. An action that hasn't hit by now doesn't hit any more.
void 紫菱龙::中断动作() {
	停止喷火音效(false);
	_动作 = {};
	if (受击框) 受击框->设置临时碰撞禁用(false);
	if (auto 尾迹 = std::exchange(_撞击尾迹, {}); 尾迹.alive()) 尾迹->stop_following();
	_头部补间.stop();
	if (头部视觉节点) {
		头部视觉节点->set_position(_头部基础位置);
		头部视觉节点->set_rotation(_头部基础旋转);
	}
	if (移动节点) 移动节点->设置事件锁定(false);
}

HitResult 紫菱龙::击中目标(double 基础伤害, double 击退值) {
	if (std::exchange(_动作.已命中, true) || !_动作.目标受击框.alive()) return {};
	const 敌人招式::特殊一击 一击{
	    .伤害 = _阶段.攻击伤害(基础伤害), .击退值 = 击退值, .方向 = 攻击方向(), .强制击退 = true};
	Record 攻击数据 = 敌人招式::攻击数据(*this, 一击);
	return _动作.目标受击框->受到武器伤害(攻击数据);
}

// --- Fire

void 紫菱龙::开始喷火() {
	开始动作(喷火, 喷火动作时间);
	_喷火冷却剩余时间 = 喷火冷却 * _阶段.技能冷却倍率();
	播放音效("SFX_BOSS_DRAGON_FIRE_START", 250, 0.02, 敌人招式::身上位置(*this, 喷火口偏移, 攻击方向()));
	if (auto 声音 = singleton<SoundManager>(*this))
		_喷火循环音效 = 声音->play_sfx_attached("SFX_BOSS_DRAGON_FIRE_LOOP", *this, true, 喷火循环音量);
	::喷火(*this, *this,
	       {.朝向 = 攻击方向(),
	        .伤害 = _阶段.攻击伤害(喷火伤害),
	        .灼烧时间 = _阶段.半血() ? 半血后灼烧时间 : 半血前灼烧时间,
	        .攻击遮罩 = 获取攻击遮罩()});
}

void 紫菱龙::停止喷火音效(bool 有尾音) {
	auto 循环 = std::exchange(_喷火循环音效, {});
	auto 声音 = 循环.alive() ? singleton<SoundManager>(*this) : nullptr;
	if (!声音) return;
	声音->stop_sfx_player(循环.get(), 喷火音效淡出时间);
	if (有尾音) 播放音效("SFX_BOSS_DRAGON_FIRE_END", 200, 0.02);
}

// --- The charge. At its end the dragon hits the target that was chosen at its start

void 紫菱龙::开始撞击() {
	auto 目标 = 撞击目标();
	if (!目标) return;
	开始动作(撞击, 撞击位移时间, *目标);
	_撞击冷却剩余时间 = 撞击冷却 * _阶段.技能冷却倍率();
	if (受击框) 受击框->设置临时碰撞禁用(true);
	播放音效("SFX_BOSS_DRAGON_CHARGE", 250, 0.03);

	// The dragon doesn't charge past its target: behind the heroes it would walk away from them.
	const Vec2 起点 = world_position();
	const double 距离 = 目标->位置节点->world_position().x - 起点.x, 方向 = 距离 == 0 ? 攻击方向() : 距离 < 0 ? -1 : 1;
	_撞击起点X = 起点.x;
	_撞击终点X = 起点.x + 方向 * std::clamp(std::abs(距离) - 撞击停止距离, 0.0, 撞击最大距离);

	const double 比例 = 最大缩放(*this);
	auto 尾迹 = 放出特效<撞击尾迹特效>(撞击尾迹特效场景, 特效世界(*this), 起点, {比例, 比例});
	if (尾迹)
		尾迹->setup_dragon_charge_follow_trail(
		    {.目标 = this, .方向 = {方向, 0}, .持续时间 = 撞击位移时间, .视觉比例 = 比例});
	_撞击尾迹 = 尾迹;
}

void 紫菱龙::推进撞击() {
	if (_动作.时间 <= 0) return;
	const double 进度 = eased(Ease::QuadOut, 1 - _动作.剩余时间 / _动作.时间);
	move_until_contact({lerp(_撞击起点X, _撞击终点X, 进度) - world_position().x, 0});
	if (_动作.剩余时间 > 0) return;
	Ref<HurtBox> 受击区域 = _动作.目标受击框;
	const HitResult 结果 = 击中目标(撞击伤害, _阶段.撞击击退(撞击击退值));
	if (受击区域.alive()) _阶段.撞中(*受击区域, 结果);
}

// --- The bite

void 紫菱龙::开始普通攻击() {
	auto 目标 = 前方目标();
	if (!目标) return;
	开始动作(普通攻击, 普通攻击动作时间, *目标);
	_普通攻击冷却剩余时间 = 普通攻击冷却;
	头部前探();
}

void 紫菱龙::头部前探() {
	_头部补间.stop();
	Node2D* 头部 = 头部视觉节点.get();
	if (!头部) return;
	const Vec2 最大{std::max(std::abs(普攻视觉最大位移.x), 1.0), std::max(std::abs(普攻视觉最大位移.y), 1.0)};
	const Vec2 前探{std::clamp(普攻视觉位移.x, -最大.x, 最大.x) * 攻击方向(),
	                std::clamp(普攻视觉位移.y, -最大.y, 最大.y)};
	const double 转动 = 头部晃动角度 * std::numbers::pi / 180 * 攻击方向();
	const double 返回时间 = std::max(普通攻击动作时间 - 普通攻击命中时间, 0.01);
	头部->set_position(_头部基础位置);
	_头部补间 = tween(*this);
	_头部补间.to(*头部, "position", _头部基础位置 + 前探, 普通攻击命中时间).ease(Ease::BackOut);
	if (普攻视觉使用旋转) _头部补间.to(*头部, "rotation", _头部基础旋转 + 转动, 普通攻击命中时间).ease(Ease::BackOut);
	_头部补间.then().to(*头部, "position", _头部基础位置, 返回时间).ease(Ease::SineOut);
	if (普攻视觉使用旋转) _头部补间.to(*头部, "rotation", _头部基础旋转, 返回时间).ease(Ease::SineOut);
}

void 紫菱龙::动作普通攻击命中() {
	if (_动作.时间 <= 0 || _动作.已命中 || 当前状态() != 普通攻击) return;
	播放音效("SFX_BOSS_DRAGON_BITE", 120, 0.04);
	Vec2 烟雾处 = 敌人招式::身上位置(*this, 普攻烟雾偏移, 攻击方向());
	if (const Node2D* 目标 = _动作.目标位置节点.alive(); 目标 && 普攻烟雾使用目标中点)
		烟雾处 = lerp(world_position(), 目标->world_position(), 0.5);
	const double 比例 = 最大缩放(*this);
	if (auto 烟雾 = 放出特效<撕咬烟雾特效>(普攻烟雾特效场景, 特效世界(*this), 烟雾处, {比例, 比例}))
		烟雾->setup_dragon_attack_smoke({攻击方向(), 0});
	击中目标(普通攻击伤害, 普通攻击击退值);
}
