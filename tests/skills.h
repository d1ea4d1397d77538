#pragma once
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_context.h"
#include "code/技能系统/skill_vfx_data.h"
#include "code/核心/game.h"
#include "code/状态系统/status_controller.h"
#include "tests/fighters.h"

using D = Value::Dict;
using L = Value::List;

// Records each visual effect with the caster's position and the cast's data at that moment.
class 记录特效 : public Node, public 特效生成器 {
public:
	struct 一个 {
		double 施法者x;
		技能效果数据 数据;
	};
	Node2D* spawn_vfx(const SkillVfxData&, const SkillContext& context) override {
		看见.push_back({context.caster->world_position().x, context.effect_data});
		return nullptr;
	}
	std::vector<一个> 看见;
};

// Runs `做` in every fixed step, after the nodes that were added earlier. `步` is the number of the step, beginning
// with 1.
struct 每步 : Node {
	void fixed(double) override {
		步++;
		做();
	}
	std::function<void()> 做;
	int 步 = 0;
};

// The warrior with his skills, at x = 0, looking to the right. He doesn't walk; his weapon deals 10 damage, nothing
// about his hits is random, and his skills take effect immediately instead of waiting for an animation.
class 效果战场 : public 战场 {
protected:
	效果战场() {
		英雄.移动节点->移动速度 = 0;
		属性.暴击率 = 属性.闪避值 = 属性.防御 = 0;
		释放器.优先使用武器技能动画 = false;
		auto 剑 = std::make_unique<::武器>();
		剑->基础伤害 = 10;
		英雄.child("graphics")->add(std::move(剑));
	}
	// An enemy without any defence.
	敌人& 放(double x, double 血量 = 1000) {
		return 放上敌人(x, {[=](敌人& 新的) {
			                auto& 属性 = *新的.child<Stats>("Stats");
			                属性.最大血量 = 属性.血量 = 血量;
			                属性.防御 = 属性.闪避值 = 0;
			                属性.招架概率表.clear();
			                新的.make_child<StatusController>("StatusController");
		                }});
	}

	// --- Effects, written as in data/. They are applied as part of a cast with the number 7.
	static D 伤害(double 数值, D 补充 = {}) {
		补充.set("类", "DamageEffectData");
		补充.set("基础伤害", 数值);
		return 补充;
	}
	SkillContext 瞄准(std::vector<战斗者*> 目标 = {}, int 等级 = 1) {
		SkillContext context(&英雄, 目标, _技能, 等级);
		context.effect_data.cast_uid = 7;
		return context;
	}
	void 施加(SkillContext& context, L 效果列表) {
		for (auto& 效果 : 效果列表) tree.define<SkillEffectData>(*效果.as_dict())->apply(context);
	}
	SkillContext 施加(L 效果列表, std::vector<战斗者*> 目标 = {}, int 等级 = 1) {
		auto context = 瞄准(std::move(目标), 等级);
		施加(context, std::move(效果列表));
		return context;
	}
	SkillContext 施加(D 效果, std::vector<战斗者*> 目标 = {}, int 等级 = 1) {
		return 施加(L{std::move(效果)}, std::move(目标), 等级);
	}

	Game& game = tree.root().make_child<Game>("Game");
	记录特效& 特效 = tree.root().make_child<记录特效>("特效");
	主角色& 英雄 = 放上英雄("warrior_1", 0);
	Stats& 属性 = *英雄.属性节点;
	SkillCaster& 释放器 = *英雄.child<SkillCaster>("SkillCaster");

private:
	Res<SkillData> _技能 = tree.define<SkillData>({{"标识", "s"}});
};
