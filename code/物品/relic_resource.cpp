#include "code/物品/relic_resource.h"

DEFINE_FIELDS(RelicResource)

Res<RelicResource> RelicResource::确保独立实例(const Res<RelicResource>& 模板) {
	if (!模板 || 模板->_已独立实例) return 模板;
	auto 副本 = copy_of(模板, CopyDepth::Deep, true);
	副本.edit()._已独立实例 = true;
	return 副本;
}

Value RelicResource::导出实例数据() const { return Value::Dict{{"等级", 1}, {"重铸标识", ""}}; }

操作结果 RelicResource::导入实例数据(const Value&) { return {}; }
