/*
 * Works in a fixed order at the end of a fight: collect the wounded, pay for all of them in one
 * sum, then heal. The payment comes before any healing, so a failed payment leaves health
 * untouched.
 */
#include "code/奇迹系统/miracle_controller.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/核心/global_data.h"

namespace {
// After a fight, heals heroes who are low on health and takes gold for it. If there isn't enough gold for all of them,
// nobody is healed.
class CrowBandageMiracleEffect : public MiracleEffectResource {
	double 低血生命比例 = 0.3, 恢复已损失比例 = 0.1;
	int 每角色治疗费用 = 2;

	static constexpr 编排参数 低血生命比例参数{
	    .参数标识 = "低血生命比例", .极性 = 数值极性::正面, .类别 = 数值类别::比例, .最小值 = 0.001, .最大值 = 1};
	static constexpr 编排参数 恢复已损失比例参数{
	    .参数标识 = "恢复已损失比例", .极性 = 数值极性::正面, .类别 = 数值类别::比例, .最小值 = 0, .最大值 = 1};
	// Marked 负面 because a higher fee is worse for the player.
	static constexpr 编排参数 每角色治疗费用参数{
	    .参数标识 = "每角色治疗费用", .极性 = 数值极性::负面, .最小值 = 0, .最大值 = 999, .取整 = 取整方式::四舍五入};
	std::vector<编排数值> 全部编排数值() const override {
		return {{低血生命比例参数, 低血生命比例},
		        {恢复已损失比例参数, 恢复已损失比例},
		        {每角色治疗费用参数, 每角色治疗费用}};
	}

	void 敌人遭遇结束(MiracleController& 控制器) override {
		const double 界线 = 获取编排数值(控制器, 低血生命比例参数, 低血生命比例);
		const double 恢复比例 = 获取编排数值(控制器, 恢复已损失比例参数, 恢复已损失比例);
		const auto 费用 = std::int64_t(获取编排数值(控制器, 每角色治疗费用参数, 每角色治疗费用));
		auto 伤员 = 在场英雄(*控制器.tree()).列表();
		// Heroes exactly at the limit are removed too: with 100 maximum health and 0.3, 29 is
		// treated and 30 isn't.
		std::erase_if(伤员, [&](主角色* 英雄) { return 英雄->属性节点->血量 >= 英雄->属性节点->最大血量 * 界线; });
		auto 经济 = singleton<GlobalData>(控制器);
		// Three wounded at 2 gold cost 6. The empty list is tested first, so no payment is tried
		// when nobody needs healing.
		if (伤员.empty() || !经济 || !经济->尝试花费金币(费用 * std::int64_t(伤员.size()))) return;
		double 总恢复 = 0;
		for (主角色* 英雄 : 伤员) {
			auto& 属性 = *英雄->属性节点;
			// The share is of the lost health: 20 of 100 gives 80 * 0.1 = 8.
			总恢复 += 属性.恢复血量((属性.最大血量 - 属性.血量) * 恢复比例);
		}
		if (总恢复 > 0) 控制器.通知奇迹触发(*this);
	}

	FIELDS(CrowBandageMiracleEffect, MiracleEffectResource, 低血生命比例, 恢复已损失比例, 每角色治疗费用)
};
DEFINE_FIELDS(CrowBandageMiracleEffect, field_range("低血生命比例", 0, 1), field_range("恢复已损失比例", 0, 1),
              field_range("每角色治疗费用", 0, 99))
}
