#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/技能效果运行器.h"
#include "code/技能系统/target_rule_data.h"

namespace {
// For a short time, applies its effects to everybody whom the target rule finds.
class TimedTargetEffectsData : public SkillEffectData {
public:
	void apply(SkillContext& context) const override;
	bool 无人也有用() const override { return true; }

	double 表现生效时间 = 0.36, 表现结束后时间 = 0.3; // seconds; the sum is how long the effect lasts
	double 扫描间隔 = 0.05;
	bool 每个目标只生效一次 = true;
	Res<TargetRuleData> 目标规则; // null: the skill's rule, or the cast's targets if the skill has no rule
	std::vector<Res<SkillEffectData>> 效果列表;

	FIELDS(TimedTargetEffectsData, SkillEffectData, 表现生效时间, 表现结束后时间, 扫描间隔, 每个目标只生效一次,
	       目标规则, 效果列表)
};
DEFINE_FIELDS(TimedTargetEffectsData, field_range("表现生效时间", 0, 10), field_range("表现结束后时间", 0, 10),
              field_range("扫描间隔", 0.01, 1))

class 持续打击 : public 技能效果运行器 {
public:
	持续打击(const SkillContext& context, const TimedTargetEffectsData& 配置)
	    : 技能效果运行器(context), _配置(持有(配置)), _剩余时间(配置.表现生效时间 + 配置.表现结束后时间),
	      _距下次扫描(配置.扫描间隔) {}

	void ready() override { 扫描(); }

private:
	void 运行(double delta) override {
		if (倒数(_剩余时间, delta)) return free_later();
		if (!倒数(_距下次扫描, delta)) return;
		_距下次扫描 = _配置->扫描间隔;
		扫描();
	}

	std::vector<战斗者*> 寻找目标() const {
		auto 规则 = context.选用规则(_配置->目标规则.get());
		return 规则 ? 规则->find_targets(*context.caster) : context.获取效果目标列表();
	}

	void 扫描() {
		auto 目标 = 寻找目标();
		if (_配置->每个目标只生效一次) {
			std::erase_if(目标, [&](auto 谁) { return std::ranges::count(_已生效, 谁->object_id()) > 0; });
			for (auto 谁 : 目标) _已生效.push_back(谁->object_id());
		}
		if (目标.empty()) return;
		SkillContext 之后 = context.新目标(目标);
		施加(_配置->效果列表, 之后);
		报告命中(之后);
	}

	void 报告命中(const SkillContext& 之后) const {
		auto 技能 = 释放器();
		if (!技能 || !之后.skill_data || !之后.skill_data->核心充能配置) return;
		auto 命中 = 之后.获取效果目标列表();
		if (std::ranges::any_of(命中, [&](auto 谁) { return 之后.是否有效命中(*谁); }))
			技能->报告核心充能事实(之后, SkillFactIds::ACTIVE_VALID_HIT, "timed_target_effects");
	}

	Res<TimedTargetEffectsData> _配置;
	double _剩余时间, _距下次扫描;
	std::vector<ObjectId> _已生效;
};

void TimedTargetEffectsData::apply(SkillContext& context) const {
	if (context.caster && !效果列表.empty()) context.caster->add(std::make_unique<持续打击>(context, *this));
}
}
