#pragma once
#include "engine/core/fields.h"
#include "engine/core/record.h"

class Clock;
class Node;

// An enemy whose death brings rewards. Game pays them a few frames after the death at the latest, so the enemy's node
// must exist until then.
class 可结算死亡收益 {
public:
	virtual ~可结算死亡收益() = default;
	virtual void 结算排队死亡收益(const Record& 攻击数据) = 0;
	virtual bool 死亡收益已结算() const = 0;
};

struct 死亡收益统计 {
	int pending_count = 0;
	bool is_processing = false;
	int max_queue_depth = 0, max_processed_per_frame = 0;
	double max_frame_cost_ms = 0;
	std::int64_t total_processed = 0;
	STRUCT_FIELDS(死亡收益统计, pending_count, is_processing, max_queue_depth, max_processed_per_frame,
	              max_frame_cost_ms, total_processed)
};

// Pays the rewards of dead enemies, a few in each frame. If many enemies die together, paying all of them at once would
// take too long.
class 死亡收益队列 {
public:
	bool 提交(Node& 敌人, const Record& 攻击数据);
	// Pays the rewards of at least one enemy, even if that takes longer than the budget.
	void 结算一帧(const Clock& 时钟, int 最大结算数, double 预算毫秒);
	bool 是否有待处理() const { return _统计.is_processing || !_队列.empty(); }

	死亡收益统计 获取统计() const;
	bool 重置统计();

private:
	struct 条目 {
		Ref<可结算死亡收益> 敌人;
		Record 攻击数据;
	};
	std::deque<条目> _队列;
	死亡收益统计 _统计;
};
