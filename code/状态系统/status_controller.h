#pragma once
#include "code/save_system/本局存档参与者.h"
#include "code/状态系统/状态管理器.h"
#include "engine/tree/node.h"

class StatusInstance;
class Stats;
class 战斗者;

// A fighter's statuses, his child "StatusController": adds and merges them, counts their time down, runs their effects
// and reports changes. Effects may hurt or kill the fighter, so the list can change during a loop over it.
class StatusController : public Node, public 状态管理器, public 本局存档参与者 {
public:
	Signal<const 状态快照&> 状态添加;
	Signal<const 状态快照&> 状态更新; // emitted after a merge with a new status, and every 状态快照间隔
	Signal<Id, Id> 状态移除;          // status, reason
	// In display order; emitted after changes, and every 状态快照间隔.
	Signal<const std::vector<状态快照>&> 状态列表变化;
	Signal<Id> 状态闪烁提示; // reason

	添加状态结果 添加状态(Res<Resource> 状态数据, double 持续时间 = -1, Object* 来源 = nullptr, 状态上下文 上下文 = {},
	                      std::optional<double> 强度覆盖 = {}) override;
	// Removes the status, whichever sources gave it. Returns false if the fighter didn't have this status.
	bool 移除状态(Id 状态标识, Id 原因 = "manual");
	void 清除全部状态(Id 原因 = "clear_all", bool 只清除死亡状态 = false);
	void 清除减益状态(Id 原因 = "clear_debuffs");
	void 闪烁提示(Id 原因 = "通用") override { 状态闪烁提示(原因); }

	bool 拥有状态(Id 状态标识) const override { return 获取状态实例(状态标识); }
	// True if he had this status when he last died. The status itself is removed at his death, so rewards for the kill
	// must call this function.
	bool 死亡时持有状态(Id 状态标识) const;
	// If several sources gave him the status, returns the oldest. Null if he doesn't have it.
	const StatusInstance* 获取状态实例(Id 状态标识) const;
	std::vector<状态快照> 获取状态列表() const;
	double 获取消耗品恢复倍率(Id 恢复类型) const; // "health" or "energy"

	// --- The fighter and his Stats, for effects; null if missing
	Stats* 获取属性节点();
	战斗者* 获取战斗者() const;

	Value 导出本局存档() const override;
	操作结果 验证本局存档(const Value& 快照) const override;
	操作结果 导入本局存档(const Value& 快照) override;

	Ref<Stats> 属性节点; // by default the fighter's child "Stats"
	double 状态快照间隔 = 0.1;

	void ready() override;
	void fixed(double delta) override;
	FIELDS(StatusController, Node, 属性节点, 状态快照间隔)

private:
	using 实例 = std::shared_ptr<StatusInstance>;
	struct 申请;
	struct 存档条目;
	struct 存档内容;

	添加状态结果 施加(Id 运行时标识, const 申请& 新);
	添加状态结果 加入(Id 运行时标识, const 申请& 新);
	添加状态结果 合并(StatusInstance& 状态, const 申请& 新);
	添加状态结果 完成合并(const StatusInstance& 状态);
	实例 查找(Id 运行时标识) const;
	bool 仍在(const 实例& 状态) const;
	bool 移除实例(const 实例& 状态, Id 原因);
	template <class 条件> bool 移除符合(Id 原因, 条件 符合);
	void 更新效果(const 实例& 状态, double delta);
	void 发送快照();
	void 通知列表变化();
	void 填写列表(std::vector<状态快照>& 列表) const;
	void 处理死亡();
	void 播放添加音效() const;
	存档内容 读取存档(const Value& 快照) const;
	static 存档条目 读取条目(const Res<StatusData>& 数据, const Value& 存档);
	void 恢复(const 存档条目& 条目);

	std::vector<实例> _状态; // the oldest first
	std::vector<Id> _死亡时持有;
	double _快照计时 = 0;
	// Reused in every step, to avoid allocations.
	std::vector<实例> _步内;
	std::vector<状态快照> _列表;
};
