#pragma once
#include "code/战斗/state_machine.h"
#include "code/战斗/敌人.h"

// An enemy whose behaviour is a set of states, numbered by an enum of its kind; 0 is walking. This class interrupts him
// when he is hit, stunned or killed. His kind defines everything else:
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
	// Overrides of the next two functions call the base version first and then handle their own states.
	void transition_state(int from, int to) override;
	void tick_physics(int state, double delta) override;
	FIELDS(状态敌人, 敌人, 状态机, 输出状态调试)

protected:
	状态敌人(int 受伤状态, int 死亡状态) : _受伤状态(受伤状态), _死亡状态(死亡状态) {}

	// Returns the next state. Only called while nothing keeps the enemy from acting.
	virtual int 选择状态(int state) = 0;
	// Ends the present action and undoes its locks. May be called at any time, and repeatedly.
	virtual void 中断动作() = 0;
	// Whether hits neither interrupt nor push him in this state.
	virtual bool 不受打断(int state) const { return false; }
	// Called once, before the enemy falls.
	virtual void 死亡时() {}

	int 当前状态() const { return 状态机 ? 状态机->current_state() : StateMachine::KEEP_CURRENT; }
	// The name of a state in the log of 输出状态调试.
	virtual std::string 状态名称(int state) const { return std::to_string(state); }
	[[gnu::format(printf, 2, 3)]] void 写调试日志(const char* 格式, ...) const;
	void 待进入受伤状态(); // the hurt state begins in the next step
	void 待机打断();
	void 进入死亡(); // further calls do nothing
	void _进入控制状态表现() override;
	void _on_stats_dead() override { _待进入受伤状态 = false; } // get_next_state lets him die in the next step

private:
	const int _受伤状态, _死亡状态;
	bool _死亡流程已启动 = false;
};
