#pragma once
#include "code/技能系统/runtime/技能效果运行器.h"

// A runner that moves its caster: one dash after the other, each until it arrives or somebody stands in the way.
class 位移运行器 : public 技能效果运行器 {
public:
	// The name is that under which the move node knows its dashes, together with the cast and the runner.
	位移运行器(const SkillContext& context, std::string_view 名称);
	void exit() override { 取消位移(); }

protected:
	// The end of one, once. One that the runner itself gives up has none.
	virtual void 位移结束(bool 到达) = 0;
	// Whoever is to be struck is reached by touching him; touching anybody else breaks the dash off.
	bool 开始位移(Vec2 终点, double 时间, bool 保持朝向, 战斗者* 碰撞完成目标 = nullptr);
	void 改变终点(Vec2 终点, 战斗者* 碰撞完成目标 = nullptr);
	void 取消位移();

	// The caster is dead, held or stopped by an event, or the clip on which the cast depends is over.
	bool 施法已失效() const;
	void 暂停中(double delta) override { 运行(delta); } // nobody stands still in the middle of a dash
	Id 来源标识(std::string_view 名称) const;           // of this cast and this runner alone

private:
	BasicMoveNode* 移动节点() const { return context.caster ? context.caster->移动节点.get() : nullptr; }
	Id _位移来源;
	int _位移编号 = 0; // a dash that was given up may still call
};
