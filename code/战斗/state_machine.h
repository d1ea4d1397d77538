#pragma once
#include "engine/tree/node.h"

// Implemented by the parent of a StateMachine, which decides on its states. States are numbers, usually of an enum; the
// first state is 0.
class 状态主人 {
public:
	virtual ~状态主人() = default;
	virtual int get_next_state(int state) = 0; // return `state` or KEEP_CURRENT to stay
	virtual void transition_state(int from, int to) = 0;
	virtual void tick_physics(int state, double delta) = 0;
};

// Stores its parent's current state and for how long it has lasted. The parent implements 状态主人 and decides on every
// change.
class StateMachine : public Node {
public:
	static constexpr int KEEP_CURRENT = -1;
	static constexpr int MAX_TRANSITIONS_PER_PHYSICS_TICK = 16;

	int current_state() const { return _current_state; } // −1 before the first state
	// current_state() changes only after the owner's transition_state() has returned.
	void set_current_state(int state);
	double state_time() const { return _state_time; } // seconds

	void enter() override;
	void ready() override;
	void fixed(double delta) override;
	FIELDS(StateMachine, Node)

private:
	void begin();
	Ref<状态主人> _owner;
	int _current_state = KEEP_CURRENT;
	double _state_time = 0;
};
