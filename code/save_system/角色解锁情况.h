#pragma once
#include "engine/core/id.h"

// What SaveManager needs of PlayerData, which offers it.
class 角色解锁情况 {
public:
	virtual ~角色解锁情况() = default;
	virtual bool 是否角色已解锁(Id 角色标识) const = 0;
};
