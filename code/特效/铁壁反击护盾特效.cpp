#include "code/技能系统/runtime/skill_context.h"
#include "code/特效/技能特效.h"
#include "code/特效/方块特效.h"
#include "engine/system/random.h"

namespace {
constexpr double 多留 = 0.08; // the effect is freed this many seconds after its last block has faded

// A wall of light beside a guarding hero, and sparks that fly off.
class 铁壁反击护盾特效 : public 方块特效, public 技能特效 {
	Vec2 相对主角色起始位置;
	bool 根据主角色朝向翻转 = true;
	double 颗粒大小倍率 = 1;
	int 护盾块数量 = 9, 火花数量 = 24;
	// A distance above 0 is behind the hero, and a distance below 0 in front of him, because the effect is flipped left
	// to right.
	double 护盾前方偏移 = 22, 火花扩散距离 = 36;
	double 护盾高度 = 42, 护盾块尺寸 = 5, 火花最小尺寸 = 2, 火花最大尺寸 = 4;
	double 护盾持续时间 = 0.28, 火花持续时间 = 0.22;
	Color 护盾颜色{0.84f, 0.94f, 1, 0.72f}, 火花颜色;

	void setup_skill_vfx(const SkillVfxData&, const SkillContext& context) override;
	void 立起护盾(double 朝向);
	void 迸出火花(double 朝向);

	FIELDS(铁壁反击护盾特效, 方块特效, 相对主角色起始位置, 根据主角色朝向翻转, 颗粒大小倍率, 护盾块数量, 火花数量,
	       护盾前方偏移, 火花扩散距离, 护盾高度, 护盾块尺寸, 火花最小尺寸, 火花最大尺寸, 护盾持续时间, 火花持续时间,
	       护盾颜色, 火花颜色)
};
DEFINE_FIELDS(铁壁反击护盾特效, field_range("护盾块数量", 2, 16), field_range("火花数量", 0, 80))

void 铁壁反击护盾特效::setup_skill_vfx(const SkillVfxData&, const SkillContext& context) {
	const double 朝向 = context.direction.x < 0 ? -1 : 1;
	const Vec2 偏移 = 相对主角色起始位置 * Vec2{根据主角色朝向翻转 ? 朝向 : 1, 1};
	set_world_position(context.caster->world_position() + 偏移);
	set_rotation(0);
	面向(-1);
	立起护盾(朝向);
	迸出火花(朝向);
	对齐像素();
	定时离场(std::max(护盾持续时间, 火花持续时间) + 多留);
}

void 铁壁反击护盾特效::立起护盾(double 朝向) {
	for (int i = 0; i < 护盾块数量; i++) {
		const double 高低 = double(i) / (护盾块数量 - 1) - 0.5, 离中间 = std::abs(高低);
		const double 浓度 = lerp(0.45, double(护盾颜色.a), 1 - 离中间);
		方块列表.push_back({.起点 = {朝向 * 护盾前方偏移 + 离中间 * 5, 高低 * 护盾高度},
		                    .大小 = Vec2{1, 1} * 护盾块尺寸 * 颗粒大小倍率,
		                    .颜色 = 护盾颜色.with_alpha(float(浓度)),
		                    .角度 = 朝向 * 8 * std::numbers::pi / 180,
		                    .起始比例 = 0.5,
		                    .缩放 = {0, 0.06},
		                    .淡出 = {护盾持续时间 * 0.45, 护盾持续时间 * 0.55}});
	}
}

void 铁壁反击护盾特效::迸出火花(double 朝向) {
	Random 乱数;
	for (int i = 0; i < 火花数量; i++) {
		const Vec2 起点{朝向 * 护盾前方偏移, 乱数.real(-0.42, 0.42) * 护盾高度};
		const Vec2 路程 = Vec2{朝向 * 乱数.real(0.35, 1), 乱数.real(-0.35, 0.35)} * 火花扩散距离;
		方块列表.push_back({.起点 = 起点,
		                    .终点 = 起点 + 路程,
		                    .大小 = Vec2{1, 1} * 乱数.real(火花最小尺寸, 火花最大尺寸) * 颗粒大小倍率,
		                    .颜色 = 火花颜色.with_alpha(float(乱数.real(0.45, 0.95))),
		                    .角度 = 乱数.real(-1, 1) * std::numbers::pi,
		                    .移动 = {0, 火花持续时间},
		                    .淡出 = {火花持续时间 * 0.2, 火花持续时间 * 0.8}});
	}
}
}
