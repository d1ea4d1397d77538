#include "code/战场/移动相机.h"
#include "code/战斗/主角色.h"

DEFINE_FIELDS(移动相机, field_range("move_smooth_speed", 1, 20))

Node2D* 移动相机::获取跟随目标() {
	auto 可跟随 = [](主角色* 角色) { return 角色 && !角色->是否等待休息站复活(); };
	if (可跟随(_跟随目标.alive())) return _跟随目标.get();
	主角色* 找到 = nullptr;
	tree()->each_in_group(auto_follow_group_name, [&](Node& 节点) {
		if (!找到 && 可跟随(dynamic_cast<主角色*>(&节点))) 找到 = static_cast<主角色*>(&节点);
	});
	_跟随目标 = 找到;
	return 找到;
}

void 移动相机::frame(double delta) {
	Node2D* 目标 = 获取跟随目标();
	if (!目标) return;
	const Vec2 位置 = 目标->drawn_position() + Vec2{follow_horizontal_offset, follow_vertical_offset};
	const double 份额 = std::exchange(_已锁定, true) ? 1 - std::exp(-move_smooth_speed * delta) : 1;
	set_world_position(lerp(world_position(), 位置, 份额));
}
