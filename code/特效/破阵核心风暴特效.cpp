/*
 * Plays one of three particle animations, chosen by the stage name. ready() has to come first: it
 * finds or makes the emitters, colours them and leaves them hidden and off, so that
 * setup_skill_vfx() turns on just those its stage needs. Gathering pulses until 结束核心特效() shrinks
 * and fades the whole effect; a shock is a single pop of the scale.
 */
#include "code/技能系统/skill_vfx_data.h"
#include "code/特效/技能特效.h"
#include "code/特效/持续特效.h"
#include "code/特效/核心特效.h"
#include "engine/draw/particles.h"

namespace {
constexpr double 淡入时间 = 0.18, 弹出起点 = 0.72, 甩尾起点 = -0.5;
constexpr double 收拢时间 = 0.3, 收拢比例 = 0.04, 离场时间 = 0.36;

// Effects of 破阵核心: a storm that gathers around the hero, or a shock where he strikes. Each stage uses some of the
// scene's four emitters, in the colours of this effect.
class 破阵核心风暴特效 : public 持续特效, public 技能特效, public 核心特效 {
	Color 主颜色{0.55f, 0.75f, 1, 1}, 次颜色{1, 1, 1, 0.92f}, 暗部颜色{0.16f, 0.22f, 0.38f, 0.9f};
	double 蓄势脉冲时长 = 0.9, 蓄势脉冲幅度 = 1.08;
	double 弹出时长 = 0.2, 首震弹出倍率 = 1.15, 终爆弹出倍率 = 1.35, 终爆甩尾角度 = 0.12;

	void ready() override;
	void setup_skill_vfx(const SkillVfxData& 表现, const SkillContext&) override;
	void 结束核心特效() override;

	void 蓄势();
	void 震击(double 弹出倍率, double 甩尾角度);
	Ref<Particles> 上色(Id 名称, Color 起始, Color 中段, double 中点);
	static void 启用(std::initializer_list<Ref<Particles>> 列表);

	Ref<Particles> _环绕风暴, _风暴核心, _爆发颗粒, _碎石颗粒;
	Tween _淡入, _脉冲;

	FIELDS(破阵核心风暴特效, 持续特效, 主颜色, 次颜色, 暗部颜色, 蓄势脉冲时长, 蓄势脉冲幅度, 弹出时长, 首震弹出倍率,
	       终爆弹出倍率, 终爆甩尾角度)
};
DEFINE_FIELDS(破阵核心风暴特效, field_range("蓄势脉冲时长", 0.2, 2), field_range("蓄势脉冲幅度", 1, 1.4),
              field_range("弹出时长", 0.05, 1), field_range("首震弹出倍率", 1, 2), field_range("终爆弹出倍率", 1, 2.5),
              field_range("终爆甩尾角度", 0, 0.5))

void 破阵核心风暴特效::ready() {
	持续特效::ready();
	const Color 余光 = 主颜色.with_alpha(主颜色.a * 0.7f);
	_环绕风暴 = 上色("环绕风暴", 主颜色, 次颜色, 0.42);
	_风暴核心 = 上色("风暴核心", 次颜色, 主颜色, 0.52);
	_爆发颗粒 = 上色("爆发颗粒", 次颜色, 主颜色, 0.38);
	_碎石颗粒 = 上色("碎石颗粒", 暗部颜色, 余光, 0.55);
}

Ref<Particles> 破阵核心风暴特效::上色(Id 名称, Color 起始, Color 中段, double 中点) {
	Particles* 有 = child<Particles>(名称);
	Particles& 发射器 = 有 ? *有 : make_child<Particles>(名称);
	// The colours go into a copy, so that the flight resource which came with the scene keeps its
	// own.
	发射器.flight = 发射器.flight ? copy_of(发射器.flight) : make_resource<ParticleFlight>();
	// The last stop is the middle colour at alpha 0, so grains fade out instead of vanishing at
	// once.
	发射器.flight.edit().color_over_life.stops = {{0, 起始}, {中点, 中段}, {1, 中段.with_alpha(0)}};
	发射器.set_emitting(false);
	发射器.set_visible(false);
	return 发射器;
}

void 破阵核心风暴特效::启用(std::initializer_list<Ref<Particles>> 列表) {
	for (auto& 发射器 : 列表) {
		发射器->set_visible(true);
		发射器->restart();
	}
}

void 破阵核心风暴特效::setup_skill_vfx(const SkillVfxData& 表现, const SkillContext&) {
	if (表现.阶段标识 == "持续屏障") return 蓄势();
	// An unknown stage name also ends up here, with the smaller shock and no stones.
	if (表现.阶段标识 != "最终爆发") {
		启用({_风暴核心, _爆发颗粒});
		return 震击(首震弹出倍率, 0);
	}
	启用({_风暴核心, _爆发颗粒, _碎石颗粒});
	震击(终爆弹出倍率, 终爆甩尾角度);
}

void 破阵核心风暴特效::蓄势() {
	启用({_环绕风暴, _风暴核心});
	_淡入 = tween(*this);
	_淡入.to("tint.a", 1, 淡入时间).from(0);
	// The emitters breathe against each other: at 1.08 the storm grows to 1.08 while the core
	// shrinks to 0.92, then both return to 1.
	const Vec2 原样{1, 1}, 涨 = 原样 * 蓄势脉冲幅度, 缩 = 原样 * (2 - 蓄势脉冲幅度);
	_脉冲 = tween(*this);
	_脉冲.ease(Ease::SineInOut)
	    .to(*_环绕风暴, "scale", 涨, 蓄势脉冲时长)
	    .to(*_风暴核心, "scale", 缩, 蓄势脉冲时长)
	    .then()
	    .to(*_环绕风暴, "scale", 原样, 蓄势脉冲时长)
	    .to(*_风暴核心, "scale", 原样, 蓄势脉冲时长)
	    .loop();
}

void 破阵核心风暴特效::震击(double 弹出倍率, double 甩尾角度) {
	auto 动画 = tween(*this);
	动画.ease(Ease::ExpoOut).to("scale", scale() * 弹出倍率, 弹出时长).from(scale() * 弹出起点);
	// The twist starts on the opposite side: for 0.12 it runs from -0.06 to 0.12 radians.
	if (甩尾角度 > 0) 动画.to("rotation", 甩尾角度, 弹出时长).from(甩尾角度 * 甩尾起点);
}

void 破阵核心风暴特效::结束核心特效() {
	if (!停止()) return;
	// A fade-in that still ran would raise the alpha which the fade-out below lowers.
	_淡入.stop();
	_脉冲.stop();
	tween(*this).ease(Ease::QuadIn).to("scale", scale() * 收拢比例, 收拢时间).to("tint.a", 0, 收拢时间);
	定时离场(离场时间);
}
}
