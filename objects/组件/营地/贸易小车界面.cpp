/*
 * Fills the panel from the state of the trade cart whenever the panel refreshes, and collects the
 * harvest when the button is pressed. Success and failure are both reported to the player as a
 * short message.
 */
#include "code/核心/玩家提醒.h"
#include "code/玩家数据/贸易小车.h"
#include "engine/system/text.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "objects/组件/通用/开合面板.h"

namespace {
// For example, 3725 seconds give 01:02:05. Hours aren't wrapped into days, so 90000 seconds give
// 25:00:00.
std::string 时分秒(std::int64_t 秒) {
	return formatted("%02d:%02d:%02d", int(秒 / 3600), int(秒 / 60 % 60), int(秒 % 60));
}

// Reasons without a text of their own get the general message at the end.
const char* 失败提醒(Id 原因) {
	if (原因 == "not_ready") return "贸易小车还没有完成一小时的收获";
	if (原因 == "save_failed") return "领取失败：长期档案写入失败，成果仍然保留";
	return "贸易小车领取失败，请稍后重试";
}

// Shows what the trade cart has brought, and when it brings more.
class 贸易小车界面 : public 开合面板 {
	Ref<Label> 积累标签, 铜币数量标签, 晶石数量标签, 倒计时标签;
	Ref<Button> 领取按钮;
	std::vector<Ref<Control>> 麻袋; // sacks on the cart, one for each hour

	void ready() override {
		开合面板::ready();
		领取按钮->pressed.connect(*this, &贸易小车界面::领取);
	}
	void 刷新() override {
		auto 玩家 = singleton<贸易小车>(*this);
		if (!玩家) return;
		auto 状态 = 玩家->获取贸易小车状态();
		积累标签->set_text(formatted("已积累 %d/%d 小时", 状态.completed_hours, 状态.max_hours));
		铜币数量标签->set_text("+" + std::to_string(状态.pending_raven_copper));
		晶石数量标签->set_text("+" + std::to_string(状态.pending_miracle_crystal));
		倒计时标签->set_text(状态.is_full ? formatted("已达到%d小时上限", 状态.max_hours)
		                                  : "距离下次收获 " + 时分秒(状态.seconds_until_next));
		领取按钮->set_disabled(状态.completed_hours == 0);
		// With 3 completed hours the first three sacks are visible. Hours beyond the number of
		// sacks change nothing here.
		for (int i = 0; i < std::ssize(麻袋); i++) 麻袋[std::size_t(i)]->set_visible(i < 状态.completed_hours);
	}
	void 领取() {
		auto 结果 = singleton<贸易小车>(*this)->尝试领取贸易小车收益();
		if (!结果) return 提醒玩家(*this, 失败提醒(结果.reason));
		auto 晶石 = 结果.granted_miracle_crystal;
		// Crystals are mentioned only if some were granted; copper is always named.
		提醒玩家(*this, "贸易小车已送达：渡鸦铜币 +" + std::to_string(结果.granted_raven_copper) +
		                    (晶石 > 0 ? "，奇迹晶石 +" + std::to_string(晶石) : ""));
	}
	FIELDS(贸易小车界面, 开合面板, 积累标签, 铜币数量标签, 晶石数量标签, 倒计时标签, 领取按钮, 麻袋)
};

DEFINE_FIELDS(贸易小车界面)
}
