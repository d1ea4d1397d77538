#pragma once
#include "engine/core/id.h"

// The part of PlayerData that SaveManager needs.
class 角色解锁情况 {
public:
	virtual ~角色解锁情况() = default;
	virtual bool 是否角色已解锁(Id 角色标识) const = 0;
};
