#pragma once
#include "engine/time/timer.h"

// Lets the game nearly stand still for a moment when a blow lands. The moment is real time, whatever speed the player
// has chosen; that speed counts again afterwards. It begins when the blow can be seen on whom it hit.
class HitstopManager : public Node {
public:
	// Of several at once, the one that ends last counts.
	void start_hitstop(double 秒数);

	void ready() override;
	void fixed(double delta) override;
	void exit() override;
	FIELDS(HitstopManager, Node)

private:
	Ref<Timer> _计时;
	double _将停顿 = 0; // seconds
	int _还有几步 = 0;
};
