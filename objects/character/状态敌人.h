#pragma once
#include "code/战斗/state_machine.h"
#include "code/战斗/敌人.h"

// An enemy whose behaviour is a set of states, numbered by an enum of its kind; 0 is walking. Whoever is hit, held or
// killed leaves what he is at: this class sees to that, and the kind tells what he does otherwise:
//
//     class 蝙蝠 : public 状态敌人 {
//         enum State : int { 前进, 反飞, 受伤, 死亡 };
//         蝙蝠() : 状态敌人(受伤, 死亡) {}
//         int 选择状态(int state) override;   // and transition_state, tick_physics
//         void 中断动作() override;
class 状态敌人 : public 敌人, public 状态主人 {
public:
	void 处理受击反馈(const Record& 攻击数据, const HitResult& 结果) override;

	Ref<StateMachine> 状态机;
	bool 输出状态调试 = false;

	void ready() override;
	int get_next_state(int state) final;
	// Kinds call these two first and add their own states.
	void transition_state(int from, int to) override;
	void tick_physics(int state, double delta) override;
	FIELDS(状态敌人, 敌人, 状态机, 输出状态调试)

protected:
	状态敌人(int 受伤状态, int 死亡状态) : _受伤状态(受伤状态), _死亡状态(死亡状态) {}

	// The next state of one who is free to act.
	virtual int 选择状态(int state) = 0;
	// Ends whatever he is at and lets go of what he holds for it. It may come at any time, and again and again.
	virtual void 中断动作() = 0;
	// Hits neither interrupt nor push him in this state.
	virtual bool 不受打断(int state) const { return false; }
	// Once, before he falls.
	virtual void 死亡时() {}

	int 当前状态() const { return 状态机 ? 状态机->current_state() : StateMachine::KEEP_CURRENT; }
	// For people who read what is written with 输出状态调试.
	virtual std::string 状态名称(int state) const { return std::to_string(state); }
	[[gnu::format(printf, 2, 3)]] void 写调试日志(const char* 格式, ...) const;
	void 待进入受伤状态(); // from his next step on
	void 待机打断();
	void 进入死亡(); // once
	void _进入控制状态表现() override;
	void _on_stats_dead() override { _待进入受伤状态 = false; } // he dies in his next step

private:
	const int _受伤状态, _死亡状态;
	bool _死亡流程已启动 = false;
};
