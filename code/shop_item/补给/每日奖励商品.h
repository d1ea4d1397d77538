#pragma once
#include "code/核心/数值文本.h"
#include "engine/core/resource.h"

class Picture;

// A daily gift. The resource in data/ is a template. Each claim makes a copy with the amounts that the player gets, and
// the panel that opens the gift shows this copy.
class 每日奖励商品 : public Resource {
public:
	virtual std::string 获取奖励描述() const = 0;

	Res<Picture> 图标;
	std::string 标题;
	std::string 描述格式; // %d is replaced by the amount

	std::int64_t 已获得奇迹晶石数量 = 0; // only set in a claimed copy

	FIELDS(每日奖励商品, Resource, 图标, 标题, 描述格式)
};
