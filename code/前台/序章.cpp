#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/save_system/save_manager.h"
#include "code/事件系统/event_system.h"
#include "code/前台/end_screen.h"
#include "code/前台/场景加载.h"
#include "code/核心/玩家提醒.h"
#include "engine/system/clock.h"
#include "engine/system/log.h"
#include "engine/time/routines.h"
#include "engine/ui/control.h"

// The prologue's part of EndScreen.

void EndScreen::播放序章() {
	if (_当前阶段 != 展示阶段::隐藏) return;
	进入阶段(展示阶段::序章第一幕播放中);
	tree()->hold_pause(*this);
	start(序章第一幕());
}

Task<> EndScreen::序章第一幕() {
	if (co_await 拉上黑幕()) co_await 讲述(序章打字机, 序章第一幕文本, 展示阶段::序章第一幕可继续);
}

Task<> EndScreen::序章第二幕() {
	if (co_await 擦去(序章打字机)) co_await 讲述(序章打字机, 序章第二幕文本, 展示阶段::序章第二幕可继续);
}

Task<> EndScreen::进入序章战斗() {
	if (!准备序章关卡()) {
		提醒玩家(*this, "序章关卡准备失败，请重试");
		co_return 进入阶段(展示阶段::序章第二幕可继续);
	}
	if (!co_await 渐变(内容, 0, 返回文本淡出时间, Ease::SineInOut)) co_return;
	tree()->release_pause(*this);
	tree()->set_speed(1);
	if (auto 加载页 = singleton<场景加载>(*this)) 加载页->场景加载失败.connect(*this, &EndScreen::on场景加载失败);
	if (切换场景(*this, 序章战斗场景路径) != SceneError::None) co_return 取消序章();

	// Wait for the battle scene. If the run can't begin, the game changes to the camp within the same frame, and this
	// loop never sees the battle. So the loop also ends if it finds the camp.
	const auto 开始 = tree()->clock().milliseconds();
	while (_当前阶段 == 展示阶段::正在进入序章战斗) {
		const auto 场景 = tree()->current_scene();
		const Id 路径 = 场景 ? 场景->scene_path() : Id();
		if (路径 == 序章战斗场景路径) 记录序章已播放();
		if (路径 == 序章战斗场景路径 || 路径 == 返回场景路径) co_return 重置();
		if (double(tree()->clock().milliseconds() - 开始) / 1000 >= 序章战斗等待超时秒) {
			log_error("[EndScreen] 等待序章战斗场景超时，撤除覆盖层：%s", 序章战斗场景路径.c_str());
			co_return 取消序章();
		}
		if (!co_await next_frame()) co_return;
	}
}

bool EndScreen::准备序章关卡() {
	auto 事件 = singleton<Event_system>(*this);
	auto 存档 = singleton<SaveManager>(*this);
	if (!事件 || !存档 || !事件->设置当前难度配置(序章难度配置) || !存档->准备开始新本局(序章难度配置.get()))
		return false;
	事件->开始存档恢复门闩();
	return true;
}

void EndScreen::记录序章已播放() {
	if (!singleton<SaveManager>(*this)->标记序章已播放())
		log_warning("[EndScreen] 序章完成标记写入失败，下次进入将重播序章");
}

void EndScreen::on场景加载失败() {
	if (_当前阶段 == 展示阶段::正在进入序章战斗) 取消序章();
}

void EndScreen::取消序章() {
	重置();
	singleton<SaveManager>(*this)->确认恢复完成(false);
	singleton<Event_system>(*this)->完成存档恢复门闩(false);
	提醒玩家(*this, "战斗场景加载失败，请重试");
	序章流程已取消();
}
