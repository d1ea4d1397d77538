#include "code/奇迹系统/miracle_effect_resource.h"

namespace {
// Revives the first hero who falls.
class ReviveTotemMiracleEffect : public MiracleEffectResource {
	bool 尝试拦截复活面板(Stats&, MiracleController&) override { return true; }
	FIELDS(ReviveTotemMiracleEffect, MiracleEffectResource)
};
DEFINE_FIELDS(ReviveTotemMiracleEffect)
}
