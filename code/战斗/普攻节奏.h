#pragma once
#include "code/战斗/来源表.h"
#include "engine/time/signal.h"

class Record;
class Stats;
class 战斗者;

// Decides when a fighter's normal attacks start. A cycle consists of several swings with a pause between them and ends
// with a longer rest. The third swing may be the weapon's combo. It comes sooner than a usual swing, and makes the
// cycle one swing longer. Before the first swing at each new opponent the fighter waits once; agility shortens this
// wait. The settings are fields of the fighter. He must call the functions for each fixed step himself, since heroes
// and enemies have different conditions for a swing.
class 普攻节奏 {
public:
	// Sent for each new opponent.
	Signal<Stats&> 重新接敌;

	explicit 普攻节奏(战斗者& 身体) : _身体(身体) {}

	// --- In each fixed step
	void 冷却计时(double delta);
	void tick_agility_engagement(double delta);
	// Makes this opponent the current one. True if the wait before the first swing at him is over; false while it
	// lasts, and if he is gone or dead.
	bool update_agility_opening_wait_for_target(double delta, Stats* 目标);
	// Lets the weapon start the next swing; false if the weapon couldn't.
	bool 尝试出手();

	// --- Opponents
	void 敏捷接敌目标设定(Stats* 目标, bool 直接完成起手 = false);
	double 获取敏捷起手等待剩余时间() const { return _敏捷起手等待剩余时间; }
	bool 是否处于敏捷起手等待() const { return _当前对手 && _敏捷起手等待剩余时间 > 0; }

	// --- Swings
	void register_successful_attack(bool 本次使用连招 = false);
	// The entries for the attack data of the current swing; empty after a cycle was broken off.
	Record 获取当前普通攻击连击快照() const;
	double 获取最终攻击频率() const; // seconds between two swings
	double 获取攻击冷却剩余时间() const { return _攻击冷却剩余时间; }
	bool 是否处于连击冷却() const { return _正在连击冷却 && _攻击冷却剩余时间 > 0; }
	int 获取当前连击次数() const { return _当前连击次数; }
	int 获取有效连击数() const;
	double 获取有效连击冷却() const; // seconds

	// --- Breaking a cycle off. 重新开始连击冷却 also starts the pause that follows a full cycle;
	// 立即开始下一轮普通攻击连击 and 重置 end the cool-down. The other functions don't change it.
	void 打断连招(); // keeps the number of swings already made in this cycle
	void 清空普通攻击连击积累();
	void 重新开始连击冷却();
	void 立即开始下一轮普通攻击连击();
	void 重置(); // also forgets all opponents, so that he waits again before his first swing

	来源表 连击数加成来源{来源表::合成::相加}, 连击冷却缩减来源{来源表::合成::相加};

private:
	struct 接敌记录 {
		Ref<Stats> 对手;
		double 剩余;
	};
	struct 连击快照 {
		int 序号 = 0, 上限 = 0; // 0: no cycle is under way
		bool 是否连招 = false;
	};
	接敌记录* 查找(const Stats* 对手);
	void 忘记失效对手();
	void 设为当前(const 接敌记录& 记录);
	void 开始冷却(double 时间, bool 是否连击冷却);
	bool 支持武器连招() const;
	bool 轮到连招() const;
	int 每轮上限() const;

	战斗者& _身体;
	std::vector<接敌记录> _接敌记录; // opponents, in the order in which the fighter met them
	Ref<Stats> _当前对手;
	double _敏捷起手等待剩余时间 = 0; // seconds, for the current opponent
	double _攻击冷却剩余时间 = 0;
	int _当前连击次数 = 0;
	bool _正在连击冷却 = false, _本轮连招已触发 = false;
	连击快照 _快照;
};
