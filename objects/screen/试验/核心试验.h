#pragma once
#include "objects/screen/试验/技能试验.h"

class CoreData;

// Both heroes keep fighting, and their cores take turns. Each core is shown first without a branch, then with each of
// its branches. In each turn the hero's skills fill the core, the core acts, and it fills again.
class 核心试验 : public 技能试验 {
public:
	struct 一轮 {
		Res<CoreData> 核心;
		std::vector<Res<SkillData>> 技能; // skills that fill this core
		STRUCT_FIELDS(一轮, 核心, 技能)
	};
	std::vector<一轮> 战士核心, 游侠核心;
	// 换核心时间: seconds from the end of a core's action until the next core's turn. If the fight ends during the
	// action, the core acts again.
	double 初始能量 = 20, 换核心时间 = 4.6;
	Ref<Label> 核心名称;

	void enter() override;
	void ready() override;
	FIELDS(核心试验, 技能试验, 战士核心, 游侠核心, 初始能量, 换核心时间, 核心名称)

private:
	void 轮到下一个(主角色& 英雄);
	void 写名称();

	std::map<Id, std::size_t> _轮次; // number of cores and branches shown so far, by the hero's id
};
