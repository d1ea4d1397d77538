#include "objects/character/骑士守卫.h"
#include "code/战斗/stats.h"
#include "engine/time/timer.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(骑士守卫, field_range("圣域触发血量比例", 0.01, 1), field_range("圣域单次恢复比例", 0.01, 1),
              field_range("圣域恢复间隔", 0.1, 30), field_range("圣域总恢复次数", 1, 20))

void 骑士守卫::ready() {
	敌人::ready();
	if (!圣域计时器) 圣域计时器 = child<Timer>("圣域计时器");
	if (圣域计时器) {
		圣域计时器->once = false;
		圣域计时器->fixed_time = true;
		圣域计时器->timeout.connect(*this, [this] { _圣域.恢复一次(); });
	}
	if (属性节点) 属性节点->血量变化.connect(*this, &骑士守卫::检查血量);
}

void 骑士守卫::检查血量(double 血量, double 最大血量) {
	if (_圣域已释放 || 已死亡() || 血量 <= 0 || 血量 >= 最大血量 * 圣域触发血量比例) return;
	_圣域已释放 = true;
	_圣域.展开(*this, 圣域计时器.get(), {圣域单次恢复比例, 圣域恢复间隔, 圣域总恢复次数, 圣域特效场景, 圣域特效偏移});
	_圣域.恢复一次();
}

void 骑士守卫::开始死亡流程(const Record& 攻击数据) {
	_圣域.结束(true);
	敌人::开始死亡流程(攻击数据);
}
