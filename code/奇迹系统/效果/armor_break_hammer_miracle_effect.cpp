#include "code/奇迹系统/miracle_controller.h"
#include "code/奇迹系统/效果/最近普攻.h"
#include "code/战斗/命中判断.h"

namespace {
struct 破甲锤状态 {
	int 剩余次数 = 0;
	STRUCT_FIELDS(破甲锤状态, 剩余次数)
};
DEFINE_FIELDS(破甲锤状态, field_range("剩余次数", 0, 999))

// A limited number of the party's normal attacks are sure to break armour. The limit is for the whole run: another
// hammer doesn't start the count again.
class ArmorBreakHammerMiracleEffect : public MiracleEffectResource {
	int 总次数 = 27;
	double 破甲率加成 = 1;
	破甲锤状态 状态;

	void loaded() override {
		MiracleEffectResource::loaded();
		状态.剩余次数 = 总次数;
	}
	奇迹效果状态 本局状态() override { return 状态; }

	double 修改破甲率加成(const Record& 攻击数据, Node& 目标, double 当前加成, MiracleController& 控制器) override {
		if (当前加成 >= 1 || !是否普通攻击(攻击数据) || !是否英雄命中敌人(攻击数据, 目标)) return 当前加成;
		if (_已计.是(攻击数据)) return 当前加成 + 破甲率加成;
		if (状态.剩余次数 == 0) return 当前加成;
		状态.剩余次数--;
		_已计.记下(攻击数据);
		控制器.通知奇迹触发(*this);
		return 当前加成 + 破甲率加成;
	}
	double 获取全体破甲率加成(MiracleController&) override { return 状态.剩余次数 > 0 ? 破甲率加成 : 0; }
	std::string 获取当前积累提示(MiracleController&) override {
		return "剩余破甲次数：" + std::to_string(状态.剩余次数) + "/" + std::to_string(总次数);
	}
	最近普攻 _已计;
	FIELDS(ArmorBreakHammerMiracleEffect, MiracleEffectResource, 总次数, 破甲率加成)
};
DEFINE_FIELDS(ArmorBreakHammerMiracleEffect, field_range("总次数", 1, 999), field_range("破甲率加成", 0, 1))
}
