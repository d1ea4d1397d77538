#include "code/技能系统/runtime/skill_context.h"
#include "code/特效/技能特效.h"
#include "code/特效/方块特效.h"
#include "engine/system/random.h"

namespace {
// The crack's course: share of its length, and px up or down.
constexpr Vec2 走向[]{{0, 0}, {0.18, -5}, {0.34, 4}, {0.5, -8}, {0.68, 1}, {0.84, -4}, {1, -1}};
// A bright spot at every second pixel of the crack, a highlight at every fifth.
constexpr int 亮部间隔 = 2, 高光间隔 = 5;
constexpr int 最多碎屑 = 8;
constexpr double 碎屑机会 = 0.42;

double 走向高度(double 比例) {
	for (std::size_t i = 1; i < std::size(走向); i++)
		if (比例 <= 走向[i].x) {
			const double 段内 = (比例 - 走向[i - 1].x) / (走向[i].x - 走向[i - 1].x);
			return lerp(走向[i - 1].y, 走向[i].y, 段内);
		}
	return std::end(走向)[-1].y;
}

// A crack in the ground that opens away from the hero, glows for a while, and closes again, beginning at the hero.
class 裂地斩特效 : public 方块特效, public 技能特效 {
	double 展开时间 = 0.5, 完全展现停留时间 = 1.2, 消失时间 = 0.5;
	bool 使用固定释放高度 = true; // the crack lies at 固定释放高度, not at the hero's feet
	double 固定释放高度 = 390;
	Vec2 相对主角色起始位置{18, 0}; // in front of him
	bool 根据主角色朝向翻转 = true;
	double 特效长度 = 450;
	double 主裂缝像素大小 = 5;
	int 边缘碎屑层数 = 3;
	double 碎屑扩散高度 = 18; // px up and down
	Color 暗部颜色{0.13f, 0.08f, 0.04f, 0.95f}, 亮部颜色{1, 0.46f, 0.16f, 1}, 高光颜色{1, 0.82f, 0.35f, 1},
	    尘土颜色{0.67f, 0.48f, 0.26f, 0.85f};
	bool 每次释放随机化 = true;
	int 随机种子 = 1207; // used if the crack is not random

	void enter() override;
	void setup_skill_vfx(const SkillVfxData&, const SkillContext& context) override;
	void 换成第二击();
	void 生成像素粒子();
	void 生成碎屑(Random& 乱数, Vec2 中心);
	void 加像素(Vec2 位置, Vec2 尺寸, Color 颜色);

	FIELDS(裂地斩特效, 方块特效, 展开时间, 完全展现停留时间, 消失时间, 使用固定释放高度, 固定释放高度,
	       相对主角色起始位置, 根据主角色朝向翻转, 特效长度, 主裂缝像素大小, 边缘碎屑层数, 碎屑扩散高度, 暗部颜色,
	       亮部颜色, 高光颜色, 尘土颜色, 每次释放随机化, 随机种子)
};
DEFINE_FIELDS(裂地斩特效, field_range("边缘碎屑层数", 0, 最多碎屑), field_range("特效长度", 1, 2000),
              field_range("主裂缝像素大小", 1, 100))

void 裂地斩特效::enter() {
	方块特效::enter();
	生成像素粒子();
	定时离场(展开时间 + 完全展现停留时间 + 消失时间);
}

void 裂地斩特效::setup_skill_vfx(const SkillVfxData&, const SkillContext& context) {
	if (context.effect_data.second_strike) {
		换成第二击();
		生成像素粒子();
	}
	const double 朝向 = 朝向符号(*context.caster);
	const Vec2 人物 = context.caster->world_position();
	set_world_position(Vec2{人物.x, 使用固定释放高度 ? 固定释放高度 : 人物.y} + 相对主角色起始位置 * Vec2{朝向, 1});
	set_rotation(0);
	if (根据主角色朝向翻转) 面向(朝向);
	置于人物之下();
	摊平();
	对齐像素();
}

// The crack of the skill's second strike is thicker than the first one, and looks burnt out.
void 裂地斩特效::换成第二击() {
	主裂缝像素大小 *= 1.6;
	碎屑扩散高度 *= 1.8;
	边缘碎屑层数 = std::min(边缘碎屑层数 + 2, 最多碎屑);
	暗部颜色 = {0.15f, 0.1f, 0.08f, 0.95f};
	亮部颜色 = {0.65f, 0.3f, 0.1f, 1};
	高光颜色 = {0.55f, 0.4f, 0.15f, 1};
	尘土颜色 = {0.45f, 0.28f, 0.14f, 0.85f};
}

void 裂地斩特效::生成像素粒子() {
	方块列表.clear();
	Random 乱数;
	if (!每次释放随机化) 乱数.seed(std::uint64_t(随机种子));
	const double 大小 = 主裂缝像素大小, 步长 = std::max(大小 * 0.9, 1.0);
	const int 步数 = std::max(2, int(std::ceil(特效长度 / 步长)));
	auto 位置 = [&](int i) {
		const double x = std::min(i * 步长, 特效长度);
		return Vec2{x, 走向高度(x / 特效长度)};
	};
	// Paint all dark pixels first, so that the glow lies on top without gaps.
	for (int i = 0; i <= 步数; i++) {
		for (int 层 = 0; 层 < 边缘碎屑层数; 层++)
			if (乱数.chance(碎屑机会)) 生成碎屑(乱数, 位置(i));
		const double 尺寸 = 大小 + 乱数.real(-1, 2);
		加像素(位置(i), {尺寸, 尺寸}, 暗部颜色);
	}
	for (int i = 0; i <= 步数; i += 亮部间隔)
		加像素(位置(i) + Vec2{乱数.real(-1, 1), 乱数.real(-1, 1)}, {步长 * 亮部间隔, std::max(2.0, 大小 * 0.55)},
		       亮部颜色);
	for (int i = 0; i <= 步数; i += 高光间隔) {
		const double 尺寸 = std::max(1.0, 大小 * 0.35);
		加像素(位置(i) + Vec2{乱数.real(-1, 2), 乱数.real(-3, 3)}, {尺寸, 尺寸}, 高光颜色);
	}
}

// Dirt lies beside the crack, never in it.
void 裂地斩特效::生成碎屑(Random& 乱数, Vec2 中心) {
	const double 大小 = 主裂缝像素大小;
	Vec2 偏移{乱数.real(-2, 2), 乱数.real(-碎屑扩散高度, 碎屑扩散高度)};
	if (std::abs(偏移.y) < 大小) 偏移.y += 偏移.y < 0 ? -大小 : 大小;
	const double 尺寸 = 乱数.real(2, std::max(2.0, 大小 - 1));
	加像素(中心 + 偏移, {尺寸, 尺寸}, 尘土颜色);
}

// Adds a pixel of the crack; its distance from the hero decides when it appears and fades. The crack opens ever more
// slowly, closes ever faster, and has soft ends.
void 裂地斩特效::加像素(Vec2 位置, Vec2 尺寸, Color 颜色) {
	const double 距离 = std::clamp(位置.x, 0.0, 特效长度);
	const double 软边 = 主裂缝像素大小 * 2;
	auto 开到 = [&](double 距离) { return 展开时间 * (1 - std::cbrt(1 - std::min(距离 / 特效长度, 1.0))); };
	auto 合到 = [&](double 距离) {
		return 展开时间 + 完全展现停留时间 + 消失时间 * std::cbrt(std::max(距离 / 特效长度, 0.0));
	};
	const double 开始 = 开到(距离), 淡出 = 合到(距离 - 软边);
	方块列表.push_back({.起点 = 位置,
	                    .大小 = 尺寸,
	                    .颜色 = 颜色,
	                    .显现 = {开始, 开到(距离 + 软边) - 开始},
	                    .淡出 = {淡出, 合到(距离) - 淡出}});
}
}
