#include "code/技能系统/runtime/skill_context.h"
#include "code/特效/技能特效.h"
#include "code/特效/方块特效.h"
#include "engine/system/random.h"

namespace {
constexpr double 多留 = 0.08; // the effect is freed this many seconds after its last block has faded

// A blow that splits armour: cracks in front of the hero, and sparks that fly ahead.
class 破甲重击特效 : public 方块特效, public 技能特效 {
	Vec2 相对主角色起始位置{52, -8}; // in front of him
	bool 根据主角色朝向翻转 = true;
	double 颗粒大小倍率 = 1;
	double 冲击长度 = 82; // length of the cracks, and the farthest flight of a spark
	int 裂纹块数量 = 14, 火花数量 = 26;
	double 持续时间 = 0.42;
	Color 裂纹颜色{0.35f, 0.24f, 0.18f, 0.95f}, 冲击颜色{1, 0.55f, 0.18f, 0.9f}, 高光颜色{1, 0.92f, 0.7f, 0.85f};

	void setup_skill_vfx(const SkillVfxData&, const SkillContext& context) override;
	void 裂开(Random& 乱数);
	void 迸出火花(Random& 乱数);

	FIELDS(破甲重击特效, 方块特效, 相对主角色起始位置, 根据主角色朝向翻转, 颗粒大小倍率, 冲击长度, 裂纹块数量, 火花数量,
	       持续时间, 裂纹颜色, 冲击颜色, 高光颜色)
};
DEFINE_FIELDS(破甲重击特效, field_range("裂纹块数量", 4, 36), field_range("火花数量", 0, 80))

void 破甲重击特效::setup_skill_vfx(const SkillVfxData&, const SkillContext& context) {
	const double 朝向 = context.direction.x < 0 ? -1 : 1;
	set_world_position(context.caster->world_position() + 相对主角色起始位置 * Vec2{朝向, 1});
	set_rotation(0);
	if (根据主角色朝向翻转) 面向(朝向);
	Random 乱数;
	裂开(乱数);
	迸出火花(乱数);
	摊平();
	对齐像素();
	定时离场(持续时间 + 多留);
}

void 破甲重击特效::裂开(Random& 乱数) {
	for (int i = 0; i < 裂纹块数量; i++) {
		// Cracks become straighter with distance.
		const double y = 乱数.real(-10, 10) * (1 - double(i) / 裂纹块数量);
		const Vec2 位置{冲击长度 * i / (裂纹块数量 - 1), y};
		const double 尺寸 = 乱数.real(3, 6) * 颗粒大小倍率;
		方块列表.push_back({.起点 = 位置,
		                    .大小 = {尺寸 * 1.7, 尺寸},
		                    .颜色 = i % 4 == 0 ? 高光颜色 : 裂纹颜色,
		                    .角度 = 乱数.real(-0.45, 0.45),
		                    .起始比例 = 0.4,
		                    .缩放 = {i * 0.01, 0.08},
		                    .淡出 = {持续时间 * 0.45, 持续时间 * 0.45}});
	}
}

void 破甲重击特效::迸出火花(Random& 乱数) {
	for (int i = 0; i < 火花数量; i++) {
		const double 尺寸 = 乱数.real(1.5, 4) * 颗粒大小倍率;
		const Vec2 起点{乱数.real(4, 24), 乱数.real(-12, 12)};
		方块列表.push_back({.起点 = 起点,
		                    .终点 = 起点 + Vec2{乱数.real(18, 冲击长度), 乱数.real(-24, 24)},
		                    .大小 = {尺寸, 尺寸},
		                    .颜色 = 乱数.chance(0.7) ? 冲击颜色 : 高光颜色,
		                    .移动 = {0, 持续时间},
		                    .淡出 = {持续时间 * 0.15, 持续时间 * 0.7}});
	}
}
}
