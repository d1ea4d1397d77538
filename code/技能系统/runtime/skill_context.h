#pragma once
#include "engine/core/record.h"

class Node2D;

// What one application of a skill carries through all of its effects.
class SkillContext {
public:
	double 获取通用技能效果倍率() const {
		return std::max(effect_data.get(Key<double>("skill_effect_multiplier"), 1), 0.0);
	}

	Ref<Node2D> caster;
	Record effect_data; // what the effects hand on to each other; data may name its keys too
};
