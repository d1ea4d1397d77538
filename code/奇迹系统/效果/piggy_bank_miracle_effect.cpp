#include "code/奇迹系统/miracle_controller.h"
#include "code/奇迹系统/miracle_item_resource.h"
#include "code/核心/global_data.h"
#include "engine/tree/tree.h"

namespace {
struct 存钱罐存款 {
	int 已存金币 = 0, 已存入场数 = 0;
	STRUCT_FIELDS(存钱罐存款, 已存金币, 已存入场数)
};
DEFINE_FIELDS(存钱罐存款, field_range("已存金币", 0, 1'000'000), field_range("已存入场数", 0, 1'000'000))

struct 存钱罐状态 {
	std::map<Id, 存钱罐存款> 各罐; // by 持有实例标识: each copy of the item has its own savings
	STRUCT_FIELDS(存钱罐状态, 各罐)
};
DEFINE_FIELDS(存钱罐状态)

// Takes some gold after each fight. A player who throws the bank away gets back more than it has taken. When the bank
// is sold, the savings are lost.
class PiggyBankMiracleEffect : public MiracleEffectResource {
	int 每场存入数量 = 2;
	double 丢弃返还倍率 = 2;
	存钱罐状态 状态;

	static constexpr 编排参数 每场存入数量参数{.参数标识 = "每场存入数量",
	                                           .极性 = 数值极性::正面,
	                                           .类别 = 数值类别::次数,
	                                           .最小值 = 0,
	                                           .最大值 = 10,
	                                           .取整 = 取整方式::向下};
	static constexpr 编排参数 丢弃返还倍率参数 = 倍率参数("丢弃返还倍率", 数值极性::正面, 1, 10);
	std::vector<编排数值> 全部编排数值() const override {
		return {{每场存入数量参数, 每场存入数量}, {丢弃返还倍率参数, 丢弃返还倍率}};
	}

	奇迹效果状态 本局状态() override { return 状态; }

	void 敌人遭遇结束(MiracleController& 控制器) override {
		auto 经济 = singleton<GlobalData>(控制器);
		if (!经济) return;
		const auto 想存 = std::int64_t(获取编排数值(控制器, 每场存入数量参数, 每场存入数量));
		const auto 存入 = std::min(想存, 经济->coin());
		if (存入 <= 0 || !经济->尝试花费金币(存入)) return;
		auto& 这罐 = 状态.各罐[Id(控制器.获取效果所属奇迹物(*this)->持有实例标识)];
		这罐.已存金币 += int(存入);
		这罐.已存入场数++;
		控制器.通知奇迹触发(*this);
	}

	// Neighbours in the bar may have raised the amounts of gold in the bank. When the bank leaves the bar, that
	// additional gold is lost.
	void 停用时(MiracleController&) override {
		for (auto& [标识, 这罐] : 状态.各罐) 这罐.已存金币 = std::min(这罐.已存金币, 这罐.已存入场数 * 每场存入数量);
	}

	void 物品被丢弃(const 物品定义& 物品, MiracleController& 控制器) override {
		const auto 金币 = 返还(取走(物品), 控制器);
		auto 经济 = singleton<GlobalData>(控制器);
		if (!经济 || 金币 <= 0) return;
		经济->增加金币(金币, "存钱罐");
		控制器.通知奇迹触发(*this);
	}
	void 物品被售出(const 物品定义& 物品, MiracleController&) override { 取走(物品); }

	std::string 获取此件积累提示(const MiracleItemResource& 物品, MiracleController& 控制器) override {
		auto 找到 = 状态.各罐.find(Id(物品.持有实例标识));
		const int 已存 = 找到 == 状态.各罐.end() ? 0 : 找到->second.已存金币;
		return "已存金币：" + std::to_string(已存) + "，丢弃返还 " + std::to_string(返还(已存, 控制器)) + " 金币";
	}

	std::int64_t 返还(int 已存, MiracleController& 控制器) const {
		return 已存 ? round_to_int(已存 * 获取编排数值(控制器, 丢弃返还倍率参数, 丢弃返还倍率)) : 0;
	}
	int 取走(const 物品定义& 物品) {
		auto 奇迹物 = dynamic_cast<const MiracleItemResource*>(&物品);
		auto 这罐 = 奇迹物 ? 状态.各罐.extract(Id(奇迹物->持有实例标识)) : std::map<Id, 存钱罐存款>::node_type();
		return 这罐 ? 这罐.mapped().已存金币 : 0;
	}

	FIELDS(PiggyBankMiracleEffect, MiracleEffectResource, 每场存入数量, 丢弃返还倍率)
};
DEFINE_FIELDS(PiggyBankMiracleEffect, field_range("每场存入数量", 0, 10), field_range("丢弃返还倍率", 1, 5))
}
