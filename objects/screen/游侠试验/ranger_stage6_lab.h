#pragma once
#include "objects/screen/游侠试验/ranger_stage5_lab.h"

class StatusData;

// Adds passive skills to the active one. `档位`: 0 is off, 1 and 2 are the skill's levels, 3 and 4 its branches.
class RangerStage6Lab : public RangerStage5Lab {
public:
	void 挂稳弦(int 档位) { 切换被动档位(稳弦, 档位); }
	void 挂趁势(int 档位) { 切换被动档位(趁势追击, 档位); }
	void 挂协同(int 档位) { 切换被动档位(协同射击, 档位); }
	void 挂节用(int 档位) { 切换被动档位(节用, 档位); }
	void 切换被动档位(const Res<SkillData>& 被动, int 档位);
	void 选择档位(const Res<SkillData>& 模板, int 索引) override;

	void 眩晕首桩() { 给首桩加状态(晕眩状态, 2); }
	void 易伤首桩() { 给首桩加状态(易伤状态, 6); }
	void 给首桩加状态(const Res<StatusData>& 状态资源, double 持续时间);

	Res<SkillData> 稳弦, 趁势追击, 协同射击, 节用;
	Res<StatusData> 晕眩状态, 易伤状态;
	FIELDS(RangerStage6Lab, RangerStage5Lab, 稳弦, 趁势追击, 协同射击, 节用, 晕眩状态, 易伤状态)

protected:
	std::string 读数文本() const override;

private:
	struct 挂着 {
		Res<SkillData> 被动;
		int 档位;
	};
	std::vector<挂着> 已挂被动() const; // always in the same order
	void _重建技能列表();

	std::map<std::string, int> _被动档位; // 档位 of each passive skill, by its name; 0 after it was switched off
};
