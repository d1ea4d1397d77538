#pragma once
#include "code/掉落/掉落池.h"

// The miracle items that an enemy may drop.
class MiracleDropPoolData : public 掉落池 {
	FIELDS(MiracleDropPoolData, 掉落池)
};
