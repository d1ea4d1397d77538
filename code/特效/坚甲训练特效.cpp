#include "code/特效/技能特效.h"
#include "code/特效/方块特效.h"
#include "engine/system/random.h"

namespace {
// What is seen of trained armour: splinters of steel, some of them golden.
class 坚甲训练特效 : public 方块特效, public 技能特效 {
protected:
	Color 钢铁颜色{0.52f, 0.62f, 0.72f, 0.92f}, 金色{1, 0.78f, 0.25f, 0.95f};
	double 颗粒大小倍率 = 1;

	// They lie evenly around the middle, each a little beside its place and turned its own way.
	template <class Move> void 放碎片(int 数量, Move 移动) {
		for (int i = 0; i < 数量; i++) {
			const double 角度 = 2 * std::numbers::pi * i / 数量 + _随机.real(-0.18, 0.18);
			方块 碎片{.大小 = Vec2{6, 3} * 颗粒大小倍率, .颜色 = i % 4 == 0 ? 金色 : 钢铁颜色, .角度 = 角度};
			移动(碎片, Vec2{1, 0}.rotated(角度));
			方块列表.push_back(std::move(碎片));
		}
	}
	Random _随机;

	FIELDS(坚甲训练特效, 方块特效, 钢铁颜色, 金色, 颗粒大小倍率)
};

// Armour grows again: splinters gather on the hero, and its outline shines.
class 坚甲训练补甲特效 : public 坚甲训练特效 {
	Res<Picture> 护甲轮廓; // in tones of white
	double 持续时间 = 0.45;
	int 碎片数量 = 16;

	void setup_skill_vfx(const SkillVfxData&, const SkillContext&) override {
		if (护甲轮廓)
			方块列表.push_back({.大小 = {1, 1},
			                    .颜色 = 金色,
			                    .图片 = 护甲轮廓,
			                    .起始比例 = 0.55,
			                    .缩放 = {0, 持续时间 * 0.55, Ease::BackOut},
			                    .淡出 = {持续时间 * 0.35, 持续时间}});
		放碎片(碎片数量, [&](方块& 碎片, Vec2 方向) {
			碎片.起点 = 方向 * _随机.real(28, 52);
			碎片.移动 = {0, 持续时间 * 0.72, Ease::QuadIn};
			碎片.淡出 = {持续时间 * 0.62, 持续时间 * 0.35};
		});
		定时离场(持续时间 + 0.08);
	}

	FIELDS(坚甲训练补甲特效, 坚甲训练特效, 护甲轮廓, 持续时间, 碎片数量)
};

// Armour bursts: two rings run over the ground as far as the shock reaches, and splinters fly.
class 坚甲训练震甲特效 : public 坚甲训练特效 {
	double 冲击半径 = 72, 持续时间 = 0.5;
	int 尘屑数量 = 14;
	Color 冲击环颜色, 内环颜色;

	struct 环 {
		double 半径, 开始, 时长;
		Color 颜色;
	};
	std::array<环, 2> _环{};
	Vec2 _形状{1, 1}; // how flat it lies

	void setup_skill_vfx(const SkillVfxData&, const SkillContext&) override {
		// Only ways are flattened; what flies there keeps its shape.
		_形状 = scale();
		set_scale({1, 1});
		置于人物之下();
		_环 = {{{冲击半径, 0, 持续时间, 冲击环颜色}, {冲击半径 * 0.55, 持续时间 * 0.15, 持续时间 * 0.8, 内环颜色}}};
		放碎片(尘屑数量, [&](方块& 碎片, Vec2 方向) {
			碎片.终点 = 方向 * _随机.real(0.7, 1.05) * 冲击半径 * _形状;
			碎片.移动 = {0, 持续时间 * 0.6, Ease::QuadOut};
			碎片.淡出 = {持续时间 * 0.45, 持续时间 * 0.4};
		});
		定时离场(持续时间 + 0.08);
	}
	void draw(Canvas& canvas) override {
		for (auto& 一个 : _环) 画环(canvas, 一个);
		方块特效::draw(canvas);
	}
	void 画环(Canvas& canvas, const 环& 环) const {
		constexpr double 起始半径 = 7, 像素 = 3, 粗细 = 3 * 像素;
		const double 现在 = 年龄();
		Color 颜色 = 环.颜色;
		颜色.a *=
		    时段{环.开始, 环.时长 * 0.2}.进度(现在) * (1 - 时段{环.开始 + 环.时长 * 0.45, 环.时长 * 0.5}.进度(现在));
		if (颜色.a <= 0) return;
		const Vec2 外 = _形状 * lerp(起始半径, 环.半径, 时段{环.开始, 环.时长 * 0.75, Ease::QuadOut}.进度(现在));
		const Vec2 内 = 外 - Vec2{粗细, 粗细 / 2};
		// Row by row, in the pixels of the pictures around it.
		auto 半宽 = [&](Vec2 半径, double y) {
			const double 高处 = y / 半径.y;
			return 半径.y <= 0 || std::abs(高处) >= 1 ? 0
			                                          : std::round(半径.x * std::sqrt(1 - 高处 * 高处) / 像素) * 像素;
		};
		for (double y = 像素 / 2; y < 外.y; y += 像素) {
			const double 到 = 半宽(外, y), 从 = std::min(半宽(内, y), 到 - 像素);
			for (double 行 : {y, -y})
				for (double x : {从, -到}) canvas.rectangle({{x, 行 - 像素 / 2}, {到 - 从, 像素}}, 颜色);
		}
	}

	FIELDS(坚甲训练震甲特效, 坚甲训练特效, 冲击半径, 持续时间, 尘屑数量, 冲击环颜色, 内环颜色)
};

DEFINE_FIELDS(坚甲训练特效)
DEFINE_FIELDS(坚甲训练补甲特效, field_range("碎片数量", 4, 32))
DEFINE_FIELDS(坚甲训练震甲特效, field_range("冲击半径", 8, 200), field_range("尘屑数量", 4, 32))
}
