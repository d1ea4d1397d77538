#include "code/玩家数据/每日任务进度.h"
#include "engine/time/timer.h"
#include "engine/tree/tree.h"
#include "objects/组件/通用/开合面板.h"
#include "objects/组件/通用/面板开关.h"

namespace {
// The button that opens the daily tasks. A red dot shows that a reward can be collected. The timer notices when a new
// day begins. The timer also tries again to save progress that couldn't be written before.
class 每日任务节点 : public 面板开关 {
	Ref<Timer> 状态刷新计时器;
	Ref<Control> 可领取红点;

	void ready() override {
		面板开关::ready();
		auto 玩家 = singleton<每日任务进度>(*this);
		if (!玩家) return;
		玩家->每日任务状态变化.connect(*this, &每日任务节点::刷新);
		状态刷新计时器->timeout.connect(*this, &每日任务节点::刷新);
		刷新();
	}
	void 刷新() {
		auto& 玩家 = *singleton<每日任务进度>(*this);
		玩家.重试每日任务保存();
		可领取红点->set_visible(玩家.获取每日任务状态().has_claimable);
		if (面板 && 面板->visible()) 面板->刷新();
	}
	FIELDS(每日任务节点, 面板开关, 状态刷新计时器, 可领取红点)
};

DEFINE_FIELDS(每日任务节点)
}
