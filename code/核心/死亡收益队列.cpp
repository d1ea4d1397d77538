/*
 * Queues dead enemies with the attack data and pays them in order of arrival, within a count and a
 * time budget per call. What is left waits for the next call.
 */
#include "code/核心/死亡收益队列.h"
#include "engine/system/clock.h"
#include "engine/tree/node.h"

DEFINE_FIELDS(死亡收益统计)

bool 死亡收益队列::提交(Node& 敌人, const Record& 攻击数据) {
	auto 可结算 = dynamic_cast<可结算死亡收益*>(&敌人);
	if (!可结算) return false;
	_队列.push_back({可结算, 攻击数据});
	_统计.max_queue_depth = std::max(_统计.max_queue_depth, int(_队列.size()));
	return true;
}

void 死亡收益队列::结算一帧(const Clock& 时钟, int 最大结算数, double 预算毫秒) {
	// A reward that calls this method again must not start a second loop.
	if (_统计.is_processing || _队列.empty()) return;
	_统计.is_processing = true;
	auto 开始 = 时钟.microseconds(), 预算 = round_to_int(std::max(预算毫秒, 0.1) * 1000);
	int 已结算 = 0;
	// A reward may kill more enemies. They join the end of the queue and may still be paid in this frame.
	while (已结算 < 最大结算数 && !_队列.empty()) {
		if (已结算 > 0 && 时钟.microseconds() - 开始 >= 预算) break;
		// Copied and removed before paying, since a reward may add to the queue.
		auto 当前 = _队列.front();
		_队列.pop_front();
		已结算++;
		// An enemy that no longer exists is skipped, but still counts as processed.
		if (当前.敌人) 当前.敌人->结算排队死亡收益(当前.攻击数据);
	}
	_统计.is_processing = false;
	_统计.max_processed_per_frame = std::max(_统计.max_processed_per_frame, 已结算);
	_统计.max_frame_cost_ms = std::max(_统计.max_frame_cost_ms, double(时钟.microseconds() - 开始) / 1000);
	_统计.total_processed += 已结算;
}

死亡收益统计 死亡收益队列::获取统计() const {
	auto 统计 = _统计;
	统计.pending_count = int(_队列.size());
	return 统计;
}

bool 死亡收益队列::重置统计() {
	if (是否有待处理()) return false;
	_统计 = {};
	return true;
}
