/*
 * Handles life, hits and falling for hero and slimes: 受击 shows the hit, lowers the life and then
 * emits 受伤 and, at zero, 倒下.
 */
#include "objects/screen/展示/展示角色.h"
#include "engine/physics/physics.h"
#include "engine/time/animation_player.h"
#include "engine/time/tween.h"
#include "engine/ui/range.h"

DEFINE_FIELDS(展示角色)

static constexpr double 闪白时间 = 0.08, 后退距离 = 4, 后退时间 = 0.15;

void 展示角色::ready() {
	_地面 = position().y;
	改变生命(最大生命);
}

void 展示角色::改变生命(int 变化) {
	_生命 = std::clamp(_生命 + 变化, 0, 最大生命);
	if (血条) 血条->set_value(100.0 * _生命 / 最大生命);
}

void 展示角色::受击(一击 这击) {
	// Keeps 倒下 from being emitted again for someone already down.
	if (_生命 <= 0) return;
	图形->material = 闪白;
	after(*this, 闪白时间, [this] {
		// A slime may have got its dissolve material meanwhile, which must stay.
		if (图形->material == 闪白) 图形->material = nullptr;
	});
	tween(*this).to(*图形, "position.x", 0, 后退时间).from(后退距离 * 这击.方向).ease(Ease::QuadOut);
	改变生命(-这击.伤害);
	受伤(*this, 这击);
	if (_生命 == 0) 倒下(*this);
}

void 展示角色::移动(double delta) {
	velocity.y += Physics::gravity * delta;
	slide();
	if (on_floor()) _地面 = position().y;
	// Cancels the jump: 30 px above the ground, the shadow sits 30 px below the body's origin.
	影->set_position({影->position().x, _地面 - position().y});
}
