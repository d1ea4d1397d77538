#pragma once
#include "code/状态系统/status_data.h"
#include "code/状态系统/状态管理器.h"
#include "engine/core/record.h"

// A status that a fighter has now.
class StatusInstance {
public:
	// The object that gave the status, or null if that object no longer exists. The status lasts even without it.
	template <class T = Object> T* 获取来源() const { return dynamic_cast<T*>(来源.alive()); }
	int 获取层数() const { return std::max(当前层数, 1); }
	状态快照 获取快照() const;
	// Attack data for fixed damage by the status itself, with its source as the attacker.
	Record 状态伤害(double 伤害, Id 攻击类型, Id 状态标识) const;

	Res<StatusData> 状态数据;
	Id 运行时标识; // also the id of its changes to the fighter, so that exactly these can be undone
	double 剩余时间 = 0, 总持续时间 = 0;
	int 当前层数 = 1;
	double 状态强度 = 1;
	状态上下文 技能上下文;
	Ref<Object> 来源;
	Record 效果记录; // data that its effects store
};
