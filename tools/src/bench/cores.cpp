#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/攻击键.h"
#include "code/技能系统/核心/core_controller.h"
#include "code/武器/投射物池.h"
#include "engine/data/resources.h"
#include "engine/draw/picture.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"
#include "tests/partners.h"
#include "tools/src/bench/bench.h"

// Hits of a hero whose core is at work, since its effect has a say in each of them. An effect may add as much as ten
// copies of the attack data.
namespace {
struct Fight : Node, 安静进程 {};

void hit(benchmark::State& state, Id hero_scene, Id core, Id branch, int copies) {
	TreeSetup setup;
	setup.resources = std::make_shared<Resources>(DataFile::of_program());
	add_pictures(*setup.resources);
	Tree tree(std::move(setup));
	tree.root().make_child<投射物池>("投射物池");
	auto& fight = tree.root().add(std::make_unique<Fight>());
	auto& hero = tree.root().add(tree.resources().load<PackedScene>(hero_scene)->make<主角色>());
	auto& enemy = tree.root().add(tree.resources().load<PackedScene>("objects/character/史莱姆")->make<战斗者>());
	enemy.set_position({-200, 0}); // behind him, so that a hunt has to wait
	enemy.属性节点->最大血量 = enemy.属性节点->血量 = 1e15;
	hero.属性节点->破甲率 = 0;
	fight.事件开始(EncounterEventResource());
	auto& controller = *hero.child<CoreController>("CoreController");
	if (!core.empty())
		controller.调试配置核心(tree.resources().load<CoreData>(core), branch.empty() ? 1 : 2, 100, branch);
	tree.step(2 * Tree::fixed_step);
	if (core.empty() != controller.核心效果状态.为空()) return state.SkipWithError("The core is not at work.");

	Record attack;
	attack.set(攻击键::攻击者, hero);
	attack.set(攻击键::攻击者属性, hero.属性节点);
	attack.set(攻击键::攻击类型, "技能");
	attack.set(攻击键::基础伤害, 10);
	for (auto key : {攻击键::忽略无敌, 攻击键::忽略闪避, 攻击键::忽略招架, 攻击键::禁止暴击, 攻击键::跳过受击反馈})
		attack.set(key, true);
	for (int i = 0; i < 50; i++) enemy.受击框->受到武器伤害(attack); // everybody is found, and all lists have grown
	auto before = allocations();
	for (auto _ : state) {
		benchmark::DoNotOptimize(enemy.受击框->受到武器伤害(attack));
		for (int i = 0; i < copies; i++) {
			Record copy = attack;
			benchmark::DoNotOptimize(copy);
		}
	}
	state.counters["allocations"] = double(allocations() - before);
}

constexpr Id warrior = "objects/角色/warrior_1", ranger = "objects/角色/ranger_1";
BENCHMARK_CAPTURE(hit, , warrior, "", "", 10)->Name("hit of the warrior and ten copies");
BENCHMARK_CAPTURE(hit, , ranger, "", "", 10)->Name("hit of the ranger and ten copies");
BENCHMARK_CAPTURE(hit, , warrior, "objects/技能/核心/猎杀核心", "", 0)->Name("hit in a hunt");
BENCHMARK_CAPTURE(hit, , ranger, "objects/技能/核心/鹰眼核心", "chain_arrow", 0)->Name("hit before the eagle's");
const Comparison effects[] = {
    {"hit in a hunt", "hit of the warrior and ten copies", 1},
    {"hit before the eagle's", "hit of the ranger and ten copies", 1},
};
}
