#pragma once
#include "code/事件系统/当前事件.h"
#include "code/商店/商品抽取.h"
#include "code/核心/操作结果.h"
#include "code/站点/停留站点.h"
#include "engine/system/random.h"

// One slot of a shop, with the item on sale.
struct ShopProductSlotState {
	enum class 状态枚举 : std::uint8_t { 未生成, 可购买, 候选不足空槽, 购买后售空 };
	状态枚举 状态 = 状态枚举::未生成; // 未生成: the shop doesn't have this slot
	Res<物品定义> 物品;
	int 价格 = 0, 折前价格 = 0;
	double 折扣倍率 = 1;
	bool 已锁定 = false; // the item stays, also in later shops, until it is bought or unlocked

	bool 是否显示() const { return 状态 != 状态枚举::未生成; }
	bool 是否可购买() const { return 状态 == 状态枚举::可购买; }
	bool 是否打折() const { return 是否可购买() && 折扣倍率 < 1; }
	bool operator==(const ShopProductSlotState&) const = default;
};

// The logic of the travelling merchant's shop, without its screen: the items on sale, their prices, and buying.
class ShopController : public 停留站点 {
public:
	static constexpr int 主槽数 = 商品抽取::主槽数;
	static constexpr int 槽数 = 5; // the slots after 主槽数 appear only by chance, and a refresh doesn't change them
	Signal<> 商品变化;             // also emitted when the price of a refresh has changed

	// Call before the shop enters the world. All draws follow from the event's seed.
	void 配置商品规则(Res<ShopStageProfileData> 概率配置, const 事件运行上下文& 上下文, int 事件等级 = 1);

	std::span<const ShopProductSlotState, 槽数> 获取商品槽() const { return _商品槽; }
	int 获取刷新费用() const { return _刷新费用; }

	// --- What the player does. If something is refused, the caller must show the message of the result.
	操作结果 尝试刷新商品槽();
	操作结果 尝试锁定商品槽(int 槽索引);
	操作结果 尝试解锁商品槽(int 槽索引);
	struct 购买结果 : 操作结果 {
		bool 赊购 = false; // the message tells how much gold the party owes now
	};
	// 物品 is the item that the player has seen in the slot. If the slot has another item by now, nothing is bought.
	购买结果 尝试购买(int 槽索引, const Res<物品定义>& 物品);

	void ready() override;
	FIELDS(ShopController, 停留站点)

private:
	static bool 有此槽(int 槽索引) { return 槽索引 >= 0 && 槽索引 < 槽数; }
	商品抽取 开始抽取();
	void 更换主槽(const 商品抽取& 抽取);
	ShopProductSlotState 上架(Res<物品定义> 物品);
	double 抽取折扣();
	void 放回锁定商品();

	Res<ShopStageProfileData> _概率配置 = make_resource<ShopStageProfileData>();
	事件运行上下文 _上下文;
	int _事件等级 = 1;
	Random _随机数;
	std::array<ShopProductSlotState, 槽数> _商品槽;
	int _刷新费用 = 0, _刷新次数 = 0;
};
