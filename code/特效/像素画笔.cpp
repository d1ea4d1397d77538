#include "code/特效/像素画笔.h"
#include "code/特效/方块特效.h"

static constexpr double 世界像素 = 方块特效::世界像素;

static Transform 转动和比例(const CanvasNode& 特效) {
	Transform 变换 = 特效.world_transform();
	变换.origin = {};
	return 变换;
}

像素画笔::像素画笔(Canvas& canvas, const CanvasNode& 特效, double 压扁)
    : _canvas(canvas), _到像素(Transform::from({}, 0, Vec2{1, 压扁} / 世界像素) * 转动和比例(特效)),
      _画面(canvas.moved(转动和比例(特效).inverse() * Transform::from({}, 0, {世界像素, 世界像素}))) {}

void 像素画笔::面(std::span<const Vec2> 点, const Transform& 变换, Color 颜色) {
	constexpr double 无限 = std::numeric_limits<double>::infinity();
	const Transform 到像素 = _到像素 * 变换;
	auto 边 = [&](std::size_t i) { return std::pair(到像素 * 点[i], 到像素 * 点[(i + 1) % 点.size()]); };
	double 上 = 无限, 下 = -无限, 面积 = 0;
	for (std::size_t i = 0; i < 点.size(); i++) {
		const auto [甲, 乙] = 边(i);
		上 = std::min(上, 甲.y), 下 = std::max(下, 甲.y);
		面积 += 甲.cross(乙) / 2;
	}
	const double 首行 = std::round(上), 末行 = std::max(std::round(下) - 1, 首行);
	// If the shape is thinner than a pixel, paint at least one pixel in each row, so that the shape stays visible. In a
	// thicker shape, a row whose width is rounded to 0 stays empty.
	const double 最窄 = std::abs(面积) < 末行 - 首行 + 1 ? 1 : 0;
	for (double 行 = 首行; 行 <= 末行; 行++) {
		const double 中线 = 首行 == 末行 ? (上 + 下) / 2 : 行 + 0.5;
		double 左 = 无限, 右 = -无限;
		for (std::size_t i = 0; i < 点.size(); i++) {
			const auto [甲, 乙] = 边(i);
			if ((甲.y <= 中线) == (乙.y <= 中线)) continue;
			const double x = lerp(甲.x, 乙.x, (中线 - 甲.y) / (乙.y - 甲.y));
			左 = std::min(左, x), 右 = std::max(右, x);
		}
		if (左 > 右) continue;
		const double 首列 = std::round(左), 宽 = std::max(std::round(右) - 首列, 最窄);
		if (宽 > 0) _canvas.rectangle({{首列, 行}, {宽, 1}}, 颜色);
	}
}

// Paints the line piece by piece. Neighbours share an edge, so that no pixel is painted twice.
void 像素画笔::线(std::span<const Vec2> 点, const 线条& 线条) {
	if (点.size() < 2) return;
	const std::size_t 末 = 点.size() - 1;
	const bool 闭合 = 点.front() == 点.back();
	auto 方向 = [&](std::size_t 段) { return 线条.变换.basis(点[段 + 1] - 点[段]).normalized(); };
	// The vector from a point of the line to the line's edge.
	auto 侧移 = [&](std::size_t i) {
		const Vec2 前 = i > 0 ? 方向(i - 1) : 闭合 ? 方向(末 - 1) : 方向(0);
		const Vec2 后 = i < 末 ? 方向(i) : 闭合 ? 方向(0) : 方向(末 - 1);
		const Vec2 中 = (前 + 后).normalized();
		const double 粗细 = 线条.收尖 ? 1 - std::abs(2.0 * double(i) / double(末) - 1) : 1;
		return Vec2{-中.y, 中.x} * (线条.宽度 / 2 * 粗细 / std::max(中.dot(后), 0.5));
	};
	Vec2 处 = 线条.变换 * 点[0], 侧 = 侧移(0);
	for (std::size_t i = 1; i <= 末; i++) {
		const Vec2 下一处 = 线条.变换 * 点[i], 下一侧 = 侧移(i);
		const Vec2 角[]{处 + 侧, 下一处 + 下一侧, 下一处 - 下一侧, 处 - 侧};
		面(角, {}, 线条.颜色);
		处 = 下一处, 侧 = 下一侧;
	}
}
