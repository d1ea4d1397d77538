#include "code/特效/vfx_spawner.h"
#include "code/技能系统/runtime/skill_context.h"
#include "code/特效/技能特效.h"
#include "code/特效/敌人特效.h"
#include "engine/time/tween.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(VfxSpawner)

namespace {
constexpr double 淡出开始 = 0.65; // share of the lifetime

// The fighter whom the effect follows; null if it stays at a place in the world.
Node2D* 跟随者(const SkillVfxData& 表现, const SkillContext& context) {
	if (!表现.跟随目标) return nullptr;
	if (表现.生成位置 == SpawnPoint::施法者) return context.caster.alive();
	return 表现.生成位置 == SpawnPoint::目标 ? context.target() : nullptr;
}

Vec2 生成点(const SkillVfxData& 表现, const SkillContext& context) {
	if (表现.生成位置 == SpawnPoint::施法者) return context.caster->world_position();
	auto 目标 = 表现.生成位置 == SpawnPoint::目标 ? context.target() : nullptr;
	return 目标 ? 目标->world_position() : context.hit_position;
}

void 到时离场(Node2D& 特效, double 生命周期) {
	if (生命周期 <= 0 || 特效.freeing()) return;
	tween(特效).wait(生命周期 * 淡出开始).then().to("tint.a", 0, 生命周期 * (1 - 淡出开始)).then().call([&特效] {
		特效.free_later();
	});
}
}

Node2D* VfxSpawner::spawn_vfx(const SkillVfxData& 表现, const SkillContext& context) {
	auto 施法者 = context.caster.alive();
	if (!表现.特效场景 || !施法者) return nullptr;
	auto 跟随 = 跟随者(表现, context);
	auto 父节点 = 跟随 ? 跟随 : 特效世界(*施法者);
	auto 新的 = 表现.特效场景->make<Node2D>();
	if (!父节点 || !新的) return nullptr;

	Node2D& 特效 = 父节点->add(std::move(新的));
	const bool 有方向 = context.direction != Vec2{};
	const double 角度 = context.direction.angle();
	const bool 转动偏移 = 有方向 && (表现.旋转跟随朝向 || 表现.偏移跟随朝向);
	if (跟随)
		特效.set_position(表现.偏移);
	else
		特效.set_world_position(生成点(表现, context) + (转动偏移 ? 表现.偏移.rotated(角度) : 表现.偏移));
	特效.set_scale(表现.缩放);
	if (有方向 && 表现.旋转跟随朝向) 特效.set_rotation(角度);
	if (auto 技能的 = dynamic_cast<技能特效*>(&特效)) 技能的->setup_skill_vfx(表现, context);
	到时离场(特效, 表现.生命周期);
	return &特效;
}
