#include "code/技能系统/效果/技能生成物.h"
#include "engine/tree/packed_scene.h"

Node2D* 放入战场(const SkillContext& context, const Res<PackedScene>& 场景, Vec2 位置, double 角度) {
	Node* 世界 = context.caster ? context.caster->parent() : nullptr;
	auto 新的 = 场景 && 世界 ? 场景->make<Node2D>() : nullptr;
	if (!新的) return nullptr;
	新的->set_rotation(角度);
	auto& 节点 = 世界->add(std::move(新的));
	节点.set_world_position(位置);
	节点.reset_interpolation();
	return &节点;
}
