/*
 * Lets the hero walk until a body is in 攻击范围, then strike until it is empty. His routine sets
 * clips and the wanted speed, fixed brings the velocity to it, and the clips call 出手 to deal the
 * damage.
 */
#include "objects/screen/展示/展示英雄.h"
#include "engine/system/random.h"
#include "engine/time/animation_player.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(展示英雄, field_operation<&展示英雄::出手>("出手"))

static constexpr double 起步加速 = 500; // px/s²

void 展示英雄::ready() {
	展示角色::ready();
	start(前进(), _动作);
}

Task<> 展示英雄::前进() {
	while (true) {
		动画->play("走");
		_想走 = 步速;
		while (攻击范围->bodies().empty())
			if (!co_await next_fixed_step()) co_return;
		_想走 = 0;
		动画->play("挥砍");
		if (!co_await wait_for_end(*动画)) co_return;
	}
}

void 展示英雄::旋风斩() {
	// Ends the running routine first, or two of them would set clips and speed against each other.
	_动作.move_on();
	start(旋转(), _动作);
}

Task<> 展示英雄::旋转() {
	_想走 = 0;
	动画->play("旋风斩");
	if (!co_await wait_for_end(*动画)) co_return;
	// Walking goes on inside this routine, so the next 旋风斩 ends it too.
	co_await 前进();
}

void 展示英雄::出手() {
	auto& 随机 = tree()->random();
	for (auto& 挡路的 : 攻击范围->bodies()) {
		auto 敌人 = dynamic_cast<展示角色*>(挡路的.alive());
		if (!敌人) continue;
		一击 这击;
		这击.暴击 = 随机.chance(暴击率);
		// With the default values a hit does 9 to 13, and a critical one 18 to 26.
		这击.伤害 = (攻击力 + int(随机.whole(-攻击浮动, 攻击浮动))) * (这击.暴击 ? 2 : 1);
		这击.方向 = 敌人->position().x < position().x ? -1 : 1;
		敌人->受击(这击);
	}
}

void 展示英雄::fixed(double delta) {
	velocity.x = move_toward(velocity.x, _想走, 起步加速 * delta);
	移动(delta);
}
