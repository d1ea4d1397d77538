#pragma once
#include "code/事件系统/当前事件.h"
#include "code/战斗/分组.h"
#include "code/核心/操作结果.h"
#include "code/站点/站点控制器.h"
#include "engine/core/resource.h"
#include "engine/physics/area.h"

class ShopStageProfileData;
class 物品定义;

// One of a merchant's places.
struct ShopProductSlotState {
	enum class 状态枚举 : std::uint8_t { 未生成, 可购买, 候选不足空槽, 购买后售空 };
	状态枚举 状态 = 状态枚举::未生成; // not there at all
	Res<物品定义> 物品;
	int 价格 = 0, 折前价格 = 0;
	double 折扣倍率 = 1;
	bool 可刷新 = false;
	bool 已锁定 = false; // stays, also for the next merchants, until it is bought or let go

	bool 是否显示() const { return 状态 != 状态枚举::未生成; }
	bool 是否可购买() const { return 状态 == 状态枚举::可购买 && 物品; }
	bool 是否打折() const { return 是否可购买() && 折扣倍率 < 1 && 折前价格 >= 价格; }
	bool operator==(const ShopProductSlotState&) const = default;
};

struct 购买结果 : 操作结果 {
	bool 赊购 = false; // the message tells how much is owed now
};

// The travelling merchant without his screen: what he has, what it costs, and who may buy it.
class ShopController : public Area, public 站点控制器 {
public:
	static constexpr int 主槽数 = 3, 槽数 = 5; // the others are there now and then, and stay when the goods change
	Signal<> 商品变化;                         // or what the next change costs

	// Before it enters the world: draws with the event's seed.
	void 配置商品规则(Res<ShopStageProfileData> 概率配置, const 事件运行上下文& 上下文);

	std::span<const ShopProductSlotState, 槽数> 获取商品槽() const { return _商品槽; }
	int 获取刷新费用() const { return _刷新费用; }

	// --- What the player does. A refusal has a message that he has not seen yet.
	操作结果 尝试刷新商品槽();
	操作结果 尝试锁定商品槽(int 槽索引);
	操作结果 尝试解锁商品槽(int 槽索引);
	购买结果 尝试购买(int 槽索引, const Res<物品定义>& 物品); // that he has seen there
	void 结束站点() override;

	Id 主角色组名 = 分组::主角色;

	void ready() override;
	void exit() override;
	FIELDS(ShopController, Area, 主角色组名)

private:
	std::array<ShopProductSlotState, 槽数> _商品槽;
	int _刷新费用 = 0;
};
