#include "code/特效/技能特效.h"
#include "code/特效/方块特效.h"
#include "engine/system/random.h"

namespace {
constexpr double 多留 = 0.08; // the effect is freed this many seconds after its last block has faded

// Base of the effects of 坚甲训练: splinters of steel, and some of gold.
class 坚甲训练特效 : public 方块特效, public 技能特效 {
protected:
	Color 钢铁颜色{0.52f, 0.62f, 0.72f, 0.92f}, 金色{1, 0.78f, 0.25f, 0.95f};
	double 颗粒大小倍率 = 1;

	// Adds splinters in all directions from the middle. `飞行` sets how each of them flies.
	template <class Call> void 撒出碎片(int 数量, Call 飞行) {
		Random 乱数;
		for (int i = 0; i < 数量; i++) {
			const double 角度 = 2 * std::numbers::pi * i / 数量 + 乱数.real(-0.18, 0.18);
			方块 碎片{.大小 = Vec2{6, 3} * 颗粒大小倍率, .颜色 = i % 4 == 0 ? 金色 : 钢铁颜色, .角度 = 角度};
			飞行(碎片, Vec2{1, 0}.rotated(角度), 乱数);
			方块列表.push_back(std::move(碎片));
		}
	}

	FIELDS(坚甲训练特效, 方块特效, 钢铁颜色, 金色, 颗粒大小倍率)
};
DEFINE_FIELDS(坚甲训练特效)

// Restored armour: its outline shines, and splinters gather on it.
class 坚甲训练补甲特效 : public 坚甲训练特效 {
	Res<Picture> 护甲轮廓; // white, to be coloured
	double 持续时间 = 0.45;
	int 碎片数量 = 16;

	void setup_skill_vfx(const SkillVfxData&, const SkillContext&) override {
		放图片(护甲轮廓, {.颜色 = 金色,
		                  .起始比例 = 0.55,
		                  .缩放 = {0, 持续时间 * 0.55, Ease::BackOut},
		                  .淡出 = {持续时间 * 0.35, 持续时间}});
		撒出碎片(碎片数量, [&](方块& 碎片, Vec2 方向, Random& 乱数) {
			碎片.起点 = 方向 * 乱数.real(28, 52);
			碎片.移动 = {0, 持续时间 * 0.72, Ease::QuadIn};
			碎片.淡出 = {持续时间 * 0.62, 持续时间 * 0.35};
		});
		对齐像素();
		定时离场(持续时间 + 多留);
	}

	FIELDS(坚甲训练补甲特效, 坚甲训练特效, 护甲轮廓, 持续时间, 碎片数量)
};
DEFINE_FIELDS(坚甲训练补甲特效, field_range("碎片数量", 4, 32))

// Bursting armour: two rings spread over the ground, the outer one up to the shock's radius, and splinters fly.
class 坚甲训练震甲特效 : public 坚甲训练特效 {
	double 冲击半径 = 72, 持续时间 = 0.5;
	int 尘屑数量 = 14;
	Color 冲击环颜色, 内环颜色;

	struct 环 {
		Vec2 半径;
		double 开始, 时长;
		Color 颜色;
	};
	std::vector<环> _环列表;

	void setup_skill_vfx(const SkillVfxData&, const SkillContext&) override;
	void draw(Canvas& canvas) override;
	static void 画环(Canvas& canvas, const 环& 环, double 年龄);

	FIELDS(坚甲训练震甲特效, 坚甲训练特效, 冲击半径, 持续时间, 尘屑数量, 冲击环颜色, 内环颜色)
};
DEFINE_FIELDS(坚甲训练震甲特效, field_range("冲击半径", 8, 200), field_range("尘屑数量", 4, 32))

void 坚甲训练震甲特效::setup_skill_vfx(const SkillVfxData&, const SkillContext&) {
	置于人物之下();
	const Vec2 外圈 = scale() * 冲击半径;
	_环列表 = {{外圈, 0, 持续时间, 冲击环颜色}, {外圈 * 0.55, 持续时间 * 0.15, 持续时间 * 0.8, 内环颜色}};
	撒出碎片(尘屑数量, [&](方块& 碎片, Vec2 方向, Random& 乱数) {
		碎片.终点 = 方向 * 乱数.real(0.7, 1.05) * 冲击半径;
		碎片.移动 = {0, 持续时间 * 0.6, Ease::QuadOut};
		碎片.淡出 = {持续时间 * 0.45, 持续时间 * 0.4};
	});
	摊平();
	对齐像素();
	定时离场(持续时间 + 多留);
}

void 坚甲训练震甲特效::draw(Canvas& canvas) {
	for (auto& 环 : _环列表) 画环(canvas, 环, 年龄());
	方块特效::draw(canvas);
}

// Paints the ring row by row in whole pixels. A drawn line would be smooth, and too thin at the top and the bottom.
void 坚甲训练震甲特效::画环(Canvas& canvas, const 环& 环, double 年龄) {
	constexpr double 起始比例 = 0.1, 粗细 = 3 * 世界像素;
	Color 颜色 = 环.颜色;
	颜色.a *= 时段{环.开始, 环.时长 * 0.2}.进度(年龄);
	颜色.a *= 1 - 时段{环.开始 + 环.时长 * 0.45, 环.时长 * 0.5}.进度(年龄);
	if (颜色.a <= 0) return;

	const double 展开 = 时段{环.开始, 环.时长 * 0.75, Ease::QuadOut}.进度(年龄);
	const Vec2 外 = 环.半径 * lerp(起始比例, 1.0, 展开), 内 = 外 - Vec2{粗细, 粗细 / 2};
	auto 半宽 = [](Vec2 半径, double y) {
		const double 高低 = y / 半径.y;
		if (半径.y <= 0 || 高低 >= 1) return 0.0;
		return std::round(半径.x * std::sqrt(1 - 高低 * 高低) / 世界像素) * 世界像素;
	};
	for (double y = 世界像素 / 2; y < 外.y; y += 世界像素) {
		const double 到 = 半宽(外, y), 从 = std::min(半宽(内, y), 到 - 世界像素);
		for (double 行 : {y, -y})
			for (double x : {从, -到}) canvas.rectangle({{x, 行 - 世界像素 / 2}, {到 - 从, 世界像素}}, 颜色);
	}
}
}
