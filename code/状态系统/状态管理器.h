#pragma once
#include "code/核心/操作结果.h"
#include "engine/core/resource.h"

class Node;
class SkillContext;
struct 状态快照;

struct 添加状态结果 : 操作结果 {
	bool added = false; // false: merged into one that was there
	std::shared_ptr<const 状态快照> snapshot;
};

// What a fighter's numbers need of his statuses; his child "StatusController" offers it.
class 状态管理器 {
public:
	virtual ~状态管理器() = default;
	// A time of −1 is the status's own.
	virtual 添加状态结果 添加状态(Res<Resource> 状态数据, double 持续时间 = -1, Node* 来源 = nullptr,
	                              const SkillContext* 上下文 = nullptr, std::optional<double> 强度覆盖 = {}) = 0;
	virtual bool 拥有状态(Id 状态标识) const = 0;
};
