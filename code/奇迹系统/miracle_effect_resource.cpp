#include "code/奇迹系统/miracle_effect_resource.h"
#include "code/奇迹系统/miracle_controller.h"
#include "code/奇迹系统/miracle_item_resource.h"

DEFINE_FIELDS(MiracleEffectResource)

void MiracleEffectResource::loaded() {
	if (获取稳定标识().empty()) 效果标识 = Id("miracle_effect:" + std::to_string(object_id()));
}

bool MiracleEffectResource::属于(const 物品定义& 物品) const {
	auto 奇迹物 = dynamic_cast<const MiracleItemResource*>(&物品);
	return 奇迹物 && std::ranges::any_of(奇迹物->奇迹效果列表,
	                                     [this](auto& 效果) { return 效果->获取稳定标识() == 获取稳定标识(); });
}

double MiracleEffectResource::获取编排数值(MiracleController& 控制器, const 编排参数& 参数, double 基础值) const {
	return 控制器.解析奇迹物数值(*this, 参数, 基础值);
}
