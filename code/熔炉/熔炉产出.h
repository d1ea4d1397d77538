#pragma once
#include "code/物品/抽取池.h"

class EquipmentResource;
class ItemDic;
class Node;
class Tree;

enum class 合成分类 : std::uint8_t { 头盔, 护甲, 近战武器 };

// The equipment that a forge can make now. Weapons must suit one of the heroes.
class 熔炉产出 {
public:
	using 条件 = std::function<bool(const EquipmentResource&)>;

	熔炉产出(const Node& 熔炉, Id 主角色组名);

	抽取池 按品质(稀有度 品质, const 条件& 合适) const; // only pieces that can be found in runs
	std::vector<Res<物品定义>> 按标识(std::span<const Id> 标识列表, const 条件& 合适) const; // in the order of 标识列表

	// Whether forging can turn 原件 into 新件. Both must belong in the same slot. A melee weapon can't become a ranged
	// one, or the reverse. If 新件 is a weapon of the rarity 紫色 or above, both must have the same 锻造家族.
	static bool 同类(const EquipmentResource& 原件, const EquipmentResource& 新件);
	static bool 属于(合成分类 分类, const EquipmentResource& 装备);

private:
	bool 队伍可用(const EquipmentResource& 装备) const;

	const Tree& _树;
	const ItemDic* _目录;
	Id _主角色组名;
};
