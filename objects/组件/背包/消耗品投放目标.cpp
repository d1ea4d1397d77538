#include "objects/组件/背包/消耗品投放目标.h"
#include "code/战斗/主角色.h"
#include "code/物品/消耗品.h"
#include "code/物品/物品定义.h"

bool 消耗品投放目标::can_receive_consumable_item(const Res<物品定义>& 物品) {
	return dynamic_cast<const 消耗品*>(物品.get()) && 投放目标角色();
}

投放结果 消耗品投放目标::尝试接收消耗品(const Res<物品定义>& 物品) {
	if (!can_receive_consumable_item(物品)) return {};
	auto& 角色 = *投放目标角色();
	if (!dynamic_cast<const 消耗品&>(*物品).使用到角色(角色)) return {};
	return {true, true, 角色};
}
