#pragma once
#include "code/save_system/本局结算.h"
#include "code/核心/操作结果.h"
#include "code/核心/本局数据.h"

class EventDifficultyProfileData;
class Node;
template <class T> class Res;

struct 货币记录结果 : 操作结果 {
	std::int64_t run_raven_copper = 0, run_miracle_crystal = 0;
};

struct 本局永久货币快照 {
	std::int64_t run_raven_copper = 0, run_miracle_crystal = 0;
	bool settlement_success = false;
	Id settlement_failure_reason;
};

// The permanent currencies of a run: what enemies drop, what is picked up, and its payment to the player at the end.
// A part of Global_stats.
class 本局永久货币 : public 本局结算 {
public:
	Signal<std::int64_t, std::int64_t> 本局永久货币变化; // 渡鸦铜币, 奇迹晶石

	int 判定渡鸦铜币掉落数量(const Node& 敌人);
	bool 尝试判定Boss奇迹晶石掉落(const Node& 敌人);
	货币记录结果 尝试记录渡鸦铜币拾取(std::int64_t 数量 = 1);
	货币记录结果 尝试记录奇迹晶石拾取(std::int64_t 数量 = 1);
	本局永久货币快照 获取本局永久货币快照() const;
	// Call this for a finished run whose first payment has failed.
	操作结果 重试本局永久货币结算();
	bool 本局永久货币是否已结算成功() const override { return _本局.货币结算成功; }

protected:
	本局永久货币(const Node& 节点, 本局数据& 本局) : _节点(节点), _本局(本局) {}
	操作结果 结算本局永久货币();

private:
	// Null if this enemy drops nothing: between events, in events of debug tools, or without a run.
	Res<EventDifficultyProfileData> 掉落配置(const Node& 敌人) const;
	货币记录结果 记录拾取(std::int64_t 本局数据::*货币, std::int64_t 数量, std::int64_t 上限, Id 成功原因);

	const Node& _节点;
	本局数据& _本局;
};
