#pragma once
#include "engine/core/resource.h"

class PackedScene;

struct StationPropEntry {
	Res<PackedScene> 场景; // null: the entry is skipped
	Vec2 相对位置;
	Vec2 缩放{1, 1}; // 0: keep the scale of the scene
	Id 生成后节点名;
	bool 禁用稳定后附着 = true; // true: loose items in the scene don't stick to what they land on

	STRUCT_FIELDS(StationPropEntry, 场景, 相对位置, 缩放, 生成后节点名, 禁用稳定后附着)
};

// The things that a camp, a shop or a forge consists of. One of them contains the station's controller.
class StationCombinationData : public Resource {
public:
	static Res<StationCombinationData> 单件(Res<PackedScene> 场景); // a station that consists of this scene only
	bool 是否有效() const {
		return std::ranges::any_of(物件列表, [](auto& 物件) { return bool(物件.场景); });
	}

	std::vector<StationPropEntry> 物件列表;

	FIELDS(StationCombinationData, Resource, 物件列表)
};
