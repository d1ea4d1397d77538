#include "code/玩家数据/贸易小车.h"
#include "engine/time/timer.h"
#include "engine/tree/tree.h"
#include "objects/组件/通用/开合面板.h"
#include "objects/组件/通用/面板开关.h"

namespace {
// The button that opens the trade cart's panel; hidden until the player owns the cart. A red dot shows that the cart
// has brought something.
class 推车节点 : public 面板开关 {
	Ref<Timer> 状态刷新计时器;
	Ref<Control> 可领取红点;

	void ready() override {
		面板开关::ready();
		状态刷新计时器->timeout.connect(*this, &推车节点::刷新);
		if (auto 玩家 = singleton<贸易小车>(*this)) 玩家->贸易小车状态变化.connect(*this, &推车节点::刷新);
		刷新();
	}
	void 刷新() {
		auto 玩家 = singleton<贸易小车>(*this);
		auto 状态 = 玩家 ? 玩家->获取贸易小车状态() : 贸易小车状态();
		set_visible(状态.owned);
		可领取红点->set_visible(状态.completed_hours > 0);
		if (!是否已打开面板()) return;
		状态.owned ? 面板->刷新() : 设置面板打开状态(false, true);
	}
	FIELDS(推车节点, 面板开关, 状态刷新计时器, 可领取红点)
};

DEFINE_FIELDS(推车节点)
}
