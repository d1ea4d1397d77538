#include "code/事件系统/红色保底.h"

bool 红色保底::是否难度排除物品(Id 物品标识) const { return false; }
