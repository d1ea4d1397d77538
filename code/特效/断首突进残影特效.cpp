/*
 * Passes the cast's rush data to 突进残影, with one colour for both ends of the trail and a final
 * image scale of 1.08.
 */
#include "code/技能系统/runtime/skill_context.h"
#include "code/特效/突进残影.h"

namespace {
// Afterimages of a hero who dashes at his victim.
class 断首突进残影特效 : public 突进残影 {
	Color 残影颜色;

	void setup_skill_vfx(const SkillVfxData&, const SkillContext& context) override {
		留下痕迹(context.effect_data.rush_to_target, context,
		         {.尾端颜色 = 残影颜色,
		          .前端颜色 = 残影颜色,
		          .残影最终比例 = 1.08,
		          .粒子最高透明度 = 0.75,
		          .粒子依次消失 = true});
	}

	FIELDS(断首突进残影特效, 突进残影, 残影颜色)
};
DEFINE_FIELDS(断首突进残影特效)
}
