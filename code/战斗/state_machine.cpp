#include "code/战斗/state_machine.h"
#include "engine/system/log.h"

DEFINE_FIELDS(StateMachine)

void StateMachine::enter() { _owner = dynamic_cast<状态主人*>(parent()); }

// The first state must wait for the owner's ready(), which runs after this one.
void StateMachine::ready() {
	defer([this] { begin(); });
}

void StateMachine::begin() {
	if (_current_state == KEEP_CURRENT) set_current_state(0);
}

void StateMachine::set_current_state(int state) {
	if (_owner) _owner->transition_state(_current_state, state);
	_current_state = state;
	_state_time = 0;
}

void StateMachine::fixed(double delta) {
	if (!_owner) return;
	begin();
	int transitions = 0;
	for (;; transitions++) {
		if (transitions == MAX_TRANSITIONS_PER_PHYSICS_TICK) {
			log_warning("StateMachine 在同一物理帧内切换状态次数过多，已中断循环。节点: %s, 当前状态: %d",
			            parent()->name().c_str(), _current_state);
			break;
		}
		int next = _owner->get_next_state(_current_state);
		if (next == KEEP_CURRENT || next == _current_state) break;
		set_current_state(next);
	}
	_owner->tick_physics(_current_state, delta);
	_state_time += delta;
}
