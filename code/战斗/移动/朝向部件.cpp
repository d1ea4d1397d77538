#include "code/战斗/移动/移动部件组.h"
#include "engine/physics/ray.h"

static constexpr double 最短射线 = 24; // px, for a ray without a length

void 朝向部件::记住基础值() {
	if (auto 图形 = 节点().图形节点.get()) {
		_图形基础缩放 = 图形->scale();
		_图形基础旋转 = 图形->rotation();
	}
	if (auto 射线 = 节点().敌人检测射线.get()) _射线基础目标 = 射线->target;
}

void 朝向部件::跟随(double 方向, bool 倒退) {
	if (approximately_equal(方向, 0)) return;
	_符号 = 方向 < 0 ? -1 : 1;
	if (!倒退) _图形符号 = _符号;
}

void 朝向部件::应用() {
	// Setting the same scale again would recompute the places of everything below the graphics.
	if (auto 图形 = 节点().图形节点.get(); 图形 && !_全部.落地.正在压扁() && 图形->scale() != 图形缩放())
		图形->set_scale(图形缩放());
	if (auto 射线 = 节点().敌人检测射线.get()) {
		double 长度 = std::abs(_射线基础目标.x);
		射线->target = {(长度 > 0 ? 长度 : 最短射线) * _符号, _射线基础目标.y};
	}
}
