/*
 * Unlocks the priest's skills as his health falls and runs them with one-shot timers. The health
 * signal only sets flags, and fixed acts on them in the next physics step. Fire and orbs exclude
 * each other, share one lock on weapon and movement, and replace the base class's step while they
 * last. The waves of warriors run beside them on their own timer. A stun, death and leaving the
 * tree end fire and orbs through 结束动作.
 */
#include "objects/character/哥布林祭祀.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/在场.h"
#include "code/战斗/战斗层.h"
#include "code/战斗/敌人招式.h"
#include "code/武器/基础远程武器节点.h"
#include "code/状态系统/status_data.h"
#include "engine/core/mixed_in_fields.h"
#include "engine/physics/ray.h"
#include "engine/time/timer.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(哥布林祭祀, mixed_in_fields<哥布林祭祀, 喷火字段>(), field_range("喷火解锁生命比例", 0.05, 0.95),
              field_range("喷火接近距离", 0, 600), field_range("喷火接近纵向容差", 0, 200),
              field_range("喷火灼烧时间", 0, 30), field_range("召唤解锁生命比例", 0.05, 0.95),
              field_range("召唤间隔", 0.1, 30), field_range("召唤轮数", 1, 20), field_range("每轮召唤数量", 1, 10),
              field_range("连发解锁生命比例", 0.05, 0.95), field_range("连发法球数量", 1, 20),
              field_range("连发法球间隔", 0.05, 5), field_range("连发冷却", 0.1, 30),
              field_range("首次受击伤害倍率", 0, 1), field_range("首次受击减伤时间", 0.1, 30))

namespace {
constexpr Id 动作锁定来源 = "goblin_priest_skill";
// Distance of the first warrior from him, and gap between the warriors, in px. Used only outside a run: in a run
// Event_system decides where they enter.
constexpr double 战士距离 = 80, 战士间距 = 28;
constexpr Vec2 落空瞄准点{200, -20};

void 启动(const Ref<Timer>& 计时器, double 时间) {
	if (计时器) 计时器->start(时间);
}
void 停止(const Ref<Timer>& 计时器) {
	if (计时器) 计时器->stop();
}
// A missing timer counts as not ready. Only the first breath of fire, which a flag requests, does
// without this test.
bool 已冷却(const Ref<Timer>& 计时器) { return 计时器 && !计时器->running(); }
}

哥布林祭祀::哥布林祭祀() {
	喷火冷却 = 6;
	喷火伤害 = 30;
	喷火击退值 = 821;
	喷火长度 = 333;
	喷火半高 = 26;
	喷火口偏移 = {5, -18};
}

void 哥布林祭祀::ready() {
	敌人::ready();
	using 到时 = void (哥布林祭祀::*)();
	// Timers with nullptr have no callback; the code only asks whether they are running.
	const std::pair<Ref<Timer>, 到时> 全部[] = {
	    {喷火冷却计时器, nullptr},
	    {喷火动作计时器, &哥布林祭祀::结束喷火},
	    {召唤间隔计时器, &哥布林祭祀::召唤一轮},
	    {连发间隔计时器, &哥布林祭祀::发射法球},
	    {连发冷却计时器, nullptr},
	    {首次受击减伤计时器, nullptr},
	};
	for (auto& [计时器, 做] : 全部) {
		if (!计时器) continue;
		计时器->once = 计时器->fixed_time = true;
		if (做) 计时器->timeout.connect(*this, 做);
	}
	if (!属性节点) return;
	属性节点->血量变化.connect(*this, &哥布林祭祀::_on_priest_health_changed);
	// Covers the health he starts with: at 50% and the default shares, fire and warriors are
	// unlocked at once.
	_on_priest_health_changed(属性节点->血量, 属性节点->最大血量);
}

void 哥布林祭祀::_on_priest_health_changed(double 当前血量, double 最大血量) {
	if (_已死亡 || 当前血量 <= 0 || 最大血量 <= 0) return;
	double 比例 = 当前血量 / 最大血量;
	// True only the first time a share is reached, and healing doesn't lock the skill again. One
	// blow from full health down to 25% unlocks all three by default.
	auto 解锁 = [&](bool& 已解锁, double 门槛) { return 比例 <= 门槛 && !std::exchange(已解锁, true); };
	if (解锁(_喷火已解锁, 喷火解锁生命比例)) _首次喷火待触发 = true;
	if (解锁(_召唤已解锁, 召唤解锁生命比例)) _首轮召唤待触发 = true;
	解锁(_连发已解锁, 连发解锁生命比例);
}

void 哥布林祭祀::fixed(double delta) {
	if (_已死亡) return;
	if (std::exchange(_首轮召唤待触发, false)) 召唤一轮(); // warriors come even while he is stunned
	if (是否处于控制状态()) {
		// Ends the skill first, then lets the base class handle the stun below.
		结束动作();
	} else if (_正在喷火 || _正在连发 || 尝试动作()) {
		return;
	}
	敌人::fixed(delta);
}

bool 哥布林祭祀::尝试动作() {
	// The pending first breath is tested first and needs neither a finished cooldown nor a hero
	// nearby. Fire goes before orbs.
	if (std::exchange(_首次喷火待触发, false) || (_喷火已解锁 && 已冷却(喷火冷却计时器) && 近处有英雄()))
		return 开始喷火(), true;
	return _连发已解锁 && 已冷却(连发冷却计时器) && 开始连发();
}

// --- Functions that his skills share

void 哥布林祭祀::锁定动作() {
	if (武器控制节点) {
		武器控制节点->停止攻击并重置();
		武器控制节点->设置技能动作锁定(true);
	}
	if (移动节点) 移动节点->设置控制锁定来源(动作锁定来源, true);
}

void 哥布林祭祀::解锁动作() {
	// Each skill clears its own flag before it calls this; otherwise the lock would stay on.
	if (_正在喷火 || _正在连发) return;
	if (武器控制节点) 武器控制节点->设置技能动作锁定(false);
	if (移动节点) 移动节点->设置控制锁定来源(动作锁定来源, false);
}

double 哥布林祭祀::面向英雄() {
	auto 英雄 = 在场英雄<战斗者>(*tree()).最近(world_position());
	double 朝向 = 英雄 ? 朝向点(英雄->world_position()) : 移动节点 && 移动节点->获取朝向符号() < 0 ? -1 : 1;
	if (移动节点) 移动节点->设置朝向符号(朝向);
	return 朝向;
}

// --- Fire

bool 哥布林祭祀::近处有英雄() const {
	// By default a rectangle of 240 by 96 px with him at its centre.
	Vec2 距离{喷火接近距离, 喷火接近纵向容差};
	return 在场英雄<战斗者>(*tree()).矩形内({world_position() - 距离, 距离 * 2}).第一个();
}

void 哥布林祭祀::开始喷火() {
	_正在喷火 = true;
	锁定动作();
	// Counted from the start of the breath, whereas the cooldown of the orbs begins after the last
	// one.
	启动(喷火冷却计时器, std::max(喷火冷却, 0.1));
	启动(喷火动作计时器, 喷火动作时间);
	std::uint32_t 遮罩 = 敌人检测射线 ? 敌人检测射线->mask : layers::HeroHurtBoxes;
	喷火(*this, *this, {.朝向 = 面向英雄(), .伤害 = 喷火伤害, .灼烧时间 = 喷火灼烧时间, .攻击遮罩 = 遮罩});
	// Without the timer nothing would call 结束喷火, and he would stay locked.
	if (!喷火动作计时器) 结束喷火();
}

void 哥布林祭祀::结束喷火() {
	if (!std::exchange(_正在喷火, false)) return;
	停止(喷火动作计时器);
	解锁动作();
}

// --- Warriors

void 哥布林祭祀::召唤一轮() {
	if (_已死亡 || _已召唤轮数 >= 召唤轮数) return;
	_已召唤轮数++;
	for (int 序号 = 0; 序号 < 每轮召唤数量; 序号++) 召唤战士(序号);
	// Each wave starts the timer for the next. With 5 waves, 5 s apart, the last comes 20 s after
	// the first.
	if (_已召唤轮数 < 召唤轮数) 启动(召唤间隔计时器, 召唤间隔);
}

void 哥布林祭祀::召唤战士(int 序号) {
	auto 位置 = 敌人招式::入场位置(*this);
	// The first two warriors stand 80 and 108 px in front of him.
	if (!位置) 位置 = world_position() + Vec2{面向英雄() * (战士距离 + 序号 * 战士间距), 0};
	敌人招式::召唤(*this, 哥布林战士场景, *位置, {.缩放 = 召唤缩放});
}

// --- Orbs

bool 哥布林祭祀::开始连发() {
	if (!dynamic_cast<基础远程武器节点*>(武器控制节点.get())) return false;
	_正在连发 = true;
	_已发射法球 = 0;
	锁定动作();
	// The first orb leaves at once, so 4 orbs with gaps of 0.3 s take 0.9 s.
	发射法球();
	return true;
}

void 哥布林祭祀::发射法球() {
	auto 武器 = dynamic_cast<基础远程武器节点*>(武器控制节点.get());
	if (!_正在连发 || _已死亡) return;
	if (!武器) return 结束连发();
	double 朝向 = 面向英雄();
	// The weapon's own choice comes first, then the nearest hero, then a point in front of him,
	// mirrored when he faces left.
	auto 目标 = 武器->_pick_attack_target();
	if (!目标) 目标 = 武器->_build_target_payload(在场英雄<战斗者>(*tree()).最近(world_position()));
	if (!目标) 目标 = 目标数据{.位置 = world_position() + 落空瞄准点 * Vec2{朝向, 1}};
	武器->当前攻击重置();
	武器->当前攻击目标设定(*目标);
	武器->_fire_projectile(true);
	// Without the interval timer the series ends after one orb.
	if (++_已发射法球 >= 连发法球数量 || !连发间隔计时器) return 结束连发();
	启动(连发间隔计时器, 连发法球间隔);
}

void 哥布林祭祀::结束连发() {
	if (!std::exchange(_正在连发, false)) return;
	停止(连发间隔计时器);
	启动(连发冷却计时器, 连发冷却);
	解锁动作();
}

// --- Less damage after the first hit

double 哥布林祭祀::裁决最终承伤(const Record&, const HitResult&, double 候选伤害) {
	double 伤害 = std::max(候选伤害, 0.0);
	if (伤害 == 0 || !属性节点 || 属性节点->是否完全免伤()) return 伤害;
	// The timer starts before it is checked, so the first hit is itself reduced: 40 becomes 20.
	// Hits without damage don't use this up, and the timer is started only once.
	if (!std::exchange(_已受首击, true)) 启动(首次受击减伤计时器, 首次受击减伤时间);
	bool 减伤中 = 首次受击减伤计时器 && 首次受击减伤计时器->running();
	return 减伤中 ? 伤害 * 首次受击伤害倍率 : 伤害;
}

// --- His death

void 哥布林祭祀::开始死亡流程(const Record& 攻击数据) {
	结束动作();
	敌人::开始死亡流程(攻击数据);
}

void 哥布林祭祀::exit() { 结束动作(); }

void 哥布林祭祀::结束动作() {
	结束喷火();
	结束连发();
}
