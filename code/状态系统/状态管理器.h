#pragma once
#include "code/核心/操作结果.h"
#include "engine/core/resource.h"

class SkillContext;
class StatusData;
struct 破甲连锁;

// The status of stunned fighters, who can neither act nor dodge.
inline constexpr Id 晕眩状态标识 = "stunned";

// A status at one moment, for code outside of the status system. If `data` is null, there is no status.
struct 状态快照 {
	Res<StatusData> data; // with its id, name, icon …
	Id runtime_id;        // tells apart statuses of the same kind that come from different sources
	int stacks = 1;
	double remaining = 0, duration = 0; // seconds

	double 剩余比例() const { return duration > 0 ? std::clamp(remaining / duration, 0.0, 1.0) : 0; }
};

struct 添加状态结果 : 操作结果 {
	bool added = false; // false: merged with a status that the fighter already had
	状态快照 snapshot;  // the new or merged status; after a refusal, the status that prevented it
};

// Data from the skill that causes a status; stored in the status.
struct 状态上下文 {
	状态上下文() = default;
	状态上下文(const SkillContext* 技能);
	explicit 状态上下文(std::shared_ptr<破甲连锁> 连锁) : 连锁(std::move(连锁)) {}

	double 技能效果倍率 = 1; // factor for armour that the status gives
	std::shared_ptr<破甲连锁> 连锁;
};

// The interface through which a fighter's Stats use his statuses; his child "StatusController" implements it.
class 状态管理器 {
public:
	virtual ~状态管理器() = default;
	// 持续时间 below 0: the status's default time. 0 is refused.
	virtual 添加状态结果 添加状态(Res<Resource> 状态数据, double 持续时间 = -1, Object* 来源 = nullptr,
	                              状态上下文 上下文 = {}, std::optional<double> 强度覆盖 = {}) = 0;
	virtual bool 拥有状态(Id 状态标识) const = 0;
	virtual void 闪烁提示(Id 原因 = "通用") {} // flashes the display of his statuses for a moment
};
