/*
 * Lets an elite repeat each shot after a short delay. The weapon's signal stores the target and
 * starts a timer, whose timeout fires again. A hit that hurts, death or leaving the tree drops the
 * waiting shot.
 */
#include "objects/character/哥布林长老.h"
#include "code/战斗/stats.h"
#include "code/战斗/命中几何.h"
#include "code/战斗/攻击键.h"
#include "code/战斗/行动限制.h"
#include "code/武器/基础远程武器节点.h"
#include "code/特效/敌人特效.h"
#include "engine/time/timer.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(哥布林长老, field_range("双发解锁生命比例", 0.05, 0.95), field_range("双发间隔", 0.05, 3))

void 哥布林长老::ready() {
	敌人::ready();
	// Ordinary elders connect nothing, so they never get a second orb.
	if (!是否精英 || !属性节点) return;
	if (第二发计时器) {
		第二发计时器->once = true;
		第二发计时器->fixed_time = true;
		第二发计时器->timeout.connect(*this, &哥布林长老::射出第二发);
	}
	if (auto 武器 = 远程武器()) 武器->投射物已发射.connect(*this, &哥布林长老::准备第二发);
	属性节点->血量变化.connect(*this, &哥布林长老::检查血量);
	检查血量(属性节点->血量, 属性节点->最大血量);
}

基础远程武器节点* 哥布林长老::远程武器() const { return dynamic_cast<基础远程武器节点*>(武器控制节点.get()); }

void 哥布林长老::检查血量(double 血量, double 最大血量) {
	// Stays unlocked even if he is healed later.
	if (血量 > 0 && 血量 < 最大血量 * 双发解锁生命比例) _双发已解锁 = true;
}

// --- The second orb

void 哥布林长老::准备第二发(const 目标数据& 目标) {
	// _正在补射 keeps the second orb, which the weapon may announce like the first, from asking for a
	// third.
	if (!_双发已解锁 || _正在补射 || _第二发目标 || !第二发计时器 || 已死亡()) return;
	_第二发目标 = 目标;
	_连发特效 = 附上特效(连发特效场景, 连发特效挂点.get());
	第二发计时器->start(双发间隔);
}

void 哥布林长老::射出第二发() {
	// The target is taken out first, so the next normal shot can prepare a new one even if this
	// one is dropped.
	auto 目标 = std::exchange(_第二发目标, {});
	auto 武器 = 远程武器();
	if (!目标 || !武器 || 获取行动限制(行动枚举::攻击)) return;
	// If the target is gone, the weapon chooses somebody else, or shoots at the old place.
	if (!目标仍存活(*目标)) 目标 = 目标数据{{}, {}, 目标->位置};
	_正在补射 = true;
	武器->当前攻击重置();
	武器->当前攻击目标设定(*目标);
	武器->_fire_projectile();
	_正在补射 = false;
}

void 哥布林长老::取消第二发() {
	if (第二发计时器) 第二发计时器->stop();
	_第二发目标.reset();
	if (auto 特效 = std::exchange(_连发特效, {}); 特效.alive()) 特效->free_later();
}

// --- Interruptions

void 哥布林长老::处理受击反馈(const Record& 攻击数据, const HitResult& 结果) {
	if (_第二发目标 && (结果.最终伤害 > 0 || 攻击数据.get(攻击键::强制击退反馈))) 取消第二发();
	敌人::处理受击反馈(攻击数据, 结果);
}

void 哥布林长老::开始死亡流程(const Record& 攻击数据) {
	取消第二发();
	敌人::开始死亡流程(攻击数据);
}

void 哥布林长老::exit() { 取消第二发(); }
