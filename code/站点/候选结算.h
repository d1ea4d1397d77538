#pragma once
#include "code/核心/操作结果.h"
#include "engine/core/resource.h"

class 物品定义;

// A choice of one item among several candidates. It is implemented by the forge and shown in the chest panel. If
// something is refused, the result has a message and the player can still choose.
class 候选结算 {
public:
	virtual ~候选结算() = default;
	virtual std::vector<Res<物品定义>> 获取待选候选() const = 0;   // empty: there is nothing to choose from
	virtual int 获取候选费用(const Res<物品定义>& 候选) const = 0; // in magic sand
	virtual int 获取放弃费用() const = 0;
	virtual 操作结果 尝试确认候选(const Res<物品定义>& 候选) = 0;
	virtual 操作结果 尝试放弃候选() = 0;
	virtual 操作结果 尝试刷新候选() = 0; // changes the result of 获取待选候选
	virtual bool 候选可刷新() const = 0;
	// Whether the cards show a short text, with only the differences between the candidates.
	virtual bool 候选用简述() const = 0;
};
