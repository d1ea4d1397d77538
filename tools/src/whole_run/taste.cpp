/*
 * Finds out where an item would be an improvement and how large it would be, and gives the simple
 * answers of `FreshTaste`. The shared methods compare the item's `worth()`, which the derived
 * class supplies, with that of what is in the place now, where an empty place counts 0. They only
 * answer and move nothing.
 */
#include "tools/src/whole_run/taste.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/战斗/永久货币敌人.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/物品/equip_node.h"
#include "code/物品/main_weapon_resource.h"
#include "code/物品/背包.h"
#include "engine/system/random.h"

DEFINE_FIELDS(FreshTaste)

namespace {
bool can_wear(const EquipNode& equipment, const EquipmentResource& piece) {
	if (auto weapon = dynamic_cast<const MainWeaponResource*>(&piece)) return bool(equipment.主武器是否允许(*weapon));
	if (auto other = dynamic_cast<const OffhandWeaponResource*>(&piece)) return bool(equipment.副武器是否允许(*other));
	return true;
}
}

Id Taste::slot_for(const EquipNode& equipment, const EquipmentResource& piece) const {
	if (!can_wear(equipment, piece)) return {};
	auto worn = [&](Id slot) { return worth_of(equipment.获取装备资源(slot).get()); };
	Id slot = piece.获取装备槽位名();
	// A piece with this slot name may go into any relic slot, so the one with the least worth is
	// taken, or the first of equals. With relics worth 2, 0 and 3 it is the second.
	if (slot == EquipNode::槽位名列表[4]) slot = *std::ranges::min_element(equipment.获取圣遗物槽位名列表(), {}, worn);
	// Only a real improvement counts, so a piece of equal worth doesn't replace the worn one.
	return worn(slot) < worth(piece) ? slot : Id();
}

int Taste::miracle_place_for(const 物品定义& item) const {
	auto& backpack = *背包::查找(*tree());
	int least = -1;
	auto there = [&](int place) { return worth_of(backpack.格子(place).物品.get()); };
	// The miracle bar lies behind the ordinary places. `least` stays −1 if no place accepts the
	// item.
	for (int place = 背包::普通格数; place < 背包::总格数; place++)
		if (backpack.可放入格子(place, item, place) && (least < 0 || there(place) < there(least))) least = place;
	return least >= 0 && there(least) < worth(item) ? least : -1;
}

double Taste::gain(const 物品定义& item) const {
	if (item.是否为奇迹物) {
		const int place = miracle_place_for(item);
		return place < 0 ? 0 : worth(item) - worth_of(背包::查找(*tree())->格子(place).物品.get());
	}
	// The hero who gains most decides, not the sum, since one piece serves one hero. Items that
	// are no equipment give 0.
	double most = 0;
	auto piece = dynamic_cast<const EquipmentResource*>(&item);
	for (主角色& hero : 全队(*tree())) {
		auto& equipment = *hero.child<EquipNode>("Equip_node");
		const Id slot = piece ? slot_for(equipment, *piece) : Id();
		if (!slot.empty()) most = std::max(most, worth(item) - worth_of(equipment.获取装备资源(slot).get()));
	}
	return most;
}

bool Taste::faces_boss(const Tree& tree) {
	for (战斗者& enemy : 在场敌人(tree)) {
		auto kind = dynamic_cast<const 永久货币敌人*>(&enemy);
		if (kind && kind->是Boss()) return true;
	}
	return false;
}

double FreshTaste::worth(const SkillData& owned, const SkillCaster& hero) const {
	return hero.获取技能等级(owned.获取skill_id());
}

double FreshTaste::worth(const 物品定义& item) const { return 1 + int(item.稀有度等级); }

// Negated, because the highest result is forged first: worth 1 gives −1 and comes before worth 4
// with −4.
double FreshTaste::forge(const EquipmentResource& worn, int) const { return -worth(worn); }

事件选项& FreshTaste::choose(const std::vector<事件选项*>& able) const { return *tree()->random().one_of(able); }
