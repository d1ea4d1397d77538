#include "objects/组件/营地/每日任务格子.h"
#include "code/核心/玩家提醒.h"
#include "code/玩家数据/每日任务进度.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/range.h"

DEFINE_FIELDS(每日任务格子)

void 每日任务格子::ready() { 领取按钮->pressed.connect(*this, &每日任务格子::领取); }

void 每日任务格子::刷新显示(const 每日任务状态& 状态) {
	auto i = std::size_t(任务);
	int 进度 = 状态.进度[i], 目标 = 每日任务数据::目标次数[i];
	bool 已领取 = 状态.已领取[i], 可领取 = 进度 >= 目标 && !已领取;
	进度标签->set_text(std::to_string(进度) + "/" + std::to_string(目标));
	进度条->set_highest(目标);
	进度条->set_value(进度);
	铜币奖励标签->set_text("+" + std::to_string(每日任务数据::铜币奖励[i]));
	领取按钮->set_text(已领取 ? "已领取" : 可领取 ? "领取" : "未完成");
	领取按钮->set_disabled(!可领取);
	可领取红点->set_visible(可领取);
	内容->tint = 已领取 ? 已领取色调 : Color();
}

void 每日任务格子::领取() {
	auto 结果 = singleton<每日任务进度>(*this)->尝试领取每日任务奖励(每日任务数据::任务标识[std::size_t(任务)]);
	if (结果.reason == "save_failed") return 提醒玩家(*this, "领取失败：存档写入失败，奖励仍可领取");
	if (!结果) return 提醒玩家(*this, "任务尚未完成或奖励已经领取");
	auto 晶石 = 结果.granted_miracle_crystal;
	提醒玩家(*this, "每日任务奖励：渡鸦铜币 +" + std::to_string(结果.granted_raven_copper) +
	                    (晶石 > 0 ? "，奇迹宝石 +" + std::to_string(晶石) : ""));
}
