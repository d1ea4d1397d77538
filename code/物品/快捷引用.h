#pragma once
#include "code/核心/操作结果.h"
#include "engine/core/resource.h"

class Value;
class 物品定义;
class 背包;

// The potions that the player has within reach in a fight. A place doesn't hold an item, it only refers to one in the
// backpack. The first places are filled first, and no item has two.
class 快捷引用 {
public:
	static constexpr int 格数 = 2; // saved runs rely on this number

	explicit 快捷引用(背包& 包) : _包(包) {}
	// Consumables, and items that are used without choosing a hero.
	static bool 可引用(const 物品定义& 物品);

	const Res<物品定义>& 物品(int 格号) const { return _引用[std::size_t(格号)]; } // null: free
	int 获取格子序号(const 物品定义& 物品) const;                                  // −1: in none of the places
	bool 是否已引用物品(const 物品定义& 物品) const { return 获取格子序号(物品) >= 0; }
	bool 是否已满() const;
	bool 为空() const { return !_引用[0]; }

	// Each answers whether it could be done.
	bool 尝试接收背包引用(const Res<物品定义>& 物品); // into a free place; also true if it has one already
	bool 尝试替换背包引用(int 格号, const Res<物品定义>& 物品);
	bool 尝试移出背包引用(const 物品定义& 物品);
	// After a use: fills free places with the rarest consumables of the backpack that have none yet.
	void 补充();

	// --- Called by the backpack, which then sends 物品变化 itself
	void 自动放入(const Res<物品定义>& 物品); // if a consumable has come into the backpack
	void 整理();                              // removes items that the backpack no longer has, and closes the gaps

	// A part of the saved backpack. If a save doesn't have it, the places stay as they are.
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
