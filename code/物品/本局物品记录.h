#pragma once
#include "code/save_system/本局存档参与者.h"

// What the item catalogue remembers of one run; it offers this.
class 本局物品记录 : public 本局存档参与者 {
public:
	void 重置本局() override {
		重置本局商店购买记录();
		重置本局掉落衰减记录();
	}
	virtual void 重置本局商店购买记录() = 0; // the party that set out, too
	virtual void 重置本局掉落衰减记录() = 0;
	// Those who set out, dead or alive.
	virtual void 设置本局出战角色(std::vector<Id> 角色标识) {}
	virtual std::vector<Id> 获取本局出战角色() const { return {}; }
};
