#include "code/战斗/stats.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_context.h"

namespace {
enum class BuffTarget : std::uint8_t { 施法者, 选中目标 };
ENUM_NAMES(BuffTarget, 施法者, 选中目标)

// Gives a status to the caster or to the cast's targets.
class BuffEffectData : public SkillEffectData {
public:
	BuffTarget 状态目标 = BuffTarget::选中目标;
	Res<Resource> 状态数据;
	double 持续时间 = 5; // seconds
	// --- Only for BuffTarget::选中目标
	bool 应用于全部目标 = true;
	bool 仅有效命中后 = false;       // only targets that an earlier effect of this cast has hurt …
	bool 要求命中后目标存活 = false; // … and not killed

	void apply(SkillContext& context) const override {
		if (状态目标 == BuffTarget::施法者) {
			if (context.caster) 施加(context, *context.caster);
			return;
		}
		for (战斗者* 目标 : context.获取效果目标列表(应用于全部目标))
			if (!仅有效命中后 || context.是否有效命中(*目标)) 施加(context, *目标);
	}

	FIELDS(BuffEffectData, SkillEffectData, 状态目标, 状态数据, 持续时间, 应用于全部目标, 仅有效命中后,
	       要求命中后目标存活)

private:
	void 施加(const SkillContext& context, 战斗者& 对象) const {
		auto 属性 = 对象.属性节点.get();
		if (!状态数据 || !属性 || (要求命中后目标存活 && !属性->是否存活())) return;
		属性->添加Buff(状态数据, 持续时间, &context);
		if (auto 技能 = context.释放器()) 技能->报告核心充能事实(context, SkillFactIds::BUFF_APPLIED, {});
	}
};
DEFINE_FIELDS(BuffEffectData, field_range("持续时间", 0, 999))
}
