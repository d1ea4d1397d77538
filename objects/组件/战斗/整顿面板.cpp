#include "objects/组件/战斗/整顿面板.h"
#include "code/核心/game.h"
#include "code/物品/背包.h"
#include "code/站点/rest_station_controller.h"
#include "engine/time/animation_player.h"
#include "engine/time/routines.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "objects/组件/通用/动效.h"

DEFINE_FIELDS(整顿面板)

namespace {
constexpr Id 打开动画 = "打开整顿面板", 关闭动画 = "关闭整顿面板";
}

整顿面板::整顿面板() {
	set_pause_mode(PauseMode::AlwaysRuns);
	pointer_mode = PointerMode::Pass;
}

void 整顿面板::ready() {
	if (休息按钮) 休息按钮->pressed.connect(*this, &整顿面板::休息);
	if (整备按钮) 整备按钮->pressed.connect(*this, &整顿面板::整备);
	if (出发按钮) 出发按钮->pressed.connect(*this, &整顿面板::出发);
	if (自动休整按钮) 自动休整按钮->pressed.connect(*this, &整顿面板::切换自动休整);
	if (整顿状态界面) 整顿状态界面->set_visible(false);
}

// --- Arrival at the camp

void 整顿面板::打开(Node2D&, 站点控制器& 控制器) {
	结束停留(); // ends the stop at an earlier camp, if that is still open
	_当前控制器 = 控制器;
	_正在关闭 = false;
	// The stop may also end before the player leaves by himself, for example because a late hit drives the party away.
	控制器.站点完成.connect(*this, [this] {
		if (_当前控制器) 出发();
	});
	启用按钮(true);
	突出下一步(false);
	for (auto& 按钮 : {休息按钮, 整备按钮, 出发按钮, 自动休整按钮})
		if (按钮) 动效::浮现(*按钮);
	刷新自动休整文本();
	if (整顿状态界面) 整顿状态界面->set_visible(true);
	动效::开合(*this, 整顿面板动画.get(), 打开动画, true);
	if (整顿状态界面) _技能面板.隐藏(*this, 整顿状态界面->parent());
	if (auto game = singleton<Game>(*this); game && game->获取设置配置().自动休整启用) 自动休整();
}

void 整顿面板::启用按钮(bool 启用) {
	for (auto& 按钮 : {休息按钮, 整备按钮, 出发按钮, 自动休整按钮})
		if (按钮) 按钮->set_disabled(!启用);
}

void 整顿面板::突出下一步(bool 已休息) {
	if (休息按钮) 休息按钮->set_look(已休息 ? nullptr : 下一步外观);
	if (出发按钮) 出发按钮->set_look(已休息 ? 下一步外观 : nullptr);
}

void 整顿面板::自动休整() {
	休息();
	提醒玩家(*this, 整备() ? "自动休整完成：状态已恢复，背包已整备" : "自动休整完成：状态已恢复");
}

// --- The player's actions

void 整顿面板::休息() {
	if (auto 营地 = dynamic_cast<RestStationController*>(_当前控制器.alive())) 营地->执行休息恢复();
	突出下一步(true);
}

bool 整顿面板::整备() {
	auto 面板 = 背包::查找(*tree());
	if (!面板) return 提醒玩家(*this, "整备失败：找不到背包面板"), false;
	面板->整备背包排序();
	return 提醒玩家(*this, "整备完成：背包已按类别整理"), true;
}

void 整顿面板::切换自动休整() {
	auto game = singleton<Game>(*this);
	if (!game) return;
	game->设置自动休整启用(!game->获取设置配置().自动休整启用);
	刷新自动休整文本();
}

void 整顿面板::刷新自动休整文本() {
	auto game = singleton<Game>(*this);
	if (game && 自动休整按钮) 自动休整按钮->set_text(game->获取设置配置().自动休整启用 ? "自动休整 开" : "自动休整 关");
}

// --- Departure from the camp

void 整顿面板::出发() {
	if (std::exchange(_正在关闭, true)) return;
	启用按钮(false);
	start(离开());
}

Task<> 整顿面板::离开() {
	动效::开合(*this, 整顿面板动画.get(), 关闭动画, false);
	if (整顿面板动画) (void)co_await wait_until_over(*整顿面板动画);
	if (整顿状态界面) 整顿状态界面->set_visible(false);
	(void)co_await wait_for(_技能面板.显示(*this));
	_正在关闭 = false;
	结束停留();
}

void 整顿面板::结束停留() {
	if (auto 控制器 = std::exchange(_当前控制器, nullptr)) 控制器->结束站点();
}
