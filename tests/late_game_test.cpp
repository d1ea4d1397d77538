/*
 * Checks the statistics helpers on known samples, then runs the late-game performance scene and
 * reads back the JSON reports it writes. The fixture connects to the tree before the scene is
 * loaded, so the shortened durations are set on the simulation as it is added. It then steps the
 * tree until the scene asks to quit. The command line given to the device decides whether the
 * scene measures phases or plays several rounds, and each mode has its own report file. The log is
 * captured throughout, because errors, warnings and the printed report path are part of the
 * result.
 */
#include "code/singletons.h"
#include "code/事件系统/event_system.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "engine/system/device.h"
#include "engine/system/json.h"
#include "objects/screen/后期性能模拟场景.h"
#include "objects/screen/性能采样.h"
#include "tests/kit.h"

namespace {
TEST(Statistics, of_samples) {
	const std::vector<double> ten{7, 3, 9, 1, 10, 2, 8, 4, 6, 5}, one{4}, none;
	struct Case {
		// A reference, so the vectors must outlive the loop; that is why they are named locals and
		// not built inside the cases.
		const std::vector<double>& values;
		double mean, p50, p95, p99, most;
	};
	for (auto& [values, mean, p50, p95, p99, most] :
	     {Case{ten, 5.5, 5, 10, 10, 10}, Case{one, 4, 4, 4, 4, 4}, Case{none, 0, 0, 0, 0, 0}}) {
		// The percentile is a real sample and not interpolated: the middle of 1 to 10 is 5
		// although the mean is 5.5, and the 95th percentile takes rank 9.5 rounded up, the tenth
		// value. An empty list gives 0 everywhere.
		EXPECT_EQ(统计::平均(values), mean);
		EXPECT_EQ(统计::百分位(values, 0.5), p50);
		EXPECT_EQ(统计::百分位(values, 0.95), p95);
		EXPECT_EQ(统计::百分位(values, 0.99), p99);
		EXPECT_EQ(统计::最大(values), most);
	}
	EXPECT_EQ(统计::超过(ten, 9), 1); // only values above 9 count, not 9 itself
	std::map<Id, int> many;
	// The counts come in pairs: kind10 and kind11 get 0, kind20 and kind21 get 5. The list holds
	// ten of the twelve, and of two equal counts the smaller name comes first.
	for (int i = 0; i < 12; i++) many[Id("kind" + std::to_string(i + 10))] = i / 2;
	const auto most = 数量最多(many);
	ASSERT_EQ(most.size(), 10);
	EXPECT_EQ(std::pair(most[0].script, most[0].count), std::pair(Id("kind20"), 5));
	EXPECT_EQ(most[1].script, Id("kind21"));
}

// Runs the performance test for the late game, but for a shorter time than usual.
class LateGame : public testing::Test {
protected:
	TestTree tree;
	LogCapture log;

	// The changes in set are applied after the shortened durations, so a test can override those
	// too.
	void run(std::function<void(后期性能模拟场景&)> set = [](后期性能模拟场景&) {}) {
		add_singletons(tree.root());
		tree.node_added.connect(tree.root(), [=](Node& node) {
			auto simulation = dynamic_cast<后期性能模拟场景*>(&node);
			if (!simulation) return;
			simulation->预热秒数 = simulation->满配预热秒数 = 0.2;
			simulation->采样秒数 = simulation->满配采样秒数 = 0.5;
			simulation->清场轮数 = 3;
			set(*simulation);
		});
		tree.change_scene("objects/screen/后期性能模拟场景");
		// The limit of 60 simulated seconds turns a scene that never quits into a failed check
		// instead of an endless loop.
		for (int second = 0; second < 60 && !tree.quit_requested(); second++) tree.step(1);
		EXPECT_TRUE(tree.quit_requested());
	}
	// A report that is absent or can't be parsed becomes an empty Value, so the checks on its
	// contents fail.
	Value report(std::string_view file) { return parse_json(tree.files().read(file).bytes).value_or(Value()); }
	static constexpr auto phases_file = "late_game_performance_report.json",
	                      rounds_file = "late_game_multi_round_report.json";
};

TEST_F(LateGame, six_phases_are_measured) {
	run();
	const Value written = report(phases_file);
	auto phases = written["phases"].as_list();
	// This has to be an ASSERT, because the loop below dereferences the list and reads entries 0
	// to 5.
	ASSERT_TRUE(phases && phases->size() == 6);
	struct Case {
		const char* name;
		int enemies, heroes;
	};
	constexpr Case expected[] = {{"01_单战士空闲", 0, 1},
	                             {"02_双角色空闲", 0, 2},
	                             {"03_双角色空闲_暂停前景遮挡", 0, 2},
	                             {"04_双角色_后期八敌人_基础装备", 8, 2},
	                             {"05_后期八敌人_单战士满配施法", 8, 2},
	                             {"06_后期八敌人_双角色满配施法", 8, 2}};
	for (std::size_t i = 0; i < 6; i++) {
		const Value& phase = (*phases)[i];
		EXPECT_EQ(phase.get("phase", ""), expected[i].name);
		EXPECT_EQ(phase.get("enemy_count", 0), expected[i].enemies);
		EXPECT_EQ(phase.get("character_count", 0), expected[i].heroes);
		EXPECT_NEAR(phase.get("average_fps", 0.0), 60, 0.01);
		// Half a second of sampling at 60 frames per second gives about 30 frames, so the bound
		// leaves a wide margin.
		EXPECT_GT(phase.get("sample_frames", 0), 15);
		EXPECT_GT(phase.get("physics_ms_average", 0.0), 0);
	}
	EXPECT_TRUE(log.has(LogLevel::Info, "[PERF_REPORT_PATH] "));
	EXPECT_EQ(log.count(LogLevel::Error) + log.count(LogLevel::Warning), 0);
}

TEST_F(LateGame, a_legion_that_dies_at_once_leaves_nothing_behind) {
	// Device takes its arguments as char*, like main, so the texts are writable arrays and not
	// literals. They must be in place before run loads the scene.
	char game[] = "game", end[] = "--", rounds_wanted[] = "--multi-round";
	char* arguments[] = {game, end, rounds_wanted};
	tree.device() = Device(3, arguments);
	// Each of these rounds wears the warrior out like many.
	run([this](auto& simulation) {
		// Each engagement takes 60% of the full health. Three of them cost 1.8 times what he has
		// when full, so he can't stand through all the rounds unless his health is restored in
		// between.
		singleton<Event_system>(tree.root())->敌人交战开始.connect(simulation, [&simulation] {
			auto& stats = *simulation.战士->属性节点;
			stats.设置血量(stats.血量 - 0.6 * stats.最大血量);
		});
	});
	const Value written = report(rounds_file);
	auto rounds = written["rounds"].as_list();
	// The three rounds are those that run asks for with 清场轮数.
	ASSERT_TRUE(rounds && rounds->size() == 3);
	for (const Value& round : *rounds) {
		EXPECT_EQ(round.get("death_triggered", 0), 8);
		EXPECT_EQ(round["death_reward_queue"].get("processed_this_round", 0), 8);
		EXPECT_EQ(round["defeat_batch"].get("legacy_count", 0), 8);
		for (auto& [part, flag] : {std::pair("death_reward_queue", "drained"),
		                           {"defeat_batch", "batch_size_limit_preserved"},
		                           {"defeat_batch", "order_preserved"},
		                           {"miracle_kill_hooks", "expected_once_and_per_kill"}})
			EXPECT_TRUE(round[part].get(flag, false)) << flag;
		EXPECT_TRUE(round.get("event_completed", false) && round.get("cleanup_completed", false));
		// The default of -1 keeps an absent entry from passing as an empty field.
		EXPECT_EQ(round["cleanup_snapshot"].get("enemy_count", -1), 0);
	}
	EXPECT_EQ(log.count(LogLevel::Error) + log.count(LogLevel::Warning), 0);
}

TEST_F(LateGame, without_a_legion_the_report_ends_with_the_idle_phases) {
	// A resource without any content counts as an invalid event. The first three phases need no
	// enemies, so they are still measured and reported.
	run([](auto& simulation) { simulation.后期怪物军团 = make_resource<EncounterEventResource>(); });
	EXPECT_EQ(report(phases_file)["phases"].as_list()->size(), 3);
	EXPECT_TRUE(log.has(LogLevel::Error, "后期性能模拟场景无法启动怪物军团：invalid_event"));
}

TEST_F(LateGame, a_report_that_cannot_be_written_is_no_report) {
	// Written before the fault is set, since every write fails afterwards. An older report
	// therefore lies at the path, and its presence must not be taken for success.
	tree.files().write(phases_file, "{}");
	tree.files().fault = [](Files::Operation operation, std::string_view) {
		return operation == Files::Operation::Write ? FileError::Full : FileError::None;
	};
	run([](auto& simulation) { simulation.后期怪物军团 = make_resource<EncounterEventResource>(); });
	EXPECT_TRUE(log.has(LogLevel::Error, phases_file));
	EXPECT_FALSE(log.has(LogLevel::Info, "[PERF_REPORT_PATH]"));
}
}
