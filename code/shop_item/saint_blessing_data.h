#pragma once
#include "engine/core/resource.h"

// The saint's blessing: when energy for a skill is missing, the player gathers it by quick taps.
class SaintBlessingData : public Resource {
public:
	// How often the player must tap to gather the missing energy 缺口.
	int 获取点击次数(double 缺口) const;
	// Describes the first mistake in the settings; empty if there is none.
	std::string 获取配置错误() const;

	int 冷却秒数 = 180;
	double 点击窗口秒数 = 8;
	int 每点精力点击数 = 2;
	int 基础点击数 = 3;

	FIELDS(SaintBlessingData, Resource, 冷却秒数, 点击窗口秒数, 每点精力点击数, 基础点击数)
};
