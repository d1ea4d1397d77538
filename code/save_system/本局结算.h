#pragma once
#include "engine/time/signal.h"

// The part of the run's statistics that SaveManager needs to delete the checkpoint of a finished and paid run.
class 本局结算 {
public:
	virtual ~本局结算() = default;

	Signal<int, double, int> 本局统计已结算; // 结局状态 (1 victory, 0 death), 游玩秒数, 杀敌数量
	// Sent when the run's currencies were paid. If the first payment has failed, this may be long after the run's end.
	Signal<std::int64_t, std::int64_t> 本局永久货币结算完成; // 渡鸦铜币, 奇迹晶石

	virtual bool 本局永久货币是否已结算成功() const = 0;
};
