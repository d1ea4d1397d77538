/*
 * Summons a slime when a fight starts and another whenever the timer fires during the fight. The
 * base class calls 准备召唤物 on each of them before it enters the world, which is where it gets its
 * faster strike. It also keeps track of the slimes and makes them fade away afterwards.
 */
#include "code/奇迹系统/miracle_controller.h"
#include "code/奇迹系统/战斗计时.h"
#include "code/奇迹系统/效果/summon_miracle_effect.h"
#include "code/战斗/stats.h"
#include "code/战斗/敌人.h"
#include "code/核心/数值文本.h"
#include "engine/tree/packed_scene.h"

namespace {
// Summons slimes at regular intervals during a fight. They strike faster than ordinary slimes.
class SlimeCrownMiracleEffect : public SummonMiracleEffect {
	Res<PackedScene> 史莱姆场景;
	double 召唤间隔秒数 = 3, 召唤物起手速度倍率 = 2;
	战斗计时 _计时;

	static constexpr 编排参数 召唤间隔参数{.参数标识 = "召唤间隔秒数",
	                                       .极性 = 数值极性::正面,
	                                       .类别 = 数值类别::间隔,
	                                       .最小值 = 0.1,
	                                       .最大值 = 120,
	                                       .算法 = 强度算法::减小更强};
	static constexpr 编排参数 起手速度倍率参数{
	    .参数标识 = "召唤物起手速度倍率", .极性 = 数值极性::正面, .类别 = 数值类别::倍率, .最小值 = 0.1, .最大值 = 10};
	std::vector<编排数值> 全部编排数值() const override {
		return {{召唤间隔参数, 召唤间隔秒数}, {起手速度倍率参数, 召唤物起手速度倍率}};
	}

	double 间隔(MiracleController& 控制器) const { return 获取编排数值(控制器, 召唤间隔参数, 召唤间隔秒数); }

	void 敌人遭遇开始(MiracleController& 控制器) override {
		// Clears what a broken-off fight has left, so it has to run before the first slime is
		// summoned.
		SummonMiracleEffect::敌人遭遇开始(控制器);
		_计时.重新开始(间隔(控制器));
		召来史莱姆(控制器);
	}
	// Affects only the timer. Slimes that are already fighting keep their strike speed, because it
	// is set once, when they are summoned.
	void 编排数值变化时(MiracleController& 控制器) override { _计时.更改间隔(间隔(控制器)); }
	void 推进(MiracleController& 控制器, double delta) override {
		// The order of the conditions matters: outside a fight the timer isn't advanced at all.
		// One call summons at most one slime, however large delta is.
		if (控制器.是否处于敌人遭遇() && _计时.推进(delta)) 召来史莱姆(控制器);
	}

	void 召来史莱姆(MiracleController& 控制器) {
		if (召唤(史莱姆场景, 控制器)) 控制器.通知奇迹触发(*this);
	}
	void 准备召唤物(敌人& 召唤物, MiracleController& 控制器) override {
		if (auto 属性 = 召唤物.child<Stats>("Stats"))
			属性->设置敏捷起手速度倍率来源("slime_crown_agility",
			                               获取编排数值(控制器, 起手速度倍率参数, 召唤物起手速度倍率));
	}

	std::string 获取当前积累提示(MiracleController& 控制器) override {
		// Makes a sample slime that never enters the world and prepares it like a real one, so
		// that the text shows the waiting time that results from its own stats and the current
		// factor.
		auto 样本 = 控制器.是否处于敌人遭遇() && 史莱姆场景 ? 史莱姆场景->make<敌人>() : nullptr;
		auto 属性 = 样本 ? 样本->child<Stats>("Stats") : nullptr;
		if (!属性) return {};
		准备召唤物(*样本, 控制器);
		return "本场在场：" + std::to_string(获取在场数量()) + " 只（每 " + 两位小数(间隔(控制器)) + " 秒 1 只，起手 " +
		       两位小数(属性->获取敏捷起手等待时间()) + " 秒）";
	}

	FIELDS(SlimeCrownMiracleEffect, SummonMiracleEffect, 史莱姆场景, 召唤间隔秒数, 召唤物起手速度倍率)
};
DEFINE_FIELDS(SlimeCrownMiracleEffect, field_range("召唤间隔秒数", 0.1, 120),
              field_range("召唤物起手速度倍率", 0.1, 10))
}
