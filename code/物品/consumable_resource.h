#pragma once
#include "code/核心/操作结果.h"
#include "code/物品/item_resource.h"

class StatusData;
class 主角色;

enum class 消耗品类型枚举 : std::uint8_t { 恢复生命, 恢复精力, 综合恢复 };
ENUM_NAMES(消耗品类型枚举, 恢复生命, 恢复精力, 综合恢复)
enum class 恢复模式枚举 : std::uint8_t { 固定值, 百分比 };
ENUM_NAMES(恢复模式枚举, 固定值, 百分比)

// An item that a hero uses up. After a successful use, the caller must remove one piece from the backpack. This base
// class restores health and energy. Potions with other effects are subclasses in the folder 消耗品.
class ConsumableResource : public ItemResource {
public:
	Id 获取道具类型名() const override { return "消耗品"; }
	// Only checks whether the item can be used on this hero; changes nothing.
	virtual 操作结果 可以对角色使用(主角色& 角色) const;
	// Checks, then applies the effect. If the item can't be used, it tells the player why.
	操作结果 使用到角色(主角色& 角色) const;
	virtual void 生效(主角色& 角色) const; // applies the effect without any check

	// 综合恢复 restores both health and energy. If statuses weaken the two by different factors, the lower factor
	// counts for both.
	消耗品类型枚举 消耗品类型 = 消耗品类型枚举::恢复生命;
	恢复模式枚举 恢复模式 = 恢复模式枚举::固定值; // whether the fixed values or the percentages below apply
	double 恢复血量值 = 0, 恢复精力值 = 0;
	double 恢复血量百分比 = 0, 恢复精力百分比 = 0; // of the hero's maximum
	bool 允许满状态使用 = false;
	std::vector<Res<StatusData>> 成功使用后施加状态列表; // only if health or energy was restored

	FIELDS(ConsumableResource, ItemResource, 消耗品类型, 恢复模式, 恢复血量值, 恢复精力值, 恢复血量百分比,
	       恢复精力百分比, 允许满状态使用, 成功使用后施加状态列表)

protected:
	// Refuses fallen heroes.
	static 操作结果 需要存活(主角色& 角色, const char* 说明 = "没有可作用的角色状态");

private:
	struct 恢复量 {
		double 血量, 精力;
	};
	恢复量 计算恢复量(主角色& 角色) const;
};
