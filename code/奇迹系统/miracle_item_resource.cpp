#include "code/奇迹系统/miracle_item_resource.h"
#include "code/奇迹系统/miracle_effect_resource.h"
#include "engine/system/clock.h"

DEFINE_FIELDS(MiracleItemResource)

void MiracleItemResource::loaded() {
	ItemResource::loaded();
	std::erase(奇迹效果列表, nullptr);
}

锻砂价值范围 MiracleItemResource::获取魔法锻砂价值范围() const {
	static constexpr int 按稀有度[] = {1, 2, 3, 4, 5, 5};
	const int 固定值 = 按稀有度[std::size_t(稀有度等级)];
	const auto 范围 = ItemResource::获取魔法锻砂价值范围();
	return 范围.潜在 > 0 ? 范围 : 锻砂价值范围{固定值, 固定值, 固定值};
}

Res<MiracleItemResource> MiracleItemResource::确保独立实例(const Res<MiracleItemResource>& 模板, const Clock& 时钟) {
	if (!模板 || !模板->持有实例标识.empty()) return 模板;
	auto 副本 = copy_of(模板, CopyDepth::Shallow, true);
	副本.edit().持有实例标识 = std::to_string(时钟.unix_seconds()) + ":" + std::to_string(时钟.microseconds()) + ":" +
	                           std::to_string(副本->object_id());
	return 副本;
}
