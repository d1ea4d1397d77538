#pragma once
#include "code/核心/数值文本.h"
#include "engine/core/resource.h"

class Picture;

// A daily gift. The one in data/ is a template: each claim makes a copy that also holds what the player gets, and the
// panel that opens the gift shows this copy.
class 每日奖励商品 : public Resource {
public:
	virtual std::string 获取奖励描述() const = 0;

	Res<Picture> 图标;
	std::string 标题;
	std::string 描述格式; // %d stands for the amount

	std::int64_t 已获得奇迹晶石数量 = 0; // only set in such a copy

	FIELDS(每日奖励商品, Resource, 图标, 标题, 描述格式)
};
