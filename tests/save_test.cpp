/*
 * Drives SaveManager and the record format below it against real files in a temporary folder, with
 * a clock that stands still and file operations that can be made to fail. The tests cover the
 * lasting profile, the checkpoint and slots of a run, the migration of older payloads and the
 * daily task records. Many of them write through `saves`, damage or remove files through `disk`,
 * and call restart() so that the answer must come from the disk and not from memory. Live file,
 * backup and temporary file work together to keep a sound copy when a write fails.
 */
#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/save_system/save_manager.h"
#include "code/save_system/本局结算.h"
#include "code/save_system/本局载荷.h"
#include "code/save_system/角色解锁情况.h"
#include "engine/data/seal.h"
#include "engine/system/cbor.h"
#include "tests/kit.h"

namespace {
constexpr const char *profile = "saves/profile_v1.sav", *profile_backup = "saves/profile_v1.bak";
constexpr const char *run = "saves/run_slot_0.sav", *run_backup = "saves/run_slot_0.bak";
constexpr std::int64_t october_2026 = 1790812800; // the 1st, 0:00 UTC

// A player's data folder, and a game that uses it. The test can restart the game.
class SaveTest : public testing::Test {
protected:
	// `disk` works on the same folder as the game but with its own Files, so the faults set for
	// the game don't hit the test's own reads and writes. The folder is declared first and goes
	// last, after the game that uses it.
	TemporaryFolder folder;
	Files disk{folder.path};
	std::unique_ptr<Tree> tree;
	SaveManager* saves = nullptr;

	SaveTest() { restart(); }

	// Throws away what the game held in memory and starts it again on the same folder and at the
	// same time. `fault` applies from the first read. `saves` points to a new node afterwards, so
	// connections and faults of the old tree are gone.
	void restart(std::function<FileError(Files::Operation, std::string_view)> fault = {}) {
		TreeSetup setup;
		setup.files = std::make_unique<Files>(folder.path);
		setup.files->fault = std::move(fault);
		setup.clock = std::make_unique<Clock>();
		setup.clock->replace(october_2026);
		tree = std::make_unique<Tree>(std::move(setup));
		saves = &tree->root().make_child<SaveManager>("SaveManager");
		tree->frame(0);
	}
	void fail(Files::Operation operation) {
		tree->files().fault = [operation](Files::Operation asked, std::string_view) {
			return asked == operation ? FileError::Full : FileError::None;
		};
	}
	void put(const char* path, Id kind, Value payload, std::string run_id = "1-1") {
		ASSERT_EQ(disk.write(path, 存档记录{kind, std::move(run_id), 7, 5, std::move(payload)}.编码()),
		          FileError::None);
	}
	// Sets the amount, it doesn't add: earn(1) and then earn(2) leaves 2. The fields that the
	// change doesn't name stay as they are.
	操作结果 earn(std::int64_t copper) {
		长期玩家数据改动 change;
		change.渡鸦铜币数量 = copper;
		return saves->保存长期玩家数据(change);
	}
	std::int64_t copper() const { return saves->获取长期玩家数据().渡鸦铜币数量; }
	std::vector<std::string> files_in_saves() const {
		std::vector<std::string> names;
		disk.list("saves", names);
		return names;
	}
	进入战斗结果 prepare_run(Id difficulty = "normal", const std::vector<Id>& party = {Id("warrior_1")}) {
		EventDifficultyProfileData profile;
		profile.set_path("objects/难度/x");
		profile.难度标识 = difficulty;
		profile.出战人数 = difficulty == "duo" ? 2 : 1;
		return saves->准备开始新本局(&profile, party);
	}
	void start_run() {
		ASSERT_TRUE(prepare_run());
		saves->确认恢复完成(true);
	}
};

using Texts = std::vector<std::string>;

// By default a checkpoint that is accepted: version 4, 25 backpack cells and the warrior. The
// arguments let a test spoil one part at a time.
Value snapshot(int version = 4, std::size_t cells = 25,
               Value::List heroes = {Value::Dict{{"character_id", "warrior_1"}}}) {
	return Value::Dict{
	    {"save_version", version},
	    {"event_system",
	     Value::Dict{{"difficulty_id", "normal"}, {"next_event_index", 3}, {"sequence_paths", Value::List{"a", "b"}}}},
	    {"inventory", Value::Dict{{"normal_slots", Value::List(cells, Value::Dict())}}},
	    {"characters", heroes}};
}
}

// --- Profile

TEST_F(SaveTest, a_profile_write_keeps_what_it_does_not_name) {
	EXPECT_EQ(saves->获取长期玩家数据(), 长期玩家数据());
	EXPECT_TRUE(files_in_saves().empty());
	长期玩家数据改动 change;
	change.奇迹晶石数量 = 5;
	change.商品等级 = {{"growth_trade_cart", 2}};
	change.贸易小车开始时间戳 = 77;
	change.每日任务 = 每日任务数据{"2026-10-01", {1, 2, 0}, {true, false, false}, {"a", "b"}};
	ASSERT_TRUE(saves->保存长期玩家数据(change));
	EXPECT_EQ(files_in_saves(), Texts{"profile_v1.sav"});
	ASSERT_TRUE(earn(100));
	ASSERT_TRUE(saves->保存圣女祈福冷却(30));
	ASSERT_TRUE(saves->标记序章已播放());
	EXPECT_EQ(saves->记录本局通关().clear_count, 1);
	auto before = saves->获取长期玩家数据();
	restart();
	EXPECT_EQ(saves->获取长期玩家数据(), before);
	EXPECT_EQ(before.渡鸦铜币数量, 100);
	EXPECT_EQ(before.奇迹晶石数量, 5);
	EXPECT_EQ(before.圣女祈福冷却剩余秒数, 30);
	EXPECT_EQ(before.每日任务, change.每日任务);
	EXPECT_TRUE(saves->是否已播放序章());
	EXPECT_FALSE(saves->是否已展示评价提醒());
	EXPECT_EQ(saves->获取通关次数(), 1);
}

TEST_F(SaveTest, any_stored_profile_is_completed_and_keeps_what_is_unknown) {
	Value::Dict content{
	    {"unlocked_shop_item_ids", Value::List{" b", "a", "a", ""}},
	    {"shop_item_levels", Value::Dict{{"c", 2}, {"a", 0}}},
	    {"daily_chest_claim_count", 4},
	    {"shop_refresh_ticket_count", -3},
	    {"play_day_dates", Value::List{"2026-9-7", " 2026-09-07", "2026-09-05", "2026-10-02", "2026-09-31", "x", 5}},
	    {"settled_run_reward_ids", Value::List{"2-2", " 1-1 ", "2-2"}},
	    {"saint_blessing_ready_unix", october_2026 + 100},
	    {"daily_tasks", "nonsense"},
	    {"from_later", 1}};
	put(profile, "profile",
	    Value::Dict{
	        {"save_version", 12},
	        {"from_later", Value::List{1, 2.5}},
	        {"permanent_content", std::move(content)},
	        {"meta_currencies", Value::Dict{{"raven_copper", 1e300}, {"miracle_crystal", 8.0}, {"shells", 3}}}});
	restart();
	auto data = saves->获取长期玩家数据();
	// An item in the unlocked list without a level gets 1, and level 0 is raised to 1, while c
	// keeps its 2. Names are trimmed, and doubles and empty ones dropped.
	EXPECT_EQ(data.商品等级, (std::map<Id, std::int64_t>{{"a", 1}, {"b", 1}, {"c", 2}}));
	EXPECT_EQ(data.每日宝箱已领取次数, 3);
	EXPECT_EQ(data.商店刷新券数量, 0);
	// 2026-9-7 and the one with a space become the same date. Of the four different dates the
	// three latest remain, in order.
	EXPECT_EQ(data.已游玩日期列表, (Texts{"2026-09-07", "2026-09-31", "2026-10-02"}));
	EXPECT_EQ(data.已结算本局奖励标识, (Texts{"1-1", "2-2"}));
	EXPECT_EQ(data.圣女祈福冷却剩余秒数, 100);
	EXPECT_EQ(data.每日任务, 每日任务数据());
	// 1e300 doesn't fit into the integer and is read as 0, whereas 8.0 is a whole number and
	// counts.
	EXPECT_EQ(data.渡鸦铜币数量, 0);
	EXPECT_EQ(data.奇迹晶石数量, 8);

	ASSERT_TRUE(earn(1));
	auto stored = 存档记录::解码(disk.read(profile).bytes, "profile").记录.载荷;
	// The write puts its own version in place of the 12 it has read. Entries it doesn't know
	// survive at each level.
	EXPECT_EQ(stored["save_version"], Value(10));
	EXPECT_EQ(stored["from_later"], Value(Value::List{1, 2.5}));
	EXPECT_EQ(stored["meta_currencies"]["shells"], Value(3));
	EXPECT_EQ(stored["permanent_content"]["from_later"], Value(1));
	EXPECT_EQ(stored["permanent_content"]["unlocked_shop_item_ids"], Value(Value::List{"a", "b", "c"}));
	EXPECT_TRUE(stored["permanent_content"]["saint_blessing_ready_unix"].is_null());
}

TEST_F(SaveTest, a_wrong_change_is_refused_whole) {
	struct Case {
		const char* reason;
		void (*set)(长期玩家数据改动&);
	};
	for (auto& [reason, set] : std::initializer_list<Case>{
	         {"invalid_currency_amount", [](auto& change) { change.奇迹晶石数量 = -1; }},
	         {"invalid_refresh_count", [](auto& change) { change.积累刷新次数 = -1; }},
	         {"invalid_refresh_count", [](auto& change) { change.已用刷新次数 = -1; }},
	         {"invalid_daily_chest_claim_count", [](auto& change) { change.每日宝箱已领取次数 = 4; }},
	         {"invalid_daily_gem_claim_count", [](auto& change) { change.每日奇迹宝石已领取次数 = 6; }},
	         {"invalid_refresh_ticket_purchase_count", [](auto& change) { change.商店刷新券广告购买次数 = -1; }},
	         {"invalid_blessing_cooldown", [](auto& change) { change.圣女祈福冷却剩余秒数 = -1; }},
	         {"invalid_daily_tasks", [](auto& change) {
		          // One Boss is counted but no Boss key is given, and the two must agree.
		          change.每日任务 = 每日任务数据{"2026-10-01", {0, 1, 0}};
	          }}}) {
		长期玩家数据改动 change;
		// A good amount goes with each wrong field. If the change were applied in part, the copper
		// would be 9.
		change.渡鸦铜币数量 = 9;
		set(change);
		EXPECT_EQ(saves->保存长期玩家数据(change).reason.text(), reason);
	}
	EXPECT_EQ(copper(), 0);
	EXPECT_TRUE(files_in_saves().empty());
}

TEST_F(SaveTest, after_a_failed_write_flags_stay_and_currencies_do_not) {
	LogCapture log;
	fail(Files::Operation::Write);
	EXPECT_FALSE(saves->标记序章已播放());
	EXPECT_FALSE(saves->标记事件难度已通关("normal"));
	EXPECT_FALSE(saves->标记魔法栏提醒已展示());
	EXPECT_FALSE(earn(5));
	// The prologue and the victory are remembered although their write failed, so this session
	// goes on as if they were stored. The reminder and the copper fall back to what they were
	// before.
	EXPECT_TRUE(saves->是否已播放序章());
	EXPECT_TRUE(saves->是否已通关事件难度("normal"));
	EXPECT_FALSE(saves->是否已展示魔法栏提醒());
	EXPECT_EQ(copper(), 0);

	tree->files().fault = nullptr;
	auto again = saves->标记事件难度已通关("normal"); // the game already knows of this victory, but stores it only now
	EXPECT_TRUE(again && again.already_cleared);
	restart();
	EXPECT_TRUE(saves->是否已播放序章());
	EXPECT_TRUE(saves->是否已通关事件难度("normal"));
}

TEST_F(SaveTest, a_victory_and_its_payment_are_one_write) {
	int writes = 0;
	tree->files().fault = [&](Files::Operation asked, std::string_view) {
		writes += asked == Files::Operation::Write;
		return FileError::None;
	};
	saves->一并写入([this] {
		saves->记录本局通关();
		saves->标记事件难度已通关("normal");
		saves->保存圣女祈福冷却(30);
		// Inside 一并写入 a change reports success at once, and the file is written a single time for
		// the whole block.
		EXPECT_TRUE(earn(5));
	});
	EXPECT_EQ(writes, 1);
	saves->一并写入([this] { saves->记录本局通关(); }); // a write that doesn't change the copper
	EXPECT_EQ(writes, 2);
	restart();
	EXPECT_TRUE(saves->是否已通关事件难度("normal"));
	EXPECT_EQ(saves->获取通关次数(), 2);
	EXPECT_EQ(copper(), 5);
	EXPECT_EQ(saves->获取长期玩家数据().圣女祈福冷却剩余秒数, 30);
}

// --- Damaged files

TEST_F(SaveTest, a_profile_that_does_not_read_is_set_aside_before_the_first_write) {
	LogCapture log;
	using Operation = Files::Operation;
	// A readable file of another format version is treated like damage, and its bytes must be kept
	// just the same.
	auto from_later = write_cbor(Value::Dict{{"format_version", 2}});
	struct Case {
		const char* what;
		bool live_bad, backup_bad;
		std::int64_t copper;
	};
	// After earn(1) and earn(2) the live file holds 2 and the backup 1. That gives the expected
	// copper: 1 without the live file, 2 without the backup and 0 without either.
	for (auto& [what, live_bad, backup_bad, expected] : std::initializer_list<Case>{
	         {"only the live file", true, false, 1}, {"only the backup", false, true, 2}, {"both", true, true, 0}}) {
		SCOPED_TRACE(what);
		std::filesystem::remove_all(folder.path);
		restart();
		ASSERT_TRUE(earn(1) && earn(2));
		EXPECT_EQ(saves->取出档案提醒(), "");
		if (live_bad) disk.write(profile, from_later);
		if (backup_bad) disk.write(profile_backup, "damaged");
		restart();
		EXPECT_EQ(copper(), expected);
		EXPECT_NE(saves->取出档案提醒(), "");
		EXPECT_EQ(saves->取出档案提醒(), "");
		for (int i = 3; i < 6; i++) ASSERT_TRUE(earn(i));
		restart();
		EXPECT_EQ(copper(), 5);
		EXPECT_EQ(saves->取出档案提醒(), "");
		EXPECT_EQ(disk.read("saves/profile_v1.sav.damaged-1").bytes, live_bad ? from_later : "");
		EXPECT_EQ(disk.read("saves/profile_v1.bak.damaged-1").bytes, backup_bad ? "damaged" : "");
	}

	// A good profile can't be read for a moment, so it counts as damaged. It must not be overwritten before it has been
	// set aside.
	auto good = disk.read(profile).bytes;
	restart([](Operation operation, std::string_view path) {
		return operation == Operation::Read && path == profile ? FileError::Broken : FileError::None;
	});
	tree->files().fault = nullptr;
	// A damaged file is set aside by renaming it. If that fails, the write has to be refused,
	// since it would replace the good profile.
	fail(Operation::Rename);
	EXPECT_EQ(earn(9).reason, Id("set_aside_failed"));
	EXPECT_EQ(disk.read(profile).bytes, good);
	tree->files().fault = nullptr;
	ASSERT_TRUE(earn(9));
	// The number 1 is taken by the file from the last round above, so the next free one is used.
	EXPECT_EQ(disk.read("saves/profile_v1.sav.damaged-2").bytes, good);
}

TEST_F(SaveTest, every_flipped_bit_and_every_cut_is_damage_and_costs_nothing_else) {
	LogCapture log;
	struct Case {
		Id kind;
		const char *live, *backup;
		Value payload;
	};
	Value small_run =
	    Value::Dict{{"save_version", 4}, {"event_system", Value::Dict{{"next_event_index", 1}}}, {"health", 12.5}};
	for (auto& [kind, live, backup, payload] :
	     {Case{"profile", profile, profile_backup, 长期档案内容().导出()}, Case{"run", run, run_backup, small_run}}) {
		// The backup carries another run id than the live record, which shows later from which
		// file a record was read.
		put(backup, kind, payload, "before");
		auto old = disk.read(backup).bytes;
		std::string sound = 存档记录{kind, "now", 8, 6, payload}.编码();
		存档文件 file(disk, kind, live, "saves/none.tmp");
		auto falls_back = [&](std::string_view bytes) {
			disk.write(live, bytes, Flush::Later);
			auto read = file.读取();
			return read && read.used_backup && read.记录.对局标识 == "before";
		};
		ASSERT_FALSE(falls_back(sound));
		for (std::size_t bit = 0; bit < sound.size() * 8; bit++) {
			auto damaged = sound;
			// Shifting binds tighter than ^, so a single bit changes: bit 13 is in byte 1, and the
			// mask is 1 << 5, which is 32.
			damaged[bit / 8] = char(damaged[bit / 8] ^ 1 << bit % 8);
			ASSERT_FALSE(存档记录::解码(damaged, kind)) << "bit " << bit;
			// Each flipped bit is decoded in memory; the way through the files is tried for one in
			// 61. As 61 is odd, the tried bits fall on different places within their bytes.
			if (bit % 61 == 0) ASSERT_TRUE(falls_back(damaged)) << "bit " << bit;
		}
		for (std::size_t size = 0; size < sound.size(); size++)
			ASSERT_TRUE(falls_back(std::string_view(sound).substr(0, size))) << size;
		// The next write may overwrite the damaged file, but not the good one.
		ASSERT_TRUE(file.写入({kind, "next", 9, 7, payload}));
		EXPECT_EQ(file.读取().记录.对局标识, "next");
		// The damaged live file must not become the backup, or the write would destroy the last
		// good record.
		EXPECT_EQ(disk.read(backup).bytes, old);
	}
}

TEST_F(SaveTest, a_write_that_fails_anywhere_leaves_the_save_before_it) {
	LogCapture log;
	// `failing` is the place of the file operation that fails, counted from 0. With 2, the first
	// two succeed and the third reports a full disk.
	for (int failing = 0; failing < 4; failing++) {
		SCOPED_TRACE(failing);
		ASSERT_TRUE(earn(1) && earn(2));
		int operation = 0;
		tree->files().fault = [&](Files::Operation, std::string_view) {
			return operation++ == failing ? FileError::Full : FileError::None;
		};
		EXPECT_FALSE(earn(3));
		// Shows that the write got as far as the failing operation. Otherwise the round would
		// prove nothing.
		EXPECT_GT(operation, failing);
		restart();
		EXPECT_EQ(copper(), 2);
	}
}

TEST_F(SaveTest, the_last_sound_copy_is_never_overwritten) {
	LogCapture log;
	// A power cut may damage a file that was written without waiting for the disk. Everything written before must
	// survive.
	ASSERT_TRUE(earn(1) && earn(2));
	// These writes don't wait for the disk, unlike those of the copper. When several follow each
	// other, the backup must remain the state that was waited for, so the emptied live file costs
	// the cooldown but not the 2 copper.
	for (int seconds : {30, 20, 10}) ASSERT_TRUE(saves->保存圣女祈福冷却(seconds));
	disk.write(profile, "");
	restart();
	EXPECT_EQ(copper(), 2);
	// A restart of the game doesn't make sure that earlier writes have reached the disk.
	for (int seconds : {30, 20}) {
		ASSERT_TRUE(saves->保存圣女祈福冷却(seconds));
		restart();
	}
	for (int seconds : {9, 8, 7}) ASSERT_TRUE(saves->保存圣女祈福冷却(seconds));
	disk.write(profile, "");
	restart();
	// The first write after the restart has become the backup, and the two after it have left it
	// there. The lost live file costs 8 and 7, not 9.
	EXPECT_EQ(saves->获取长期玩家数据().圣女祈福冷却剩余秒数, 9);

	// After a crash, the temporary file may be the only good one. It isn't overwritten until its content has been saved
	// elsewhere.
	ASSERT_EQ(disk.rename(profile_backup, "saves/profile_v1.sav.tmp"), FileError::None);
	disk.remove(profile);
	restart();
	EXPECT_EQ(copper(), 2);
	// Opening the temporary file for a new write would destroy the only copy, so a failure here
	// shows whether its content was saved elsewhere first.
	fail(Files::Operation::Write);
	EXPECT_FALSE(earn(3));
	restart();
	EXPECT_EQ(copper(), 2);
}

// As by a clean-up tool. Later, a power cut damages the file that was written without waiting for the disk.
TEST_F(SaveTest, goes_on_when_files_vanish_while_the_game_runs) {
	LogCapture log;
	auto vanish = [&](const char* path) { std::filesystem::remove_all(disk.absolute(path)); };
	for (const char* path : {profile, profile_backup, "saves"})
		for (bool waited : {true, false}) {
			SCOPED_TRACE(path + std::string(waited ? " after a write that waited" : ""));
			ASSERT_TRUE(earn(1) && earn(2));
			if (!waited) ASSERT_TRUE(saves->保存圣女祈福冷却(30));
			vanish(path);
			// These writes must make the missing file or folder anew and secure a copy that the
			// next line can't harm, since the live file is emptied before the restart.
			for (int seconds : {20, 10}) EXPECT_TRUE(saves->保存圣女祈福冷却(seconds));
			disk.write(profile, "");
			restart();
			EXPECT_EQ(copper(), 2);
		}

	// The next write would set this damaged file aside.
	vanish(profile);
	// Setting aside a file that is gone must count as done, not as a failure that stops the write.
	EXPECT_TRUE(earn(3));
	// The next write would keep this file, since it is the only one left.
	constexpr const char* temporary = "saves/profile_v1.sav.tmp";
	disk.rename(profile, temporary);
	vanish(profile_backup);
	restart();
	vanish(temporary);
	EXPECT_TRUE(earn(4));

	start_run();
	ASSERT_TRUE(saves->写入本局检查点(snapshot()));
	EXPECT_TRUE(saves->是否存在可继续本局());
	vanish(run);
	// The order matters: 是否存在可继续本局 reads the file once between changes, so the attempt to continue
	// comes first and finds the loss.
	EXPECT_FALSE(saves->准备继续本局() || saves->是否存在可继续本局());
}

TEST(SaveWriter, loses_nothing_when_it_is_killed) {
	auto tool = beside_program("kill_writes");
	ASSERT_TRUE(std::filesystem::exists(tool));
	TemporaryFolder folder;
	std::filesystem::create_directories(folder.path);
	EXPECT_EQ(std::system(("TMPDIR='" + folder.path + "' '" + tool + "' --rounds 50").c_str()), 0);
}

// --- Runs

TEST_F(SaveTest, a_run_is_continued_where_its_last_checkpoint_was_written) {
	EXPECT_FALSE(saves->是否存在可继续本局());
	EXPECT_EQ(saves->写入本局检查点(snapshot()).reason, Id("missing_run_id"));
	auto started = prepare_run();
	EXPECT_EQ(started.mode, Id("new"));
	EXPECT_TRUE(saves->是否等待战斗场景初始化());
	EXPECT_EQ(saves->获取新局准备数据().run_id, started.run_id);
	EXPECT_EQ(saves->写入本局检查点(snapshot()).checkpoint_serial, 1);
	saves->确认恢复完成(true);
	EXPECT_EQ(saves->获取本次进入模式(), Id("active"));
	EXPECT_EQ(saves->写入本局检查点(snapshot()).checkpoint_serial, 2);

	restart();
	auto summary = saves->获取本局存档摘要();
	EXPECT_TRUE(summary && summary.run_id == started.run_id && summary.difficulty_id == "normal");
	EXPECT_TRUE(summary.next_event_index == 3 && summary.event_count == 2 && summary.saved_unix_time == october_2026);
	auto continued = saves->准备继续本局();
	EXPECT_TRUE(continued && continued.mode == "restore" && continued.run_id == started.run_id);
	EXPECT_EQ(saves->获取待恢复快照(), snapshot());
	saves->确认恢复完成(true);
	EXPECT_TRUE(saves->获取待恢复快照().is_null());
	// Counting goes on from the stored 2, so a later checkpoint has a higher number even after a
	// restart.
	EXPECT_EQ(saves->写入本局检查点(snapshot()).checkpoint_serial, 3);

	EXPECT_TRUE(saves->清除本局存档("confirmed_overwrite"));
	EXPECT_FALSE(saves->是否存在可继续本局());
	EXPECT_TRUE(files_in_saves().empty());
	EXPECT_TRUE(saves->获取本次进入模式().empty() && saves->获取当前对局标识().empty());
}

TEST_F(SaveTest, a_checkpoint_without_a_run_id_gets_one) {
	put(run, "run", snapshot(), " ");
	ASSERT_TRUE(saves->准备继续本局());
	saves->确认恢复完成(true);
	auto id = saves->获取当前对局标识();
	EXPECT_GT(id.size(), 1u);
	ASSERT_TRUE(saves->准备继续本局());
	EXPECT_EQ(saves->获取当前对局标识(), id) << "the same each time, or it could be paid twice";
	saves->确认恢复完成(true);
	EXPECT_TRUE(saves->写入本局检查点(snapshot()));
	EXPECT_EQ(saves->获取本局存档摘要().run_id, id);
}

TEST_F(SaveTest, a_snapshot_with_no_number_in_it_is_refused_and_its_place_is_logged) {
	start_run();
	ASSERT_TRUE(saves->写入本局检查点(snapshot()));
	for (double bad : {std::numeric_limits<double>::quiet_NaN(), std::numeric_limits<double>::infinity()}) {
		LogCapture log;
		auto hero = Value::Dict{{"character_id", "warrior_1"}, {"resources", Value::Dict{{"health", bad}}}};
		EXPECT_EQ(saves->写入本局检查点(snapshot(4, 25, {hero})).reason, Id("unsafe_payload"));
		EXPECT_TRUE(log.has(LogLevel::Error, "characters/0/resources/health"));
	}
	// A refused snapshot neither replaces the checkpoint nor uses up a number.
	EXPECT_EQ(saves->获取本局存档摘要().checkpoint_serial, 1);
	EXPECT_TRUE(saves->准备继续本局());
}

TEST_F(SaveTest, the_saved_run_is_read_only_after_a_change) {
	start_run();
	ASSERT_TRUE(saves->写入本局检查点(snapshot()));
	int reads = 0;
	tree->files().fault = [&](Files::Operation operation, std::string_view) {
		reads += operation == Files::Operation::Read;
		return FileError::None;
	};
	for (int i = 0; i < 10; i++) EXPECT_TRUE(saves->是否存在可继续本局());
	// The first question reads the file, the other nine are answered from memory.
	EXPECT_EQ(reads, 1);
}

TEST_F(SaveTest, the_checkpoint_of_a_settled_run_is_deleted_and_its_id_is_not_used_again) {
	start_run();
	auto settled = saves->获取当前对局标识();
	ASSERT_TRUE(saves->写入本局检查点(snapshot()));
	EXPECT_TRUE(saves->是否存在可继续本局());
	长期玩家数据改动 change;
	change.已结算本局奖励标识 = {settled};
	ASSERT_TRUE(saves->保存长期玩家数据(change));

	// The clock stands still, so the new run begins at the same time as the last one. It must still get another id.
	start_run();
	EXPECT_NE(saves->获取当前对局标识(), settled);
	EXPECT_FALSE(saves->是否存在可继续本局());
	EXPECT_FALSE(disk.exists(run));
	EXPECT_EQ(saves->获取本次进入模式(), Id("active")); // the new run goes on
}

TEST_F(SaveTest, a_settled_checkpoint_that_cannot_be_deleted_is_found_once) {
	LogCapture log;
	start_run();
	ASSERT_TRUE(saves->写入本局检查点(snapshot()));
	长期玩家数据改动 change;
	change.已结算本局奖励标识 = {saves->获取当前对局标识()};
	ASSERT_TRUE(saves->保存长期玩家数据(change));
	restart();
	fail(Files::Operation::Remove);
	// Limits the listener: if each check announced a change, the check inside the listener would
	// set off the next one without end. The file can't be deleted, so the manager has to remember
	// that this checkpoint is settled.
	int told = 0;
	// Like a menu, this listener checks after each change whether there is a run to continue.
	saves->本局存档变化.connect(*saves, [&] { ASSERT_TRUE(++told < 9 && !saves->是否存在可继续本局()); });
	EXPECT_FALSE(saves->是否存在可继续本局());
	EXPECT_EQ(saves->准备继续本局().reason, Id("run_already_settled"));
	EXPECT_EQ(told, 2);
}

TEST_F(SaveTest, a_run_that_is_over_and_paid_leaves_no_checkpoint) {
	class Statistics : public Node, public 本局结算 {
	public:
		bool paid = false;
		bool 本局永久货币是否已结算成功() const override { return paid; }
	};
	auto& statistics = tree->root().make_child<Statistics>("Global_stats");
	// The node `saves` connects to the statistics only when it enters the tree, so it has to enter again.
	tree->root().add(saves->detach());
	tree->frame(0);
	start_run();
	ASSERT_TRUE(saves->写入本局检查点(snapshot()));
	// Over but not yet paid: the checkpoint has to stay. The payment's signal completes the pair
	// and removes it, although `paid` stays false in this test.
	statistics.本局统计已结算(0, 60.0, 5);
	EXPECT_TRUE(saves->是否存在可继续本局());
	statistics.本局永久货币结算完成(3, 0);
	EXPECT_FALSE(saves->是否存在可继续本局());
}

TEST_F(SaveTest, only_a_fitting_party_begins_a_run) {
	class Player : public Node, public 角色解锁情况 {
	public:
		bool unlocked = false;
		bool 是否角色已解锁(Id) const override { return unlocked; }
	};
	auto start = [&](Id difficulty, std::vector<Id> party) { return prepare_run(difficulty, party).reason; };
	Id warrior = "warrior_1", ranger = "ranger_1", duo = "duo";
	EXPECT_EQ(saves->准备开始新本局(nullptr).reason, Id("invalid_difficulty_profile"));
	EXPECT_EQ(start("normal", {}), Id("invalid_deployment"));
	// The warrior must come first in a new party; it isn't enough that he takes part.
	EXPECT_EQ(start("normal", {ranger, warrior}), Id("warrior_required"));
	EXPECT_EQ(start("normal", {warrior, warrior}), Id("invalid_deployment"));
	EXPECT_EQ(start(duo, {warrior}), Id("difficulty_party_mismatch"));
	// Without PlayerData nobody can tell whether the ranger is unlocked, so the start is refused
	// instead of allowed.
	EXPECT_EQ(start(duo, {warrior, ranger}), Id("missing_player_data"));
	auto& player = tree->root().make_child<Player>("PlayerData");
	EXPECT_EQ(start(duo, {warrior, ranger}), Id("character_locked"));
	EXPECT_TRUE(saves->获取本次进入模式().empty());
	player.unlocked = true;
	EXPECT_EQ(start("normal", {warrior, ranger}), Id("difficulty_party_mismatch"));
	EXPECT_EQ(start(duo, {warrior, ranger}), Id(""));
}

TEST(RunPayload, older_versions_end_with_25_backpack_cells) {
	struct Case {
		int version;
		std::size_t cells;
		const char* reason;
	};
	for (auto [version, cells, reason] :
	     {Case{1, 12, ""}, Case{2, 0, ""}, Case{3, 20, ""}, Case{4, 25, ""},
	      Case{3, 22, "inventory_slot_count_mismatch"}, Case{4, 20, "inventory_slot_count_mismatch"},
	      Case{5, 25, "newer_save_version"}, Case{0, 25, "missing_migrator"}}) {
		// Changes the payload in place. The count of cells is checked by version: 20 in version 3
		// grows to 25, whereas 22 is refused.
		auto payload = snapshot(version, cells);
		EXPECT_EQ(迁移本局载荷(payload).reason.text(), reason) << version << " with " << cells;
		if (*reason == 0) EXPECT_EQ(payload["inventory"]["normal_slots"].as_list()->size(), 25u);
		if (version == 1) EXPECT_TRUE(payload["battle_ui"].as_dict());
	}
	Value beyond = Value::Dict{{"save_version", 1e300}};
	EXPECT_FALSE(迁移本局载荷(beyond));
}

TEST(RunPayload, only_known_heroes_with_the_warrior_are_restored) {
	auto hero = [](const char* id) { return Value(Value::Dict{{"character_id", id}}); };
	auto check = [](Value::List heroes) { return 校验待恢复队伍(snapshot(4, 25, std::move(heroes))).reason; };
	// Here the order is free, unlike in a new party.
	EXPECT_EQ(check({hero("ranger_1"), hero("warrior_1")}), Id(""));
	EXPECT_EQ(check({}), Id("invalid_character_list"));
	EXPECT_EQ(check({5}), Id("invalid_character_save"));
	EXPECT_EQ(check({hero("warrior_1"), hero("warrior_1")}), Id("invalid_character_id"));
	EXPECT_EQ(check({hero("warrior_1"), hero("mage_1")}), Id("unknown_character_id"));
	EXPECT_EQ(check({hero("ranger_1")}), Id("warrior_required"));
}

TEST_F(SaveTest, slots_hold_runs_beside_the_checkpoint) {
	start_run();
	ASSERT_TRUE(saves->写入本局检查点(snapshot()));
	EXPECT_EQ(saves->手动存档到槽位(4, snapshot()).reason, Id("invalid_slot"));
	EXPECT_FALSE(saves->槽位是否存在(2));
	ASSERT_TRUE(saves->手动存档到槽位(2, snapshot()));
	saves->清除本局存档("confirmed_overwrite");
	EXPECT_TRUE(saves->槽位是否存在(2));
	// Slots and the checkpoint share one count: the checkpoint took 1, the slot 2.
	EXPECT_EQ(saves->准备从槽位恢复(2).checkpoint_serial, 2);

	std::string told;
	saves->本局存档读取失败.connect(*saves, [&](Id, const std::string& message) { told = message; });
	EXPECT_EQ(saves->准备从槽位恢复(1).reason, Id("missing_or_corrupt_save"));
	EXPECT_EQ(told, "无法读取槽位存档");
	// A failed restore leaves the one prepared before in force.
	EXPECT_EQ(saves->获取本次进入模式(), Id("restore"));
}

TEST_F(SaveTest, a_run_from_a_slot_has_checkpoints_though_it_was_settled_since) {
	start_run();
	ASSERT_TRUE(saves->手动存档到槽位(1, snapshot()));
	长期玩家数据改动 change;
	// The run is paid after it was put into the slot. Once restored from there, it must get
	// checkpoints that last, instead of losing them as other settled runs do.
	change.已结算本局奖励标识 = {saves->获取当前对局标识()};
	ASSERT_TRUE(saves->保存长期玩家数据(change));
	ASSERT_TRUE(saves->准备从槽位恢复(1));
	saves->确认恢复完成(true);
	ASSERT_TRUE(saves->写入本局检查点(snapshot()));
	EXPECT_TRUE(saves->是否存在可继续本局());
	EXPECT_TRUE(saves->写入本局检查点(snapshot()));
}

// --- Daily tasks

TEST(DailyTasks, a_record_keeps_to_its_rules) {
	auto record = [](const char* date, Value boss, Value::List claimed, Value::List keys) {
		return Value(Value::Dict{{"date", date},
		                         {"progress", Value::Dict{{"challenge", 1}, {"boss", boss}, {"clear", 0}}},
		                         {"claimed", claimed},
		                         {"boss_keys", keys}});
	};
	EXPECT_EQ(每日任务数据::清理(record("2026-10-01", 2.0, {"challenge"}, {"a", "b"})),
	          (每日任务数据{"2026-10-01", {1, 2, 0}, {true, false, false}, {"a", "b"}}));
	EXPECT_TRUE(每日任务数据::验证(record("", 0, {}, {})));
	// The rules broken here include a Boss count that differs from the number of keys, a reward
	// claimed without progress or twice, a fourth Boss, a fraction, and a date that lacks its
	// zeros or is too old.
	for (auto& bad :
	     {record("2026-10-01", 1, {}, {}), record("2026-10-01", 0, {"clear"}, {}),
	      record("2026-10-01", 0, {"challenge", "challenge"}, {}), record("2026-10-01", 4, {}, {"a", "b", "c", "d"}),
	      record("2026-10-01", 1.5, {}, {"a"}), record("2026-9-6", 0, {}, {}), record("1999-10-01", 0, {}, {}),
	      record("2026-10-01", 2, {}, {"a", "a"}), Value(Value::List{})}) {
		EXPECT_FALSE(每日任务数据::验证(bad));
		EXPECT_EQ(每日任务数据::清理(bad), 每日任务数据());
	}
}

TEST(DailyTasks, two_records_of_one_day_are_merged) {
	每日任务数据 cloud{"2026-10-01", {0, 3, 1}, {false, true, false}, {"c", "d", "e"}},
	    local{"2026-10-01", {1, 2, 0}, {true, false, false}, {"a", "b"}};
	// The larger progress wins, and a claim in either record counts. Of the five Boss keys the
	// first three in order remain, as many as the progress of 3.
	EXPECT_EQ(每日任务数据::合并同日(cloud, local),
	          (每日任务数据{"2026-10-01", {1, 3, 1}, {true, true, false}, {"a", "b", "c"}}));
	local.日期 = "2026-10-02";
	// Records of different days are not mixed; here the first argument comes back as it is.
	EXPECT_EQ(每日任务数据::合并同日(cloud, local), cloud);
}
