#pragma once
#include "engine/core/resource.h"

class PackedScene;
class Picture;

enum class SpawnDirection : std::uint8_t { USE_SYSTEM_DEFAULT, LEFT, RIGHT };
ENUM_NAMES(SpawnDirection, USE_SYSTEM_DEFAULT, LEFT, RIGHT)

// One enemy of an encounter, and how the codex shows it. The entries for the codex lie in one folder of the data.
class EncounterSpawnEntry : public Resource {
public:
	// --- Where and how large the enemy appears. Each argument is the driver's default, which is used if the entry has
	// no value of its own.
	double 获取出生方向符号(double 默认符号) const; // −1 left, 1 right
	double 获取最终出生距离(double 默认距离) const { return 出生距离覆盖 > 0 ? 出生距离覆盖 : std::max(默认距离, 0.0); }
	Vec2 获取最终缩放(Vec2 默认缩放) const { return 生成缩放 == Vec2() ? 默认缩放 : 生成缩放; }

	// --- Codex
	std::string 获取有效图鉴标识() const;
	// Enemies with the same group id share one page of the codex. If 图鉴归类标识 is empty, the group id is the codex
	// id, but without a random ending: goblin_archer for goblin_archer_3fa9c1.
	std::string 获取图鉴归类标识() const;
	std::string 获取图鉴显示名称() const;
	// 图鉴纹理. If that is null: the first frame of the enemy's own sprite, without its transparent edges.
	Res<Picture> 获取图鉴纹理() const;

	Res<PackedScene> 敌人场景;
	std::string 备注名称;
	double 生成延迟 = 0; // seconds after the previous enemy
	SpawnDirection 出生方向 = SpawnDirection::USE_SYSTEM_DEFAULT;
	double 出生距离覆盖 = 0; // px from the hero who walks in front; 0: the driver's default
	Vec2 出生位置偏移;
	Vec2 生成缩放{3, 3}; // 0: the driver's default
	Id 生成后节点名;

	std::string 图鉴稳定标识;
	std::string 图鉴归类标识;
	bool 图鉴归类代表 = false;
	std::string 图鉴显示名称;
	std::string 详细属性文本;
	Res<Picture> 图鉴纹理;

	FIELDS(EncounterSpawnEntry, Resource, 敌人场景, 备注名称, 生成延迟, 出生方向, 出生距离覆盖, 出生位置偏移, 生成缩放,
	       生成后节点名, 图鉴稳定标识, 图鉴归类标识, 图鉴归类代表, 图鉴显示名称, 详细属性文本, 图鉴纹理)
};
