#pragma once
#include "engine/core/object.h"

class IronSkinPotionRunner;
class Node;
class 技能释放者;
class 战斗者;
class 状态管理器;
class 装备组件;

// A fighter and his components that take part in hits. A component that he doesn't have is null. `Stats` keeps the
// result of 寻找, so that a hit needs no search.
struct 战斗伙伴 {
	static 战斗伙伴 寻找(Node& 角色);
	// True if a component has left the fighter. Call 寻找 again then: another component may have replaced it.
	bool 有人离开() const;

	Ref<战斗者> 本人;
	Ref<技能释放者> 技能;
	Ref<装备组件> 装备;
	Ref<状态管理器> 状态;
	Ref<IronSkinPotionRunner> 铁皮;
};
