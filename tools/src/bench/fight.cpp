#include "code/save_system/save_manager.h"
#include "code/shop_item/shop_item.h"
#include "code/singletons.h"
#include "code/事件系统/event_system.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/玩家数据/player_data.h"
#include "engine/system/random.h"
#include "engine/system/text.h"
#include "engine/tree/canvas_node.h"
#include "objects/character/史莱姆王.h"
#include "tools/src/bench/bench.h"
#include "tools/src/bench/stage.h"

// The battle as a player sees it, with the whole interface, in a window of 360 × 780 and drawn by the software
// renderer. Both heroes fight the slime king, who has split and throws out more and more slimes. The heroes' skills are
// cooling down, and the warrior's blow has cracked the ground. The battle has to run at 60 frames a second with time to
// spare. The time of all processor cores counts.
namespace {
constexpr int frames = 60; // in each measurement

class Battle {
public:
	// Begins with the camp on the screen.
	explicit Battle(void (Battle::*begin)() = nullptr) {
		_tree.random().seed(1);
		add_singletons(_tree.root());
		_tree.change_scene("objects/screen/main_screen");
		_stage.frame();
		if (begin) (this->*begin)();
	}
	void prepare_run() {
		auto& player = get<PlayerData>();
		player.发放渡鸦铜币(1000);
		player.发放奇迹晶石(100);
		player.尝试购买商品(_tree.resources().load<ShopItem>("objects/永久商店/partner_ranger"));
		auto difficulty = _tree.resources().load<EventDifficultyProfileData>("objects/event/编排配置/深入腹地事件编排");
		get<Event_system>().设置当前难度配置(difficulty);
		get<SaveManager>().准备开始新本局(difficulty.get(), {角色标识::战士, 角色标识::游侠});
	}
	void enter_battle() {
		_tree.change_scene("objects/screen/battle_screen");
		for (int i = 0; i < 4; i++) _stage.frame();
	}
	// The party walks and meets nobody.
	void walk() {
		prepare_run();
		enter_battle();
		play(1);
		get<Event_system>().调试停止当前事件();
		play(10);
	}
	void fight_the_king() {
		walk();
		learn();
		get<Event_system>().调试启动事件(
		    _tree.resources().load<EncounterEventResource>("objects/event/事件资源/战斗遭遇/终战_巢穴之母"));
		play(30);
	}
	void learn() {
		for (auto [hero, skills] : {std::pair{角色标识::战士, warrior_skills}, {角色标识::游侠, ranger_skills}})
			for (Id skill : skills)
				caster(*主角色::查找(_tree, hero)).添加技能(_tree.resources().load<SkillData>(skill));
	}
	// Each hero casts his first skill. Then frames run until the warrior's blow has hit the ground.
	void cast() {
		constexpr int until_the_blow = 45;
		constexpr double cool_down = 8;
		for (Node* hero : _tree.group("主角色")) {
			auto& skills = caster(*hero);
			skills.设置技能冷却(0, 0);
			hero->child<Stats>("Stats")->设置精力(100);
			skills.cast_skill(0, true);
			for (int slot : {0, 1}) skills.设置技能冷却(slot, cool_down);
		}
		_stage.prepare(until_the_blow);
	}
	// Keeps both sides alive, so that the fight goes on.
	void heal() {
		for (Node* hero : _tree.group("主角色")) heal(*hero, 1);
		for (Node* enemy : _tree.group("敌人"))
			if (dynamic_cast<史莱姆王*>(enemy)) heal(*enemy, 0.49); // below half, he splits at the next hit
	}
	void play(int seconds) {
		for (; seconds > 0; seconds--) {
			heal();
			_stage.prepare(60);
		}
	}
	Stage& stage() { return _stage; }

private:
	static constexpr std::array warrior_skills{Id("objects/技能/战士/裂地斩"), Id("objects/技能/战士/旋风斩")},
	    ranger_skills{Id("objects/技能/游侠/狙击箭"), Id("objects/技能/游侠/贯穿箭")};
	static SkillCaster& caster(Node& hero) { return *hero.child<SkillCaster>("SkillCaster"); }
	static void heal(Node& fighter, double share) {
		auto& stats = *fighter.child<Stats>("Stats");
		stats.设置血量(stats.最大血量 * share);
	}

	template <class T> T& get() { return *singleton<T>(_tree.root()); }

	Stage _stage{true};
	Tree& _tree = _stage.tree();
};

void fight_with_the_slime_king(benchmark::State& state) {
	static Battle battle(&Battle::fight_the_king);
	battle.heal();
	battle.cast();
	auto& counters = battle.stage().tree().counters();
	double logic = 0;
	std::clock_t start = std::clock();
	for (auto _ : state) {
		battle.stage().frame();
		logic += counters.frame_time - counters.drawing_time;
	}
	// The renderer's threads still work after `drawing_time` has ended. So the time for drawing is the whole time minus
	// that for logic.
	double drawing = double(std::clock() - start) / CLOCKS_PER_SEC - logic;
	state.SetLabel(formatted("logic %.2f, drawing %.1f ms", logic / frames * 1e3, drawing / frames * 1e3));
}

// The party walks and meets no enemies. Now and then grass grows ahead or a hero's numbers are written, which
// allocates; most frames must not.
void battle_without_enemies(benchmark::State& state) {
	static Battle battle(&Battle::walk);
	std::vector<std::uint64_t> allocated;
	for (auto _ : state) {
		auto before = allocations();
		battle.stage().frame();
		allocated.push_back(allocations() - before);
	}
	std::ranges::nth_element(allocated, allocated.begin() + frames / 2);
	state.counters["allocations"] = double(allocated[frames / 2]);
	state.SetLabel(
	    formatted("%d frames of %d allocate", int(frames - std::ranges::count(allocated, std::uint64_t(0))), frames));
}

void a_sixtieth_of_a_second(benchmark::State& state) {
	auto used = [] { return double(std::clock()) / CLOCKS_PER_SEC; };
	for (auto _ : state)
		for (double end = used() + 1.0 / 60; used() < end;) {
		}
}

BENCHMARK(a_sixtieth_of_a_second)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
BENCHMARK(fight_with_the_slime_king)->Iterations(frames)->MeasureProcessCPUTime();
BENCHMARK(battle_without_enemies)->Iterations(frames)->MeasureProcessCPUTime();
constexpr auto sixtieth = "a_sixtieth_of_a_second/process_time";
const Comparison fight("fight_with_the_slime_king/iterations:60/process_time", sixtieth, 0.5);
const Comparison quiet("battle_without_enemies/iterations:60/process_time", sixtieth, 1);
}
