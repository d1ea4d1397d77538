#include "code/商店/shop_controller.h"
#include "code/事件系统/红色品质保底.h"
#include "code/奇迹系统/miracle_controller.h"
#include "code/核心/global_data.h"
#include "code/物品/item_dic.h"
#include "code/物品/背包.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(ShopController)

using 状态枚举 = ShopProductSlotState::状态枚举;

void ShopController::配置商品规则(Res<ShopStageProfileData> 概率配置, const 事件运行上下文& 上下文, int 事件等级) {
	_概率配置 = std::move(概率配置);
	_上下文 = 上下文;
	_事件等级 = _概率配置->事件等级 > 0 ? _概率配置->事件等级 : 事件等级;
	_随机数.seed(std::uint64_t(上下文.event_seed));
	_刷新费用 = std::min(_概率配置->初始刷新费用, _概率配置->最大刷新费用);
}

// --- Goods

void ShopController::ready() {
	停留站点::ready();
	const auto 抽取 = 开始抽取();
	更换主槽(抽取);
	auto 放上附加槽 = [&](int 槽索引, const std::optional<ShopOptionalSlotData>& 配置) {
		auto 物品 = 配置 ? 抽取.抽取附加槽(*配置) : nullptr;
		if (物品) _商品槽[std::size_t(槽索引)] = 上架(物品);
		return bool(物品);
	};
	if (放上附加槽(主槽数, _概率配置->槽位4)) 放上附加槽(主槽数 + 1, _概率配置->槽位5);
	放回锁定商品();
}

商品抽取 ShopController::开始抽取() { return {*this, *_概率配置, _事件等级, _刷新次数, _随机数}; }

void ShopController::更换主槽(const 商品抽取& 抽取) {
	auto 保底 = singleton<红色品质保底>(*this);
	auto 商品 = 抽取.抽取主槽(保底 ? 保底->获取红色品质保底配置(_上下文) : 红色品质保底配置());
	std::ranges::transform(商品, _商品槽.begin(), [this](auto& 物品) { return 上架(物品); });
}

ShopProductSlotState ShopController::上架(Res<物品定义> 物品) {
	if (!物品) return {.状态 = 状态枚举::候选不足空槽};
	const int 原价 = singleton<ItemDic>(*this)->获取物品购买价格(*物品);
	const int 折前价格 = int(round_to_int(原价 * _概率配置->购买价格倍率));
	const double 折扣 = 抽取折扣();
	return {.状态 = 状态枚举::可购买,
	        .物品 = std::move(物品),
	        .价格 = int(round_to_int(折前价格 * 折扣)),
	        .折前价格 = 折前价格,
	        .折扣倍率 = 折扣};
}

double ShopController::抽取折扣() {
	constexpr double 各折扣[] = {0.3, 0.5, 0.8};
	if (!_随机数.chance(_概率配置->折扣出现概率)) return 1;
	auto 第几个 = _随机数.pick({_概率配置->三折权重, _概率配置->五折权重, _概率配置->八折权重});
	return 第几个 ? 各折扣[*第几个] : 1;
}

// Puts locked goods back into their slots at their old prices, and removes the same items from all other slots.
void ShopController::放回锁定商品() {
	auto 目录 = singleton<ItemDic>(*this);
	if (!目录) return;
	for (auto& 锁定 : 目录->获取本局锁定商品条目()) {
		auto 物品 = 目录->获取物品(锁定.item_id);
		if (!物品 || !有此槽(锁定.slot_index)) continue;
		for (auto& 槽 : _商品槽)
			if (槽.物品 == 物品) 槽 = {.状态 = 状态枚举::候选不足空槽};
		_商品槽[std::size_t(锁定.slot_index)] = {.状态 = 状态枚举::可购买,
		                                         .物品 = 物品,
		                                         .价格 = 锁定.价格,
		                                         .折前价格 = 锁定.折前价格,
		                                         .折扣倍率 = 锁定.折扣倍率,
		                                         .已锁定 = true};
	}
}

操作结果 ShopController::尝试刷新商品槽() {
	auto 经济 = singleton<GlobalData>(*this);
	if (!经济 || !经济->尝试花费金币(_刷新费用)) return 失败("coin", "金币不足");
	const double 下次费用 = _刷新费用 * _概率配置->刷新费用倍率 + _概率配置->刷新费用增量;
	_刷新费用 = int(round_to_int(std::min(下次费用, double(_概率配置->最大刷新费用))));
	_刷新次数++;
	更换主槽(开始抽取());
	放回锁定商品();
	商品变化();
	return {};
}

// --- Locks

操作结果 ShopController::尝试锁定商品槽(int 槽索引) {
	if (!有此槽(槽索引)) return 失败("invalid_slot", "无法锁定：商品槽无效");
	auto& 槽 = _商品槽[std::size_t(槽索引)];
	if (槽.已锁定) return 失败("already_locked", "这个商品已经锁定");
	if (!槽.是否可购买()) return 失败("not_purchasable", "这个商品无法锁定");
	auto 目录 = singleton<ItemDic>(*this);
	if (!目录->尝试锁定本局商品({目录->获取物品标识(*槽.物品), 槽索引, 槽.价格, 槽.折前价格, 槽.折扣倍率}))
		return 失败("no_lockhead", "没有可用的锁头");
	槽.已锁定 = true;
	商品变化();
	return {.message = "商品已锁定，刷新不会更换"};
}

操作结果 ShopController::尝试解锁商品槽(int 槽索引) {
	if (!有此槽(槽索引)) return 失败("invalid_slot", "无法解锁：商品槽无效");
	auto& 槽 = _商品槽[std::size_t(槽索引)];
	if (!槽.已锁定) return 失败("not_locked", "这个商品没有锁定");
	singleton<ItemDic>(*this)->解锁本局商品(槽索引);
	槽.已锁定 = false;
	商品变化();
	return {};
}

// --- Buying

namespace {
// Pays in gold. If there isn't enough, a miracle item may give credit; only then the receipt has a 奇迹效果标识.
赊购结果 付款(const Node& 商店, int 价格, Id 光顾) {
	auto 经济 = singleton<GlobalData>(商店);
	if (经济 && 经济->尝试花费金币(价格)) {
		赊购结果 现金;
		现金.receipt.实际支付金币 = 价格;
		return 现金;
	}
	auto 奇迹 = singleton<MiracleController>(商店);
	auto 赊账 = 奇迹 ? 奇迹->尝试赊购(价格, 光顾) : 失败<赊购结果>(Id());
	return 赊账 || !赊账.reason.empty() ? 赊账 : 失败<赊购结果>("coin", "金币不足");
}

void 退款(const Node& 商店, const 赊购收据& 收据) {
	if (!收据.奇迹效果标识.empty()) return singleton<MiracleController>(商店)->撤销赊购(收据);
	auto 经济 = singleton<GlobalData>(商店);
	经济->set_coin(经济->coin() + 收据.实际支付金币); // not 增加金币: a refund is no income
}
}

ShopController::购买结果 ShopController::尝试购买(int 槽索引, const Res<物品定义>& 物品) {
	if (!有此槽(槽索引)) return 失败<购买结果>("invalid_slot", "购买失败：商品槽无效");
	auto& 槽 = _商品槽[std::size_t(槽索引)];
	if (!槽.是否可购买()) return 失败<购买结果>("empty", "这个商品已经售空");
	if (槽.物品 != 物品) return 失败<购买结果>("changed", "商品已经刷新，请重新选择");
	const auto 已付 = 付款(*this, 槽.价格, Id(_上下文.event_instance_id));
	if (!已付) return 失败<购买结果>(已付);
	auto 包 = 背包::查找(*tree());
	if (!包 || !包->尝试添加物品(槽.物品)) {
		退款(*this, 已付.receipt);
		return 失败<购买结果>("inventory", "背包已满");
	}

	auto& 目录 = *singleton<ItemDic>(*this);
	if (槽.已锁定) 目录.消耗本局锁头(槽索引);
	目录.记录商店购买成功(目录.获取物品标识(*槽.物品));
	槽 = {.状态 = 状态枚举::购买后售空};
	商品变化();
	购买结果 结果;
	结果.赊购 = !已付.receipt.奇迹效果标识.empty();
	结果.message = 已付.message;
	return 结果;
}
