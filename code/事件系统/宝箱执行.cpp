#include "code/事件系统/宝箱执行.h"
#include "code/事件系统/treasure_chest_event_resource.h"
#include "engine/time/routines.h"
#include "engine/tree/canvas_node.h"

Task<bool> 宝箱执行::执行(Res<TreasureChestEventResource> 事件资源, Ref<Node2D> 领队, std::uint64_t 场景令牌) {
	co_return true;
}
