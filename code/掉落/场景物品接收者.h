#pragma once
#include "code/核心/操作结果.h"
#include "engine/core/object.h"
#include "engine/core/resource.h"

class Control;
class Node;
class 物品定义;

struct 场景物品预留 : 操作结果 {
	int reservation_id = 0;
	Ref<Control> target_control; // where the item flies to
};

// Takes in the items that heroes pick up; implemented by the backpack. A place is reserved while the item is on its
// way.
class 场景物品接收者 {
public:
	virtual ~场景物品接收者() = default;
	// Fails with "inventory_full" or "invalid_item".
	virtual 场景物品预留 请求接收场景物品(const Res<物品定义>& 物品, Node& 场景物品) = 0;
	virtual bool 完成接收场景物品(int 预留标识) = 0;
	virtual void 取消接收场景物品(int 预留标识) = 0;
};
