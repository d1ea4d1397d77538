#include "code/物品/装备特效.h"
#include "code/物品/relic_resource.h"

void 装备特效::更新(const 各槽位& 装备) {
	走动 中(*this);
	for (auto& 特效 : _列表) 特效.edit()._槽位 = -1;
	std::span 之前 = _旧列表.emplace_back(std::move(_列表));
	_列表.clear();
	for (std::size_t 槽位 = 0; 槽位 < 槽位数; 槽位++) {
		if (!装备[槽位]) continue;
		_各份[槽位].跟上(装备[槽位]);
		for (auto& 特效 : _各份[槽位].特效) {
			特效.edit()._槽位 = int(槽位);
			_列表.push_back(特效);
		}
	}
	std::span 现在 = _列表;
	for (auto& 特效 : 之前)
		if (特效->_槽位 < 0 && std::exchange(特效.edit()._已生效, false)) 特效.edit().卸下时失效(_装备组件);
	for (auto& 特效 : 现在)
		if (特效->_槽位 >= 0 && !std::exchange(特效.edit()._已生效, true)) 特效.edit().装备时生效(_装备组件);
}

void 装备特效::一份::跟上(const Res<EquipmentResource>& 装备) {
	auto 圣遗物 = dynamic_cast<const RelicResource*>(装备.get());
	int 新等级 = 圣遗物 ? 圣遗物->获取当前等级() : 1;
	Id 新重铸标识 = 圣遗物 ? 圣遗物->获取当前重铸标识() : Id();
	bool 同一件 = 来源 == 装备;
	if (同一件 && 等级 == 新等级 && 重铸标识 == 新重铸标识) return;

	列表 新的;
	if (圣遗物)
		新的 = 圣遗物->创建等级特效副本列表(新等级, 新重铸标识);
	else
		for (auto& 特效 : 装备->特效资源列表) 新的.push_back(copy_of(特效, CopyDepth::Deep));
	for (std::size_t i = 0; 同一件 && i < std::min(新的.size(), 特效.size()); i++)
		if (&新的[i]->class_info() == &特效[i]->class_info()) 新的[i].edit().接续计数(*特效[i]);
	来源 = 装备;
	等级 = 新等级;
	重铸标识 = 新重铸标识;
	特效 = std::move(新的);
}
