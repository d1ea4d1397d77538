#include "code/战场/视差背景切换.h"
#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/save_system/save_manager.h"
#include "code/事件系统/event_system.h"
#include "engine/system/log.h"

DEFINE_FIELDS(视差背景切换)

void 视差背景切换::ready() { _应用难度背景(); }

void 视差背景切换::_应用难度背景() {
	const Id 难度 = _解析本局难度标识();
	const bool 哥布林聚落 = !难度.empty() && 难度 == 哥布林聚落难度标识;
	if (常规背景) 常规背景->set_visible(!哥布林聚落);
	if (哥布林聚落背景) 哥布林聚落背景->set_visible(哥布林聚落);
	if (哥布林聚落)
		for (auto& 图层 : 近景)
			if (图层) 图层->tint = 哥布林聚落光线;
	if (输出调试日志)
		log_info("[视差背景切换] 本局难度=%s，哥布林聚落专属背景=%s", 难度.c_str(), 哥布林聚落 ? "开启" : "关闭");
}

// While the scene is being built, the run hasn't begun yet. Until it begins, only SaveManager knows its difficulty.
Id 视差背景切换::_解析本局难度标识() const {
	Id 难度;
	if (auto 存档 = singleton<SaveManager>(*this)) {
		const Id 模式 = 存档->获取本次进入模式();
		if (模式 == 进入模式::新局) 难度 = 存档->获取新局准备数据().difficulty_id;
		if (模式 == 进入模式::恢复) 难度 = Id(存档->获取待恢复快照()["event_system"].get("difficulty_id", ""));
	}
	if (!难度.empty()) return 难度;
	auto 事件系统 = singleton<Event_system>(*this);
	auto 配置 = 事件系统 ? 事件系统->获取当前难度事件配置() : nullptr;
	return 配置 ? 配置->难度标识 : Id();
}
