#include "objects/组件/营地/战斗入口.h"
#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/save_system/save_manager.h"
#include "code/事件系统/event_system.h"
#include "code/前台/场景加载.h"
#include "code/核心/玩家提醒.h"
#include "code/玩家数据/永久商店.h"
#include "engine/ui/button.h"
#include "objects/组件/营地/评价提醒界面.h"
#include "objects/组件/营地/难度选择.h"
#include "objects/组件/通用/询问面板.h"

DEFINE_FIELDS(战斗入口)

std::string 战斗入口::获取队伍限制提示(const EventDifficultyProfileData& 难度, bool 游侠已解锁, bool 游侠已上阵) {
	if (难度.出战人数 == 1) return 游侠已解锁 && 游侠已上阵 ? "该关卡仅限单人挑战。\n请先在整备面板将游侠下阵。" : "";
	if (!游侠已解锁) return 难度.难度显示名称 + "需要两位角色出战。\n请先在商店解锁游侠，并在整备面板将游侠上阵。";
	return 游侠已上阵 ? "" : 难度.难度显示名称 + "是双人关卡。\n请先在整备面板将游侠上阵。";
}

void 战斗入口::ready() {
	第一次游戏按钮->pressed.connect(*this, &战斗入口::请求新游戏);
	新游戏按钮->pressed.connect(*this, &战斗入口::请求新游戏);
	继续按钮->pressed.connect(*this, &战斗入口::继续游戏);
	if (覆盖冒险确认弹窗) 覆盖冒险确认弹窗->已确认.connect(*this, &战斗入口::开始新游戏);
	if (继续游戏界面) 继续游戏界面->已确认.connect(*this, &战斗入口::继续游戏);
	if (auto 加载页 = singleton<场景加载>(*this)) 加载页->场景加载失败.connect(*this, [this] { 进入失败(); });
	刷新入口();
	defer([this] { 询问是否继续(); });
}

void 战斗入口::刷新入口() {
	auto 存档 = singleton<SaveManager>(*this);
	bool 可继续 = 存档 && 存档->是否存在可继续本局(), 去过 = 存档 && 存档->是否已经开始过首次探索();
	第一次游戏按钮->set_visible(!去过);
	新游戏按钮->set_visible(去过);
	新游戏按钮->set_look(可继续 ? nullptr : 主要按钮样式);
	继续按钮->set_visible(可继续);
}

void 战斗入口::询问是否继续() {
	auto 存档 = singleton<SaveManager>(*this);
	if (存档 && 存档->消耗本局继续提示窗口() && 存档->是否存在可继续本局()) 继续游戏界面->应用打开状态(true);
}

// --- A new run

void 战斗入口::请求新游戏() {
	auto 存档 = singleton<SaveManager>(*this);
	auto 商店 = singleton<永久商店>(*this);
	if (!存档 || !商店 || !难度->获取当前难度()) return;
	auto 提示 = 获取队伍限制提示(*难度->获取当前难度(), 商店->是否角色已解锁(角色标识::游侠),
	                             商店->获取角色上阵选择(角色标识::游侠));
	if (!提示.empty()) return 队伍限制提醒 ? 队伍限制提醒->打开提示(提示) : 提醒玩家(*this, 提示);
	存档->是否存在可继续本局() ? 覆盖冒险确认弹窗->应用打开状态(true) : 开始新游戏();
}

void 战斗入口::开始新游戏() {
	if (!_已请求进入战斗) 进入战斗(准备新游戏());
}

操作结果 战斗入口::准备新游戏() {
	auto 存档 = singleton<SaveManager>(*this);
	auto& 配置 = 难度->获取当前难度();
	if (auto 结果 = singleton<Event_system>(*this)->设置当前难度配置(配置); !结果) return 结果;
	std::vector<Id> 队伍{角色标识::战士};
	if (配置->出战人数 == 2) 队伍.push_back(角色标识::游侠);
	// Doesn't delete an earlier saved run: the first checkpoint of the new run replaces it.
	return 存档->准备开始新本局(配置.get(), 队伍);
}

// --- The way into the battle

void 战斗入口::继续游戏() {
	if (!_已请求进入战斗) 进入战斗(singleton<SaveManager>(*this)->准备继续本局());
}

void 战斗入口::进入战斗(const 操作结果& 准备) {
	if (!准备) {
		刷新入口();
		return 提醒玩家(*this, 准备.message.empty() ? "这次没能出发，请重试" : 准备.message);
	}
	设置已请求进入战斗(true);
	// No event starts in the battle scene until the run has been set up or restored there.
	singleton<Event_system>(*this)->开始存档恢复门闩();
	if (切换场景(*this, 战斗场景路径) != SceneError::None) 进入失败();
}

void 战斗入口::进入失败() {
	if (!_已请求进入战斗) return;
	// Discard the prepared run: as long as it exists, no other run can be prepared.
	singleton<SaveManager>(*this)->确认恢复完成(false);
	singleton<Event_system>(*this)->完成存档恢复门闩(false);
	设置已请求进入战斗(false);
	刷新入口();
	提醒玩家(*this, "战斗场景加载失败，请重试");
}

void 战斗入口::设置已请求进入战斗(bool 是否) {
	_已请求进入战斗 = 是否;
	for (auto 按钮 : {&第一次游戏按钮, &新游戏按钮, &继续按钮}) (*按钮)->set_disabled(是否);
}
