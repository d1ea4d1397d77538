#pragma once
#include "code/事件系统/遭遇开关.h"
#include "engine/core/resource.h"
#include "engine/time/task.h"
#include "engine/tree/node.h"

class Label;
class Node2D;
class PackedScene;
class RangerCombatController;
class RangerTrainingDummy;
class SkillCaster;
class SkillData;
class TeamCoordinator;
class Timer;
class 主角色;
struct 技能操作结果;

// A test bench for the ranger's skills: both heroes stand still and act only when a button is pressed, three dummies
// are the targets, and a text shows the ranger's state. Labs for later stages of her skills build on it; each has its
// own table of buttons.
class RangerStage4Lab : public Node, public 遭遇开关 {
public:
	// --- Dummies; the first one can dodge or be immune
	void 重置木桩();
	void 清空目标();
	void 交换近桩();
	void 布置掩护靶阵();
	void 首桩闪避切换();
	void 首桩免伤切换();
	void 击毁首桩();

	// --- Attacks
	void 普攻一次();
	void 战士普攻一次();
	virtual void 释放测试技能(int 索引);
	void 同编号双靶探针(); // one normal attack, with a single attack id, hits two dummies

	// --- The ranger
	void 补满精力();
	void 清空精力();
	void 切换暂停();
	void 切换控制(); // locks or unlocks her casting

	bool 是否禁用遭遇事件() const override { return true; }

	Ref<主角色> 游侠, 战士;
	Ref<TeamCoordinator> 队伍协调者;
	Ref<Node2D> 世界容器; // the dummies are added here
	Res<PackedScene> 木桩场景;
	std::vector<Res<SkillData>> 测试技能;
	Ref<Label> 读数;
	Ref<Timer> 刷新计时器;

	void ready() override;
	FIELDS(RangerStage4Lab, Node, 游侠, 战士, 队伍协调者, 世界容器, 木桩场景, 测试技能, 读数, 刷新计时器)

protected:
	static constexpr Id 锁定来源 = "ranger_lab";

	virtual void _初始化试验();
	virtual std::string 读数文本() const;
	// The controller's debug text, with her energy and the cooldown of this skill.
	std::string 状态文本(const SkillData* 技能) const;

	SkillCaster& 释放器() const;
	RangerCombatController& 控制器() const;
	// `阶段` 0 and 1: the skill's first two levels; from 2 on: its branches, in their order.
	技能操作结果 设置阶段(const Res<SkillData>& 技能, int 阶段) const;
	void 停止技能动作() const;

	RangerTrainingDummy* 首桩() const;
	void 放到(Node2D& 谁, Vec2 离起点) const;

	std::vector<Ref<RangerTrainingDummy>> _木桩;

private:
	Task<> 开始();
	static void 定住(主角色& 谁);

	Vec2 _起点; // where the ranger stands; the others are placed relative to it
	int _测试技能索引 = -1;
	bool _首桩免伤 = false;
};
