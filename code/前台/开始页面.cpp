/*
 * Offers a new run or the saved one and leads into the battle scene. Both ways first prepare the
 * save and then pass the result to 进入战斗, which changes the scene only after a success. 刷新 sets the
 * buttons and the difficulty label by the summary of the saved run.
 */
#include "code/前台/开始页面.h"
#include "code/audio/sound_manager.h"
#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/事件系统/event_system.h"
#include "code/前台/场景加载.h"
#include "code/核心/玩家提醒.h"
#include "engine/time/timeline.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"

DEFINE_FIELDS(开始页面)

namespace {
constexpr double 确认时限 = 4; // seconds
}

void 开始页面::ready() {
	新游戏按钮->pressed.connect(*this, &开始页面::开始新游戏);
	第一次游戏按钮->pressed.connect(*this, &开始页面::开始新游戏);
	继续按钮->pressed.connect(*this, &开始页面::继续游戏);
	刷新();
	if (auto 声音 = singleton<SoundManager>(*this)) 声音->退出战斗场景();
	if (auto 存档 = singleton<SaveManager>(*this))
		if (auto 文本 = 存档->取出档案提醒(); !文本.empty()) 提醒玩家(*this, 文本);
}

void 开始页面::刷新() {
	auto 存档 = singleton<SaveManager>(*this);
	auto 摘要 = 存档 ? 存档->获取本局存档摘要() : 失败<本局存档摘要>("missing_save_manager");
	继续按钮->set_visible(摘要.success);
	新游戏按钮->set_visible(摘要.success);
	第一次游戏按钮->set_visible(!摘要);

	auto 事件 = singleton<Event_system>(*this);
	if (!事件) return;
	// Without a saved run the first difficulty is shown, the same one that 准备新游戏 takes.
	for (auto& 难度 : 事件->获取可用难度事件配置())
		if (!摘要 || 难度->难度标识 == 摘要.difficulty_id) return 难度标签->set_text(难度->难度显示名称);
}

void 开始页面::开始新游戏() {
	auto 存档 = singleton<SaveManager>(*this);
	// The first press sets the flag and only warns. A second press within 4 seconds finds it set
	// and goes on; later the timer has cleared it and the warning comes again.
	if (存档 && 存档->是否存在可继续本局() && !std::exchange(_确认覆盖, true)) {
		after(*this, 确认时限, [this] { _确认覆盖 = false; });
		return 提醒玩家(*this, "开始新的冒险，上一趟的进度就没了。再点一次就出发。");
	}
	进入战斗(准备新游戏());
}

操作结果 开始页面::准备新游戏() {
	auto 存档 = singleton<SaveManager>(*this);
	auto 事件 = singleton<Event_system>(*this);
	if (!存档 || !事件 || 事件->获取可用难度事件配置().empty()) return 失败("missing_event_system");
	auto 难度 = 事件->获取可用难度事件配置()[0];
	// The difficulty must be accepted before the save is touched; a refusal is returned as the
	// result.
	if (auto 结果 = 事件->设置当前难度配置(难度); !结果) return 结果;
	return 存档->准备开始新本局(难度.get());
}

void 开始页面::继续游戏() {
	if (auto 存档 = singleton<SaveManager>(*this)) 进入战斗(存档->准备继续本局());
}

void 开始页面::进入战斗(const 操作结果& 准备) {
	if (_已请求进入战斗) return;
	if (!准备) {
		刷新();
		return 提醒玩家(*this, 准备.message.empty() ? "这次没能出发：" + 准备.reason.str() : 准备.message);
	}
	// The battle scene plays nothing until the run has been set up or restored in it.
	auto 事件 = singleton<Event_system>(*this);
	if (事件) 事件->开始存档恢复门闩();
	_已请求进入战斗 = true;
	if (切换场景(*this, 战斗场景路径) == SceneError::None) return;
	_已请求进入战斗 = false;
	// The gate was opened for a battle that doesn't come, so it is closed again as failed.
	if (事件) 事件->完成存档恢复门闩(false);
	提醒玩家(*this, "战斗场景无法载入，请重新启动游戏。");
}
