/*
 * Builds the forge's station from its combination resource and leaves a callback that gives a
 * MagicForgeController the stage profile and the run context.
 */
#include "code/事件系统/magic_forge_event_resource.h"
#include "code/熔炉/magic_forge_controller.h"
#include "code/熔炉/magic_forge_runtime_root.h"
#include "code/熔炉/magic_forge_stage_profile_data.h"
#include "code/站点/station_combination_data.h"

DEFINE_FIELDS(MagicForgeEventResource)

bool MagicForgeEventResource::是否有效() const {
	// The stage profile only has to be present; its content isn't checked here.
	return 魔法熔炉组合资源 && 魔法熔炉组合资源->是否有效() && 魔法熔炉阶段配置;
}

std::unique_ptr<站点根节点> MagicForgeEventResource::创建站点(Node2D&, const 事件运行上下文& 上下文) const {
	auto 根 = std::make_unique<MagicForgeRuntimeRoot>();
	根->set_name("魔法熔炉");
	根->组合资源 = 魔法熔炉组合资源;
	根->配置控制器 = [阶段配置 = 魔法熔炉阶段配置, 上下文](站点控制器& 控制器) {
		if (auto 熔炉 = dynamic_cast<MagicForgeController*>(&控制器)) 熔炉->配置阶段(阶段配置, 上下文);
	};
	return 根;
}
