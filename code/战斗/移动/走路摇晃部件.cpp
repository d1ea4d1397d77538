/*
 * Compares the wanted state with the running one and starts or stops the sway when they differ.
 * The sway is a looping tween around the graphics' base rotation; stopping replaces it with a
 * short tween back to that rotation.
 */
#include "code/战斗/移动/移动部件组.h"

static constexpr double 最短单程 = 0.01, 恢复时间 = 0.1;

bool 走路摇晃部件::应摇晃() const {
	if (节点().走路摇晃模式 == WalkSwayMode::DISABLED || !节点().图形节点 || !身体().on_floor()) return false;
	if (_全部.被锁定() || _全部.击退.进行中()) return false;
	return _全部.前方阻挡.保持摇晃() || std::abs(身体().velocity.x) >= 节点().走路判定最小速度;
}

void 走路摇晃部件::更新() {
	if (应摇晃() == _进行中) return;
	_进行中 ? 停止() : 开始();
}

void 走路摇晃部件::开始() {
	auto 图形 = 节点().图形节点.get();
	if (!图形) return;
	_进行中 = true;
	_摇晃.stop();
	double 中间 = _全部.朝向.图形基础旋转(), 幅度 = 节点().走路摇晃角度 * std::numbers::pi / 180;
	double 单程 = _全部.按体型(节点().小型摇晃单程时间, 节点().中型摇晃单程时间, 节点().大型摇晃单程时间);
	// A swing of 0.3 s at a multiplier of 2 takes 0.15 s. The lower limit keeps a large multiplier
	// from shrinking it to nothing.
	单程 = std::max(单程 / 速度倍率来源.合计(), 最短单程);
	图形->set_rotation(中间);
	_摇晃 = tween(节点()).ease(Ease::SineInOut).loop();
	_摇晃.to(*图形, "rotation", 中间 + 幅度, 单程);
	_摇晃.then().call([this] { _全部.音效.脚步(); }).to(*图形, "rotation", 中间 - 幅度, 单程);
}

void 走路摇晃部件::停止() {
	// Without a running sway this returns early, so a return to upright that is under way isn't
	// cut off.
	if (!std::exchange(_进行中, false)) return;
	_摇晃.stop();
	auto 图形 = 节点().图形节点.get();
	double 中间 = _全部.朝向.图形基础旋转();
	if (!图形 || approximately_equal(图形->rotation(), 中间)) return;
	_摇晃 = tween(节点());
	_摇晃.to(*图形, "rotation", 中间, 恢复时间).ease(Ease::SineOut);
}
