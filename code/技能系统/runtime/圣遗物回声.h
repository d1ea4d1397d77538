#pragma once
#include "code/技能系统/skill_data.h"

class SkillCaster;

// Echoes: free casts that relics request. Each waits until its delay is over and the hero neither attacks nor casts.
// His death cancels them.
class 圣遗物回声 {
public:
	explicit 圣遗物回声(SkillCaster& 释放器) : _释放器(释放器) {}

	bool 请求(int 槽, Res<SkillData> 技能, int 技能等级, double 延迟时间, double 效果倍率);
	void 计时(double delta); // starts one echo at most
	void 清空() { _队列.clear(); }

private:
	struct 请求项 {
		int 槽;
		Res<SkillData> 技能;
		int 技能等级;
		double 剩余延迟, 效果倍率;
	};
	void 执行(const 请求项& 项);

	SkillCaster& _释放器;
	std::vector<请求项> _队列;
};
