#pragma once
#include "code/核心/game.h"
#include "engine/core/resource.h"

ENUM_NAMES(结局状态, 死亡, 胜利)

// A text that is shown at the end of a run.
class EndTextEntry : public Resource {
public:
	结局状态 结局类型 = 结局状态::死亡;
	Id 适用难度标识; // empty: for every difficulty
	std::string 文本;

	bool 是否匹配结局(结局状态 状态, Id 难度标识 = {}) const;
	FIELDS(EndTextEntry, Resource, 结局类型, 适用难度标识, 文本)
};
