#include "code/技能系统/runtime/rush_invincibility_keeper.h"
#include "code/战斗/stats.h"
#include "code/战斗/战斗者.h"

static constexpr Id 节点名 = "断首突进免伤节点";

void RushInvincibilityKeeper::施加突进免伤(战斗者& 施法者, double 保持时长) {
	if (!施法者.属性节点) return;
	auto 已有 = 施法者.child<RushInvincibilityKeeper>(节点名);
	auto& 保持者 = 已有 ? *已有 : 施法者.make_child<RushInvincibilityKeeper>(节点名);
	if (保持时长 > 0) 保持者._保持时间 = 保持时长;
	保持者._剩余时间 = 保持者._保持时间;
	施法者.属性节点->设置完全免伤来源(免伤来源ID);
}

void RushInvincibilityKeeper::fixed(double delta) {
	if ((_剩余时间 -= delta) > 0) return;
	结束();
	free_later();
}

// Removes the protection only if its time has not run out yet. When the time has run out, fixed() has already removed
// the protection. A new keeper may then protect the hero under the same source.
void RushInvincibilityKeeper::exit() {
	if (_剩余时间 > 0) 结束();
}

void RushInvincibilityKeeper::结束() {
	auto 施法者 = dynamic_cast<战斗者*>(parent());
	if (施法者 && 施法者->属性节点) 施法者->属性节点->移除完全免伤来源(免伤来源ID);
}
