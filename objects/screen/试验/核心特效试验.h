#pragma once
#include "code/事件系统/遭遇开关.h"
#include "engine/core/resource.h"
#include "engine/time/task.h"
#include "engine/tree/canvas_node.h"

class Label;
class SkillVfxData;
class 战斗者;

// Shows what is seen of cores, one act after the other and again and again. A hero plays it at an enemy, and nobody is
// hurt.
class 核心特效试验 : public Node2D, public 遭遇开关 {
public:
	struct 一次 {
		Res<SkillVfxData> 表现;
		double 开始 = 0, 结束 = 0; // seconds; 0: it ends by itself
		double 比例 = 1;           // that the core gives it
		Vec2 位置;                 // from the enemy, if it is shown in the world
		bool 突进 = false;         // the hero rushes at the enemy
		STRUCT_FIELDS(一次, 表现, 开始, 结束, 比例, 位置, 突进)
	};
	struct 一幕 {
		std::string 名称;
		double 时长 = 1.5;
		bool 是猎物 = false; // the ranger has marked him, too; else the one beside him
		std::vector<一次> 经过;
		STRUCT_FIELDS(一幕, 名称, 时长, 是猎物, 经过)
	};
	std::vector<一幕> 幕列表;
	Ref<战斗者> 英雄, 游侠, 目标, 旁人;
	Ref<Label> 名称;

	bool 是否禁用遭遇事件() const override { return true; }
	void enter() override;
	void ready() override;
	FIELDS(核心特效试验, Node2D, 幕列表, 英雄, 游侠, 目标, 旁人, 名称)

private:
	Task<> 轮流播放();
	void 显示(const 一次& 这次);
};
