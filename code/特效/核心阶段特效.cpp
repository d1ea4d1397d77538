#include "code/技能系统/skill_vfx_data.h"
#include "code/特效/像素画笔.h"
#include "code/特效/技能特效.h"
#include "code/特效/方块特效.h"
#include "code/特效/核心特效.h"
#include "engine/draw/shapes.h"

namespace {
constexpr double 一圈 = 2 * std::numbers::pi;
constexpr double 最短时长 = 0.05, 结束时间 = 0.16, 结束比例 = 1.12;
// The inner ring compared with the outer ring: 内环慢 is the factor for the time of one turn, 内环细 the factor for the
// width of the line.
constexpr double 内环慢 = 1.35, 内环细 = 0.6;
constexpr double 碎片起点 = 0.35; // distance from the middle at the start, as a share of the range

enum class 碎片动作 : std::uint8_t { 无, 飞出, 自转 };

// The animation of a stage that plays once. Its size changes during 时长. It fades during 淡出, at the end of 爆发时长.
// Both times are shares of 爆发时长.
struct 一次 {
	double 起始比例, 最终比例, 时长, 淡出;
	Ease 缓动;
};

// Effects of all stages of cores. SkillVfxData names the stage, which chooses the visible shapes of the scene and their
// movement. The shapes' points are shares of the range. The effect paints them itself in whole pixels.
class 核心阶段特效 : public 方块特效, public 技能特效, public 核心特效 {
	Color 主颜色{0.55f, 0.75f, 1, 0.95f}, 次颜色{1, 1, 1, 0.75f}, 暗部颜色{0.08f, 0.1f, 0.2f, 0.45f};
	double 默认范围 = 48;
	double 压扁 = 1; // height divided by width: below 1 for effects that lie on the ground
	double 线条宽度 = 3;
	int 碎片数量 = 8;
	double 碎片大小 = 4;
	double 爆发时长 = 0.42, 循环时长 = 1.1;

	void ready() override;
	void setup_skill_vfx(const SkillVfxData& 表现, const SkillContext&) override;
	void 结束核心特效() override;
	void draw(Canvas& canvas) override;
	void 画碎片(像素画笔& 笔) const;

	// --- Stages that last until they are ended
	void 持续印记();
	void 持续风眼();
	void 持续屏障();
	void 持续转动(double 最小, double 最大);

	// --- Stages that play once
	void 短促战吼();
	void 交叉斩();
	void 转移闪光();
	void 扩散脉冲();
	void 爆发();
	void 人物闪光();
	void 回流();
	Tween 播放(const 一次& 动画);
	Tween 淡出(double 份, Ease 缓动);
	double 时长(double 份) const { return std::max(份 * 爆发时长, 最短时长); }

	template <class T> Ref<T> 部件(Id 名称);
	void 显示(std::initializer_list<Ref<Node2D>> 列表) {
		for (auto& 一个 : 列表) 一个->set_visible(true);
	}

	Ref<Polygon> _核心面, _碎片模板;
	Ref<Line> _外环, _内环, _斩线一, _斩线二;
	碎片动作 _碎片 = 碎片动作::无;
	Tween _循环;

	FIELDS(核心阶段特效, 方块特效, 主颜色, 次颜色, 暗部颜色, 默认范围, 压扁, 线条宽度, 碎片数量, 碎片大小, 爆发时长,
	       循环时长)
};
DEFINE_FIELDS(核心阶段特效, field_range("默认范围", 8, 180), field_range("压扁", 0.05, 1),
              field_range("线条宽度", 1, 10), field_range("碎片数量", 0, 24), field_range("碎片大小", 1, 12),
              field_range("爆发时长", 0.05, 2), field_range("循环时长", 0.1, 4))

// A closed circle with radius 1; the painter scales it to the range.
static std::vector<Vec2> 圆() {
	constexpr int 角数 = 20;
	std::vector<Vec2> 点;
	for (int i = 0; i <= 角数; i++) 点.push_back(Vec2{1, 0}.rotated(一圈 * (i % 角数) / 角数));
	return 点;
}

// Finds or makes a shape. The tree never draws it; `visible` only tells draw() whether to paint it.
template <class T> Ref<T> 核心阶段特效::部件(Id 名称) {
	T* 有 = child<T>(名称);
	T& 它 = 有 ? *有 : make_child<T>(名称);
	if (它.points.empty()) 它.points = 圆();
	它.visibility_bits = 0;
	它.set_visible(false);
	return 它;
}

void 核心阶段特效::ready() {
	_核心面 = 部件<Polygon>("核心面");
	_外环 = 部件<Line>("外环");
	_内环 = 部件<Line>("内环");
	_斩线一 = 部件<Line>("斩线一");
	_斩线二 = 部件<Line>("斩线二");
	_碎片模板 = 部件<Polygon>("碎片模板");
	_核心面->color = 暗部颜色;
	_外环->color = _斩线一->color = _碎片模板->color = 主颜色;
	_内环->color = _斩线二->color = 次颜色;
	_外环->width = 线条宽度;
	_内环->width = std::max(线条宽度 * 内环细, 1.0);
}

void 核心阶段特效::setup_skill_vfx(const SkillVfxData& 表现, const SkillContext&) {
	static constexpr struct {
		Id 标识;
		void (核心阶段特效::*开始)();
	} 阶段表[]{
	    {"持续印记", &核心阶段特效::持续印记}, {"持续风眼", &核心阶段特效::持续风眼},
	    {"持续屏障", &核心阶段特效::持续屏障}, {"短促战吼", &核心阶段特效::短促战吼},
	    {"触发追击", &核心阶段特效::交叉斩},   {"连携追击", &核心阶段特效::交叉斩},
	    {"印记转移", &核心阶段特效::转移闪光}, {"脉冲", &核心阶段特效::扩散脉冲},
	    {"范围余波", &核心阶段特效::扩散脉冲}, {"震荡", &核心阶段特效::扩散脉冲},
	    {"最终爆发", &核心阶段特效::爆发},     {"完整引爆", &核心阶段特效::爆发},
	    {"弱化爆裂", &核心阶段特效::爆发},     {"破盾", &核心阶段特效::爆发},
	    {"自然结束", &核心阶段特效::回流},
	};
	if (z == 0) 置于人物之下();
	auto 阶段 = std::ranges::find(阶段表, 表现.阶段标识, [](auto& 一个) { return 一个.标识; });
	if (阶段 == std::end(阶段表)) return 人物闪光();
	(this->*阶段->开始)();
}

void 核心阶段特效::结束核心特效() {
	_循环.stop();
	tween(*this).to("tint.a", 0, 结束时间).to("scale", scale() * 结束比例, 结束时间).then().call([this] {
		free_later();
	});
}

// --- Painting

void 核心阶段特效::draw(Canvas& canvas) {
	像素画笔 笔(canvas, *this, 压扁);
	const Transform 范围 = Transform::from({}, 0, {默认范围, 默认范围});
	if (_核心面->visible()) 笔.面(_核心面->points, 范围 * _核心面->local_transform(), _核心面->color);
	auto 画线 = [&](const Line& 线, bool 收尖) {
		if (线.visible()) 笔.线(线.points, {范围 * 线.local_transform(), 线.color, 线.width, 收尖});
	};
	for (auto& 环 : {_外环, _内环}) 画线(*环, false);
	for (auto& 斩线 : {_斩线一, _斩线二}) 画线(*斩线, true);
	if (_碎片 != 碎片动作::无) 画碎片(笔);
}

void 核心阶段特效::画碎片(像素画笔& 笔) const {
	const bool 飞出 = _碎片 == 碎片动作::飞出;
	const double 远近 = 飞出 ? 时段{0, 时长(1)}.进度(年龄()) : 0, 自转 = 飞出 ? 0 : 一圈 * 年龄() / 循环时长;
	const double 消散 = 飞出 ? 时段{爆发时长 / 2, 时长(0.5)}.进度(年龄()) : 0;
	const double 比例 = std::max(碎片大小 / 4, 0.25);
	for (int i = 0; i < 碎片数量; i++) {
		const double 角度 = 一圈 * i / 碎片数量;
		const Vec2 位置 = Vec2{默认范围 * lerp(碎片起点, 1.0, 远近), 0}.rotated(角度);
		Color 颜色 = lerp(主颜色, 次颜色, i % 3 / 2.0);
		颜色.a *= float(1 - 消散);
		笔.面(_碎片模板->points, Transform::from(位置, 角度 + 自转, {比例, 比例}), 颜色);
	}
}

// --- Stages that last until they are ended

void 核心阶段特效::持续印记() {
	set_scale({0.55, 0.55});
	持续转动(0.9, 1.08);
}

// This stage keeps the scale that the effect's owner has set. The stages 持续印记 and 持续屏障 set their own scale.
void 核心阶段特效::持续风眼() {
	_碎片 = 碎片动作::自转;
	持续转动(0.92, 1.04);
}

void 核心阶段特效::持续屏障() {
	set_scale({0.75, 1.05});
	持续转动(0.96, 1.06);
}

void 核心阶段特效::持续转动(double 最小, double 最大) {
	显示({_核心面, _外环, _内环});
	_循环 = tween(*this);
	_循环.ease(Ease::SineInOut)
	    .to(*_外环, "rotation", 一圈, 循环时长)
	    .from(0)
	    .to(*_内环, "rotation", -一圈, 循环时长 * 内环慢)
	    .from(0)
	    .to(*_核心面, "scale", Vec2{最大, 最大}, std::max(循环时长 / 2, 最短时长))
	    .from(Vec2{最小, 最小})
	    .loop();
}

// --- Stages that play once

Tween 核心阶段特效::淡出(double 份, Ease 缓动) {
	auto 动画 = tween(*this);
	return 动画.ease(缓动).to("tint.a", 0, 时长(份)).delay((1 - 份) * 爆发时长);
}

Tween 核心阶段特效::播放(const 一次& 动画) {
	set_scale(Vec2{1, 1} * 动画.起始比例);
	return 淡出(动画.淡出, 动画.缓动).to("scale", Vec2{1, 1} * 动画.最终比例, 时长(动画.时长));
}

void 核心阶段特效::短促战吼() {
	显示({_外环, _内环});
	_外环->set_scale({0.18, 0.18});
	_内环->set_scale({0.12, 0.12});
	淡出(0.45, Ease::QuadOut)
	    .to(*_外环, "scale", Vec2{1.25, 1.25}, 时长(1))
	    .to(*_内环, "scale", Vec2{1, 1}, 时长(0.82))
	    .delay(0.02);
}

void 核心阶段特效::交叉斩() {
	显示({_斩线一, _斩线二});
	_斩线一->set_scale({0.2, 0.2});
	_斩线二->set_scale({0.2, 0.2});
	淡出(0.45, Ease::QuartOut)
	    .to(*_斩线一, "scale", Vec2{1, 1}, 时长(0.55))
	    .to(*_斩线二, "scale", Vec2{1, 1}, 时长(0.7))
	    .delay(0.04);
}

void 核心阶段特效::转移闪光() {
	显示({_外环, _内环});
	播放({.起始比例 = 0.25, .最终比例 = 1, .时长 = 0.7, .淡出 = 0.4, .缓动 = Ease::BackOut});
}

void 核心阶段特效::扩散脉冲() {
	显示({_外环, _内环});
	_碎片 = 碎片动作::飞出;
	播放({.起始比例 = 0.2, .最终比例 = 1, .时长 = 1, .淡出 = 0.45, .缓动 = Ease::QuadOut});
}

void 核心阶段特效::爆发() {
	显示({_核心面, _外环, _斩线一, _斩线二});
	_碎片 = 碎片动作::飞出;
	播放({.起始比例 = 0.35, .最终比例 = 1.25, .时长 = 1, .淡出 = 0.4, .缓动 = Ease::ExpoOut})
	    .to("rotation", rotation() + 0.45, 时长(1));
}

void 核心阶段特效::人物闪光() {
	显示({_核心面, _外环});
	播放({.起始比例 = 0.55, .最终比例 = 1, .时长 = 0.65, .淡出 = 0.45, .缓动 = Ease::BackOut});
}

void 核心阶段特效::回流() {
	显示({_外环, _内环});
	播放({.起始比例 = 1.2, .最终比例 = 0.25, .时长 = 1, .淡出 = 1, .缓动 = Ease::QuadIn});
}
}
