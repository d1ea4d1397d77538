#include "code/技能系统/runtime/skill_context.h"
#include "code/特效/技能特效.h"
#include "code/特效/核心特效.h"
#include "engine/draw/shapes.h"
#include "engine/draw/sprite.h"
#include "engine/time/tween.h"

namespace {
constexpr double 显示比例 = 2;     // size in the world, whatever the carrier's scale is
constexpr double 无图时头顶 = -24; // top of the head of a carrier without a picture; px in his coordinates
// The mark rises by 浮动距离 and grows by 呼吸幅度. It sinks and shrinks only by this share of these values.
constexpr double 回落 = 0.35;
constexpr double 结束时间 = 0.16, 结束比例 = 0.72;

// The mark above the head of the hunted enemy: its body moves up and down and grows and shrinks, and shards flicker
// around it.
class 猎杀核心头顶标记 : public Node2D, public 技能特效, public 核心特效 {
	double 头顶间距 = 17; // px in the carrier's coordinates
	double 浮动距离 = 2.5, 浮动周期 = 0.8;
	double 呼吸幅度 = 0.1, 呼吸周期 = 0.72;
	Ref<Node2D> 标记主体;
	Ref<Node> 碎屑容器;

	void setup_skill_vfx(const SkillVfxData&, const SkillContext& context) override;
	void 结束核心特效() override;
	double 头顶(const 战斗者& 谁) const;
	void 浮动和呼吸(Node2D& 主体);
	void 闪烁(Node2D& 碎屑, int 第几片);

	Tween _浮动, _呼吸;

	FIELDS(猎杀核心头顶标记, Node2D, 头顶间距, 浮动距离, 浮动周期, 呼吸幅度, 呼吸周期, 标记主体, 碎屑容器)
};
DEFINE_FIELDS(猎杀核心头顶标记, field_range("头顶间距", 0, 50), field_range("浮动距离", 0.5, 12),
              field_range("浮动周期", 0.2, 3), field_range("呼吸周期", 0.2, 3), field_range("呼吸幅度", 0, 0.5))

// The upper edge of the carrier's largest sprite, in his coordinates.
double 猎杀核心头顶标记::头顶(const 战斗者& 谁) const {
	const SpriteBase* 身体 = nullptr;
	double 最大 = 0;
	auto 比较 = [&](Node& 节点) {
		auto 精灵 = dynamic_cast<SpriteBase*>(&节点);
		if (!精灵 || !精灵->visible_in_tree() || is_ancestor_of(节点)) return false;
		const Vec2 大小 = 精灵->shown_size() * 精灵->scale();
		const double 面积 = std::abs(大小.x * 大小.y);
		if (面积 > 最大) 身体 = 精灵, 最大 = 面积;
		return false; // go on searching, to find the largest sprite
	};
	谁.first(比较, Order::BreadthFirst);
	if (!身体) return 无图时头顶;
	const Transform 到他 = 谁.world_transform().inverse() * 身体->world_transform();
	return (到他 * 身体->rect().center()).y - 身体->shown_size().y * std::abs(到他.scale().y) / 2;
}

void 猎杀核心头顶标记::setup_skill_vfx(const SkillVfxData&, const SkillContext& context) {
	auto 目标 = context.target();
	if (!目标) return free_later();
	const Vec2 他的 = 目标->world_transform().scale();
	auto 抵消 = [](double 比例) { return 显示比例 / std::max(std::abs(比例), 0.001); };
	set_position({0, 头顶(*目标) - 头顶间距});
	set_scale({抵消(他的.x), 抵消(他的.y)});

	auto 主体 = 标记主体 ? 标记主体.get() : child<Node2D>("标记主体");
	if (主体) 浮动和呼吸(*主体);
	auto 容器 = 碎屑容器 ? 碎屑容器.get() : child("碎屑容器");
	if (!容器) return;
	int 第几片 = 0;
	for (Node* 节点 : 容器->children()) {
		if (auto 碎屑 = dynamic_cast<Polygon*>(节点)) 闪烁(*碎屑, 第几片);
		第几片++;
	}
}

void 猎杀核心头顶标记::浮动和呼吸(Node2D& 主体) {
	const double 原处 = 主体.position().y;
	_浮动 = tween(*this);
	_浮动.ease(Ease::SineInOut)
	    .to(主体, "position.y", 原处 - 浮动距离, 浮动周期 / 2)
	    .then()
	    .to(主体, "position.y", 原处 + 浮动距离 * 回落, 浮动周期 / 2)
	    .loop();
	const Vec2 大 = Vec2{1, 1} * (1 + 呼吸幅度), 小 = Vec2{1, 1} * (1 - 呼吸幅度 * 回落);
	_呼吸 = tween(*this);
	_呼吸.ease(Ease::SineInOut).to(主体, "scale", 大, 呼吸周期 / 2).then().to(主体, "scale", 小, 呼吸周期 / 2).loop();
}

void 猎杀核心头顶标记::闪烁(Node2D& 碎屑, int 第几片) {
	constexpr double 间隔 = 0.07, 升起 = 0.32, 落回 = 0.05;
	const Vec2 原处 = 碎屑.position();
	tween(*this)
	    .wait(间隔 * 第几片)
	    .then()
	    .to(碎屑, "position", 原处 + Vec2{0, -3}, 升起)
	    .ease(Ease::SineInOut)
	    .to(碎屑, "tint.a", 0.2, 升起)
	    .ease(Ease::SineInOut)
	    .then()
	    .to(碎屑, "position", 原处, 落回)
	    .to(碎屑, "tint.a", 0.85, 落回)
	    .loop();
}

void 猎杀核心头顶标记::结束核心特效() {
	_浮动.stop();
	_呼吸.stop();
	tween(*this).to("tint.a", 0, 结束时间).to("scale", scale() * 结束比例, 结束时间).then().call([this] {
		free_later();
	});
}
}
