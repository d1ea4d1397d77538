#include "code/玩家数据/永久商店.h"
#include "code/事件系统/难度限制.h"
#include "code/物品/item_resource.h"
#include "code/物品/物品目录.h"
#include "engine/system/log.h"
#include "engine/system/random.h"
#include "engine/tree/tree.h"

购买结果 永久商店::尝试购买商品(const Res<ShopItem>& 请求商品) {
	if (!请求商品 || !请求商品->是否配置有效()) return {拒绝("invalid_item")};
	auto 商品 = 获取商品(请求商品->商品标识);
	if (!商品) return {拒绝("unregistered_item")};
	Id 标识 = 商品->商品标识, 技能标识 = 商品->获取目标技能标识();
	std::int64_t 等级 = 获取商品等级(标识), 最高等级 = 商品->获取最高等级();
	if (等级 >= 最高等级) return {拒绝("already_unlocked"), 标识, 技能标识, 等级, 最高等级};

	货币数量 价格{商品->获取渡鸦铜币价格(等级), 商品->获取奇迹晶石价格(等级)};
	if (价格.渡鸦铜币 > 获取渡鸦铜币数量() || 价格.奇迹晶石 > 获取奇迹晶石数量()) {
		购买结果 结果{拒绝("insufficient_currency"), 标识};
		结果.missing_raven_copper = std::max<std::int64_t>(价格.渡鸦铜币 - 获取渡鸦铜币数量(), 0);
		结果.missing_miracle_crystal = std::max<std::int64_t>(价格.奇迹晶石 - 获取奇迹晶石数量(), 0);
		return 结果;
	}

	长期玩家数据改动 改动;
	改动.商品等级 = 数据().商品等级;
	(*改动.商品等级)[标识] = ++等级;
	if (等级 == 1) 解锁前(*商品, 改动);
	购买结果 结果{保存("purchased", std::move(改动), {-价格.渡鸦铜币, -价格.奇迹晶石}), 标识, 技能标识, 等级, 最高等级};
	if (!结果) return 结果;
	if (等级 == 1) 商品已解锁(标识, 技能标识);
	商品等级变化(标识, 等级, 最高等级);
	if (等级 == 1) 解锁后(*商品);
	return 结果;
}

void 永久商店::播报商品变化(const std::map<Id, std::int64_t>& 之前等级) {
	auto 全部 = 之前等级;
	for (auto& [标识, 等级] : 数据().商品等级) 全部.try_emplace(标识, 0);
	for (auto& [标识, _] : 全部) {
		auto 等级 = 获取商品等级(标识), 旧等级 = 获取商品等级(之前等级, 标识);
		if (等级 == 旧等级) continue;
		auto 商品 = 获取商品(标识);
		商品等级变化(标识, 等级, 商品 ? 商品->获取最高等级() : std::max<std::int64_t>(等级, 1));
		if (等级 == 0 || 旧等级 == 0) 商品已解锁(标识, 商品 ? 商品->获取目标技能标识() : Id());
	}
}

std::vector<Id> 永久商店::获取已解锁商品标识() const {
	std::vector<Id> 标识列表;
	for (auto& [标识, 等级] : 数据().商品等级) 标识列表.push_back(标识);
	return 标识列表;
}

bool 永久商店::是否技能可用(Id 技能标识) const {
	auto 商品 = this->商品().获取技能商品(技能标识);
	return !技能标识.empty() && (!商品 || 是否商品已解锁(商品->商品标识));
}

bool 永久商店::是否角色已解锁(Id 角色标识) const {
	auto 商品 = this->商品().获取角色商品(角色标识);
	return 商品 && 是否商品已解锁(商品->商品标识);
}

bool 永久商店::获取角色上阵选择(Id 角色标识) const {
	auto 选择 = _角色上阵选择.find(角色标识);
	return 选择 == _角色上阵选择.end() || 选择->second;
}

void 永久商店::设置角色上阵选择(Id 角色标识, bool 是否上阵) {
	if (!角色标识.empty()) _角色上阵选择[角色标识] = 是否上阵;
}

std::vector<初始物品> 永久商店::获取新本局初始物品() const {
	std::vector<初始物品> 物品列表;
	for (auto& 商品 : 商品().全部())
		if (auto 物品 = 获取初始物品(*商品)) 物品列表.push_back(*物品);
	return 物品列表;
}

std::optional<初始物品> 永久商店::获取初始物品(const ShopItem& 商品) const {
	auto 等级 = 获取商品等级(商品.商品标识);
	auto 配置 = 商品.获取开局物品配置(等级);
	if (!配置) return {};
	if (!配置->是否发放随机奇迹物()) return 初始物品{配置->开局物品, 配置->开局物品数量, 商品.商品标识, 等级};

	auto 品质 = *配置->开局随机奇迹物品质;
	auto 奇迹物 = 抽取随机奇迹物(品质);
	if (!奇迹物) {
		log_warning("[PlayerData] 商品%s等级%d没有可发放的随机奇迹物（品质%d），本局跳过。", 商品.商品标识.c_str(),
		            int(等级), int(品质));
		return {};
	}
	return 初始物品{奇迹物, 1, 商品.商品标识, 等级};
}

Res<物品定义> 永久商店::抽取随机奇迹物(稀有度 品质) const {
	auto 目录 = singleton<物品目录>(节点());
	if (!目录) return nullptr;
	auto 难度 = singleton<难度限制>(节点());
	std::vector<Res<物品定义>> 候选;
	for (auto& 物品 : 目录->获取全部物品()) {
		if (!物品->是否为奇迹物 || 物品->稀有度等级 != 品质) continue;
		Id 标识 = 目录->获取物品标识(*物品);
		if (目录->已投放(标识) && !(难度 && 难度->是否难度排除物品(标识))) 候选.push_back(物品);
	}
	return 候选.empty() ? nullptr : 树().random().one_of(候选);
}
