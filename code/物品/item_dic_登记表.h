#pragma once
#include "engine/core/id.h"

// An item of the catalogue. Never change an id, because saved runs contain it.
struct 物品登记 {
	struct 类别 {
		const char *文件夹, *后缀; // the path of the definition is 文件夹 + id + 后缀
	};
	类别 归类;
	Id 标识;
	std::array<Id, 3> 别名;

	Id 定义路径() const { return Id(归类.文件夹 + 标识.str() + 归类.后缀); }
};

// All items, in the order in which the catalogue lists them.
std::span<const 物品登记> 物品登记表();
