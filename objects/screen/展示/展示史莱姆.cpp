/*
 * Moves a slime by a routine and fixed steps together: 跳跃 plays the clips and sets the speed at
 * take-off, while fixed applies it and handles landing and collisions. When its life is gone, 碎裂
 * ends both and frees the slime after the dissolve.
 */
#include "objects/screen/展示/展示史莱姆.h"
#include "engine/system/random.h"
#include "engine/time/animation_player.h"
#include "engine/time/tween.h"
#include "engine/tree/tree.h"
#include "engine/ui/range.h"

DEFINE_FIELDS(展示史莱姆)

static constexpr Vec2 弹开速度{130, -170};
static constexpr double 碎裂时间 = 0.35;

void 展示史莱姆::ready() {
	展示角色::ready();
	倒下.connect(*this, &展示史莱姆::碎裂);
	start(跳跃(), _动作);
}

Task<> 展示史莱姆::跳跃() {
	while (true) {
		if (!co_await wait_seconds(tree()->random().real(0.1, 0.4))) co_return;
		动画->play("蓄力");
		if (!co_await wait_for_end(*动画)) co_return;
		// Minus turns the direction towards the target: if he is on the left, 离开目标 gives 1 and x
		// becomes −75.
		velocity = {-离开目标() * 跳跃速度.x, 跳跃速度.y};
		动画->play("腾空");
		// Takes a step before asking, as on_floor still tells of the ground it is leaving.
		do {
			if (!co_await next_fixed_step()) co_return;
		} while (!on_floor());
		动画->play("落地");
		if (!co_await wait_for_end(*动画)) co_return;
	}
}

void 展示史莱姆::fixed(double delta) {
	移动(delta);
	if (std::ranges::any_of(contacts(), [&](auto& 接触) { return 接触.who == 目标.get(); }))
		撞上目标();
	else if (on_floor())
		velocity.x = 0;
}

void 展示史莱姆::撞上目标() {
	velocity = {离开目标() * 弹开速度.x, 弹开速度.y};
	目标->受击({撞击伤害, -离开目标()});
}

double 展示史莱姆::离开目标() const { return 目标 && 目标->position().x > position().x ? -1 : 1; }

// Falls apart in the squares that it is drawn with.
void 展示史莱姆::碎裂() {
	_动作.move_on();
	动画->stop();
	set_fixed_enabled(false);
	// Without a layer the hero's 攻击范围 no longer finds it, so he can walk on while it dissolves.
	set_layer(0);
	影->set_visible(false);
	血条->set_visible(false);
	auto 碎片 = copy_of(消散); // each has its own progress
	图形->material = 碎片;
	tween(*this)
	    .run(0.0, 1.0, 碎裂时间, [碎片](double 进度) { 碎片.edit().set("progress", 进度); })
	    .then()
	    .call([this] { free_later(); });
}
