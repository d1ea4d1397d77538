/*
 * Builds the shop's station and leaves a callback that gives a ShopController its stock rules.
 */
#include "code/事件系统/shop_event_resource.h"
#include "code/商店/shop_controller.h"
#include "code/站点/station_combination_data.h"
#include "code/站点/station_runtime_root.h"

DEFINE_FIELDS(ShopEventResource)

bool ShopEventResource::是否有效() const {
	return 商店组合资源 && 商店组合资源->是否有效() && 商店概率配置 && 商店概率配置->是否有效();
}

std::unique_ptr<站点根节点> ShopEventResource::创建站点(Node2D&, const 事件运行上下文& 上下文) const {
	auto 根 = std::make_unique<StationRuntimeRoot>();
	根->set_name("商店");
	根->组合资源 = 商店组合资源;
	// The event's level is copied along with the profile and context, because 配置商品规则 takes all
	// three.
	根->配置控制器 = [配置 = 商店概率配置, 等级 = 事件等级, 上下文](站点控制器& 控制器) {
		if (auto 商店 = dynamic_cast<ShopController*>(&控制器)) 商店->配置商品规则(配置, 上下文, 等级);
	};
	return 根;
}
