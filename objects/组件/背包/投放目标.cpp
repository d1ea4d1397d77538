#include "objects/组件/背包/投放目标.h"
#include "code/物品/consumable_resource.h"
#include "engine/tree/tree.h"
#include "engine/ui/control.h"

投放目标* 投放目标::查找(const Tree& 树, Id 组, const 投放物& 物, bool 指针下) {
	投放目标* 找到 = nullptr;
	树.each_in_group(组, [&](Node& 节点) {
		auto 控件 = dynamic_cast<Control*>(&节点);
		auto 目标 = dynamic_cast<投放目标*>(&节点);
		if (找到 || !控件 || !目标 || !控件->visible_in_tree()) return;
		if (指针下 && !目标->获取拖拽判定矩形().contains(物.位置)) return;
		if (目标->可以接收(物)) 找到 = 目标;
	});
	return 找到;
}

bool 消耗品投放目标::可以接收(const 投放物& 物) { return 物.内容.物品.as<ConsumableResource>() && 投放目标角色(); }

投放结果 消耗品投放目标::尝试接收(const 投放物& 物) {
	if (!可以接收(物)) return 失败<投放结果>("not_accepted");
	if (auto 结果 = 物.内容.物品.as<ConsumableResource>()->使用到角色(*投放目标角色()); !结果)
		return 失败<投放结果>(结果);
	投放结果 答;
	答.接收数量 = 1;
	return 答;
}
