#pragma once
#include "code/核心/操作结果.h"
#include "code/物品/item_resource.h"

class 主角色;

// An item that a hero uses up. Who lets him use it takes one away afterwards.
class ConsumableResource : public ItemResource {
public:
	Id 获取道具类型名() const override { return "消耗品"; }
	// Changes nothing.
	virtual 操作结果 可以对角色使用(主角色& 角色) const;
	// Tells the player itself why it cannot be used.
	操作结果 使用到角色(主角色& 角色) const;

	FIELDS(ConsumableResource, ItemResource)

protected:
	virtual void 生效(主角色& 角色) const {} // he can use it
};
