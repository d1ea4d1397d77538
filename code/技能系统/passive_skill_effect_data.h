#pragma once
#include "engine/core/resource.h"

class 被动运行时;

// What a skill does for as long as somebody owns it. The definition has the numbers and never changes; each hero who
// owns the skill gets a 被动运行时 of his own, which does the work and remembers what has to be remembered.
//
// A kind of passive is one .cpp in 效果/:
//
//     namespace {
//     class LifeSpringPassiveEffectData : public PassiveSkillEffectData {
//     public:
//         std::vector<double> 触发间隔表{5}, 恢复最大生命比例表{0.01};
//         std::unique_ptr<被动运行时> 创建运行时() const override;
//         FIELDS(LifeSpringPassiveEffectData, PassiveSkillEffectData, 触发间隔表, 恢复最大生命比例表)
//     };
//     DEFINE_FIELDS(LifeSpringPassiveEffectData)
//
//     class 生命源泉 : public 被动<LifeSpringPassiveEffectData> {
//         void on_process(double delta) override { … 本级(配置().触发间隔表) … }
//         double _health_timer = 0;
//     };
//     std::unique_ptr<被动运行时> LifeSpringPassiveEffectData::创建运行时() const { return
//     std::make_unique<生命源泉>(); }
//     }
class PassiveSkillEffectData : public Resource {
public:
	virtual std::unique_ptr<被动运行时> 创建运行时() const = 0;

	FIELDS(PassiveSkillEffectData, Resource)
};
