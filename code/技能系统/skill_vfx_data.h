#pragma once
#include "engine/core/resource.h"

class Node;
class Node2D;
class PackedScene;
class SkillContext;

enum class SpawnPoint : std::uint8_t {
	施法者,
	目标,     // the cast's first target
	世界坐标, // hit_position of the cast
};
ENUM_NAMES(SpawnPoint, 施法者, 目标, 世界坐标)

// A picture or animation that skills, passives and cores can show. The singleton 特效生成器 builds it.
class SkillVfxData : public Resource {
public:
	Res<PackedScene> 特效场景;
	SpawnPoint 生成位置 = SpawnPoint::世界坐标;
	double 生命周期 = 0.5; // seconds; 0: the effect ends by itself
	Id 阶段标识;           // chooses one of the scene's variants
	Vec2 偏移, 缩放{1, 1};
	bool 跟随目标 = false;
	bool 偏移跟随朝向 = false, 旋转跟随朝向 = true; // 旋转跟随朝向 turns the picture and its offset

	FIELDS(SkillVfxData, Resource, 特效场景, 生成位置, 生命周期, 阶段标识, 偏移, 缩放, 跟随目标, 偏移跟随朝向,
	       旋转跟随朝向)
};

class 特效生成器 {
public:
	virtual ~特效生成器() = default;
	virtual Node2D* spawn_vfx(const SkillVfxData& 表现, const SkillContext& context) = 0; // null if nothing was shown
};

// Shows the effects in the order of the list, if the tree has a 特效生成器.
void 生成表现(const Node& 节点, std::span<const Res<SkillVfxData>> 表现列表, const SkillContext& context);
// Does nothing if 表现 is null.
void 生成表现(const Node& 节点, const Res<SkillVfxData>& 表现, const SkillContext& context);
