#include "code/技能系统/runtime/skill_caster.h"
#include "tests/fighters.h"

using D = Value::Dict;
using L = Value::List;

// A hero with his skills, and effects that he applies without a cast.
class 技能命中 : public 战场 {
protected:
	技能命中() : 英雄(放上英雄("warrior_1", 0)) {
		释放器 = 英雄.child<SkillCaster>("SkillCaster");
		英雄.移动节点->设置事件锁定(true);
		英雄.属性节点->暴击率 = 0;
	}
	敌人& 放上靶子(double x, double 血量 = 1000) {
		return 放上敌人(x, {[=](敌人& 新的) {
			                auto& 属性 = *新的.child<Stats>("Stats");
			                属性.最大血量 = 属性.血量 = 血量;
			                属性.防御 = 0;
		                }});
	}
	void 施加(SkillContext& context, L 效果列表) {
		for (auto& 效果 : 效果列表) tree.define<SkillEffectData>(*效果.as_dict())->apply(context);
	}
	SkillContext 瞄准(std::vector<战斗者*> 目标) { return {&英雄, 目标, nullptr}; }
	SkillContext 施加(std::vector<战斗者*> 目标, L 效果列表) {
		auto context = 瞄准(目标);
		施加(context, 效果列表);
		return context;
	}
	const D 伤害{{"类", "DamageEffectData"}, {"基础伤害", 10}};

	主角色& 英雄;
	SkillCaster* 释放器;
};

TEST_F(技能命中, the_dead_fly_as_far_as_the_skill_says) {
	auto 落点 = [&](L 效果列表) {
		auto& 靶子 = 放上靶子(60, 5);
		施加({&靶子}, 效果列表);
		EXPECT_TRUE(靶子.已死亡());
		tree.step(1);
		return 靶子.position().x;
	};
	EXPECT_NEAR(落点({伤害}), 60, 0.1);
	D 推{{"类", "KnockbackEffectData"}, {"使用距离范围", true}, {"最小距离", 40}, {"最大距离", 40}};
	EXPECT_NEAR(落点({伤害, 推}), 100, 1);
}
