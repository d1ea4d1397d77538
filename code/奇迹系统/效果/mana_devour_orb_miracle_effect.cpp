#include "code/奇迹系统/miracle_controller.h"
#include "code/奇迹系统/miracle_item_resource.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/核心/数值文本.h"
#include "code/物品/equip_node.h"

namespace {
struct 晶球状态 {
	double 累积释放精力 = 0;  // spent energy that hasn't raised the maximum yet
	double 已提升总量 = 0;    // how much the maximum energy of each hero has grown
	std::string 累积来源实例; // id of the orb that has gathered 累积释放精力
	STRUCT_FIELDS(晶球状态, 累积释放精力, 已提升总量, 累积来源实例)
};
DEFINE_FIELDS(晶球状态, field_range("累积释放精力", 0, 1'000'000), field_range("已提升总量", 0, 1'000'000))

// Gives back some energy after each cast. The energy that the heroes spend also raises the maximum energy of all
// heroes, step by step.
class ManaDevourOrbMiracleEffect : public MiracleEffectResource {
	double 每次返还精力 = 1, 每档累积精力 = 10, 每档最大精力提升 = 1;
	晶球状态 状态;

	static constexpr 编排参数 每次返还精力参数{
	    .参数标识 = "每次返还精力", .极性 = 数值极性::正面, .最小值 = 0, .最大值 = 99};
	static constexpr 编排参数 每档累积精力参数{
	    .参数标识 = "每档累积精力", .极性 = 数值极性::正面, .最小值 = 1, .最大值 = 999, .算法 = 强度算法::减小更强};
	static constexpr 编排参数 每档最大精力提升参数{
	    .参数标识 = "每档最大精力提升", .极性 = 数值极性::正面, .最小值 = 0, .最大值 = 99};
	std::vector<编排数值> 全部编排数值() const override {
		return {{每次返还精力参数, 每次返还精力},
		        {每档累积精力参数, 每档累积精力},
		        {每档最大精力提升参数, 每档最大精力提升}};
	}

	奇迹效果状态 本局状态() override { return 状态; }

	void 主动技能已释放(Node& 施放者, double 实际精力消耗, MiracleController& 控制器) override {
		返还精力(施放者, 控制器);
		状态.累积来源实例 = 控制器.获取效果所属奇迹物(*this)->持有实例标识;
		状态.累积释放精力 += std::max(实际精力消耗, 0.0);
		const double 每档 = 获取编排数值(控制器, 每档累积精力参数, 每档累积精力);
		int 档数 = 0;
		for (; 状态.累积释放精力 >= 每档; 档数++) 状态.累积释放精力 -= 每档;
		提升上限(档数 * 获取编排数值(控制器, 每档最大精力提升参数, 每档最大精力提升), 控制器);
	}

	void 返还精力(Node& 施放者, MiracleController& 控制器) {
		auto 属性 = 施放者.child<Stats>("Stats");
		const double 返还 = 获取编排数值(控制器, 每次返还精力参数, 每次返还精力);
		if (属性 && 属性->恢复精力(返还) > 0) 控制器.通知奇迹触发(*this);
	}

	// Raises the maximum for fallen heroes, too, because they may be revived.
	void 提升上限(double 提升, MiracleController& 控制器) {
		if (提升 <= 0) return;
		状态.已提升总量 += 提升;
		for (主角色& 英雄 : 全队(*控制器.tree()))
			if (auto 装备 = 英雄.child<EquipNode>("Equip_node")) 装备->增加消耗品成长("最大精力", 提升);
		控制器.通知奇迹触发(*this);
	}

	void 物品被售出(const 物品定义& 物品, MiracleController&) override {
		auto 奇迹物 = dynamic_cast<const MiracleItemResource*>(&物品);
		if (奇迹物 && 奇迹物->持有实例标识 == 状态.累积来源实例) 状态.累积释放精力 = 0;
	}
	void 物品被丢弃(const 物品定义& 物品, MiracleController& 控制器) override { 物品被售出(物品, 控制器); }

	std::string 获取当前积累提示(MiracleController& 控制器) override {
		if (状态.累积释放精力 <= 0 && 状态.已提升总量 <= 0) return {};
		return "已累积释放精力：" + 一位小数(状态.累积释放精力) + "/" +
		       一位小数(获取编排数值(控制器, 每档累积精力参数, 每档累积精力)) + "，全体最大精力已 +" +
		       一位小数(状态.已提升总量);
	}

	FIELDS(ManaDevourOrbMiracleEffect, MiracleEffectResource, 每次返还精力, 每档累积精力, 每档最大精力提升)
};
DEFINE_FIELDS(ManaDevourOrbMiracleEffect, field_range("每次返还精力", 0, 99), field_range("每档累积精力", 1, 999),
              field_range("每档最大精力提升", 0, 99))
}
