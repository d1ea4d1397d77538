#pragma once
#include "engine/core/resource.h"

class Node;
class Node2D;
class PackedScene;
class SkillContext;

enum class SpawnPoint : std::uint8_t {
	施法者,
	目标,     // the cast's first target
	世界坐标, // where the cast has hit
};
ENUM_NAMES(SpawnPoint, 施法者, 目标, 世界坐标)

// Something that is seen of a skill. Skills, passives and cores name them, and whoever offers 特效生成器 shows them.
class SkillVfxData : public Resource {
public:
	Res<PackedScene> 特效场景;
	SpawnPoint 生成位置 = SpawnPoint::世界坐标;
	double 生命周期 = 0.5; // seconds; with 0 it ends by itself
	Id 阶段标识;           // which variant the scene plays
	Vec2 偏移, 缩放{1, 1};
	bool 跟随目标 = false;
	bool 偏移跟随朝向 = false, 旋转跟随朝向 = true; // the latter turns the offset, too

	FIELDS(SkillVfxData, Resource, 特效场景, 生成位置, 生命周期, 阶段标识, 偏移, 缩放, 跟随目标, 偏移跟随朝向,
	       旋转跟随朝向)
};

class 特效生成器 {
public:
	virtual ~特效生成器() = default;
	virtual Node2D* spawn_vfx(const SkillVfxData& 表现, const SkillContext& context) = 0; // null where none came up
};

// Shows them where somebody can, in their order.
void 生成表现(const Node& 节点, std::span<const Res<SkillVfxData>> 表现列表, const SkillContext& context);
void 生成表现(const Node& 节点, const Res<SkillVfxData>& 表现, const SkillContext& context); // null: none
