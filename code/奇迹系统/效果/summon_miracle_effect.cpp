#include "code/奇迹系统/效果/summon_miracle_effect.h"
#include "code/事件系统/遭遇执行.h"
#include "code/奇迹系统/miracle_controller.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/在场.h"
#include "code/战斗/敌人.h"
#include "engine/physics/ray.h"
#include "engine/time/tween.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(SummonMiracleEffect, field_range("召唤位置屏幕外偏移", -2000, 0), field_range("消散动画秒数", 0.05, 2))

// Distance in px from the left edge of the picture to the leading hero. It is a constant because the real camera
// position depends on the frame rate and on the player.
static constexpr double 领队距左缘 = 195;

// Puts an enemy creature on the party's side: enemies can hit it, it attacks enemies, and killing it brings no reward.
static void 编入我方(敌人& 单位) {
	单位.leave_group(分组::敌人);
	单位.join_group(分组::我方召唤单位);
	单位.是否提供击杀收益 = 单位.是否广播击败事件 = false;
	单位.set_layer(layers::HeroBodies);
	单位.set_mask(layers::World | layers::EnemyBodies);
	for (Node* 子 : 单位.children()) {
		if (auto 射线 = dynamic_cast<Ray*>(子); 射线 && 射线->mask == layers::HeroHurtBoxes)
			射线->mask = layers::EnemyHurtBoxes;
		if (auto 受击框 = dynamic_cast<HurtBox*>(子))
			受击框->set_layer(layers::HeroHurtBoxes);
		else if (auto 范围 = dynamic_cast<Area*>(子); 范围 && 范围->mask() == layers::HeroHurtBoxes)
			范围->set_mask(layers::EnemyHurtBoxes);
		if (auto 移动 = dynamic_cast<BasicMoveNode*>(子)) 移动->自动前进方向 = ForwardDirection::RIGHT;
	}
}

敌人* SummonMiracleEffect::召唤(const Res<PackedScene>& 场景, MiracleController& 控制器) {
	Node2D* 英雄 = 领队(*控制器.tree());
	auto 新的 = 英雄 && 场景 ? 场景->make<敌人>() : nullptr;
	if (!新的) return nullptr;
	新的->set_scale(召唤缩放);
	编入我方(*新的);
	准备召唤物(*新的, 控制器);
	const Vec2 入场处 = 英雄->world_position() + Vec2{召唤位置屏幕外偏移 - 领队距左缘, 0};
	auto& 召唤物 = static_cast<敌人&>(遭遇执行::放入世界(std::move(新的), *英雄->parent(), 入场处));
	_召唤物.push_back(召唤物);
	return &召唤物;
}

int SummonMiracleEffect::获取在场数量() const {
	return int(std::ranges::count_if(_召唤物, [](auto& 谁) { return 仍存活(谁.get()); }));
}

void SummonMiracleEffect::敌人遭遇开始(MiracleController&) {
	for (auto& 谁 : std::exchange(_召唤物, {}))
		if (谁) 谁->free_later();
}

// Makes all living creatures fade away. Dead ones are left alone, like all other dead fighters.
void SummonMiracleEffect::全部消散() {
	constexpr Color 暗影{0.02, 0.02, 0.03, 0};
	for (auto& 谁 : std::exchange(_召唤物, {})) {
		if (!仍存活(谁.get())) continue;
		谁->受击框->立即关闭受击框();
		tween(*谁).to("tint", 暗影, 消散动画秒数).then().call([谁] { 谁->free_later(); });
	}
}
