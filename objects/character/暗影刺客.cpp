/*
 * Puts a dash in front of the ordinary behaviour of 敌人. fixed tries it in each step, and the base
 * class acts only when no dash is running or starting. 移动节点 carries him to a point beside the hero
 * and reports back to 到达, which strikes and then clears the state. Hits, stuns and death go
 * through 取消突击 instead, which clears the state without a strike.
 */
#include "objects/character/暗影刺客.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/在场.h"
#include "code/战斗/敌人招式.h"
#include "code/武器/武器组件.h"
#include "code/特效/敌人特效.h"
#include "engine/physics/ray.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(暗影刺客, field_range("突击最大次数", 1, 10), field_range("突击冷却", 0, 30),
              field_range("突击持续时间", 0.01, 1), field_range("突击停靠距离", 0, 64),
              field_range("突击伤害", 0, 9999), field_range("突击击退值", 0, 9999), field_range("突击命中距离", 0, 96))

namespace {
constexpr Id 位移来源 = "暗影刺客突击";
constexpr double 命中高度差 = 48;
constexpr int 音效间隔 = 180; // ms
constexpr double 音高范围 = 0.04;

// The living hero to whom a body or a hurt box belongs; null if there is none.
战斗者* 活着的英雄(Node* 碰到的) {
	// Tries the node itself, then its parent, because a hurt box is a child of its hero. A dead
	// hero ends the search with null.
	for (Node* 谁 : {碰到的, 碰到的 ? 碰到的->parent() : nullptr})
		if (auto 英雄 = dynamic_cast<战斗者*>(谁); 英雄 && 英雄->in_group(分组::主角色))
			return 仍存活(英雄) ? 英雄 : nullptr;
	return nullptr;
}
}

void 暗影刺客::enter() {
	敌人::enter();
	if (!远程攻击范围) 远程攻击范围 = child<Area>("远程攻击范围");
	if (!近战检测射线) 近战检测射线 = 敌人检测射线;
}

void 暗影刺客::exit() { 结束特效(); }

void 暗影刺客::fixed(double delta) {
	_冷却剩余时间 = std::max(_冷却剩余时间 - delta, 0.0);
	if (_正在突击 && !移动节点) 结束突击(); // without 移动节点 no callback would end the dash
	if (!_正在突击 && !尝试突击()) 敌人::fixed(delta);
}

// --- Choosing a target

bool 暗影刺客::近处有英雄() {
	if (!近战检测射线) return false;
	近战检测射线->refresh();
	return 活着的英雄(近战检测射线->met());
}

战斗者* 暗影刺客::查找突击目标() const {
	if (!远程攻击范围) return nullptr;
	战斗者* 最近的 = nullptr;
	double 最近距离 = 在场条件::无穷;
	auto 比较 = [&](Node* 看见的) {
		战斗者* 英雄 = 活着的英雄(看见的);
		if (!英雄) return;
		// Only the horizontal distance counts when targets are compared; the height is tested at
		// the strike.
		double 距离 = std::abs(英雄->world_position().x - world_position().x);
		if (距离 < 最近距离) 最近的 = 英雄, 最近距离 = 距离;
	};
	for (auto& 身体 : 远程攻击范围->bodies()) 比较(身体.alive());
	for (auto& 区域 : 远程攻击范围->areas()) 比较(区域.alive());
	return 最近的;
}

// --- The dash

bool 暗影刺客::尝试突击() {
	if (_已使用次数 >= 突击最大次数 || _冷却剩余时间 > 0 || !可以跃起()) return false;
	if (武器控制节点 && 武器控制节点->是否正在攻击()) return false;
	if (近处有英雄()) return false;
	战斗者* 英雄 = 查找突击目标();
	if (!英雄 || !英雄->受击框 || 隔着敌人(*this, *英雄)) return false;

	Vec2 位置 = world_position();
	double 距离 = 英雄->world_position().x - 位置.x;
	// Exactly at the hero's x there is no side to choose, so he dashes the way he faces.
	if (距离 == 0) 距离 = 移动节点->获取朝向符号();
	double 方向 = 距离 < 0 ? -1 : 1;
	// He stops short of the hero at his own height. With the default 18 px and a hero at x 300, he
	// lands at 282 coming from the left and at 318 from the right.
	Vec2 落点{英雄->world_position().x - 方向 * 突击停靠距离, 位置.y};
	// Called at the end of the dash, and also if something stops him on the way. He strikes if the hero is near enough.
	auto 停下 = [自己 = Ref(this)] {
		if (自己) 自己->到达();
	};
	// A refused dash returns before anything is counted, so it costs neither a use nor the
	// cooldown.
	if (!移动节点->开始特殊位移(位移来源, 落点, 突击持续时间, 停下, 停下)) return false;

	_正在突击 = true;
	_方向 = 方向;
	_目标 = 英雄;
	_已使用次数++;
	_冷却剩余时间 = 突击冷却;
	for (Id 音效 : {Id("SFX_ENEMY_ASSASSIN_VANISH"), Id("SFX_ENEMY_ASSASSIN_RUSH")}) 播放音效(音效, 音效间隔, 音高范围);
	_特效 = 放出特效<暗影突击特效>(突击特效场景, parent(), 位置);
	if (_特效) _特效->开始暗影突击(*this, 突击持续时间, 方向);
	return true;
}

void 暗影刺客::到达() {
	if (!_正在突击) return;
	尝试命中();
	结束突击();
}

void 暗影刺客::尝试命中() {
	// The hero may have died or vanished during the dash.
	if (!仍存活(_目标.get()) || !_目标->受击框) return;
	Vec2 距离 = _目标->world_position() - world_position();
	if (std::abs(距离.x) > 突击命中距离 || std::abs(距离.y) > 命中高度差) return;
	Record 攻击数据 =
	    敌人招式::攻击数据(*this, {.伤害 = 突击伤害, .击退值 = 突击击退值, .方向 = _方向, .强制击退 = true});
	_目标->受击框->受到武器伤害(攻击数据);
}

void 暗影刺客::结束突击() {
	结束特效();
	_正在突击 = false;
	_方向 = 1;
	_目标 = nullptr;
}

void 暗影刺客::结束特效() {
	if (auto 特效 = std::exchange(_特效, {}); 特效.alive()) 特效->结束暗影突击();
}

// --- Interruptions. An interrupted dash ends without a strike

void 暗影刺客::取消突击() {
	if (!_正在突击) return;
	// Must come before 取消特殊位移: its callback may call 到达, which then finds no dash running and
	// doesn't strike.
	结束突击();
	if (移动节点) 移动节点->取消特殊位移(位移来源);
}

void 暗影刺客::处理受击反馈(const Record& 攻击数据, const HitResult& 结果) {
	取消突击();
	敌人::处理受击反馈(攻击数据, 结果);
}

void 暗影刺客::设置控制状态来源(Id 来源标识, bool 是否启用) {
	敌人::设置控制状态来源(来源标识, 是否启用);
	// Only a control state that begins cancels the dash, not one that ends.
	if (是否启用) 取消突击();
}

void 暗影刺客::开始死亡流程(const Record& 攻击数据) {
	取消突击();
	敌人::开始死亡流程(攻击数据);
}
