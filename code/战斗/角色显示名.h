#pragma once
#include "engine/core/id.h"

// What a hero is called in messages: his node's name without the number at its end.
inline std::string 角色显示名(Id 节点名) {
	auto 名称 = 节点名.str();
	while (名称.size() > 1 && 名称.back() >= '0' && 名称.back() <= '9') 名称.pop_back();
	return 名称;
}
