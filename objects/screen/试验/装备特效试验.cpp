#include "objects/screen/试验/装备特效试验.h"
#include "code/事件系统/event_system.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/物品/equip_node.h"
#include "engine/ui/label.h"
#include "objects/screen/试验/补上单例.h"

DEFINE_FIELDS(装备特效试验::一轮)
DEFINE_FIELDS(装备特效试验)

namespace {
// Shares of full health. A hero whose health falls below 濒死 is healed to 受伤. So nobody dies, and healing items have
// an effect.
constexpr double 受伤 = 0.4, 濒死 = 0.15;
}

// Equipment connects to `Event_system` in its `ready`, so `Event_system` is added before that.
void 装备特效试验::enter() {
	技能试验::enter();
	补上单例<Event_system>(*this, "Event_system");
}

void 装备特效试验::ready() {
	换装();
	singleton<Event_system>(*this)->事件完成.connect(*this, [this] { defer([this] { 换装(); }); });
}

void 装备特效试验::fixed(double delta) {
	技能试验::fixed(delta);
	for (主角色& 英雄 : 全队(*tree()))
		if (auto& 属性 = *英雄.属性节点; 属性.血量 < 属性.最大血量 * 濒死) 属性.设置血量(属性.最大血量 * 受伤);
}

void 装备特效试验::换装() {
	std::string 全部;
	for (主角色& 英雄 : 全队(*tree())) {
		const bool 是战士 = 英雄.获取存档角色标识() == 角色标识::战士;
		auto& 各轮 = 是战士 ? 战士装备 : 游侠装备;
		if (各轮.empty()) continue;
		auto& 这轮 = 各轮[_轮次 % 各轮.size()];
		穿上(英雄, 这轮);
		英雄.属性节点->设置血量(英雄.属性节点->最大血量 * 受伤);
		(是战士 ? 战士技能 : 游侠技能) = 这轮.技能;
		英雄.child<SkillCaster>("SkillCaster")->设置技能列表(这轮.技能);
		for (auto& 一件 : 这轮.装备) (全部 += 全部.empty() ? "" : "　") += 一件->title;
	}
	_轮次++;
	装备名称->set_text(全部);
}

void 装备特效试验::穿上(主角色& 英雄, const 一轮& 这轮) {
	auto& 装备 = *英雄.child<EquipNode>("Equip_node");
	装备.设置第三圣遗物槽位启用(true);
	for (Id 槽位 : EquipNode::槽位名列表) {
		auto 原来的 = 装备.初始装备.find(槽位);
		装备.设置装备资源(槽位, 原来的 == 装备.初始装备.end() ? nullptr : 原来的->second);
	}
	auto 圣遗物槽 = 装备.获取圣遗物槽位名列表().begin();
	for (auto& 一件 : 这轮.装备) {
		const Id 槽位 = 一件->获取装备槽位名();
		装备.设置装备资源(槽位 == "圣遗物" ? *圣遗物槽++ : 槽位, 一件);
	}
}
