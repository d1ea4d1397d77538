#pragma once
#include "engine/time/timer.h"

// Slows the game almost to a stop for a moment when a blow lands. The moment is measured in real time, whatever the
// game's speed. It begins a little after the blow, when the fighter who was hit has already turned white.
class HitstopManager : public Node {
public:
	// If several stops overlap, the game goes on when the last one ends.
	void start_hitstop(double 秒数);

	void ready() override;
	void fixed(double delta) override;
	void exit() override;
	FIELDS(HitstopManager, Node)

private:
	Ref<Timer> _计时;
	double _将停顿 = 0; // seconds; length of a stop that has not begun yet
	int _还有几步 = 0;
};
