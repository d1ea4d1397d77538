#pragma once
#include "code/物品/物品定义.h"

// A number of equal items, in one slot of the backpack or on their way to another. Without an item, 数量 is 0.
struct 物品堆 {
	Res<物品定义> 物品;
	int 数量 = 0;

	物品堆() = default;
	template <std::convertible_to<Res<物品定义>> T>
	物品堆(T 什么, int 多少 = 1) : 物品(std::move(什么)), 数量(物品 ? std::max(多少, 1) : 0) {}
	explicit operator bool() const { return bool(物品); }
	bool operator==(const 物品堆&) const = default;

	// Both return how many pieces were really added or taken.
	int 增加数量(int 多少) { // never adds more than the item's limit allows
		int 接受 = 物品 ? std::clamp(物品->获取最大堆叠数量() - 数量, 0, std::max(多少, 0)) : 0;
		数量 += 接受;
		return 接受;
	}
	int 提取数量(int 多少) {
		int 取出 = std::clamp(多少, 0, 数量);
		数量 -= 取出;
		if (数量 == 0) 物品 = nullptr;
		return 取出;
	}
};
