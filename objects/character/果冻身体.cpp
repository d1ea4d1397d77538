#include "objects/character/果冻身体.h"
#include "engine/physics/moving_body.h"

DEFINE_FIELDS(果冻身体, field_range("弹性", 0, 2000), field_range("阻尼", 0, 60))

namespace {
constexpr double 最矮 = 0.3, 最高 = 1.6, 飞行最高 = 1.3;
constexpr double 被打扁 = 0.5;      // in the air, a body with a 高度 below this is drawn as a smaller ball
constexpr double 缩放速度 = 16;     // 1/s; how fast the body shrinks to this ball, and returns to normal
constexpr double 变宽 = 0.7;        // this share of the lost height is added to the width
constexpr double 影子变小 = 0.0025; // the shadow shrinks by this share for each px above the ground
}

void 果冻身体::ready() {
	_身体 = dynamic_cast<MovingBody*>(parent());
	if (!_身体 || !图形) return set_fixed_enabled(false);
	_位置 = 图形->position();
	_缩放 = 图形->scale();
	_地面Y = _身体->world_position().y;
	if (影) _影位置 = 影->position(), _影缩放 = 影->scale();
}

void 果冻身体::fixed(double delta) {
	if (!_身体 || !图形) return;
	bool 之前在空中 = std::exchange(_在空中, !_身体->on_floor());
	double 目标 = 高度, 大小 = 1;
	if (_在空中) {
		_下落速度 = std::max(_身体->velocity.y, 0.0);
		目标 = std::min(1 + std::abs(_身体->velocity.y) * 飞行拉长, 飞行最高);
		大小 = std::min(高度 / 被打扁, 1.0);
	} else if (之前在空中) {
		_速度 -= std::min(_下落速度 * 落地压扁, 最大压扁);
	}
	_速度 += ((目标 - _现在) * 弹性 - _速度 * 阻尼) * delta;
	_现在 = std::clamp(_现在 + _速度 * delta, 最矮, 最高);
	_大小 += (大小 - _大小) * std::min(缩放速度 * delta, 1.0);
	图形->set_scale(_缩放 * Vec2{1 + (1 - _现在) * 变宽, _现在} * _大小);
	图形->set_position(_位置 - Vec2{0, _在空中 ? 0 : 离地});
	if (_在空中 || 之前在空中) 留下影子();
}

void 果冻身体::留下影子() {
	double y = _身体->world_position().y;
	if (!_在空中 || y > _地面Y) _地面Y = y;
	if (!影) return;
	double 高度 = _地面Y - y;
	影->set_position(_影位置 + Vec2{0, 高度 / std::max(std::abs(_身体->scale().y), 0.01)});
	影->set_scale(_影缩放 * std::max(1 - 高度 * 影子变小, 0.4));
}
