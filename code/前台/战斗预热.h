#pragma once
#include "engine/core/resource.h"
#include "engine/time/task.h"
#include "engine/tree/node.h"

class PackedScene;
class View;

// Shows the effects of a battle once before the battle begins, in a small picture that nobody sees. The graphics driver
// prepares each effect when it is first shown; in a fight, this would make the game stutter. On Android some of these
// effects are never freed. They stay in memory, switched off, and needn't be shown again before later battles.
class 战斗预热 : public Node {
public:
	std::vector<Id> 战斗预加载资源路径; // loaded, but not shown
	std::vector<Id> 战斗预热场景路径;
	std::vector<Res<PackedScene>> 安卓粒子驻留场景;

	std::vector<Id> 加载清单() const;
	Task<> 显示一遍();

	void enter() override;
	FIELDS(战斗预热, Node, 战斗预加载资源路径, 战斗预热场景路径, 安卓粒子驻留场景)

private:
	Ref<View> _驻留视口;
};
