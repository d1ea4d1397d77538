#include "engine/time/timer.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(Timer)

void Timer::engine_enter() {
	if (_running)
		tree()->timeline().go_on(*this, list());
	else if (autostart && !is_ready())
		start();
}

void Timer::start() {
	_left = seconds;
	_running = true;
	_starts++;
	if (in_tree()) tree()->timeline().begin(*this, list());
}

void Timer::start(double new_seconds) {
	seconds = new_seconds;
	start();
}

void Timer::stop() {
	_running = false;
	Timed::unlink();
}

void Timer::advance(const TimePassed& passed) {
	if (!passed.count_down(_left, *this, {scaled, pause_rule})) return;
	RunningCode code(this);
	// A timer with a short time may end several times in one frame. End the loop when a listener has stopped or
	// restarted it.
	for (int starts = _starts; _running && starts == _starts && _left <= TimePassed::rounding;) {
		if (once)
			stop();
		else
			_left = seconds > 0 ? _left + seconds : 0;
		timeout();
		if (!code.owner || seconds <= 0) return;
	}
}
