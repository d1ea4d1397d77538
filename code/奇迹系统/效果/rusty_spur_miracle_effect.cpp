/*
 * Puts a defence factor on all heroes while the item is active, and pays gold for kills during a
 * fight. The factor is kept under one source id, by which 停用时 removes what 激活时 has set. A changed
 * value must be written to the heroes again, whereas the gold is looked up at each kill.
 */
#include "code/奇迹系统/miracle_controller.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/命中判断.h"
#include "code/战斗/在场.h"
#include "code/核心/global_data.h"

namespace {
// Each kill gives gold, but all heroes have less defence.
class RustySpurMiracleEffect : public MiracleEffectResource {
	double 防御倍率 = 0.5;
	int 击杀金币 = 1;

	static constexpr Id 防御来源 = "rusty_spur_defense";
	static constexpr 编排参数 防御倍率参数 = 倍率参数("防御倍率", 数值极性::负面, 0, 1);
	static constexpr 编排参数 击杀金币参数{
	    .参数标识 = "击杀金币", .极性 = 数值极性::正面, .最小值 = 0, .最大值 = 999, .取整 = 取整方式::四舍五入};
	std::vector<编排数值> 全部编排数值() const override { return {{防御倍率参数, 防御倍率}, {击杀金币参数, 击杀金币}}; }

	// Includes fallen heroes, because they may be revived.
	void 激活时(MiracleController& 控制器) override {
		const double 倍率 = 获取编排数值(控制器, 防御倍率参数, 防御倍率);
		for (主角色& 英雄 : 全队(*控制器.tree())) 英雄.属性节点->设置防御倍率来源(防御来源, 倍率);
		// A factor of 1 costs no defence and isn't reported as a drawback, nor is a lower one if
		// the party has no heroes.
		if (倍率 < 1 && 全队(*控制器.tree()).第一个()) 控制器.延后通知奇迹负面触发(*this);
	}
	void 编排数值变化时(MiracleController& 控制器) override { 激活时(控制器); }
	void 停用时(MiracleController& 控制器) override {
		for (主角色& 英雄 : 全队(*控制器.tree())) 英雄.属性节点->移除防御倍率来源(防御来源);
	}

	void 敌人被击败(Node& 敌人, const Record&, MiracleController& 控制器) override {
		auto 经济 = singleton<GlobalData>(控制器);
		if (!经济 || !控制器.是否处于敌人遭遇() || !是否有击杀收益(敌人)) return;
		const int 金币 = int(获取编排数值(控制器, 击杀金币参数, 击杀金币));
		// The parameter's range includes 0. Such a kill pays nothing and isn't reported.
		if (金币 <= 0) return;
		经济->增加金币(金币, "生锈马刺");
		控制器.通知奇迹触发(*this);
	}

	FIELDS(RustySpurMiracleEffect, MiracleEffectResource, 防御倍率, 击杀金币)
};
DEFINE_FIELDS(RustySpurMiracleEffect, field_range("防御倍率", 0, 1), field_range("击杀金币", 0, 99))
}
