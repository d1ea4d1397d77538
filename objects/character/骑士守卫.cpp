#include "objects/character/骑士守卫.h"
#include "code/战斗/stats.h"
#include "code/特效/敌人特效.h"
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
		圣域计时器->timeout.connect(*this, &骑士守卫::恢复一次);
	}
	if (属性节点) 属性节点->血量变化.connect(*this, &骑士守卫::检查血量);
}

bool 骑士守卫::是否正在圣域() const { return _圣域已释放 && !已死亡() && _圣域已恢复次数 < 圣域总恢复次数; }

void 骑士守卫::检查血量(double 血量, double 最大血量) {
	if (_圣域已释放 || 已死亡() || 血量 <= 0) return;
	if (血量 < 最大血量 * 圣域触发血量比例) 释放圣域();
}

void 骑士守卫::释放圣域() {
	_圣域已释放 = true;
	_圣域特效 = 附上特效<圣域特效>(圣域特效场景, this, 圣域特效偏移);
	if (_圣域特效) _圣域特效->开始圣域(圣域恢复间隔 * (圣域总恢复次数 - 1));
	恢复一次();
	if (是否正在圣域() && 圣域计时器) 圣域计时器->start(圣域恢复间隔);
}

void 骑士守卫::恢复一次() {
	if (!是否正在圣域() || !属性节点 || !属性节点->是否存活()) return 结束圣域(true);
	_圣域已恢复次数++;
	属性节点->恢复血量(属性节点->最大血量 * 圣域单次恢复比例);
	if (_圣域特效.alive()) _圣域特效->播放治疗脉冲();
	if (!是否正在圣域()) 结束圣域();
}

void 骑士守卫::结束圣域(bool 快速结束) {
	if (圣域计时器) 圣域计时器->stop();
	if (auto 特效 = std::exchange(_圣域特效, {}); 特效.alive()) 特效->结束圣域(快速结束);
}

void 骑士守卫::开始死亡流程(const Record& 攻击数据) {
	if (!已死亡()) 结束圣域(true);
	敌人::开始死亡流程(攻击数据);
}
