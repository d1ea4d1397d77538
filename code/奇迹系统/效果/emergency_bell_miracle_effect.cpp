#include "code/奇迹系统/效果/临时护甲.h"
#include "code/奇迹系统/效果/本场次数.h"

namespace {
// Gives a hero who is low on health some armour, once per fight for each hero.
class EmergencyBellMiracleEffect : public 临时护甲 {
public:
	EmergencyBellMiracleEffect() : 临时护甲("emergency_bell_armor", 60, 3) {}

private:
	double 低血生命比例 = 0.35;
	static constexpr 编排参数 低血参数{
	    .参数标识 = "低血生命比例", .极性 = 数值极性::正面, .类别 = 数值类别::比例, .最小值 = 0.001, .最大值 = 1};
	std::vector<编排数值> 全部编排数值() const override {
		auto 全部 = 临时护甲::全部编排数值();
		全部.emplace_back(低血参数, 低血生命比例);
		return 全部;
	}

	// Includes fallen heroes: they may be revived and then be low on health.
	void 敌人遭遇开始(MiracleController& 控制器) override {
		for (主角色& 角色 : 全队(*控制器.tree())) {
			角色.属性节点->血量变化.connect(*this, &EmergencyBellMiracleEffect::检查, Ref(角色), Ref(控制器));
			检查(角色, 控制器);
		}
	}
	void 敌人遭遇结束(MiracleController&) override { ConnectionBase::end_all(*this); }
	void 停用时(MiracleController& 控制器) override {
		ConnectionBase::end_all(*this);
		临时护甲::停用时(控制器);
	}

	void 检查(Ref<主角色> 角色, Ref<MiracleController> 控制器) {
		auto& 属性 = *角色->属性节点;
		if (!控制器->是否处于敌人遭遇() || !属性.是否存活()) return;
		if (属性.血量比例() >= 获取编排数值(*控制器, 低血参数, 低血生命比例)) return;
		if (_已响.次数(*角色, *控制器)++ == 0) 给护甲(*角色, *控制器);
	}
	本场次数 _已响;
	FIELDS(EmergencyBellMiracleEffect, MiracleEffectResource, 低血生命比例, 护甲值, 护甲持续时间)
};
DEFINE_FIELDS(EmergencyBellMiracleEffect, field_range("低血生命比例", 0, 1), field_range("护甲值", 0, 999),
              field_range("护甲持续时间", 0.1, 60))
}
