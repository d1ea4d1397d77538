#include "tools/src/whole_run/belongings.h"
#include "code/战斗/level_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/战斗/敌人.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/技能系统/runtime/技能效果运行器.h"
#include "code/技能系统/核心/core_controller.h"
#include "code/掉落/world_item_base.h"
#include "code/掉落/掉落货币.h"
#include "code/核心/global_data.h"
#include "code/核心/global_stats.h"
#include "code/物品/relic_resource.h"
#include "code/物品/背包.h"
#include "code/物品/装备组件.h"
#include "code/状态系统/status_controller.h"
#include "code/状态系统/status_data.h"
#include "engine/sound/player.h"
#include "engine/system/text.h"
#include "engine/tree/tree.h"

namespace {
// A status is compared if it lasts longer than this, in seconds. Shorter ones only show what has just happened.
constexpr double lasting = 600;

void count(Value::Dict& things, const std::string& name, std::int64_t number = 1) {
	auto& known = things[name];
	known = known.as_int().value_or(0) + number;
}

void count(Value::Dict& things, const 物品定义& item, int number = 1) {
	auto relic = dynamic_cast<const RelicResource*>(&item);
	auto level = relic ? formatted(" %d %s", relic->获取当前等级(), relic->获取当前重铸标识().c_str()) : "";
	count(things, item.title + level, number);
}

// Everything on the road that the party gets without doing anything more.
Value::Dict on_the_way(const Tree& tree) {
	Value::Dict things;
	tree.current_scene()->each([&](Node& node) {
		if (node.freeing()) return;
		if (auto coin = dynamic_cast<掉落货币*>(&node); coin && coin->待拾取())
			count(things, dynamic_cast<掉落金币*>(coin) ? "gold" : "copper", std::max(coin->拾取价值, 1));
		else if (auto item = dynamic_cast<WorldItemBase*>(&node); item && item->获取物品资源())
			count(things, *item->获取物品资源());
		else if (auto enemy = dynamic_cast<敌人*>(&node); enemy && !仍存活(enemy) && !enemy->死亡收益已结算())
			count(things, "unpaid enemies");
	});
	return things;
}

Value::Dict numbers(const Stats& stats) {
	Value::Dict all;
	for (auto& field : stats.class_info().fields()) all.set(field.name.text(), field.write(&stats));
	return all;
}

// The names of the statuses, without the remaining times, which change all the time. A skill that the hero has switched
// on is off after a continue, so its status is left out.
Value::List statuses(const StatusController& controller) {
	constexpr Id switched_on = "desperate_counter";
	std::set<std::string> names;
	for (auto& status : controller.获取状态列表())
		if (status.data->状态标识 != switched_on && (status.data->由来源控制结束 || status.remaining > lasting))
			names.insert(status.data->状态标识.str());
	return {names.begin(), names.end()};
}

Value::Dict skills(const SkillCaster& caster) {
	Value::Dict all;
	for (auto& skill : caster.skill_instances()) all.set(skill->data->技能名称, skill->技能等级);
	return all;
}

// Nodes that work on a hero, but are no skills and can't be seen or heard, such as a potion that waits for its fight.
Value::List companions(const 主角色& hero) {
	constexpr Id helper = "Node"; // the class of a skill's helper, which has no name in data
	std::set<std::string> classes;
	for (Node* child : hero.children())
		if (!child->freeing() && child->class_info().name != helper && !dynamic_cast<CanvasNode*>(child) &&
		    !dynamic_cast<SoundPlayer*>(child) && !dynamic_cast<技能效果运行器*>(child))
			classes.insert(child->class_info().name.str());
	return {classes.begin(), classes.end()};
}

Value::Dict state_of(const 主角色& hero) {
	Value::Dict worn;
	for (auto& piece : hero.获取装备组件()->获取已装备资源列表()) count(worn, *piece);
	auto& levels = *hero.child<LevelNode>("Level_node");
	auto& core = *hero.child<CoreController>("CoreController");
	return {{"level", levels.当前等级},
	        {"experience", levels.当前经验值},
	        {"wears", worn},
	        {"numbers", numbers(*hero.属性节点)},
	        {"statuses", statuses(*hero.child<StatusController>("StatusController"))},
	        {"skills", skills(*hero.child<SkillCaster>("SkillCaster"))},
	        {"core", core.当前核心 ? core.当前核心->标识 : Id()},
	        {"companions", companions(hero)}};
}
}

Value::Dict belongings(Tree& tree) {
	auto& statistics = *singleton<Global_stats>(tree.root());
	auto earned = statistics.获取本局永久货币快照();
	Value::Dict carried, heroes;
	auto backpack = 背包::查找(tree);
	for (int place = 0; backpack && place < 背包::总格数; place++)
		if (auto& stack = backpack->格子(place)) count(carried, *stack.物品, stack.数量);
	for (主角色& hero : 全队(tree)) heroes.set(hero.存档角色标识.str(), state_of(hero));
	return {{"gold", singleton<GlobalData>(tree.root())->coin()},
	        {"copper", earned.run_raven_copper},
	        {"crystals", earned.run_miracle_crystal},
	        {"free revives", statistics.获取免费复活剩余次数()},
	        {"carried", carried},
	        {"on the way", on_the_way(tree)},
	        {"heroes", heroes}};
}
