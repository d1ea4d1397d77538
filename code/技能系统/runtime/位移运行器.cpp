/*
 * Drives dashes through the caster's move node and filters its callbacks: each start or
 * cancellation raises a number, and a callback counts only while its own number is the latest.
 */
#include "code/技能系统/runtime/位移运行器.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/skill_caster.h"

位移运行器::位移运行器(const SkillContext& context, std::string_view 名称)
    : 技能效果运行器(context), _位移来源(来源标识(名称)) {}

Id 位移运行器::来源标识(std::string_view 名称) const {
	return Id(std::string(名称) + ":" + std::to_string(context.effect_data.cast_uid) + ":" +
	          std::to_string(object_id()));
}

bool 位移运行器::开始位移(Vec2 终点, double 时间, bool 保持朝向, 战斗者* 碰撞完成目标) {
	auto 移动 = 移动节点();
	if (!移动) return false;
	// The Ref lets a late callback notice that the runner is gone.
	auto 结束 = [自己 = Ref(this), 编号 = ++_位移编号](bool 到达) {
		if (自己.alive() && 自己->_位移编号 == 编号) 自己->位移结束(到达);
	};
	return 移动->开始特殊位移(
	    _位移来源, 终点, 时间, [=] { 结束(true); }, [=] { 结束(false); }, 保持朝向, 碰撞完成目标);
}

void 位移运行器::改变终点(Vec2 终点, 战斗者* 碰撞完成目标) {
	if (auto 移动 = 移动节点()) 移动->更新特殊位移目标(_位移来源, 终点, 碰撞完成目标);
}

void 位移运行器::取消位移() {
	// Raised before the move node is told, so a callback made during the cancellation is already
	// out of date.
	_位移编号++;
	if (auto 移动 = 移动节点()) 移动->取消特殊位移(_位移来源);
}

bool 位移运行器::施法已失效() const {
	if (!仍存活(context.caster.alive())) return true;
	auto 技能 = 释放器();
	if (!技能) return false;
	auto& 数据 = context.effect_data;
	return 技能->技能运行是否暂停() || 技能->是否施法锁定() ||
	       (数据.requires_weapon_animation && !技能->是否武器技能动画施法有效(数据.cast_uid));
}
