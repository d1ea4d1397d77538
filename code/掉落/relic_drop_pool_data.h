#pragma once
#include "code/掉落/掉落池.h"

// The relics that an enemy may drop. In the known stages of a run its own chance does not count.
class RelicDropPoolData : public 掉落池 {
	FIELDS(RelicDropPoolData, 掉落池)
};
