#include "code/奇迹系统/miracle_controller.h"
#include "code/战斗/stats.h"
#include "code/战斗/命中判断.h"
#include "code/战斗/战斗者.h"

namespace {
// The first kill of a fight gives the killer energy, or armour if the killer's energy is full.
class HunterWhistleMiracleEffect : public MiracleEffectResource {
	double 恢复精力 = 1, 满精力护甲 = 12, 护甲持续时间 = 6;
	// The number of the latest fight in which the whistle has acted. Not saved, because runs are only saved between two
	// fights.
	int _触发遭遇 = 0;

	static constexpr Id 护甲来源 = "hunter_whistle_armor";
	static constexpr 编排参数 恢复精力参数{.参数标识 = "恢复精力", .极性 = 数值极性::正面, .最小值 = 0, .最大值 = 999};
	static constexpr 编排参数 满精力护甲参数{
	    .参数标识 = "满精力护甲", .极性 = 数值极性::正面, .最小值 = 0, .最大值 = 999};
	static constexpr 编排参数 护甲持续时间参数{
	    .参数标识 = "护甲持续时间", .极性 = 数值极性::正面, .类别 = 数值类别::秒数, .最小值 = 0.1, .最大值 = 600};
	std::vector<编排数值> 全部编排数值() const override {
		return {{恢复精力参数, 恢复精力}, {满精力护甲参数, 满精力护甲}, {护甲持续时间参数, 护甲持续时间}};
	}

	void 敌人被击败(Node& 敌人, const Record& 攻击数据, MiracleController& 控制器) override {
		const int 这场 = 控制器.获取当前敌人遭遇序号();
		if (!控制器.是否处于敌人遭遇() || _触发遭遇 == 这场 || !是否有击杀收益(敌人)) return;
		auto 击杀者 = dynamic_cast<Node2D*>(查找攻击者(攻击数据));
		auto 属性 = 击杀者 ? 击杀者->child<Stats>("Stats") : nullptr;
		if (!属性) return;
		_触发遭遇 = 这场;
		if (属性->精力是否已满())
			控制器.施加临时来源护甲(*击杀者, 护甲来源, 获取编排数值(控制器, 满精力护甲参数, 满精力护甲),
			                        获取编排数值(控制器, 护甲持续时间参数, 护甲持续时间));
		else
			属性->恢复精力(获取编排数值(控制器, 恢复精力参数, 恢复精力));
		控制器.通知奇迹触发(*this);
	}
	void 停用时(MiracleController& 控制器) override { 控制器.停止临时来源护甲(护甲来源); }

	FIELDS(HunterWhistleMiracleEffect, MiracleEffectResource, 恢复精力, 满精力护甲, 护甲持续时间)
};
DEFINE_FIELDS(HunterWhistleMiracleEffect, field_range("恢复精力", 0, 99), field_range("满精力护甲", 0, 99),
              field_range("护甲持续时间", 0.1, 60))
}
