#pragma once
#include "code/核心/操作结果.h"
#include "engine/core/resource.h"

class Event_system;
class EventDifficultyProfileData;

struct 阶段内位置 {
	int index = -1, count = 0;
};

// The run's plan: makes it from the chosen difficulty, writes it into checkpoints and takes it back.
class 本局编排 {
public:
	explicit 本局编排(Event_system& 系统) : _系统(系统) {}

	// --- Called by the driver
	// When a scene begins without a prepared run: makes a plan if none is held.
	void 确保生成本局事件序列();
	void 清理本局事件编排运行状态();
	// SaveManager says that a saved run is about to be put back.
	bool 是否正在恢复存档路线() const;
	阶段内位置 获取阶段内事件位置(int 事件索引) const;

	// --- What Event_system passes on
	操作结果 设置当前难度配置(Res<EventDifficultyProfileData> 难度配置);
	操作结果 重新生成本局事件序列(std::int64_t 随机种子);
	Value 导出本局存档() const;
	操作结果 验证本局存档(const Value& 快照) const;
	操作结果 导入本局存档(const Value& 快照);

private:
	Event_system& _系统;
};
