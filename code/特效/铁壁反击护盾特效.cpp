#include "code/技能系统/runtime/skill_context.h"
#include "code/特效/技能特效.h"
#include "code/特效/方块特效.h"
#include "engine/system/random.h"

namespace {
// A wall of light beside whoever holds up his guard, and sparks that fly off it.
class 铁壁反击护盾特效 : public 方块特效, public 技能特效 {
	Vec2 相对主角色起始位置;
	bool 根据主角色朝向翻转 = true;
	double 颗粒大小倍率 = 1;
	int 护盾块数量 = 9;
	// It is drawn mirrored: a distance above 0 lies behind him, one below 0 before him.
	double 护盾块尺寸 = 5, 护盾持续时间 = 0.28, 护盾前方偏移 = 22, 护盾高度 = 42;
	Color 护盾颜色{0.84f, 0.94f, 1, 0.72f};
	int 火花数量 = 24;
	double 火花最小尺寸 = 2, 火花最大尺寸 = 4, 火花扩散距离 = 36, 火花持续时间 = 0.22;
	Color 火花颜色;

	void setup_skill_vfx(const SkillVfxData&, const SkillContext& context) override {
		const double 朝向 = context.direction.x < 0 ? -1 : 1;
		const Vec2 位置 = 相对主角色起始位置 * Vec2{根据主角色朝向翻转 ? 朝向 : 1, 1};
		set_world_position(context.caster->world_position() + 位置);
		set_rotation(0);
		set_scale({-std::abs(scale().x), scale().y});
		放护盾(朝向);
		Random 随机;
		for (int i = 0; i < 火花数量; i++) 放火花(朝向, 随机);
		定时离场(std::max(护盾持续时间, 火花持续时间) + 0.08);
	}
	void 放护盾(double 朝向) {
		const int 数量 = std::max(护盾块数量, 2);
		for (int i = 0; i < 数量; i++) {
			const double 高处 = double(i) / (数量 - 1) - 0.5, 离中间 = std::abs(高处);
			const Vec2 位置{朝向 * 护盾前方偏移 + 离中间 * 5, 高处 * 护盾高度};
			方块列表.push_back({.起点 = 位置,
			                    .终点 = 位置,
			                    .大小 = Vec2{1, 1} * 护盾块尺寸 * 颗粒大小倍率,
			                    .颜色 = 护盾颜色.with_alpha(float(lerp(0.45, double(护盾颜色.a), 1 - 离中间))),
			                    .角度 = 朝向 * 8 * std::numbers::pi / 180,
			                    .起始比例 = 0.5,
			                    .缩放 = {0, 0.06},
			                    .淡出 = {护盾持续时间 * 0.45, 护盾持续时间 * 0.55}});
		}
	}
	void 放火花(double 朝向, Random& 随机) {
		const Vec2 起点{朝向 * 护盾前方偏移, 随机.real(-0.42, 0.42) * 护盾高度};
		const Vec2 路程{朝向 * 随机.real(0.35, 1), 随机.real(-0.35, 0.35)};
		方块列表.push_back({.起点 = 起点,
		                    .终点 = 起点 + 路程 * 火花扩散距离,
		                    .大小 = Vec2{1, 1} * 随机.real(火花最小尺寸, 火花最大尺寸) * 颗粒大小倍率,
		                    .颜色 = 火花颜色.with_alpha(float(随机.real(0.45, 0.95))),
		                    .角度 = 随机.real(-1, 1) * std::numbers::pi,
		                    .移动 = {0, 火花持续时间},
		                    .淡出 = {火花持续时间 * 0.2, 火花持续时间 * 0.8}});
	}

	FIELDS(铁壁反击护盾特效, 方块特效, 相对主角色起始位置, 根据主角色朝向翻转, 颗粒大小倍率, 护盾块数量, 护盾块尺寸,
	       护盾持续时间, 护盾前方偏移, 护盾高度, 护盾颜色, 火花数量, 火花最小尺寸, 火花最大尺寸, 火花扩散距离,
	       火花持续时间, 火花颜色)
};

DEFINE_FIELDS(铁壁反击护盾特效, field_range("护盾块数量", 2, 16), field_range("火花数量", 0, 80))
}
