#pragma once
#include "engine/core/resource.h"

class 被动运行时;

// A passive effect of a skill: works for as long as a hero owns the skill. This object only has the numbers and never
// changes. For each owner it creates a 被动运行时, which does the work and keeps that hero's counters.
//
// Each kind of passive is one .cpp in 效果/, for example:
//
//     namespace {
//     class CalmPassiveEffectData : public PassiveSkillEffectData {
//     public:
//         std::vector<double> 恢复比例表{0.01, 0.02}; // one for each level
//         std::unique_ptr<被动运行时> 创建运行时() const override;
//         FIELDS(CalmPassiveEffectData, PassiveSkillEffectData, 恢复比例表)
//     };
//     DEFINE_FIELDS(CalmPassiveEffectData)
//
//     class 静心 : public 被动<CalmPassiveEffectData> {
//         void on_skill_cast(const SkillData&, const SkillContext&) override {
//             if (恢复生命(本级(配置().恢复比例表))) 报告视觉触发("静心");
//         }
//     };
//     std::unique_ptr<被动运行时> CalmPassiveEffectData::创建运行时() const { return std::make_unique<静心>(); }
//     }
class PassiveSkillEffectData : public Resource {
public:
	virtual std::unique_ptr<被动运行时> 创建运行时() const = 0;

	FIELDS(PassiveSkillEffectData, Resource)
};
