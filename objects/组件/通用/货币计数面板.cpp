#include "objects/组件/通用/货币计数面板.h"
#include "engine/system/clock.h"
#include "engine/tree/tree.h"
#include "objects/组件/通用/rolling_label.h"

DEFINE_FIELDS(货币计数面板, field_range("触发摇晃数量", 1, 50), field_range("统计窗口秒", 0.2, 3),
              field_range("基础摇晃幅度", 1, 50), field_range("每枚递增幅度", 0, 5), field_range("最大摇晃幅度", 5, 30),
              field_range("摇晃时长", 0.2, 1.5))

void 货币计数面板::显示(Label& 标签, std::int64_t 数量, bool 使用动画) {
	_上次数量 = 数量;
	auto 滚动 = dynamic_cast<RollingLabel*>(&标签);
	if (!滚动)
		标签.set_text(std::to_string(数量));
	else if (使用动画)
		滚动->update_value(数量);
	else
		滚动->同步显示数值(数量);
}

void 货币计数面板::更新(Label& 标签, std::int64_t 数量) {
	std::int64_t 增量 = 数量 - _上次数量;
	显示(标签, 数量, true);
	if (增量 <= 0 || !in_tree()) return; // a panel whose scene was just left still receives changes
	std::int64_t 现在 = tree()->clock().milliseconds();
	if (现在 > _窗口过期毫秒) _窗口增量 = 0;
	_窗口增量 += 增量;
	_窗口过期毫秒 = 现在 + std::int64_t(统计窗口秒 * 1000);
	if (_窗口增量 >= 触发摇晃数量) 播放摇晃动画();
}

void 货币计数面板::清空统计窗口() { _窗口增量 = _窗口过期毫秒 = 0; }

void 货币计数面板::播放摇晃动画() {
	_摇晃.stop();
	set_pivot({0.5, 0.5});
	set_rotation(0);
	double 度数 = 基础摇晃幅度 + double(_窗口增量 - 触发摇晃数量) * 每枚递增幅度;
	double 幅度 = std::clamp(度数, 基础摇晃幅度, std::max(基础摇晃幅度, 最大摇晃幅度)) * std::numbers::pi / 180;
	double 一步 = 摇晃时长 / 5;
	_摇晃 = tween(*this);
	_摇晃.ease(Ease::SineInOut);
	for (double 摆 : {1.0, -0.7, 0.4, -0.2}) _摇晃.to("rotation", 摆 * 幅度, 一步).then();
	_摇晃.to("rotation", 0, 一步).ease(Ease::BackOut);
}
