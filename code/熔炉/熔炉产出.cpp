#include "code/熔炉/熔炉产出.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/物品/equip_node.h"
#include "code/物品/item_dic.h"
#include "code/物品/main_weapon_resource.h"

熔炉产出::熔炉产出(const Node& 熔炉, Id 主角色组名)
    : _树(*熔炉.tree()), _目录(singleton<ItemDic>(熔炉)), _主角色组名(主角色组名) {}

抽取池 熔炉产出::按品质(稀有度 品质, const 条件& 合适) const {
	抽取池 池;
	if (!_目录) return 池;
	for (auto& 物品 : _目录->获取全部物品()) {
		auto 装备 = 物品->稀有度等级 == 品质 ? dynamic_cast<const EquipmentResource*>(物品.get()) : nullptr;
		if (!装备 || !合适(*装备) || !队伍可用(*装备)) continue;
		if (double 权重 = _目录->获取锻造候选权重(_目录->获取物品标识(*装备)); 权重 > 0) 池.加入(物品, 权重);
	}
	return 池;
}

std::vector<Res<物品定义>> 熔炉产出::按标识(std::span<const Id> 标识列表, const 条件& 合适) const {
	std::vector<Res<物品定义>> 列表;
	for (Id 标识 : 标识列表) {
		auto 装备 = _目录 ? _目录->获取物品(标识).as<EquipmentResource>() : nullptr;
		if (装备 && 合适(*装备) && 队伍可用(*装备)) 列表.push_back(装备);
	}
	return 列表;
}

bool 熔炉产出::同类(const EquipmentResource& 原件, const EquipmentResource& 新件) {
	if (原件.获取装备槽位名() != 新件.获取装备槽位名()) return false;
	auto 原武器 = dynamic_cast<const MainWeaponResource*>(&原件);
	auto 新武器 = dynamic_cast<const MainWeaponResource*>(&新件);
	if (!原武器 || !新武器) return true;
	return 新件.稀有度等级 < 稀有度::紫色 ? 原武器->武器大类 == 新武器->武器大类
	                                      : 原武器->获取锻造家族标识() == 新武器->获取锻造家族标识();
}

bool 熔炉产出::属于(合成分类 分类, const EquipmentResource& 装备) {
	auto 武器 = dynamic_cast<const MainWeaponResource*>(&装备);
	switch (分类) {
	case 合成分类::头盔: return dynamic_cast<const HelmetResource*>(&装备);
	case 合成分类::护甲: return dynamic_cast<const ArmorResource*>(&装备);
	case 合成分类::近战武器: return 武器 && 武器->是否近战武器();
	}
	return false;
}

bool 熔炉产出::队伍可用(const EquipmentResource& 装备) const {
	auto 武器 = dynamic_cast<const MainWeaponResource*>(&装备);
	if (!武器) return true;
	for (主角色& 角色 : 全队(_树, _主角色组名)) {
		auto 穿戴 = dynamic_cast<EquipNode*>(角色.获取装备组件());
		if (穿戴 && 穿戴->主武器是否允许(*武器)) return true;
	}
	return false;
}
