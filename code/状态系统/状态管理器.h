#pragma once
#include "code/核心/操作结果.h"
#include "engine/core/resource.h"

class SkillContext;
class StatusData;
struct 破甲连锁;

// The status of the stunned, who dodge nothing either.
inline constexpr Id 晕眩状态标识 = "stunned";

// How a status stands at this moment: all that others see of it. One without data stands for none.
struct 状态快照 {
	Res<StatusData> data; // with its id, name, icon …
	Id runtime_id;        // two sources may give the same status at once
	int stacks = 1;
	double remaining = 0, duration = 0; // seconds

	double 剩余比例() const { return duration > 0 ? std::clamp(remaining / duration, 0.0, 1.0) : 0; }
};

struct 添加状态结果 : 操作结果 {
	bool added = false; // false: merged into one that was there
	状态快照 snapshot;  // also of the one that stood in the way
};

// What comes with a status from whoever causes it, and stays with it.
struct 状态上下文 {
	状态上下文() = default;
	状态上下文(const SkillContext* 技能);
	explicit 状态上下文(std::shared_ptr<破甲连锁> 连锁) : 连锁(std::move(连锁)) {}

	double 技能效果倍率 = 1; // scales the armour that a skill's status gives
	std::shared_ptr<破甲连锁> 连锁;
};

// What a fighter's numbers need of his statuses; his child "StatusController" offers it.
class 状态管理器 {
public:
	virtual ~状态管理器() = default;
	// A time below 0 is the status's own; one of 0 is refused.
	virtual 添加状态结果 添加状态(Res<Resource> 状态数据, double 持续时间 = -1, Object* 来源 = nullptr,
	                              状态上下文 上下文 = {}, std::optional<double> 强度覆盖 = {}) = 0;
	virtual bool 拥有状态(Id 状态标识) const = 0;
	virtual void 闪烁提示(Id 原因 = "通用") {} // what shows his statuses lights up for a moment
};
