#include "objects/character/状态敌人.h"
#include "code/战斗/攻击键.h"
#include "code/战斗/行动限制.h"
#include "engine/system/log.h"
#include "engine/system/text.h"
#include "engine/time/animation_player.h"

DEFINE_FIELDS(状态敌人)

void 状态敌人::ready() {
	敌人::ready();
	if (!状态机) 状态机 = child<StateMachine>("StateMachine");
}

// --- States

int 状态敌人::get_next_state(int state) {
	if (!属性节点) return state;
	auto 限制 = 获取行动限制(行动枚举::攻击);
	if (限制.原因 == 限制原因枚举::死亡) return _死亡状态;
	if (限制 && !(限制.原因 == 限制原因枚举::受伤 && 不受打断(state))) return _受伤状态;
	return 选择状态(state);
}

void 状态敌人::transition_state(int from, int to) {
	if (输出状态调试) {
		写调试日志("状态切换: %s -> %s", 状态名称(from).c_str(), 状态名称(to).c_str());
		if (auto 限制 = 获取行动限制(行动枚举::攻击)) 写调试日志("行动限制: %s", 限制.说明().c_str());
	}
	if (to == _死亡状态) return 进入死亡();
	if (to == _受伤状态) {
		_待进入受伤状态 = false;
		播放受伤动画();
	} else if (to == 0) {
		更新待机动画状态();
	}
}

void 状态敌人::tick_physics(int state, double delta) {
	节奏.tick_agility_engagement(delta);
	// Another hit starts the animation anew.
	if (state == _受伤状态 && std::exchange(_待进入受伤状态, false)) 播放受伤动画();
}

void 状态敌人::写调试日志(const char* 格式, ...) const {
	if (!输出状态调试) return;
	va_list 参数;
	va_start(参数, 格式);
	log_info("[%s调试][%s] %s", class_info().name.c_str(), name().c_str(), formatted_list(格式, 参数).c_str());
	va_end(参数);
}

// --- Being hit, held and killed

void 状态敌人::处理受击反馈(const Record& 攻击数据, const HitResult& 结果) {
	记录最近受击数据(攻击数据);
	if (_已死亡) return;
	if (结果.是否死亡) {
		_待进入受伤状态 = false;
	} else if (!不受打断(当前状态()) && (结果.最终伤害 > 0 || 攻击数据.get(攻击键::强制击退反馈))) {
		待进入受伤状态();
		应用受击击退(攻击数据);
	}
}

void 状态敌人::待进入受伤状态() {
	写调试日志("待进入受伤状态");
	待机打断();
	中断动作();
	_待进入受伤状态 = true;
}

void 状态敌人::待机打断() {
	if (动画播放器 && 动画播放器->current() == 受伤动画) 动画播放器->stop();
}

void 状态敌人::_进入控制状态表现() {
	待进入受伤状态();
	敌人::_进入控制状态表现();
}

void 状态敌人::进入死亡() {
	if (std::exchange(_死亡流程已启动, true)) return;
	_待进入受伤状态 = false;
	中断动作();
	死亡时();
	开始死亡流程(Record(_最近受击攻击数据));
}
