#include "code/核心/hitstop_manager.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(HitstopManager)

static constexpr double 停顿速度 = 0.02;

void HitstopManager::ready() {
	auto& 计时 = make_child<Timer>("计时");
	计时.once = true;
	计时.scaled = false;
	计时.pause_rule = PauseRule::RunsOn; // or whatever opens in a pause would crawl
	计时.timeout.connect(*this, [this] { tree()->set_slow_motion(1); });
	_计时 = 计时;
}

void HitstopManager::exit() { tree()->set_slow_motion(1); }

void HitstopManager::start_hitstop(double 秒数) {
	if (秒数 <= _计时->time_left()) return;
	_计时->start(秒数);
	tree()->set_slow_motion(停顿速度);
}
