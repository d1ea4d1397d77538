#pragma once
#include "code/save_system/本局存档参与者.h"
#include "code/save_system/本局结算.h"
#include "code/核心/game.h"

class Stats;

struct 货币记录结果 : 操作结果 {
	std::int64_t run_raven_copper = 0, run_miracle_crystal = 0;
};

struct 本局永久货币快照 {
	std::int64_t run_raven_copper = 0, run_miracle_crystal = 0;
	bool settlement_success = false;
	Id settlement_failure_reason;
};

// One run from its first frame to its settlement: what was reached in it, what it earned for good, and what happens
// when a hero falls.
class Global_stats : public Node, public 本局存档参与者, public 本局结算, public 本局计时 {
public:
	Signal<> 本局开始, 角色组全灭;
	Signal<int> 杀敌数量变化;
	Signal<Stats&> 请求显示复活面板;
	Signal<std::int64_t, std::int64_t> 本局永久货币变化; // 渡鸦铜币, 奇迹晶石

	// Notices that another scene is there. Who starts or restores a run calls it, so that the run has begun before.
	void _sync_scene_context();

	// --- The best damage in a second
	void 上报我方伤害跳出(int 伤害值);
	void 结算当前伤害区间();
	std::int64_t 获取本局最高区间伤害() const;
	void 重置本局伤害区间();

	// --- Revives
	bool 是否还有复活机会() const;
	int 获取免费复活剩余次数() const;
	int 获取广告复活剩余次数() const;
	void 消耗免费复活();
	void 消耗广告复活();

	// --- Permanent currencies that this run drops and collects
	int 判定渡鸦铜币掉落数量(const Node& 敌人);
	bool 尝试判定Boss奇迹晶石掉落(const Node& 敌人);
	货币记录结果 尝试记录渡鸦铜币拾取(std::int64_t 数量 = 1);
	货币记录结果 尝试记录奇迹晶石拾取(std::int64_t 数量 = 1);
	本局永久货币快照 获取本局永久货币快照() const;
	操作结果 重试本局永久货币结算();
	bool 本局永久货币是否已结算成功() const override;

	bool 拓展包圣遗物本局是否已被获取(Id 物品标识) const;
	void 标记拓展包圣遗物本局已被获取(Id 物品标识);

	Value 导出本局存档() const override;
	操作结果 验证本局存档(const Value& 快照) const override;
	操作结果 导入本局存档(const Value& 快照) override;

	FIELDS(Global_stats, Node)
};
