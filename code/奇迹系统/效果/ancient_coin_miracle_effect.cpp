#include "code/奇迹系统/miracle_controller.h"
#include "code/奇迹系统/miracle_item_resource.h"
#include "code/物品/item_dic.h"
#include "engine/tree/tree.h"

namespace {
struct 古代铜币状态 {
	int 涨价 = 0;
	STRUCT_FIELDS(古代铜币状态, 涨价)
};
DEFINE_FIELDS(古代铜币状态, field_range("涨价", 0, 1'000'000))

// Each fight with this coin in the bar raises its selling price. The coin keeps that price after it has left the bar.
class AncientCoinMiracleEffect : public MiracleEffectResource {
	int 每次事件涨价 = 2;
	古代铜币状态 状态;

	static constexpr 编排参数 涨价参数{
	    .参数标识 = "每次事件涨价", .极性 = 数值极性::正面, .最小值 = 0, .最大值 = 999, .取整 = 取整方式::四舍五入};
	std::vector<编排数值> 全部编排数值() const override { return {{涨价参数, 每次事件涨价}}; }

	奇迹效果状态 本局状态() override { return 状态; }

	void 敌人遭遇结束(MiracleController& 控制器) override {
		状态.涨价 += int(获取编排数值(控制器, 涨价参数, 每次事件涨价));
		控制器.通知奇迹触发(*this);
	}
	std::optional<int> 获取动态售出价格(int 基础价格, MiracleController&) override { return 基础价格 + 状态.涨价; }

	std::vector<奇迹现况> 获取现况(const MiracleItemResource& 物品, MiracleController& 控制器) override {
		auto 目录 = singleton<ItemDic>(控制器);
		if (!目录) return {};
		return {{"当前售出价值：" + std::to_string(目录->获取物品售出价格(物品)) + " 金币"}};
	}

	FIELDS(AncientCoinMiracleEffect, MiracleEffectResource, 每次事件涨价)
};
DEFINE_FIELDS(AncientCoinMiracleEffect, field_range("每次事件涨价", 1, 99))
}
