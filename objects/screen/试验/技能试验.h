#pragma once
#include "code/事件系统/遭遇开关.h"
#include "engine/tree/canvas_node.h"

class Label;
class PackedScene;
class SkillData;
class 主角色;

// Both heroes cast these skills one after the other, in an endless loop, at enemies that keep coming. Energy is
// refilled before each cast, and no hero dies.
class 技能试验 : public Node2D, public 遭遇开关 {
public:
	std::vector<Res<SkillData>> 战士技能, 游侠技能;
	std::vector<Res<SkillData>> 战士被动; // always active
	std::vector<Res<PackedScene>> 敌人场景;
	int 敌人数量 = 5;  // number of enemies present at the same time
	double 间隔 = 2.5; // seconds between two casts of a hero; longer than any animation
	Ref<Label> 名称;   // shows which skill each hero has cast last

	bool 是否禁用遭遇事件() const override { return true; }
	void enter() override;
	void fixed(double delta) override;
	FIELDS(技能试验, Node2D, 战士技能, 游侠技能, 战士被动, 敌人场景, 敌人数量, 间隔, 名称)

private:
	struct 进度 {
		std::size_t 第几个 = 0;
		double 等待 = 0;
		std::string 名称; // name of the skill that the hero has cast last
	};
	void 补充敌人();
	void 施放(主角色& 英雄, const std::vector<Res<SkillData>>& 技能列表, 进度& 到);

	std::map<Id, 进度> _进度; // the progress of each hero, by his id
	std::size_t _来过 = 0;
};
