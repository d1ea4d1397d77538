#include "code/商店/商品抽取.h"
#include "code/事件系统/红色品质保底.h"
#include "code/事件系统/难度限制.h"
#include "code/物品/consumable_resource.h"
#include "code/物品/item_dic.h"
#include "engine/system/log.h"
#include "engine/system/random.h"
#include "engine/tree/tree.h"

稀有度 商品抽取::候选::品质() const { return 物品->稀有度等级; }
bool 商品抽取::候选::是红色(商品大类枚举 哪类) const { return 大类 == 哪类 && 品质() == 稀有度::红色; }

// --- What can be sold

商品抽取::商品抽取(const Node& 商店, const ShopStageProfileData& 配置, int 事件等级, int 刷新次数, Random& 随机数)
    : _配置(配置), _目录(singleton<ItemDic>(商店)), _难度(singleton<难度限制>(商店)), _刷新次数(刷新次数),
      _随机数(随机数) {
	if (!_目录) return;
	auto 加入全部 = [&](std::span<const ShopPoolEntryData> 条目列表, Id 来源) {
		for (auto& 条目 : 条目列表)
			if (条目.匹配事件等级(事件等级)) 加入(_候选, 条目, 获取权重倍率(条目, 来源));
	};
	if (配置.基础商品池) 加入全部(配置.基础商品池->条目列表, {});
	for (auto& 包 : 配置.启用拓展包) 加入全部(包->条目列表, 包->拓展包标识);
	加入全部(配置.额外条目, "stage_extra");
	加入全部(_目录->获取当前游侠装备条目(), "ranger_equipment");
}

double 商品抽取::获取权重倍率(const ShopPoolEntryData& 条目, Id 来源) const {
	double 倍率 = 1;
	for (auto& 修正 : _配置.权重修正)
		if (修正.是否匹配(条目.物品标识, 条目.标签, 来源)) 倍率 *= 修正.权重倍率;
	return 倍率;
}

// Adds an item as a candidate. An item that is in several lists becomes one candidate with the sum of its weights. For
// items of the ranger, the highest weight counts instead.
void 商品抽取::加入(候选列表& 列表, const ShopPoolEntryData& 条目, double 倍率) const {
	auto 物品 = 条目.物品资源 ? 条目.物品资源 : _目录->获取物品(条目.物品标识);
	if (!物品) return;
	const Id 标识 = _目录->获取物品标识(*物品);
	if (!可售(标识, 物品->稀有度等级)) return;
	const bool 游侠装备 = _目录->是游侠装备包物品(标识);
	const double 权重 =
	    (游侠装备 ? _目录->获取角色装备投放权重(标识) : 条目.基础权重) * 倍率 * _目录->获取商店购买权重倍率(标识);
	if (权重 <= 0) return;
	auto 已有 = std::ranges::find(列表, 标识, &候选::标识);
	if (已有 == 列表.end()) return 列表.push_back({标识, 物品, 条目.商品大类, 权重});
	已有->权重 = 游侠装备 ? std::max(已有->权重, 权重) : 已有->权重 + 权重;
	if (已有->大类 == 商品大类枚举::未分类) 已有->大类 = 条目.商品大类;
}

bool 商品抽取::可售(Id 标识, 稀有度 品质) const {
	auto& 禁用 = _配置.禁用物品标识;
	if (标识.empty() || std::ranges::find(禁用, 标识) != 禁用.end()) return false;
	if (_难度 && _难度->是否难度排除物品(标识)) return false;
	if (_目录->获取角色装备投放权重(标识) <= 0 || !_目录->允许商店再次生成(标识)) return false;
	return !_目录->是游侠装备包物品(标识) || (_目录->商店物品是否启用(标识) && 分类允许(商品大类枚举::武器装备, 品质));
}

bool 商品抽取::分类允许(商品大类枚举 大类, 稀有度 品质) const {
	auto& 规则列表 = _配置.分类抽取规则;
	return 规则列表.empty() || std::ranges::any_of(规则列表, [=](auto& 规则) { return 规则.接受(大类, 品质); });
}

// --- Drawing items

template <class 权重函数> 商品抽取::位置 商品抽取::抽取(const 候选列表& 列表, 权重函数 权重) const {
	std::vector<double> 各权重;
	for (auto& 这个 : 列表) 各权重.push_back(权重(这个));
	return _随机数.pick(各权重);
}

商品抽取::位置 商品抽取::按分类抽取(const 候选列表& 列表) const {
	auto& 规则列表 = _配置.分类抽取规则;
	if (规则列表.empty()) return 抽取(列表, [](auto& 这个) { return 这个.权重; });

	std::vector<double> 大类权重;
	for (auto& 规则 : 规则列表) {
		auto 有货 = [&](auto& 这个) { return 这个.权重 > 0 && 规则.接受(这个.大类, 这个.品质()); };
		大类权重.push_back(std::ranges::any_of(列表, 有货) ? 规则.大类权重 : 0);
	}
	auto 第几条 = _随机数.pick(大类权重);
	if (!第几条) return {};
	auto& 规则 = 规则列表[*第几条];

	// Each refresh makes all items above the lowest rarity of their kind more common.
	auto 最低品质 = 稀有度::红色;
	for (auto& 这个 : _候选)
		if (规则.接受(这个.大类, 这个.品质())) 最低品质 = std::min(最低品质, 这个.品质());
	auto 加成 = [&](稀有度 品质) { return 品质 > 最低品质 ? 1 + _配置.每次刷新高品质权重增幅 * _刷新次数 : 1; };
	if (规则.品质权重列表.empty())
		return 抽取(列表,
		            [&](auto& 这个) { return 规则.接受(这个.大类, 这个.品质()) ? 这个.权重 * 加成(这个.品质()) : 0; });

	std::array<double, 6> 品质权重{};
	for (auto& 这个 : 列表)
		if (这个.权重 > 0 && 规则.接受(这个.大类, 这个.品质()))
			品质权重[std::size_t(这个.品质())] = 规则.获取品质权重(这个.品质()) * 加成(这个.品质());
	const auto 品质 = 稀有度(*_随机数.pick(品质权重));
	return 抽取(列表, [&](auto& 这个) { return 这个.大类 == 规则.商品大类 && 这个.品质() == 品质 ? 这个.权重 : 0; });
}

// --- Red items for a run that has had none

std::vector<商品大类枚举> 商品抽取::可保底大类(const 红色品质保底配置& 保底) const {
	std::vector<商品大类枚举> 列表;
	auto 试 = [&](bool 缺少, 商品大类枚举 大类) {
		auto 合适 = [=](auto& 这个) { return 这个.是红色(大类); };
		if (缺少 && 分类允许(大类, 稀有度::红色) && std::ranges::any_of(_候选, 合适)) 列表.push_back(大类);
	};
	试(保底.missing_relic, 商品大类枚举::圣遗物);
	试(保底.missing_miracle, 商品大类枚举::奇迹物);
	if (列表.empty())
		log_warning("旅行商红色保底已启用，但当前阶段、禁用列表和购买限制后没有有效红色候选，已回退普通生成。");
	return 列表;
}

std::array<Res<物品定义>, 商品抽取::主槽数> 商品抽取::抽取主槽(const 红色品质保底配置& 保底) const {
	auto 剩余 = _候选;
	int 保底槽 = -1;
	商品大类枚举 保底大类{};
	if (auto 各类 = 保底.enabled() ? 可保底大类(保底) : std::vector<商品大类枚举>(); !各类.empty()) {
		const bool 命中 = _随机数.chance(保底.probability);
		if (命中) {
			保底大类 = _随机数.one_of(各类);
			保底槽 = int(_随机数.whole(0, 主槽数 - 1));
		}
		// If one slot gets a guaranteed red item, no other slot offers a red relic or red miracle item. If no slot gets
		// one, red items of a kind that the run hasn't had yet are left out, because only the guarantee may offer them.
		for (auto& 这个 : 剩余)
			if ((这个.是红色(商品大类枚举::圣遗物) && (命中 || 保底.missing_relic)) ||
			    (这个.是红色(商品大类枚举::奇迹物) && (命中 || 保底.missing_miracle)))
				这个.权重 = 0;
	}

	std::array<Res<物品定义>, 主槽数> 商品;
	for (int 槽 = 0; 槽 < 主槽数; 槽++) {
		auto 抽中 = 槽 == 保底槽 ? 抽取(_候选, [=](auto& 这个) { return 这个.是红色(保底大类) ? 这个.权重 : 0; })
		                         : 按分类抽取(剩余);
		if (!抽中) continue;
		商品[std::size_t(槽)] = 剩余[*抽中].物品;
		剩余[*抽中].权重 = 0;
	}
	return 商品;
}

// --- Additional slots

Res<物品定义> 商品抽取::抽取附加槽(const ShopOptionalSlotData& 槽) const {
	if (!_随机数.chance(槽.出现概率)) return nullptr;
	const bool 自定义 = 槽.模式 == ShopOptionalSlotData::模式枚举::自定义;
	候选列表 自定义候选;
	if (自定义 && _目录)
		for (auto& 行 : 槽.自定义候选表)
			加入(自定义候选, {.物品标识 = 行.物品标识, .物品资源 = 行.物品资源, .基础权重 = 行.抽取权重});
	auto& 列表 = 自定义 ? 自定义候选 : _候选;

	位置 抽中;
	if (_随机数.chance(槽.消耗品出现概率))
		抽中 = 抽取(列表, [](auto& 这个) { return 这个.物品.template as<ConsumableResource>() ? 这个.权重 : 0; });
	if (!抽中) 抽中 = 自定义 ? 抽取(列表, [](auto& 这个) { return 这个.权重; }) : 按分类抽取(列表);
	return 抽中 ? 列表[*抽中].物品 : nullptr;
}
