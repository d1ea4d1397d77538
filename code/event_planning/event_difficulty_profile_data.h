#pragma once
#include "code/event_planning/event_stage_profile_data.h"

class Picture;

// How strong the enemies of a difficulty are. 跟随路由表: the strength comes from the table in 敌人难度.cpp, which
// lists it for each 难度标识.
enum class 敌人难度档位枚举 : std::uint8_t { 跟随路由表, 简单, 普通, 困难, 地狱, 梦魇 };
ENUM_NAMES(敌人难度档位枚举, 跟随路由表, 简单, 普通, 困难, 地狱, 梦魇)

// One difficulty: its stages, how strong its enemies are, and which permanent currencies they drop.
class EventDifficultyProfileData : public Resource {
public:
	// Indexed by 敌人难度档位枚举.
	static constexpr std::array<double, 6> 敌人难度档位倍率表{1, 0.7, 1, 1.2, 1.5, 2};

	// The stages that are valid. Numbers and indices of stages always refer to this list.
	std::vector<const EventStageProfileData*> 获取有效阶段配置() const;
	bool 是否有效() const { return !难度标识.empty() && !获取有效阶段配置().empty(); }

	Id 难度标识 = "normal";
	std::string 难度显示名称 = "普通";
	std::string 说明; // shown in the camp's list of difficulties
	Res<Picture> 头像;
	int 出战人数 = 1;
	bool 营地可选 = true;
	std::vector<Id> 需先通关; // difficulties that the player must win before this one
	bool 通关后消失 = false;
	敌人难度档位枚举 敌人难度档位 = 敌人难度档位枚举::跟随路由表;
	double 敌人难度自定义倍率 = 0; // if above 0, used instead of 敌人难度档位
	int 总体最大随机事件数量 = 6;
	std::vector<EventStageProfileData> 阶段配置列表; // in the order of the run

	double 普通敌人渡鸦铜币掉落概率 = 0;
	int 普通敌人渡鸦铜币数量 = 1;
	double 精英敌人渡鸦铜币掉落概率 = 0;
	int 精英敌人渡鸦铜币数量 = 2;
	int 单局渡鸦铜币上限 = 0; // 0: no limit
	double 中期Boss奇迹晶石掉落概率 = 0;
	double 后期Boss奇迹晶石掉落概率 = 0;
	std::vector<Id> 排除物品标识; // items that can't be found in this difficulty
	double 怪物经济物掉落概率倍率 = 1;

	FIELDS(EventDifficultyProfileData, Resource, 难度标识, 难度显示名称, 说明, 头像, 出战人数, 营地可选, 需先通关,
	       通关后消失, 敌人难度档位, 敌人难度自定义倍率, 总体最大随机事件数量, 阶段配置列表, 普通敌人渡鸦铜币掉落概率,
	       普通敌人渡鸦铜币数量, 精英敌人渡鸦铜币掉落概率, 精英敌人渡鸦铜币数量, 单局渡鸦铜币上限,
	       中期Boss奇迹晶石掉落概率, 后期Boss奇迹晶石掉落概率, 排除物品标识, 怪物经济物掉落概率倍率)
};
