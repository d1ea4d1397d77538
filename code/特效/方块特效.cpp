/*
 * Computes each block's opacity, place and size from the effect's age and paints it, keeping no
 * state between frames. enter() records the start, and draw() takes the age once, so all blocks
 * show the same moment.
 */
#include "code/特效/方块特效.h"
#include "code/战斗/战斗者.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(方块特效)

double 时段::进度(double 年龄) const {
	if (年龄 < 开始) return 0;
	// A span with 时长 0 jumps to 1 at its start, so there is no division by zero. One that starts
	// at 从不 stays at 0.
	return 年龄 >= 开始 + 时长 ? 1 : eased(缓动, (年龄 - 开始) / 时长);
}

static void 画方块(Canvas& canvas, const 方块& 块, double 年龄) {
	Color 颜色 = 块.颜色;
	颜色.a *= 块.显现.进度(年龄) * (1 - 块.淡出.进度(年龄));
	if (颜色.a <= 0) return;
	Vec2 位置 = lerp(块.起点, 块.终点, 块.移动.进度(年龄));
	Vec2 大小 = 块.大小 * lerp(块.起始比例, 块.最终比例, 块.缩放.进度(年龄));
	auto 画 = [&](Vec2 中心) {
		if (块.图片) return canvas.picture(*块.图片, {中心 - 大小 / 2, 大小}, 颜色);
		canvas.rectangle({中心 - 大小 / 2, 大小}, 颜色);
		if (块.形状 != 方块形状::十字) return;
		// The upright bar is painted in two halves, so that the middle is not painted twice.
		const double 半臂 = (大小.x - 大小.y) / 2;
		// For 大小 {26, 6} each half is 10 long: one covers -13 to -3, the other 3 to 13, and the
		// lying bar fills the gap.
		canvas.rectangle({中心 - Vec2{大小.y / 2, 大小.x / 2}, {大小.y, 半臂}}, 颜色);
		canvas.rectangle({中心 + Vec2{-大小.y / 2, 大小.y / 2}, {大小.y, 半臂}}, 颜色);
	};
	if (块.角度 == 0) return 画(位置);
	auto 内 = canvas.moved(Transform::from(位置, 块.角度, {1, 1}));
	画({});
}

void 方块特效::enter() { _开始时间 = tree()->game_time(); }

double 方块特效::年龄() const { return in_tree() ? tree()->game_time() - _开始时间 : 0; }

void 方块特效::摊平() {
	const Vec2 分散{std::abs(scale().x), std::abs(scale().y)};
	for (auto& 块 : 方块列表) {
		块.起点 = 块.起点 * 分散, 块.终点 = 块.终点 * 分散;
		// The direction follows the flattened plane while the size stays: 45 degrees under a scale
		// of {1, 0.5} becomes about 27.
		if (块.角度 != 0) 块.角度 = (Vec2{1, 0}.rotated(块.角度) * 分散).angle();
	}
	// Only the signs remain, so a flip to the left survives and the distances aren't scaled twice.
	set_scale({std::copysign(1, scale().x), std::copysign(1, scale().y)});
}

void 方块特效::对齐像素(double 像素) {
	auto 整 = [=](Vec2 值) { return Vec2{std::round(值.x / 像素), std::round(值.y / 像素)} * 像素; };
	for (auto& 块 : 方块列表) {
		const Vec2 大小 = 整(块.大小);
		块.大小 = {std::max(大小.x, 像素), std::max(大小.y, 像素)};
		// Moving or turned blocks are left out. The corner is rounded, not the middle, so that the
		// edges lie on whole pixels.
		if (块.角度 == 0 && 块.移动.开始 == 时段::从不) 块.起点 = 整(块.起点 - 块.大小 / 2) + 块.大小 / 2;
	}
}

void 方块特效::放图片(Res<Picture> 图片, 方块 其余) {
	if (!图片) return;
	其余.大小 = 图片->whole * 世界像素;
	其余.图片 = std::move(图片);
	方块列表.push_back(std::move(其余));
}

void 方块特效::draw(Canvas& canvas) {
	const double 现在 = 年龄();
	for (auto& 块 : 方块列表) 画方块(canvas, 块, 现在);
}

void 方块特效::定时离场(double 秒) {
	_离场.stop();
	_离场 = tween(*this);
	_离场.wait(秒).then().call([this] { free_later(); });
}

void 方块特效::置于人物之下() {
	if (dynamic_cast<战斗者*>(parent())) return move_to(0);
	auto 同层 = parent() ? parent()->children() : std::span<Node* const>();
	auto 人物 = std::ranges::find_if(同层, [](Node* 节点) { return dynamic_cast<战斗者*>(节点); });
	// Moves only if the first fighter comes earlier among the children; otherwise the effect is
	// already behind them all.
	if (人物 != 同层.end() && (*人物)->index() < index()) move_to((*人物)->index());
}
