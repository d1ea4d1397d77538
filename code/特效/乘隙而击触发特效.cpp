#include "code/特效/技能特效.h"
#include "code/特效/方块特效.h"

namespace {
constexpr double 多留 = 0.04; // the effect is freed this many seconds after its last block has faded

// A short flash on an enemy whom a stronger hit of 乘隙而击 strikes.
class 乘隙而击触发特效 : public 方块特效, public 技能特效 {
	Res<Picture> 闪光; // white, to be coloured
	Color 主颜色{1, 0.83f, 0.28f, 0.95f};
	double 持续时间 = 0.22;

	void setup_skill_vfx(const SkillVfxData&, const SkillContext&) override {
		放图片(闪光, {.颜色 = 主颜色,
		              .起始比例 = 0.35,
		              .最终比例 = 1.2,
		              .缩放 = {0, 持续时间, Ease::BackOut},
		              .淡出 = {0, 持续时间}});
		定时离场(持续时间 + 多留);
	}

	FIELDS(乘隙而击触发特效, 方块特效, 闪光, 主颜色, 持续时间)
};
DEFINE_FIELDS(乘隙而击触发特效, field_range("持续时间", 0.05, 1))
}
