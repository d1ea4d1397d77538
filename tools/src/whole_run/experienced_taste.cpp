#include "code/事件系统/事件进程.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/技能系统/skill_charge_profile_data.h"
#include "code/技能系统/核心/core_controller.h"
#include "code/核心/global_data.h"
#include "code/物品/consumable_resource.h"
#include "code/物品/relic_resource.h"
#include "code/物品/背包.h"
#include "engine/ui/label.h"
#include "objects/组件/战斗/事件选项.h"
#include "tools/src/whole_run/taste.h"

DEFINE_FIELDS(ExperiencedTaste)

namespace {
// Points by rarity, from white to red.
using Points = std::array<double, 6>;
constexpr Points weapon{22, 40, 63, 86, 110, 132}, armour{8, 14, 21, 29, 39, 50};
constexpr Points relic{4, 6, 9, 13, 18, 24}, miracle{3, 5, 7, 10, 14, 19};
// Unless the player has chosen builds, he prefers skills that charge this core: a hero who lasts longer wins more often
// than one who hits harder.
constexpr Id endurance = "unyielding_core";
constexpr double further = 10;      // points for the next level of a known skill
constexpr double relic_level = 0.4; // each level above the first adds this share to a relic's points

constexpr double wounded = 0.5, in_danger = 0.3, healthy = 0.75; // shares of full health
constexpr double least_energy = 3;                               // with less energy nothing can be cast
// A hero casts only if the enemies within `in_reach` px are worth it: their health together must be more than the share
// `worth_a_cast` of his full health.
constexpr double in_reach = 400, worth_a_cast = 0.25;
constexpr int enough_potions = 10;
constexpr int price_of_a_find = 25; // gold that must be left after paying to see other goods

CoreController& core_of(const 主角色& hero) { return *hero.child<CoreController>("CoreController"); }
const 主角色& owner(const SkillCaster& caster) { return dynamic_cast<const 主角色&>(*caster.主人()); }

// How well a skill charges a core: 2 with its main tag, 1 with another tag, 0 if it doesn't.
double charges(const SkillData& skill, Id core) {
	double most = 0;
	if (!skill.核心充能配置) return most;
	for (auto rule : skill.核心充能配置->获取有效规则())
		if (rule->标签->关联核心标识 == core) most = std::max(most, rule->充能角色 == ChargeRole::主标签 ? 2.0 : 1.0);
	return most;
}

bool may_have(const 主角色& hero, Id core) {
	return std::ranges::any_of(core_of(hero).角色允许核心列表, [=](auto& one) { return one->标识 == core; });
}

bool says(const std::string& text, const char* words) { return text.find(words) != text.npos; }
}

// --- Skills and cores

const ExperiencedTaste::Build* ExperiencedTaste::build_for(const 主角色& hero) const {
	auto own = std::ranges::find_if(builds, [&](auto& build) { return may_have(hero, build.core); });
	return own == builds.end() ? nullptr : &*own;
}

Id ExperiencedTaste::core_in_mind(const 主角色& hero) const {
	if (auto& core = core_of(hero).当前核心) return core->标识;
	if (auto build = build_for(hero)) return build->core;
	auto ranks = hero.child<SkillCaster>("SkillCaster")->获取核心选择标签统计();
	auto best = std::ranges::max_element(ranks, {}, &标签统计::score);
	return best == ranks.end() ? Id() : best->core_id;
}

// The first active skill is worth most, then the next level of a known skill, then a new skill.
double ExperiencedTaste::worth(const SkillOfferData& offer, const SkillCaster& hero) const {
	const double fit = 2 * charges(*offer.技能数据, core_in_mind(owner(hero))) +
	                   (builds.empty() ? charges(*offer.技能数据, endurance) : 0);
	if (offer.选项类型 != OfferType::新技能) return further + fit;
	if (offer.技能数据->是否被动类()) return 7 + fit;
	if (hero.是否可占用技能槽已满()) return fit;
	return (hero.获取可占用技能槽索引列表().empty() ? 20 : 8) + fit;
}

bool ExperiencedTaste::refreshes(const SkillOfferData& best, const SkillCaster& hero) const {
	return worth(best, hero) < further;
}

double ExperiencedTaste::worth(const SkillData& owned, const SkillCaster& hero) const {
	return hero.获取技能等级(owned.获取skill_id()) + 2 * charges(owned, core_in_mind(owner(hero)));
}

double ExperiencedTaste::worth(const CoreData& core) const {
	if (std::ranges::count(builds, core.标识, &Build::core)) return 100;
	double sum = 0;
	for (主角色& hero : 全队(*tree()))
		for (auto& skill : hero.child<SkillCaster>("SkillCaster")->skill_instances())
			sum += charges(*skill->data, core.标识);
	return sum;
}

// Gives a hero the branch of his build as soon as he has the build's core. Nothing else in a run adds a branch to a
// core.
void ExperiencedTaste::frame(double) {
	if (builds.empty()) return;
	for (主角色& hero : 全队(*tree())) {
		auto& core = core_of(hero);
		auto build = build_for(hero);
		if (build && !build->branch.empty() && core.当前核心 && core.当前核心->标识 == build->core &&
		    core.当前核心等级 == 1)
			core.尝试应用核心进阶(core.当前核心->获取进阶选项(build->branch));
	}
}

// --- Items

// Of two items of the same rarity the dearer one is better. Miracle items that bring gold are worth less, since they
// win no fights. The ring that costs health for each cast is worth almost nothing.
double ExperiencedTaste::worth(const 物品定义& item) const {
	if (item.title == "沸血指环") return 0.1;
	const auto rarity = std::size_t(item.稀有度等级);
	const double more = item.标准价格 / 1000.0;
	if (item.是否为奇迹物) return miracle[rarity] * (says(item.text, "金币") ? 0.4 : 1) + more;
	if (auto own = dynamic_cast<const RelicResource*>(&item))
		return relic[rarity] * (1 + relic_level * (own->获取当前等级() - 1)) + more;
	const Id slot = item.获取装备槽位名();
	if (slot == "主武器") return weapon[rarity] + more;
	return armour[rarity] * (slot == "护甲" ? 1 : 0.5) + more;
}

int ExperiencedTaste::potions() const {
	int count = 0;
	for (auto& stack : 背包::查找(*tree())->普通格子())
		if (stack.物品.as<ConsumableResource>()) count += stack.数量;
	return count;
}

bool ExperiencedTaste::browses(int price, std::int64_t gold) const { return gold - price >= price_of_a_find; }

// The points that the piece's next improvement brings, divided by the price in sand. The weapon brings most.
double ExperiencedTaste::forge(const EquipmentResource& worn, int sand) const {
	const auto rarity = std::size_t(worn.稀有度等级);
	const Id slot = worn.获取装备槽位名();
	auto step = [=](const Points& points) { return points[std::min(rarity + 1, points.size() - 1)] - points[rarity]; };
	double more = step(armour) * (slot == "护甲" ? 1 : 0.5);
	if (slot == "主武器") more = step(weapon);
	if (dynamic_cast<const RelicResource*>(&worn)) more = relic[rarity] * relic_level;
	return more / std::max(sand, 1);
}

// The first potion is worth more than most other goods. The player buys further potions only when he wants nothing
// else.
double ExperiencedTaste::buy(const 物品定义& item) const {
	if (!dynamic_cast<const ConsumableResource*>(&item)) return gain(item);
	const int have = potions();
	if (have >= enough_potions) return 0;
	return (have == 0 ? 10 : 1) + int(item.稀有度等级) / 10.0;
}

// Casts nothing when only weak enemies are left: the hero's weapon is enough for them.
bool ExperiencedTaste::casts(const 主角色& hero) const {
	double there = 0;
	for (战斗者& enemy : 在场敌人(*tree()).圆内(hero.world_position(), in_reach)) there += enemy.属性节点->血量;
	return there > worth_a_cast * hero.属性节点->最大血量;
}

// Most potions are kept for a boss.
bool ExperiencedTaste::drinks(const ConsumableResource& potion, const 主角色& hero) const {
	if (!singleton<事件进程>(*this)->是否处于敌人已参战的事件()) return false;
	const bool heals = potion.恢复血量值 > 0 || potion.恢复血量百分比 > 0;
	const bool refreshes = potion.恢复精力值 > 0 || potion.恢复精力百分比 > 0;
	const bool boss = faces_boss(*tree());
	if (heals && hero.属性节点->血量比例() < (boss ? wounded : in_danger)) return true;
	if (refreshes) return boss && hero.属性节点->精力 < least_energy;
	return !heals && (boss || potion.获取道具类型名() != "铁皮药剂");
}

// --- Choice events

事件选项& ExperiencedTaste::choose(const std::vector<事件选项*>& able) const {
	return **std::ranges::max_element(able, {}, [this](auto option) { return rate(*option); });
}

// Options that aren't listed here are worth 0.
double ExperiencedTaste::rate(const 事件选项& option) const {
	const Id what = option.获取标识();
	if (what == "leave" || what == "tear_bounty") return 1;
	if (what == "loot") return 2;
	if (what == "wish")
		return says(option.标题->text(), "免费") || singleton<GlobalData>(*this)->是否金币足够(100) ? 2 : 0;
	if (what == "inspect") return 4;
	if (what == "dismantle") return 2;
	if (what == "open") return says(option.说明->text(), "机关安全") ? 3 : 0;
	auto heroes = 在场英雄(*tree()).列表();
	const bool all_healthy =
	    std::ranges::all_of(heroes, [](auto hero) { return hero->属性节点->血量比例() > healthy; });
	return what == "armored_hunt" && all_healthy ? 2 : 0;
}
