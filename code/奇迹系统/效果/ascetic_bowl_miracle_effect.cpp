/*
 * Goes through the heroes on the field once a fight has ended, lifts those below the threshold to
 * a fixed share of their health and pays gold for them. The three numbers are read once before the
 * loop, so the same values apply to the whole party. One report covers all healed heroes.
 */
#include "code/奇迹系统/miracle_controller.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/核心/global_data.h"

namespace {
// After a fight, heals heroes who have very little health left, and gives gold for each of them.
class AsceticBowlMiracleEffect : public MiracleEffectResource {
	double 低血生命阈值 = 0.15, 回复至生命比例 = 0.5;
	int 每角色金币数 = 1;

	static constexpr 编排参数 低血生命阈值参数{
	    .参数标识 = "低血生命阈值", .极性 = 数值极性::正面, .类别 = 数值类别::比例, .最小值 = 0.001, .最大值 = 1};
	static constexpr 编排参数 回复至生命比例参数{
	    .参数标识 = "回复至生命比例", .极性 = 数值极性::正面, .类别 = 数值类别::比例, .最小值 = 0, .最大值 = 1};
	static constexpr 编排参数 每角色金币数参数{
	    .参数标识 = "每角色金币数", .极性 = 数值极性::正面, .最小值 = 0, .最大值 = 999, .取整 = 取整方式::四舍五入};
	std::vector<编排数值> 全部编排数值() const override {
		return {
		    {低血生命阈值参数, 低血生命阈值}, {回复至生命比例参数, 回复至生命比例}, {每角色金币数参数, 每角色金币数}};
	}

	void 敌人遭遇结束(MiracleController& 控制器) override {
		const double 阈值 = 获取编排数值(控制器, 低血生命阈值参数, 低血生命阈值);
		const double 比例 = 获取编排数值(控制器, 回复至生命比例参数, 回复至生命比例);
		const auto 金币 = int(获取编排数值(控制器, 每角色金币数参数, 每角色金币数));
		auto 经济 = singleton<GlobalData>(控制器);
		bool 有人 = false;
		for (主角色& 英雄 : 在场英雄(*控制器.tree())) {
			auto& 属性 = *英雄.属性节点;
			// The limit itself doesn't count as low: with 100 maximum health and 0.15, a hero with
			// 15 is skipped, and one with 14 gets 36 to reach 50.
			if (属性.血量 >= 属性.最大血量 * 阈值) continue;
			有人 = true;
			属性.恢复血量(属性.最大血量 * 比例 - 属性.血量);
			if (经济 && 金币 > 0) 经济->增加金币(金币, "苦修士陶碗");
		}
		if (有人) 控制器.通知奇迹触发(*this);
	}

	FIELDS(AsceticBowlMiracleEffect, MiracleEffectResource, 低血生命阈值, 回复至生命比例, 每角色金币数)
};
DEFINE_FIELDS(AsceticBowlMiracleEffect, field_range("低血生命阈值", 0, 1), field_range("回复至生命比例", 0, 1),
              field_range("每角色金币数", 0, 99))
}
