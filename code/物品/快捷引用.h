#pragma once
#include "code/核心/操作结果.h"
#include "engine/core/resource.h"

class Value;
class 物品定义;
class 背包;

// The potions that the player has within reach in a fight. Its places hold nothing: each names an item of the backpack
// that it belongs to. The first ones are taken first, and nothing stands there twice.
class 快捷引用 {
public:
	static constexpr int 格数 = 2; // a part of what is saved

	explicit 快捷引用(背包& 包) : _包(包) {}
	// Consumables, and what can be used without a hero.
	static bool 可引用(const 物品定义& 物品);

	const Res<物品定义>& 物品(int 格号) const { return _引用[std::size_t(格号)]; } // null: free
	int 获取格子序号(const 物品定义& 物品) const;                                  // −1: not within reach
	bool 是否已引用物品(const 物品定义& 物品) const { return 获取格子序号(物品) >= 0; }
	bool 是否已满() const;
	bool 为空() const { return !_引用[0]; }

	// Each answers whether it could be done.
	bool 尝试接收背包引用(const Res<物品定义>& 物品); // in a free place, unless it stands there already
	bool 尝试替换背包引用(int 格号, const Res<物品定义>& 物品);
	bool 尝试移出背包引用(const 物品定义& 物品);
	// After a use: the rarest of the other consumables take the free places.
	void 补充();

	// --- For the backpack, which tells of the change itself
	void 自动放入(const Res<物品定义>& 物品); // consumables that it has got
	void 整理();                              // forgets what it no longer has, and closes up

	// Its part of what the backpack saves. Where that has none, it stays as it is.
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
