#pragma once
#include "code/核心/操作结果.h"
#include "engine/core/resource.h"

class Value;
class 物品定义;
class 背包;

// The quick slots with the potions that the player can use in a fight. A slot only refers to an item in the backpack.
// There are never gaps between used slots, and no item is in two slots.
class 快捷引用 {
public:
	static constexpr int 格数 = 2; // never change this number, because saved runs depend on it

	explicit 快捷引用(背包& 包) : _包(包) {}
	// Consumables, and items that are used without choosing a hero.
	static bool 可引用(const 物品定义& 物品);

	const Res<物品定义>& 物品(int 格号) const { return _引用[std::size_t(格号)]; } // null: the slot is free
	int 获取格子序号(const 物品定义& 物品) const;                                  // −1: the item is in no slot
	bool 是否已引用物品(const 物品定义& 物品) const { return 获取格子序号(物品) >= 0; }
	bool 是否已满() const;
	bool 为空() const { return !_引用[0]; }

	// Each returns whether it succeeded.
	bool 尝试接收背包引用(const Res<物品定义>& 物品); // into a free slot; also true if the item is already in a slot
	bool 尝试替换背包引用(int 格号, const Res<物品定义>& 物品);
	bool 尝试移出背包引用(const 物品定义& 物品);
	// Call after a use: fills free slots with the rarest consumables of the backpack that aren't in a slot yet.
	void 补充();

	// --- Called by the backpack, which emits 物品变化 itself
	void 自动放入(const Res<物品定义>& 物品);
	void 整理(); // removes items that are no longer in the backpack, and closes the gaps

	// The quick slots are saved in the backpack's section. If a save doesn't contain them, 导入 changes nothing.
	Value 导出() const;
	操作结果 验证(const Value& 背包段) const;
	void 导入(const Value& 背包段);

private:
	using 引用表 = std::array<Res<物品定义>, 格数>;
	bool 占用空格(const Res<物品定义>& 物品);
	操作结果 读出(const Value& 背包段, 引用表& 到) const;

	背包& _包;
	引用表 _引用;
};
