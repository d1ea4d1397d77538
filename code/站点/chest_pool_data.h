#pragma once
#include "code/物品/物品定义.h"

class ItemDic;

enum class 奖励类别 : std::uint8_t { 金币, 经济物, 武器, 普通装备, 圣遗物, 奇迹物, 消耗品 };
ENUM_NAMES(奖励类别, 金币, 经济物, 武器, 普通装备, 圣遗物, 奇迹物, 消耗品)

// An item that chests can contain in addition to those of the catalogue.
struct ChestPoolEntryData {
	Id 物品标识;
	Res<物品定义> 物品资源; // if set, used instead of 物品标识
	奖励类别 所属类别 = 奖励类别::经济物;
	double 具体物品权重 = 1;

	STRUCT_FIELDS(ChestPoolEntryData, 物品标识, 物品资源, 所属类别, 具体物品权重)
};

struct 宝箱候选 {
	Id 标识; // empty if the item isn't in the catalogue
	Res<物品定义> 物品;
	奖励类别 类别;
	double 权重;

	稀有度 品质() const { return 物品->稀有度等级; }
	bool 是特殊() const { return 类别 == 奖励类别::圣遗物 || 类别 == 奖励类别::奇迹物; }
};

// The items from which chests draw.
class ChestPoolData : public Resource {
public:
	// The items that can be found now. They depend on the party, the stage and what the player has unlocked.
	std::vector<宝箱候选> 获取有效条目(const ItemDic& 目录) const;

	bool 自动收录物品字典 = true; // adds all items of the catalogue that belong to a 奖励类别
	std::vector<Id> 排除物品标识; // exceptions from 自动收录物品字典
	std::vector<ChestPoolEntryData> 候选条目;

	FIELDS(ChestPoolData, Resource, 自动收录物品字典, 排除物品标识, 候选条目)
};
