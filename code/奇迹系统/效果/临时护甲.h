#pragma once
#include "code/奇迹系统/miracle_controller.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"

// Base of effects that give heroes armour for some seconds. The armour is removed when the item leaves the bar.
class 临时护甲 : public MiracleEffectResource {
protected:
	临时护甲(Id 来源, double 护甲值, double 护甲持续时间) : 护甲值(护甲值), 护甲持续时间(护甲持续时间), _来源(来源) {}

	void 给护甲(主角色& 角色, MiracleController& 控制器) {
		控制器.施加临时来源护甲(角色, _来源, 获取编排数值(控制器, 护甲参数, 护甲值),
		                        获取编排数值(控制器, 时间参数, 护甲持续时间));
		控制器.通知奇迹触发(*this);
	}
	std::vector<编排数值> 全部编排数值() const override { return {{护甲参数, 护甲值}, {时间参数, 护甲持续时间}}; }
	void 停用时(MiracleController& 控制器) override { 控制器.停止临时来源护甲(_来源); }

	double 护甲值, 护甲持续时间;

private:
	static constexpr 编排参数 护甲参数{.参数标识 = "护甲值", .极性 = 数值极性::正面, .最小值 = 0, .最大值 = 999};
	static constexpr 编排参数 时间参数{
	    .参数标识 = "护甲持续时间", .极性 = 数值极性::正面, .类别 = 数值类别::秒数, .最小值 = 0.1, .最大值 = 600};
	const Id _来源;
};
