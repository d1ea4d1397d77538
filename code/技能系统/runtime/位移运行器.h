#pragma once
#include "code/技能系统/runtime/技能效果运行器.h"

// Base of effects that move the caster by dashes, one after the other. A dash ends on arrival or when somebody stands
// in the way.
class 位移运行器 : public 技能效果运行器 {
public:
	// Each dash needs an id of its own for the move node. The id is made of `名称` and the ids of the cast and the
	// runner.
	位移运行器(const SkillContext& context, std::string_view 名称);
	void exit() override { 取消位移(); }

protected:
	// Called once when a dash ends, but not after 取消位移.
	virtual void 位移结束(bool 到达) = 0;
	// Touching 碰撞完成目标 counts as arriving; touching anybody else breaks the dash off.
	bool 开始位移(Vec2 终点, double 时间, bool 保持朝向, 战斗者* 碰撞完成目标 = nullptr);
	void 改变终点(Vec2 终点, 战斗者* 碰撞完成目标 = nullptr);
	void 取消位移();

	// True when the caster is dead, locked or paused, or when the clip that the cast needs has ended.
	bool 施法已失效() const;
	// Calls 运行 even in a pause, so that a dash never hangs half-way. 运行 decides whether the dash goes on or ends.
	void 暂停中(double delta) override { 运行(delta); }
	Id 来源标识(std::string_view 名称) const; // unique for this cast and runner

private:
	BasicMoveNode* 移动节点() const { return context.caster ? context.caster->移动节点.get() : nullptr; }
	Id _位移来源;
	int _位移编号 = 0; // the latest dash's id; callbacks with another id come from cancelled dashes and are ignored
};
