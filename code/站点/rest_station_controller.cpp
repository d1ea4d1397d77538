#include "code/站点/rest_station_controller.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/战斗/角色显示名.h"
#include "code/核心/玩家提醒.h"
#include "code/状态系统/status_controller.h"
#include "engine/time/routines.h"

DEFINE_FIELDS(RestStationController, field_range("进入整顿前停留时间", 0, 30))

void RestStationController::角色已停留(主角色& 角色) {
	_休息角色 = 角色;
	start(等待打开界面());
}

Task<> RestStationController::等待打开界面() {
	if (!co_await wait_seconds(进入整顿前停留时间, {.pause = PauseRule::RunsOn}) || 已结束()) co_return;
	if (auto 角色 = _休息角色.alive())
		请求打开界面(*角色);
	else
		结束站点();
}

// --- The rest

void RestStationController::恢复(Stats& 属性) const {
	if (恢复血量到满) 属性.设置血量(属性.最大血量);
	if (恢复精力到满) 属性.设置精力(属性.最大精力);
}

void RestStationController::执行休息恢复() {
	std::string 复活名单;
	for (主角色& 角色 : 全队(*tree(), 主角色组名)) {
		if (!角色.尝试休息站复活(恢复血量到满, 恢复精力到满)) continue;
		留住(角色);
		复活名单 += (复活名单.empty() ? "" : "、") + 角色显示名(角色.name());
	}
	if (!复活名单.empty()) 提醒玩家(*this, 复活名单 + " 已在休息站复活");

	for (主角色& 角色 : 全队(*tree(), 主角色组名)) {
		auto 属性 = 角色.属性节点.get();
		if (属性 && (属性->是否存活() || _休息角色 == &角色)) 恢复(*属性);
		auto 状态 = 角色.child<StatusController>("StatusController");
		if (清除减益状态 && 状态) 状态->清除减益状态("rest_cleanse");
	}
}
