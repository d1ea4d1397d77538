#pragma once
#include "engine/core/resource.h"

class Random;
class 物品定义;

// One row of an enemy's drop table.
class ItemDropEntry : public Resource {
public:
	int 获取数量(Random& 随机) const; // a new random number at each call

	Id item_id; // an id or alias in the catalogue; if it isn't there, item_resource is used
	Res<物品定义> item_resource;
	double drop_chance = 1;
	int min_count = 1, max_count = 1;
	Vec2 spawn_offset{0, -8}, initial_velocity;

	FIELDS(ItemDropEntry, Resource, item_id, item_resource, drop_chance, min_count, max_count, spawn_offset,
	       initial_velocity)
};
