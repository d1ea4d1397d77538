#pragma once
#include "engine/core/resource.h"

// From which an enemy may drop one item, drawn by rarity: the pools of relics and of miracle items offer it.
class 掉落池 : public Resource {
public:
	virtual double 获取默认掉落概率() const = 0;       // 0 to 1
	virtual double 获取品质权重(int 稀有度) const = 0; // 0 and up

	FIELDS(掉落池, Resource)
};
