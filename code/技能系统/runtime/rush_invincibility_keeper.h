#pragma once
#include "engine/tree/node.h"

class 战斗者;

// Nothing can hurt a hero who dashes at somebody, from the wind-up until a little after the blow. It is a child of his
// while it lasts; every further dash keeps it up longer.
class RushInvincibilityKeeper : public Node {
public:
	static constexpr Id 免伤来源ID = "duan_shou_tu_jin_rush";
	// With a time of 0 it holds as long as the last time, or 0.8 s.
	static void 施加突进免伤(战斗者& 施法者, double 保持时长 = 0);

	void fixed(double delta) override;
	void exit() override;

private:
	void 结束();
	double _保持时间 = 0.8, _剩余时间 = 0;
};
