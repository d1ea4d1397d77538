#pragma once
#include "engine/core/resource.h"

class PackedScene;

struct StationPropEntry {
	Res<PackedScene> 场景; // an entry without one is passed over
	Vec2 相对位置;
	Vec2 缩放{1, 1}; // 0: the scene's own
	Id 生成后节点名;
	bool 禁用稳定后附着 = true; // loose items in the scene do not stick to what they come to rest on

	STRUCT_FIELDS(StationPropEntry, 场景, 相对位置, 缩放, 生成后节点名, 禁用稳定后附着)
};

// The things that a camp, a shop or a forge puts into the world. One of them contains the station's controller.
class StationCombinationData : public Resource {
public:
	static Res<StationCombinationData> 单件(Res<PackedScene> 场景); // with this scene alone
	bool 是否有效() const {
		return std::ranges::any_of(物件列表, [](auto& 物件) { return bool(物件.场景); });
	}

	std::vector<StationPropEntry> 物件列表;

	FIELDS(StationCombinationData, Resource, 物件列表)
};
