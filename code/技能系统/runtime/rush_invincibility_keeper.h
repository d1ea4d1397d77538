#pragma once
#include "engine/tree/node.h"

class 战斗者;

// Makes a hero invulnerable while he dashes at an enemy, from the wind-up until a little after the blow. The keeper is
// the hero's child during that time; another dash restarts the time.
class RushInvincibilityKeeper : public Node {
public:
	static constexpr Id 免伤来源ID = "duan_shou_tu_jin_rush";
	// Protects the hero for 保持时长 seconds. If 保持时长 is 0, a running protection starts again with its full time; a
	// new protection lasts 0.8 s.
	static void 施加突进免伤(战斗者& 施法者, double 保持时长 = 0);

	void fixed(double delta) override;
	void exit() override;

private:
	void 结束();
	double _保持时间 = 0.8, _剩余时间 = 0;
};
