/*
 * Lets a coin fall, lose speed in two bounces and emit 停下 on its third landing.
 */
#include "objects/screen/展示/展示金币.h"
#include "engine/physics/physics.h"

DEFINE_FIELDS(展示金币)

static constexpr int 弹跳次数 = 2;
static constexpr double 弹性 = 0.55;

void 展示金币::fixed(double delta) {
	velocity.y += Physics::gravity * delta;
	// Kept for the bounce, because slide takes the falling speed away on landing.
	double 下落 = velocity.y;
	slide();
	if (!on_floor()) return;
	if (_落地次数++ < 弹跳次数)
		velocity = {velocity.x * 弹性, -下落 * 弹性};
	else
		停下(*this);
}
