/*
 * Hands out the additional things at the start of a run. read_beginning() splits a text into kind
 * and name, and begin_with() numbers the wishes of each kind and passes them on to the function
 * for that kind. That function gathers the candidates, lets choose() pick one and gives it to the
 * hero or the party. The pick follows from the seed, the kind, the hero, the wish's number and the
 * list of candidates, so it can be repeated.
 */
#include "tools/src/whole_run/beginning.h"
#include "code/event_planning/派生种子.h"
#include "code/事件系统/难度限制.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_draft_controller.h"
#include "code/技能系统/核心/core_controller.h"
#include "code/物品/equip_node.h"
#include "code/物品/item_dic.h"
#include "code/物品/背包.h"
#include "engine/system/random.h"
#include "engine/tree/tree.h"

namespace {
// The slot in which each kind is worn. Skills, cores and miracle items aren't worn.
const std::map<Id, Id> slots{{"skill", {}},         {"core", {}},       {"miracle", {}},    {"weapon", "主武器"},
                             {"offhand", "副武器"}, {"helmet", "头盔"}, {"armour", "护甲"}, {"relic", "圣遗物"}};

const std::string& name_of(const SkillData& skill) { return skill.技能名称; }
const std::string& name_of(const CoreData& core) { return core.显示名称; }
const std::string& name_of(const 物品定义& item) { return item.title; }

// One of the things that a run is to begin with.
struct Wish : Beginning {
	std::int64_t seed;
	int number; // 0 for the first wish of its kind, 1 for the second …
};

// Chooses the thing that is wished for; null if nothing has the wanted name.
template <class Thing> Res<Thing> choose(std::vector<Res<Thing>> things, const Wish& wish, Id hero = {}) {
	if (!wish.name.empty()) std::erase_if(things, [&](auto& thing) { return name_of(*thing) != wish.name; });
	if (things.empty()) return {};
	const auto count = std::int64_t(things.size());
	// Seeds that give the same quotient share one shuffled order, and the remainder walks through
	// it. With 10 things, the seeds 20 to 29 all shuffle with 2. Seed 23 then takes place 3, and a
	// second wish of the same kind takes place 4. The hero's name goes into the shuffle, so two
	// heroes with equal lists can still get different things.
	Random random{std::uint64_t(派生种子(wish.seed / count, 0, {wish.kind.text(), hero.text()}))};
	random.shuffle(things);
	return things[std::size_t((wish.seed + wish.number) % count)];
}

std::vector<Res<物品定义>> items_of_this_run(const Node& node) {
	auto& catalogue = *singleton<ItemDic>(node);
	auto& difficulty = *singleton<难度限制>(node);
	auto items = catalogue.获取全部物品();
	// This removes entries from a list of its own. What remains depends on the difficulty, so that
	// has to be settled before things are drawn.
	std::erase_if(items, [&](auto& item) {
		const Id id = catalogue.获取物品标识(*item);
		return catalogue.是否未投放(id) || difficulty.是否难度排除物品(id);
	});
	return items;
}

Res<SkillData> learn(主角色& hero, const Wish& wish) {
	std::vector<Res<SkillData>> skills;
	// Each hero draws from the pool of his own draft controller, so a skill wished for by name may
	// be found for one hero and not for another.
	for (auto& entry : hero.child<SkillDraftController>("SkillDraftController")->技能池->条目列表)
		skills.push_back(entry.技能数据);
	auto skill = choose(std::move(skills), wish, hero.存档角色标识);
	if (skill) hero.child<SkillCaster>("SkillCaster")->尝试获得技能(skill);
	return skill;
}

Res<CoreData> take_core(主角色& hero, const Wish& wish) {
	auto& controller = *hero.child<CoreController>("CoreController");
	auto core = choose(controller.角色允许核心列表, wish, hero.存档角色标识);
	if (core) controller.选择核心(core);
	return core;
}

Res<物品定义> wear(主角色& hero, const Wish& wish) {
	auto& equipment = *hero.child<EquipNode>("Equip_node");
	// at() throws for an unknown kind. The kinds come from read_beginning(), which accepts only
	// keys of this map, and begin_with() sends those without a slot elsewhere.
	const Id slot = slots.at(wish.kind);
	const auto relic_slots = equipment.获取圣遗物槽位名列表();
	// Only relics have several places. A second relic goes into the second relic slot, while a
	// second weapon has the number 1 with just one place and gets nothing.
	const auto places = slot == relic_slots[0] ? relic_slots : std::span(&slot, 1);
	if (wish.number >= int(places.size())) return {};
	auto pieces = items_of_this_run(hero);
	std::erase_if(pieces, [&](auto& item) {
		// The slot is compared first, so that only items made for this slot are treated as
		// equipment and tested on the hero.
		return item->获取装备槽位名() != slot || !equipment.适合(*item.template as<EquipmentResource>());
	});
	auto piece = choose(std::move(pieces), wish, hero.存档角色标识);
	if (piece) equipment.设置装备资源(places[std::size_t(wish.number)], piece);
	return piece;
}

Res<物品定义> put_into_bar(const Node& node, const Wish& wish) {
	if (wish.number >= 背包::奇迹格数) return {};
	auto items = items_of_this_run(node);
	std::erase_if(items, [](auto& item) { return !item->是否为奇迹物; });
	auto item = choose(std::move(items), wish);
	// The places for miracle items follow the ordinary ones, so the first wish goes to place 普通格数
	// and the second to the one after it.
	if (item) 背包::查找(*node.tree())->放入格子(背包::普通格数 + wish.number, item);
	return item;
}
}

std::optional<Beginning> read_beginning(std::string_view text) {
	// Without "=", find() returns npos, and the minimum turns that into the length. For "skill"
	// both cuts are then at 5, which leaves the name empty and keeps substr() from throwing.
	const auto end = std::min(text.find('='), text.size());
	Beginning wish{Id(text.substr(0, end)), std::string(text.substr(std::min(end + 1, text.size())))};
	return slots.contains(wish.kind) ? std::optional(wish) : std::nullopt;
}

Value::Dict begin_with(Tree& tree, std::span<const Beginning> beginnings, std::int64_t seed) {
	Value::Dict result;
	std::map<Id, int> wishes;
	for (auto& beginning : beginnings) {
		// The counter is read before it grows, so the first wish of a kind gets 0. Wishes of
		// different kinds don't affect each other's numbers.
		const Wish wish{beginning, seed, wishes[beginning.kind]++};
		auto note = [&](auto thing) {
			auto& names = result[wish.kind.text()];
			// The list is made even if nothing was found. An empty list in the result thus shows a
			// wish that gave nothing.
			if (names.is_null()) names = Value::List();
			if (thing) names.as_list()->push_back(name_of(*thing));
		};
		// The party shares one bar, so this wish is granted once and not for each hero.
		if (wish.kind == "miracle") {
			note(put_into_bar(tree.root(), wish));
			continue;
		}
		for (主角色& hero : 全队(tree))
			if (wish.kind == "skill")
				note(learn(hero, wish));
			else if (wish.kind == "core")
				note(take_core(hero, wish));
			else
				note(wear(hero, wish));
	}
	return result;
}
