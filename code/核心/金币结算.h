#pragma once
#include "engine/core/id.h"

// The result of one income of gold.
struct 金币结算 {
	std::int64_t 原始金币 = 0;
	std::int64_t 到账金币 = 0;
	std::int64_t 偿还债务 = 0; // the part that has paid off debt at the shop
	Id 来源 = "普通收入";
};
