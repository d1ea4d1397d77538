#include "code/audio/sound_manager.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/技能效果运行器.h"
#include "code/技能系统/skill_vfx_data.h"
#include "code/技能系统/target_rule_data.h"

namespace {
// A gust of wind that strikes when it is cast, and again when it comes back. Enemies hit both times get extra effects.
class ReturningWindEffectData : public SkillEffectData {
public:
	void apply(SkillContext& context) const override;
	bool 无人也有用() const override { return true; }

	Res<TargetRuleData> 目标规则; // for both waves, seen from where the caster stood when he cast
	std::vector<Res<SkillEffectData>> 首击效果;
	double 回卷延迟 = 0.4;
	std::vector<Res<SkillEffectData>> 回卷效果, 双命中效果;
	std::vector<Res<SkillVfxData>> 回卷表现;

	FIELDS(ReturningWindEffectData, SkillEffectData, 目标规则, 首击效果, 回卷延迟, 回卷效果, 双命中效果, 回卷表现)
};
DEFINE_FIELDS(ReturningWindEffectData, field_range("回卷延迟", 0, 5))

class 回卷之风 : public 延迟运行器 {
public:
	回卷之风(const SkillContext& context, const ReturningWindEffectData& 配置)
	    : 延迟运行器(context, 配置.回卷延迟), _配置(持有(配置)) {}

	void ready() override {
		SkillContext 首击 = 原处(_配置->目标规则.get());
		施加(_配置->首击效果, 首击);
		for (auto 谁 : 有效命中者(首击)) _首击命中.push_back(谁->object_id());
	}

private:
	void 到时() override {
		播放音效(*this, "SFX_SKILL_JUFENG_REVEAL", context.cast_position, 0, 0.03, 80);
		SkillContext 回卷 = 原处(_配置->目标规则.get());
		回卷.hit_position = context.cast_position;
		生成表现(*this, _配置->回卷表现, 回卷);
		应用效果(_配置->回卷效果, 回卷);

		击中两次者(回卷);
		if (auto 技能 = 释放器()) 技能->通知技能效果命中(回卷);
	}

	void 击中两次者(const SkillContext& 回卷) const {
		auto 目标 = 有效命中者(回卷);
		std::erase_if(目标, [&](auto 谁) { return !std::ranges::count(_首击命中, 谁->object_id()); });
		if (目标.empty()) return;
		SkillContext 双命中 = context.新目标(目标);
		// Some of 双命中效果 need the results of the hits, so copy these into the new context.
		for (auto 谁 : 目标) 双命中.记录命中结果(*谁, *回卷.获取命中结果(*谁));
		应用效果(_配置->双命中效果, 双命中);
	}

	static std::vector<战斗者*> 有效命中者(const SkillContext& 一波) {
		auto 目标 = 一波.获取效果目标列表();
		std::erase_if(目标, [&](auto 谁) { return !一波.是否有效命中(*谁); });
		return 目标;
	}

	Res<ReturningWindEffectData> _配置;
	std::vector<ObjectId> _首击命中;
};

void ReturningWindEffectData::apply(SkillContext& context) const {
	if (context.caster) context.caster->add(std::make_unique<回卷之风>(context, *this));
}
}
