#include "code/技能系统/runtime/skill_context.h"
#include "code/特效/突进残影.h"

namespace {
// Afterimages of a hero who hunts: black where he came from, red where he strikes.
class 猎杀核心残影特效 : public 突进残影 {
	Color 前端颜色{0.92f, 0.035f, 0.025f}, 尾端颜色{0.015f, 0.002f, 0.004f};

public:
	猎杀核心残影特效() {
		残影数量 = 12;
		残影持续时间 = 0.32;
		尾端消失间隔 = 0.018;
		前端透明度 = 0.68;
	}

private:
	void setup_skill_vfx(const SkillVfxData&, const SkillContext& context) override {
		留下痕迹(context.effect_data.hunt_core_rush, context,
		         {.尾端颜色 = 尾端颜色, .前端颜色 = 前端颜色, .残影最终比例 = 1.06, .粒子最高透明度 = 0.78});
	}

	FIELDS(猎杀核心残影特效, 突进残影, 前端颜色, 尾端颜色)
};
DEFINE_FIELDS(猎杀核心残影特效)
}
