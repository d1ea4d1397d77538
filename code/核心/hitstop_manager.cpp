#include "code/核心/hitstop_manager.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(HitstopManager)

static constexpr double 停顿速度 = 0.02;
static constexpr int 先过步数 = 2; // fixed steps before the stop, in which the fighter who was hit turns white

void HitstopManager::ready() {
	auto& 计时 = make_child<Timer>("计时");
	计时.once = true;
	计时.scaled = false;
	计时.pause_rule = PauseRule::RunsOn; // otherwise the slow motion would go on in a pause and slow down panels
	计时.timeout.connect(*this, [this] { tree()->set_slow_motion(1); });
	_计时 = 计时;
}

void HitstopManager::exit() { tree()->set_slow_motion(1); }

void HitstopManager::start_hitstop(double 秒数) {
	if (秒数 <= std::max(_计时->time_left(), _将停顿)) return;
	if (_将停顿 == 0) _还有几步 = 先过步数;
	_将停顿 = 秒数;
}

void HitstopManager::fixed(double) {
	if (_将停顿 == 0 || --_还有几步 > 0) return;
	_计时->start(std::exchange(_将停顿, 0));
	tree()->set_slow_motion(停顿速度);
}
