#include "code/技能系统/runtime/skill_context.h"
#include "code/特效/技能特效.h"
#include "code/特效/方块特效.h"
#include "engine/system/random.h"

namespace {
constexpr double 多留 = 0.08; // the effect is freed this many seconds after its last block has faded

// A cross of light on a hero who has healed himself, and motes that rise from his feet.
class 恢复术特效 : public 方块特效, public 技能特效 {
	Vec2 相对主角色起始位置{0, -30};
	double 颗粒大小倍率 = 1;
	int 光点数量 = 24;
	double 持续时间 = 0.62;
	Color 十字颜色{0.66f, 1, 0.72f, 0.95f}, 光点颜色{0.35f, 1, 0.48f, 0.7f};

	void setup_skill_vfx(const SkillVfxData&, const SkillContext& context) override;
	void 亮起十字();
	void 升起光点();

	FIELDS(恢复术特效, 方块特效, 相对主角色起始位置, 颗粒大小倍率, 光点数量, 持续时间, 十字颜色, 光点颜色)
};
DEFINE_FIELDS(恢复术特效, field_range("光点数量", 0, 80))

void 恢复术特效::setup_skill_vfx(const SkillVfxData&, const SkillContext& context) {
	set_world_position(context.caster->world_position() + 相对主角色起始位置);
	set_rotation(0);
	亮起十字();
	升起光点();
	对齐像素();
	定时离场(持续时间 + 多留);
}

void 恢复术特效::亮起十字() {
	方块列表.push_back({.大小 = Vec2{26, 6} * 颗粒大小倍率,
	                    .颜色 = 十字颜色,
	                    .形状 = 方块形状::十字,
	                    .起始比例 = 0.35,
	                    .缩放 = {0, 持续时间 * 0.18},
	                    .淡出 = {持续时间 * 0.52, 持续时间 * 0.3}});
}

void 恢复术特效::升起光点() {
	Random 乱数;
	for (int i = 0; i < 光点数量; i++) {
		const double 尺寸 = 乱数.real(1.5, 3.5) * 颗粒大小倍率;
		const Vec2 起点{乱数.real(-22, 22), 乱数.real(12, 26)};
		方块列表.push_back({.起点 = 起点,
		                    .终点 = 起点 + Vec2{乱数.real(-8, 8), 乱数.real(-42, -18)},
		                    .大小 = {尺寸, 尺寸},
		                    .颜色 = 光点颜色,
		                    .移动 = {0, 持续时间},
		                    .淡出 = {持续时间 * 0.2, 持续时间 * 0.75}});
	}
}
}
