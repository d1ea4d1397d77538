/*
 * Gives armour to each hero in 在场英雄 when a fight starts, using the amount, the duration and 给护甲
 * that it inherits from 临时护甲.
 */
#include "code/奇迹系统/效果/临时护甲.h"

namespace {
// Gives all heroes armour when a fight begins.
class OldCampBannerMiracleEffect : public 临时护甲 {
public:
	OldCampBannerMiracleEffect() : 临时护甲("old_camp_banner_armor", 15, 8) {}

private:
	void 敌人遭遇开始(MiracleController& 控制器) override {
		for (主角色& 角色 : 在场英雄(*控制器.tree())) 给护甲(角色, 控制器);
	}
	FIELDS(OldCampBannerMiracleEffect, MiracleEffectResource, 护甲值, 护甲持续时间)
};
DEFINE_FIELDS(OldCampBannerMiracleEffect, field_range("护甲值", 0, 99), field_range("护甲持续时间", 0.1, 60))
}
