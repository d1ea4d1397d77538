/*
 * Watches the enemy's health and starts the rage once it falls below the set share. The rage then
 * adds multipliers, a status and an effect, while a timer drains health; 结束 takes all of this
 * back. Healing doesn't end it.
 */
#include "code/战斗/血怒.h"
#include "code/战斗/stats.h"
#include "code/战斗/敌人.h"
#include "code/特效/敌人特效.h"
#include "code/状态系统/status_controller.h"
#include "code/状态系统/status_data.h"
#include "engine/time/timer.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(血怒字段, field_range("血怒触发生命比例", 0.05, 0.95), field_range("血怒敏捷倍率", 1, 10),
              field_range("血怒暴击率倍率", 1, 10), field_range("血怒每秒自损", 0, 999999),
              field_range("血怒自损间隔", 0.1, 60))

血怒::血怒(敌人& 主人, 血怒字段& 设置, Id 来源前缀)
    : _主人(主人), _设置(设置), _敏捷来源(来源前缀.str() + "_agility"), _暴击来源(来源前缀.str() + "_critical") {}

void 血怒::准备() {
	Stats* 属性 = _主人.属性节点.get();
	if (!属性) return;
	if (Timer* 计时器 = _设置.血怒自损计时器.get()) {
		计时器->once = false;
		计时器->fixed_time = true;
		计时器->timeout.connect(_主人, [this] { 自损(); });
	}
	属性->血量变化.connect(_主人, [this](double 血量, double 最大血量) { 检查(血量, 最大血量); });
	// The enemy may already be below the threshold, and no health change would report that.
	检查(属性->血量, 属性->最大血量);
}

void 血怒::检查(double 血量, double 最大血量) {
	if (_进行中 || _主人.已死亡() || 血量 <= 0 || 最大血量 <= 0) return;
	// At a share of 0.5, 49 of 100 health starts the rage, but exactly 50 doesn't.
	if (血量 / 最大血量 < _设置.血怒触发生命比例) 开始();
}

void 血怒::开始() {
	// Must be set before the signal and the stat changes: if one of them changes health, 检查 would
	// otherwise start a second rage.
	_进行中 = true;
	爆发();
	Stats& 属性 = *_主人.属性节点;
	属性.设置敏捷倍率来源(_敏捷来源, _设置.血怒敏捷倍率);
	属性.设置暴击率倍率来源(_暴击来源, _设置.血怒暴击率倍率);
	if (_设置.血怒自损计时器) _设置.血怒自损计时器->start(std::max(_设置.血怒自损间隔, 0.1));
	if (_设置.血怒状态) 属性.添加状态(_设置.血怒状态, -1, &_主人);
	_特效 = 附上特效<血怒特效>(_设置.血怒特效场景, &_主人, _设置.血怒特效偏移);
	if (_特效) _特效->开始血怒();
}

// Lowers the health directly, not by a hit: nothing can stop it, and no hurt animation plays.
void 血怒::自损() {
	Stats* 属性 = _主人.属性节点.get();
	if (_进行中 && 属性 && 属性->是否存活()) 属性->设置血量(属性->血量 - _设置.血怒每秒自损);
}

void 血怒::结束() {
	if (!std::exchange(_进行中, false)) return;
	if (_设置.血怒自损计时器) _设置.血怒自损计时器->stop();
	// The effect may already have been freed, hence the check.
	if (auto 特效 = std::exchange(_特效, {}); 特效.alive()) 特效->停止血怒();
	Stats* 属性 = _主人.属性节点.get();
	if (!属性) return;
	属性->移除敏捷倍率来源(_敏捷来源);
	属性->移除暴击率倍率来源(_暴击来源);
	auto 状态 = _主人.child<StatusController>("StatusController");
	if (状态 && _设置.血怒状态) 状态->移除状态(_设置.血怒状态->状态标识);
}
