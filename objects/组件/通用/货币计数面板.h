#pragma once
#include "engine/time/tween.h"
#include "engine/ui/boxes.h"

class Label;

// Shows an amount of money. The number rolls to each new value. Gains that follow each other within 统计窗口秒 are
// added up: when the sum reaches 触发摇晃数量, the panel shakes. A larger sum makes the panel swing wider.
class 货币计数面板 : public Row {
public:
	void 播放摇晃动画();

	int 触发摇晃数量 = 5;
	double 统计窗口秒 = 1;
	double 基础摇晃幅度 = 4, 每枚递增幅度 = 0.4, 最大摇晃幅度 = 12; // degrees
	double 摇晃时长 = 0.5;

	FIELDS(货币计数面板, Row, 触发摇晃数量, 统计窗口秒, 基础摇晃幅度, 每枚递增幅度, 最大摇晃幅度, 摇晃时长)

protected:
	货币计数面板() { set_pause_mode(PauseMode::AlwaysRuns); }

	void 显示(Label& 标签, std::int64_t 数量, bool 使用动画);
	// Shows a new amount during play: the number rolls, and the panel may shake.
	void 更新(Label& 标签, std::int64_t 数量);
	void 清空统计窗口();

private:
	std::int64_t _上次数量 = 0, _窗口增量 = 0, _窗口过期毫秒 = 0;
	Tween _摇晃;
};
