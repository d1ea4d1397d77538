#include "code/事件系统/事件进程.h"
#include "code/战斗/角色标识.h"
#include "code/核心/global_stats.h"
#include "code/物品/item_dic.h"
#include "code/物品/relic_resource.h"
#include "code/物品/抽取池.h"
#include "code/玩家数据/player_data.h"
#include "engine/tree/tree.h"

// Which items can be found in a run, and how often.

namespace {
constexpr Id 未投放物品[] = {"祭祀法杖", "巨人长棍", "史莱姆王冠"};
constexpr Id 图鉴例外 = "史莱姆王冠"; // not found in runs, but shown in the codex
constexpr Id 训练短弓 = "训练短弓";   // never found in runs, because the ranger has it from the start
constexpr Id 战士专属圣遗物 = "回锋符文";
constexpr const char* 游侠装备包前缀 = "ranger_equipment_"; // followed by the stage

// An item that can be found only after its expansion pack was bought in the permanent shop.
struct 拓展包物品 {
	Id 物品标识, 商品标识;
};
constexpr 拓展包物品 拓展包[] = {
    {"斩马剑", "relic_expansion_pack_1"},     {"回响之石", "relic_expansion_pack_1"},
    {"荆棘护手", "relic_expansion_pack_1"},   {"象棋", "miracle_expansion_pack_2"},
    {"骷髅旗帜", "miracle_expansion_pack_2"}, {"泌银铸件", "miracle_expansion_pack_2"},
};
constexpr double 拓展包倍率 = 2; // factor for the weight of a pack's item until this run has had that item
constexpr double 圣遗物倍率 = 0.5;

const 拓展包物品* 查找拓展包物品(Id 物品标识) {
	auto 找到 = std::ranges::find(拓展包, 物品标识, &拓展包物品::物品标识);
	return 找到 == std::end(拓展包) ? nullptr : 找到;
}

bool 包含(std::span<const Id> 列表, Id 标识) { return std::ranges::find(列表, 标识) != 列表.end(); }
}

bool ItemDic::是否未投放(Id 物品标识) const { return 包含(未投放物品, 物品标识); }
bool ItemDic::是否图鉴收录(Id 物品标识) const { return !是否未投放(物品标识) || 物品标识 == 图鉴例外; }
bool ItemDic::是拓展包物品(Id 物品标识) const { return 查找拓展包物品(物品标识); }

bool ItemDic::拓展包物品是否已解锁(Id 物品标识) const {
	auto 物品 = 查找拓展包物品(物品标识);
	auto 玩家 = singleton<PlayerData>(*this);
	return 物品 && 玩家 && 玩家->是否商品已解锁(物品->商品标识);
}

void ItemDic::记录本局获得(const 物品定义& 物品) {
	Id 标识 = 获取物品标识(物品);
	auto 统计 = singleton<Global_stats>(*this);
	if (统计 && 是拓展包物品(标识)) 统计->标记拓展包圣遗物本局已被获取(标识);
}

// --- The ranger's equipment

static const ShopPoolEntryData* 查找条目(const ItemPackData& 包, Id 物品标识) {
	auto 找到 = std::ranges::find(包.条目列表, 物品标识, &ShopPoolEntryData::物品标识);
	return 找到 == 包.条目列表.end() ? nullptr : &*找到;
}

const ItemPackData* ItemDic::游侠装备包(Id 阶段) const {
	auto 进程 = singleton<事件进程>(*this);
	if (阶段.empty() && 进程) 阶段 = 进程->获取当前编排阶段标识();
	for (auto& 包 : 游侠四阶段装备包)
		if (包->拓展包标识.text() == 游侠装备包前缀 + 阶段.str()) return 包.get();
	return nullptr;
}

bool ItemDic::是游侠装备包物品(Id 物品标识) const {
	return std::ranges::any_of(游侠四阶段装备包, [=](auto& 包) { return 查找条目(*包, 物品标识); });
}

std::vector<ShopPoolEntryData> ItemDic::获取当前游侠装备条目() const {
	std::vector<ShopPoolEntryData> 列表;
	if (auto 包 = 游侠装备包())
		std::ranges::copy_if(包->条目列表, std::back_inserter(列表),
		                     [this](auto& 条目) { return 获取角色装备投放权重(条目.物品标识) > 0; });
	return 列表;
}

// --- Weights

bool ItemDic::可投放(Id 物品标识) const {
	if (物品标识 == 训练短弓) return false;
	if (物品标识 == 战士专属圣遗物 && !包含(获取本局出战角色(), 角色标识::战士)) return false;
	return 已投放(物品标识);
}

double ItemDic::获取角色装备投放权重(Id 物品标识, Id 阶段, const std::vector<Id>& 队伍) const {
	if (!可投放(物品标识)) return 0;
	if (!是游侠装备包物品(物品标识)) {
		auto 统计 = singleton<Global_stats>(*this);
		bool 已获得 = 统计 && 统计->拓展包圣遗物本局是否已被获取(物品标识);
		return 是拓展包物品(物品标识) && !已获得 ? 拓展包倍率 : 1;
	}
	if (!包含(队伍.empty() ? 获取本局出战角色() : 队伍, 角色标识::游侠)) return 0;
	auto 包 = 游侠装备包(阶段);
	auto 条目 = 包 ? 查找条目(*包, 物品标识) : nullptr;
	return 条目 ? 条目->基础权重 : 0;
}

double ItemDic::获取锻造候选权重(Id 物品标识, const std::vector<Id>& 队伍) const {
	if (!可投放(物品标识)) return 0;
	if (!是游侠装备包物品(物品标识)) return 1;
	if (!包含(队伍.empty() ? 获取本局出战角色() : 队伍, 角色标识::游侠)) return 0;
	for (auto& 包 : 游侠四阶段装备包) // the item may be in the pack of any stage
		if (auto 条目 = 查找条目(*包, 物品标识); 条目 && 条目->基础权重 > 0) return 条目->基础权重;
	return 0;
}

// --- Drawing items

抽取池 ItemDic::收集抽取池(std::vector<Id> 标识列表, const std::function<double(Id)>& 倍率) const {
	for (auto& 条目 : 获取当前游侠装备条目())
		if (!包含(标识列表, 条目.物品标识)) 标识列表.push_back(条目.物品标识);
	抽取池 池;
	for (Id 标识 : 标识列表) {
		auto 物品 = 获取物品(标识);
		double 权重 = 获取角色装备投放权重(标识) * 倍率(标识);
		if (!物品 || 权重 <= 0) continue;
		池.加入(物品, 物品.as<RelicResource>() ? 权重 * 圣遗物倍率 : 权重);
	}
	return 池;
}

std::vector<Res<物品定义>> ItemDic::获取随机商店物品列表(int 数量) const {
	auto 倍率 = [this](Id 标识) {
		return 商店物品是否启用(标识) && 允许商店再次生成(标识) ? 获取商店购买权重倍率(标识) : 0;
	};
	return 收集抽取池(商店物品标识列表, 倍率).抽取(数量, tree()->random());
}

std::vector<Res<物品定义>> ItemDic::获取随机宝箱物品列表(int 数量, std::int64_t 随机种子) const {
	auto 池 = 收集抽取池(宝箱物品标识列表, [](Id) { return 1; });
	if (随机种子 < 0) return 池.抽取(数量, tree()->random());
	Random 随机{std::uint64_t(随机种子)};
	return 池.抽取(数量, 随机);
}

std::vector<Res<物品定义>> ItemDic::获取随机经济物品列表(int 数量) const {
	auto 列表 = _经济物品;
	tree()->random().shuffle(列表);
	列表.resize(std::min(列表.size(), std::size_t(std::max(数量, 0))));
	return 列表;
}
