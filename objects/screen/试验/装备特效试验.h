#pragma once
#include "objects/screen/试验/技能试验.h"

class EquipmentResource;

// Both heroes keep fighting. In each fight they wear different equipment with special effects.
class 装备特效试验 : public 技能试验 {
public:
	struct 一轮 {
		std::vector<Res<EquipmentResource>> 装备;
		std::vector<Res<SkillData>> 技能; // skills in this fight, if the effect depends on them
		STRUCT_FIELDS(一轮, 装备, 技能)
	};
	std::vector<一轮> 战士装备, 游侠装备;
	Ref<Label> 装备名称;

	void enter() override;
	void ready() override;
	void fixed(double delta) override;
	FIELDS(装备特效试验, 技能试验, 战士装备, 游侠装备, 装备名称)

private:
	void 换装();
	static void 穿上(主角色& 英雄, const 一轮& 这轮);

	std::size_t _轮次 = 0;
};
