#include "code/站点/station_runtime_root.h"
#include "code/战斗/在场.h"
#include "code/掉落/base_item_physics_node.h"
#include "code/站点/station_combination_data.h"
#include "code/站点/停留站点.h"
#include "engine/time/routines.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(StationRuntimeRoot, field_range("距离回收检测间隔", 0.05, 5))

void StationRuntimeRoot::ready() {
	生成组合();
	start(等待远离());
}

void StationRuntimeRoot::生成组合() {
	if (!组合资源) return;
	for (auto& 条目 : 组合资源->物件列表) {
		auto 物件 = 条目.场景 ? 条目.场景->make<Node2D>() : nullptr;
		if (!物件) continue;
		物件->set_position(条目.相对位置);
		if (条目.缩放 != Vec2()) 物件->set_scale(条目.缩放);
		if (!条目.生成后节点名.empty()) 物件->set_name(条目.生成后节点名);
		auto 不附着 = [](Node& 节点) {
			if (auto 物理 = dynamic_cast<BaseItemPhysicsNode*>(&节点)) 物理->稳定后附着到StaticBody = false;
		};
		if (条目.禁用稳定后附着) 物件->each(不附着, true);
		if (auto 控制器 = 物件->first<站点控制器>(Order::DepthFirst, true)) {
			if (auto 停留 = dynamic_cast<停留站点*>(控制器)) 停留->主角色组名 = 主角色组名;
			if (配置控制器) 配置控制器(*控制器);
			_控制器 = 控制器;
		}
		add(std::move(物件));
	}
}

// Waits until at least one hero is far enough ahead. Fallen heroes stay behind, so they don't matter.
Task<> StationRuntimeRoot::等待远离() {
	while (co_await wait_seconds(距离回收检测间隔)) {
		if (用完才离场 && _控制器 && _控制器->有人停留()) continue;
		const Vec2 远处 = world_position() + Vec2{主角后方释放距离, 0};
		if (全队<Node2D>(*tree(), 主角色组名).前方(远处, 1).第一个()) co_return 离场();
	}
}
