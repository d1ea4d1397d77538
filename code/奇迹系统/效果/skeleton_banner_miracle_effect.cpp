/*
 * Summons one creature from 骷髅场景 when a fight starts, and reports the item only if that succeeds.
 */
#include "code/奇迹系统/miracle_controller.h"
#include "code/奇迹系统/效果/summon_miracle_effect.h"
#include "engine/tree/packed_scene.h"

namespace {
// A skeleton helps the party in each fight.
class SkeletonBannerMiracleEffect : public SummonMiracleEffect {
	Res<PackedScene> 骷髅场景;

	void 敌人遭遇开始(MiracleController& 控制器) override {
		// This must come first: it frees all creatures in the base class's list, which would
		// include the new skeleton.
		SummonMiracleEffect::敌人遭遇开始(控制器);
		if (召唤(骷髅场景, 控制器)) 控制器.通知奇迹触发(*this);
	}

	FIELDS(SkeletonBannerMiracleEffect, SummonMiracleEffect, 骷髅场景)
};
DEFINE_FIELDS(SkeletonBannerMiracleEffect)
}
