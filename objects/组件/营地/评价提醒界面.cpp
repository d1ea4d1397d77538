/*
 * Some time after it is ready, the panel checks whether to ask for a rating. It records in the
 * save that it has asked, then opens. The button opens the rating page and closes the panel, or
 * tells the player that there is no link yet.
 */
#include "objects/组件/营地/评价提醒界面.h"
#include "code/save_system/save_manager.h"
#include "code/核心/game.h"
#include "engine/time/routines.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "objects/组件/通用/自行弹出.h"

DEFINE_FIELDS(评价提醒界面, field_range("提醒所需通关次数", 1, 99), field_range("进入主菜单检查延迟", 0, 5))
DEFINE_FIELDS(队伍限制提醒界面)

void 评价提醒界面::ready() {
	开合面板::ready();
	去评价按钮->pressed.connect(*this, &评价提醒界面::去评价);
	start(稍后检查());
}

Task<> 评价提醒界面::稍后检查() {
	if (!co_await wait_seconds(进入主菜单检查延迟)) co_return;
	// An occupied place ends the wait as well, so the check runs once and is not repeated when the
	// other panel closes.
	while (!可自行弹出(*this) && !弹出处被占用(*this))
		if (!co_await next_frame()) co_return;
	执行评价提醒检查();
}

bool 评价提醒界面::执行评价提醒检查() {
	auto 存档 = singleton<SaveManager>(*this);
	auto game = singleton<Game>(*this);
	if (!启用评价提醒 || !存档 || !可自行弹出(*this)) return false;
	if (!game || !game->是否已配置评价直链()) return false; // the player is asked only once, so there must be a link
	if (存档->获取通关次数() < 提醒所需通关次数 || 存档->是否已展示评价提醒()) return false;
	存档->标记评价提醒已展示();
	应用打开状态(true);
	return true;
}

void 评价提醒界面::去评价() {
	auto game = singleton<Game>(*this);
	if (game && game->打开TapTap评价()) return 请求关闭();
	提醒玩家(*this, "TapTap评价链接暂未配置，敬请期待");
}

void 队伍限制提醒界面::打开提示(const std::string& 文本) {
	评价说明->set_text(文本);
	应用打开状态(true);
}
