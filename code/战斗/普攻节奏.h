#pragma once
#include "code/战斗/来源表.h"
#include "engine/time/signal.h"

class Record;
class Stats;
class 战斗者;

// Decides when a fighter's normal attacks start. A cycle of swings, an interval apart, ends with a longer rest; its
// third swing may be the weapon's combo, which comes sooner and on top of the others. The first swing at each new
// opponent waits as long as the fighter's agility says, once for each of them. The settings lie with the fighter, who
// also steps it: heroes and enemies each have their own conditions for a swing.
class 普攻节奏 {
public:
	// Somebody to fight whom he did not know yet.
	Signal<Stats&> 重新接敌;

	explicit 普攻节奏(战斗者& 身体) : _身体(身体) {}

	// --- In each fixed step
	void 冷却计时(double delta);
	void tick_agility_engagement(double delta);
	// Is his wait for this opponent over? He becomes the current one. False for one who is gone or dead.
	bool update_agility_opening_wait_for_target(double delta, Stats* 目标);
	// Asks the weapon for the next swing; answers whether it came.
	bool 尝试出手();

	// --- Opponents
	void 敏捷接敌目标设定(Stats* 目标, bool 直接完成起手 = false);
	double 获取敏捷起手等待剩余时间() const { return _敏捷起手等待剩余时间; }
	bool 是否处于敏捷起手等待() const { return _当前对手 && _敏捷起手等待剩余时间 > 0; }

	// --- Swings
	void register_successful_attack(bool 本次使用连招 = false);
	// What the weapon adds to the hits of the swing that it is asked for; empty between cycles that were broken off.
	Record 获取当前普通攻击连击快照() const;
	double 获取最终攻击频率() const; // seconds between two swings
	double 获取攻击冷却剩余时间() const { return _攻击冷却剩余时间; }
	bool 是否处于连击冷却() const { return _正在连击冷却 && _攻击冷却剩余时间 > 0; }
	int 获取当前连击次数() const { return _当前连击次数; }
	int 获取有效连击数() const;
	double 获取有效连击冷却() const; // seconds

	// --- Breaking a cycle off. The time until the next swing runs on, or starts as after a full cycle, or is over.
	void 打断连招(); // the count stays
	void 清空普通攻击连击积累();
	void 重新开始连击冷却();
	void 立即开始下一轮普通攻击连击();
	void 重置(); // forgets all opponents too

	来源表 连击数加成来源{来源表::合成::相加}, 连击冷却缩减来源{来源表::合成::相加};

private:
	struct 接敌记录 {
		Ref<Stats> 对手;
		double 剩余;
	};
	struct 连击快照 {
		int 序号 = 0, 上限 = 0; // 0: none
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
	std::vector<接敌记录> _接敌记录; // in the order in which they met
	Ref<Stats> _当前对手;
	double _敏捷起手等待剩余时间 = 0; // of the current one
	double _攻击冷却剩余时间 = 0;
	int _当前连击次数 = 0;
	bool _正在连击冷却 = false, _本轮连招已触发 = false;
	连击快照 _快照;
};
