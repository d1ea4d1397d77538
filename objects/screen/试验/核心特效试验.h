#pragma once
#include "code/事件系统/遭遇开关.h"
#include "engine/core/resource.h"
#include "engine/time/task.h"
#include "engine/tree/canvas_node.h"

class Label;
class SkillVfxData;
class 战斗者;

// Shows the effects of cores in an endless loop: a hero plays them at an enemy, without damage.
class 核心特效试验 : public Node2D, public 遭遇开关 {
public:
	struct 一次 {
		Res<SkillVfxData> 表现;
		double 开始 = 0, 结束 = 0; // seconds from the start of the act; 结束 0: the effect ends by itself
		double 比例 = 1;           // scale that the core gives the effect
		Vec2 位置;                 // offset from the enemy, for effects that aren't attached to anybody
		bool 突进 = false;         // the hero rushes at the enemy
		STRUCT_FIELDS(一次, 表现, 开始, 结束, 比例, 位置, 突进)
	};
	struct 一幕 {
		std::string 名称;
		double 时长 = 1.5;
		bool 是猎物 = false; // true: the ranger marks the target; false: the enemy beside it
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
