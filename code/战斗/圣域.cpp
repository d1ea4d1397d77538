#include "code/战斗/圣域.h"
#include "code/战斗/stats.h"
#include "code/战斗/战斗者.h"
#include "code/特效/敌人特效.h"
#include "engine/time/timer.h"
#include "engine/tree/packed_scene.h"

void 圣域::展开(Node2D& 主人, Timer* 计时器, const 设置& 新的) {
	结束(true);
	_设置 = 新的;
	_属性 = 查找属性(&主人);
	_计时器 = 计时器;
	_已恢复次数 = 0;
	_进行中 = true;
	_特效 = 附上特效<圣域特效>(_设置.特效场景, &主人, _设置.特效偏移);
	if (_特效) _特效->开始圣域(_设置.恢复间隔 * (_设置.总恢复次数 - 1));
	if (_计时器) _计时器->start(_设置.恢复间隔);
}

double 圣域::恢复一次() {
	if (!_进行中) return 0;
	if (!_属性 || !_属性->是否存活()) return 结束(true), 0;
	_已恢复次数++;
	const double 恢复量 = _属性->恢复血量(_属性->最大血量 * _设置.单次恢复比例);
	if (_特效.alive()) _特效->播放治疗脉冲();
	if (_已恢复次数 >= _设置.总恢复次数) 结束();
	return 恢复量;
}

void 圣域::结束(bool 快速结束) {
	if (!std::exchange(_进行中, false)) return;
	if (_计时器) _计时器->stop();
	if (auto 特效 = std::exchange(_特效, {}); 特效.alive()) 特效->结束圣域(快速结束);
}
