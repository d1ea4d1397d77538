#include "code/事件系统/本局编排.h"
#include "code/save_system/save_manager.h"
#include "code/事件系统/event_system.h"

void 本局编排::确保生成本局事件序列() {}

void 本局编排::清理本局事件编排运行状态() {
	auto& 状态 = _系统.状态;
	状态.本局事件序列.clear();
	状态.本局事件编排条目.clear();
	状态.本局事件编排快照 = {};
	状态.当前编排阶段标识 = {};
	状态.当前编排阶段索引 = 状态.调试强制下一事件索引 = 状态.恢复下一事件索引 = -1;
}

bool 本局编排::是否正在恢复存档路线() const {
	auto 存档 = singleton<SaveManager>(_系统);
	return 存档 && 存档->获取本次进入模式() == "restore";
}

阶段内位置 本局编排::获取阶段内事件位置(int 事件索引) const { return {}; }

操作结果 本局编排::设置当前难度配置(Res<EventDifficultyProfileData> 难度配置) { return 失败("invalid_profile"); }
操作结果 本局编排::重新生成本局事件序列(std::int64_t 随机种子) { return 失败("missing_profile"); }
Value 本局编排::导出本局存档() const { return {}; }
操作结果 本局编排::验证本局存档(const Value& 快照) const { return 失败("empty_saved_sequence"); }
操作结果 本局编排::导入本局存档(const Value& 快照) { return 失败("empty_saved_sequence"); }
