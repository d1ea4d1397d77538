/*
 * Measures a fall from its highest point, then turns its height into a landing sound and, if it
 * was high enough, a hop with squashed graphics. Y grows downwards, so the highest point is the
 * smallest y.
 */
#include "code/战斗/移动/移动部件组.h"
#include "engine/physics/physics.h"

void 落地部件::重新起算() { _最高点Y = 身体().world_position().y; }

void 落地部件::更新(bool 之前在地上, double 之前Y) {
	double y = 身体().world_position().y;
	if (!身体().on_floor()) {
		// On leaving the floor, the peak of the previous fall must not count, so measuring starts
		// at 之前Y.
		_最高点Y = std::min(之前在地上 ? 之前Y : _最高点Y, y);
		return;
	}
	double 高度 = y - std::exchange(_最高点Y, y);
	if (之前在地上) return;
	_全部.音效.落地(高度);
	if (高度 >= 节点().落地弹跳最小高度) 弹跳(高度);
}

void 落地部件::弹跳(double 高度) {
	double 弹起 = std::min(高度 * 节点().落地弹跳高度比例, 节点().落地弹跳最大高度);
	// A body that starts at sqrt(2 * g * h) rises exactly h before gravity stops it.
	if (弹起 > 0) 身体().velocity.y = -std::sqrt(2 * Physics::gravity * 弹起);

	auto 图形 = 节点().图形节点.get();
	if (!图形) return;
	停止压扁();
	auto 到 = [&](Vec2 倍率) { return _全部.朝向.图形缩放(倍率); };
	图形->set_scale(到({1, 1}));
	_压扁 = tween(节点());
	_压扁.to(*图形, "scale", 到(节点().落地压扁缩放), 节点().落地压扁时间).ease(Ease::QuadOut);
	_压扁.then().to(*图形, "scale", 到(节点().落地拉伸缩放), 节点().落地拉伸时间).ease(Ease::BackOut);
	_压扁.then().to(*图形, "scale", 到({1, 1}), 节点().落地恢复时间).ease(Ease::ElasticOut);
}
