/*
 * Supplies a damage factor for the whole team to the base class and, when a fight starts, takes a
 * share of maximum health from one chosen hero. Reports of the damage bonus pass through a
 * cooldown that 推进 counts down.
 */
#include "code/奇迹系统/效果/全队增伤.h"

namespace {
// All heroes deal more damage, but at the start of a fight one of them loses health.
class OldWarDrumMiracleEffect : public 全队增伤 {
public:
	OldWarDrumMiracleEffect() : 全队增伤("old_war_drum_damage") {}

private:
	double 全队伤害倍率 = 1.2, 开场生命消耗比例 = 0.15;
	Id 开场消耗角色标识 = 角色标识::战士;
	double 增伤反馈冷却秒数 = 0;
	static constexpr 编排参数 增伤参数 = 倍率参数("全队伤害倍率", 数值极性::正面, 0, 10);
	static constexpr 编排参数 消耗参数{
	    .参数标识 = "开场生命消耗比例", .极性 = 数值极性::负面, .类别 = 数值类别::比例, .最小值 = 0, .最大值 = 1};
	std::vector<编排数值> 全部编排数值() const override {
		return {{增伤参数, 全队伤害倍率}, {消耗参数, 开场生命消耗比例}};
	}

	double 倍率(MiracleController& 控制器) const override { return 获取编排数值(控制器, 增伤参数, 全队伤害倍率); }

	void 敌人遭遇开始(MiracleController& 控制器) override {
		auto 鼓手 = 主角色::查找(*控制器.tree(), 开场消耗角色标识);
		if (!仍存活(鼓手)) return;
		auto& 属性 = *鼓手->属性节点;
		const double 消耗 = 属性.最大血量 * 获取编排数值(控制器, 消耗参数, 开场生命消耗比例);
		// The cost can't kill. With 200 maximum health and a share of 0.15 it is 30, so 100 health
		// becomes 70, but 20 becomes 1.
		const double 剩余 = std::max(属性.血量 - 消耗, 1.0);
		// Without this check, the floor of 1 would heal a hero who has less than 1 health.
		if (剩余 >= 属性.血量) return;
		属性.设置血量(剩余);
		控制器.通知奇迹负面触发(*this);
	}

	void 报告(MiracleController& 控制器) override {
		// Only the sign matters, so the counter may run below zero. A cooldown of 0 lets each
		// report through.
		if (_反馈冷却 > 0) return;
		_反馈冷却 = 增伤反馈冷却秒数;
		全队增伤::报告(控制器);
	}
	void 推进(MiracleController&, double delta) override { _反馈冷却 -= delta; }

	double _反馈冷却 = 0;
	FIELDS(OldWarDrumMiracleEffect, MiracleEffectResource, 全队伤害倍率, 开场生命消耗比例, 开场消耗角色标识,
	       增伤反馈冷却秒数)
};
DEFINE_FIELDS(OldWarDrumMiracleEffect, field_range("全队伤害倍率", 0, 10), field_range("开场生命消耗比例", 0, 1),
              field_range("增伤反馈冷却秒数", 0, 5))
}
