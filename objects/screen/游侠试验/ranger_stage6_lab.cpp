#include "objects/screen/游侠试验/ranger_stage6_lab.h"
#include "code/战斗/stats.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/被动技能组.h"
#include "code/状态系统/status_data.h"
#include "code/状态系统/状态管理器.h"
#include "engine/system/log.h"
#include "engine/tree/tree.h"
#include "objects/screen/游侠试验/ranger_training_dummy.h"

#define 操作(名称) field_operation<&RangerStage6Lab::名称>(#名称)
DEFINE_FIELDS(RangerStage6Lab, 操作(挂稳弦), 操作(挂趁势), 操作(挂协同), 操作(挂节用), 操作(眩晕首桩), 操作(易伤首桩))

std::vector<RangerStage6Lab::挂着> RangerStage6Lab::已挂被动() const {
	std::vector<挂着> 全部;
	for (auto& 被动 : {稳弦, 趁势追击, 协同射击, 节用})
		if (auto 找到 = 被动 ? _被动档位.find(被动->技能名称) : _被动档位.end();
		    找到 != _被动档位.end() && 找到->second > 0)
			全部.push_back({被动, 找到->second});
	return 全部;
}

void RangerStage6Lab::切换被动档位(const Res<SkillData>& 被动, int 档位) {
	if (tree()->paused() || !被动) return;
	auto 原来 = _被动档位.find(被动->技能名称);
	if (档位 == (原来 == _被动档位.end() ? 0 : 原来->second)) return;
	_被动档位[被动->技能名称] = 档位;
	_重建技能列表();
	log_info("[RangerStage6Lab] %s → 档位%d", 被动->技能名称.c_str(), 档位);
}

void RangerStage6Lab::选择档位(const Res<SkillData>& 模板, int 索引) {
	if (tree()->paused()) return;
	RangerStage5Lab::选择档位(模板, 索引); // this removes all passive skills
	if (!_被动档位.empty() && _当前模板) _重建技能列表();
}

void RangerStage6Lab::_重建技能列表() {
	停止技能动作();
	std::vector<Res<SkillData>> 列表;
	if (_当前模板) 列表.push_back(_当前模板);
	for (auto& [被动, 档位] : 已挂被动()) 列表.push_back(被动);
	释放器().设置技能列表(列表);
	if (_当前模板 && _当前档位 >= 0) 设置阶段(_当前模板, _当前档位);
	for (auto& [被动, 档位] : 已挂被动()) 设置阶段(被动, 档位 - 1);
}

void RangerStage6Lab::给首桩加状态(const Res<StatusData>& 状态资源, double 持续时间) {
	if (!首桩() || !状态资源) return;
	auto 结果 = 首桩()->属性节点->添加状态(状态资源, 持续时间);
	log_info("[RangerStage6Lab] 首桩加状态 %s → %s %s", 状态资源->状态标识.c_str(), 结果 ? "成功" : "失败",
	         结果.reason.c_str());
}

// The text leaves out passive skills that have evolved: the ranger has a branch in their place, and each branch is a
// skill of its own.
std::string RangerStage6Lab::读数文本() const {
	std::string 被动文本;
	for (auto& [被动, 档位] : 已挂被动())
		if (auto 运行时 = 被动->被动效果列表.empty() ? nullptr : 释放器().被动组->查找(被动->被动效果列表[0]))
			被动文本 += (被动文本.empty() ? "\n" : "  ") + 被动->技能名称 + "：" + 运行时->获取调试文本();
	return RangerStage5Lab::读数文本() + 被动文本;
}
