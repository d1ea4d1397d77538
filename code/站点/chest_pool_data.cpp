#include "code/站点/chest_pool_data.h"
#include "code/奇迹系统/miracle_item_resource.h"
#include "code/物品/consumable_resource.h"
#include "code/物品/gold_resource.h"
#include "code/物品/item_dic.h"
#include "code/物品/main_weapon_resource.h"
#include "code/物品/relic_resource.h"

DEFINE_FIELDS(ChestPoolEntryData, field_range("具体物品权重", 0, 10000))
DEFINE_FIELDS(ChestPoolData)

namespace {
template <class... 种类> bool 是(const 物品定义& 物品) { return (dynamic_cast<const 种类*>(&物品) || ...); }

// Empty for materials: a chest can only contain them if 候选条目 lists them.
std::optional<奖励类别> 分类(const 物品定义& 物品, const ItemDic& 目录) {
	if (是<GoldResource>(物品)) return 奖励类别::金币;
	if (是<MiracleItemResource>(物品)) return 奖励类别::奇迹物;
	if (是<RelicResource>(物品)) return 奖励类别::圣遗物;
	if (是<MainWeaponResource>(物品)) return 奖励类别::武器;
	if (是<HelmetResource, ArmorResource, OffhandWeaponResource>(物品)) return 奖励类别::普通装备;
	if (是<ConsumableResource>(物品)) return 奖励类别::消耗品;
	if (目录.是经济物品(物品)) return 奖励类别::经济物;
	return {};
}
}

std::vector<宝箱候选> ChestPoolData::获取有效条目(const ItemDic& 目录) const {
	std::vector<宝箱候选> 列表;
	for (auto& 条目 : 候选条目) {
		auto 物品 = 条目.物品资源 ? 条目.物品资源 : 目录.获取物品(条目.物品标识);
		if (!物品 || 条目.具体物品权重 <= 0) continue;
		const Id 标识 = 目录.获取物品标识(*物品);
		// The ranger's equipment is added below, by the rules for the present stage.
		if (!目录.是游侠装备包物品(标识) && 目录.获取角色装备投放权重(标识) > 0)
			列表.push_back({标识, 物品, 条目.所属类别, 条目.具体物品权重});
	}
	const auto 条目数 = 列表.size();
	const auto 游侠条目 = 目录.获取当前游侠装备条目();
	for (auto& 物品 : 目录.获取全部物品()) {
		const Id 标识 = 目录.获取物品标识(*物品);
		const auto 游侠的 = std::ranges::find(游侠条目, 标识, &ShopPoolEntryData::物品标识);
		const bool 是游侠的 = 游侠的 != 游侠条目.end();
		if ((!自动收录物品字典 && !是游侠的) || std::ranges::count(排除物品标识, 标识)) continue;
		if (std::ranges::count(std::span(列表).first(条目数), 物品, &宝箱候选::物品)) continue;
		auto 类别 = 分类(*物品, 目录);
		if (类别 && (是游侠的 || 目录.获取角色装备投放权重(标识) > 0))
			列表.push_back({标识, 物品, *类别, 是游侠的 ? 游侠的->基础权重 : 1});
	}
	return 列表;
}
