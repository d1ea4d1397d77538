#include "code/战斗/战斗伙伴.h"
#include "code/战斗/战斗者.h"
#include "code/技能系统/runtime/技能释放者.h"
#include "code/物品/iron_skin_potion_runner.h"
#include "code/物品/装备组件.h"
#include "code/状态系统/状态管理器.h"

template <class T> static T* 子组件(const Node& 角色) {
	for (Node* 子 : 角色.children())
		if (auto 找到 = dynamic_cast<T*>(子); 找到 && !子->freeing()) return 找到;
	return nullptr;
}

战斗伙伴 战斗伙伴::寻找(Node& 角色) {
	战斗伙伴 伙伴;
	伙伴.本人 = dynamic_cast<战斗者*>(&角色);
	Node* 技能 = 角色.child("SkillCaster");
	伙伴.技能 = 技能 ? dynamic_cast<技能释放者*>(技能) : 角色.first<技能释放者>();
	auto 装备 = 角色.child<装备组件>("Equip_node");
	伙伴.装备 = 装备 ? 装备 : 子组件<装备组件>(角色);
	伙伴.状态 = 角色.child<状态管理器>("StatusController");
	伙伴.铁皮 = 子组件<IronSkinPotionRunner>(角色);
	return 伙伴;
}

bool 战斗伙伴::有人离开() const {
	auto 离开 = [](auto& 组件) { return !组件.empty() && !组件.alive(); };
	return 离开(技能) || 离开(装备) || 离开(状态) || 离开(铁皮);
}
