/*
 * Launches a projectile whose flight and hits are worked out by a runner added to the caster. On
 * entering the tree, the runner fixes the direction and start point and places the scene; then
 * each step moves the projectile and sweeps its shapes over the stretch just covered. Every enemy
 * touched gets the hit effects with a context of its own.
 */
#include "code/战斗/hurt_box.h"
#include "code/战斗/命中几何.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/技能效果运行器.h"
#include "code/技能系统/效果/技能生成物.h"
#include "engine/tree/packed_scene.h"

namespace {
// A projectile that flies straight ahead and hits everybody whom its shapes touch on the way.
class LinearProjectileEffectData : public SkillEffectData {
public:
	void apply(SkillContext& context) const override;
	bool 无人也有用() const override { return true; }

	Res<PackedScene> 投射物场景; // only a picture and shapes: movement and hits are done here
	double 飞行距离 = 300, 飞行时间 = 0.8;
	double 前向偏移 = 20; // SkillData can replace this and 局部偏移
	Vec2 局部偏移;
	bool 使用施法者朝向 = true; // false: in the direction of the cast
	bool 每个目标只命中一次 = true;
	std::vector<Res<SkillEffectData>> 命中效果列表;

	FIELDS(LinearProjectileEffectData, SkillEffectData, 投射物场景, 飞行距离, 飞行时间, 前向偏移, 局部偏移,
	       使用施法者朝向, 每个目标只命中一次, 命中效果列表)
};
DEFINE_FIELDS(LinearProjectileEffectData, field_range("飞行距离", 0, 3000), field_range("飞行时间", 0.01, 10),
              field_range("前向偏移", 0, 500))

class 直线飞行 : public 技能效果运行器 {
public:
	直线飞行(const SkillContext& context, const LinearProjectileEffectData& 配置)
	    : 技能效果运行器(context), _配置(持有(配置)), _剩余时间(配置.飞行时间) {}

	void ready() override {
		_方向 = 飞行方向();
		auto 技能 = context.skill_data;
		bool 覆写 = 技能 && 技能->启用直线投射物偏移覆写;
		_起点 = context.cast_position + _方向 * (覆写 ? 技能->直线投射物前向偏移 : _配置->前向偏移) +
		        (覆写 ? 技能->直线投射物局部偏移 : _配置->局部偏移);
		_投射物 = 放入战场(context, _配置->投射物场景, _起点, _方向.angle());
		if (!_投射物) return free_later();
		// The scene must not move itself or detect hits, or it would interfere with the runner.
		停用自身行为(*_投射物);
		// Catches enemies who already touch the projectile where it appears, before it has moved.
		扫过来路(_起点);
	}
	void exit() override {
		// Done on exit, so the projectile disappears however the runner ends.
		if (_投射物) _投射物->free_later();
	}

private:
	Vec2 飞行方向() const {
		// A direction of almost zero length can't be normalized usefully, so the caster's facing
		// is used instead.
		if (!_配置->使用施法者朝向 && context.direction.length_squared() > 0.001) return context.direction.normalized();
		return {朝向符号(*context.caster), 0};
	}

	static void 停用自身行为(Node2D& 投射物) {
		投射物.set_frame_enabled(false);
		投射物.set_fixed_enabled(false);
		if (auto 区域 = dynamic_cast<Area*>(&投射物)) {
			区域->set_watches(false);
			区域->set_can_be_seen(false);
		}
	}

	void 运行(double delta) override {
		if (!_投射物.alive()) return free_later();
		bool 到达 = 倒数(_剩余时间, delta);
		// With a flight of 0.8 s and 0.6 s left, progress is 0.25, which is 75 px of 300. On
		// arrival it is set to 1, so a long last frame can't overshoot.
		double 进度 = 到达 ? 1 : 1 - _剩余时间 / _配置->飞行时间;
		Vec2 之前 = _投射物->world_position();
		// Computed from the start point and not added up step by step, so rounding errors don't
		// grow.
		_投射物->set_world_position(_起点 + _方向 * (_配置->飞行距离 * 进度));
		// Must follow the move and use the old position; otherwise a fast projectile could jump
		// over enemies between two frames.
		扫过来路(之前);
		if (到达) free_later();
	}

	void 扫过来路(Vec2 起点) {
		扫过(*_投射物, 起点, [this](HurtBox& 受击框) { 命中(受击框); });
	}

	void 命中(const HurtBox& 受击框) {
		auto 目标 = dynamic_cast<战斗者*>(受击框.parent());
		if (!目标 || 是否同一方(*context.caster, *目标)) return;
		// The sweep may report the same enemy in several frames, or through several hurt boxes, so
		// the ids of those hit are remembered.
		if (_配置->每个目标只命中一次 && std::ranges::count(_已命中, 目标->object_id())) return;
		_已命中.push_back(目标->object_id());
		SkillContext 之后 = context.新目标(std::array{目标});
		之后.cast_position = context.cast_position;
		之后.hit_position = 受击框.world_position();
		之后.direction = _方向;
		之后.effect_data.knockback_direction_override = _方向.x;
		施加(_配置->命中效果列表, 之后);
	}

	Res<LinearProjectileEffectData> _配置;
	Ref<Node2D> _投射物;
	Vec2 _方向, _起点;
	double _剩余时间;
	std::vector<ObjectId> _已命中;
};

void LinearProjectileEffectData::apply(SkillContext& context) const {
	// Without hit effects nothing is launched, not even the picture.
	if (context.caster && !命中效果列表.empty()) context.caster->add(std::make_unique<直线飞行>(context, *this));
}
}
