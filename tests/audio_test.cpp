#include "code/audio/sound_entry.h"
#include "code/audio/sound_manager.h"
#include "code/事件系统/encounter_event_resource.h"
#include "code/事件系统/事件进程.h"
#include "code/核心/game.h"
#include "engine/ui/button.h"
#include "engine/ui/range.h"
#include "tests/kit.h"

namespace {
constexpr Id hit = "SFX_HIT_FLESH", magnet = "SFX_REWARD_MAGNET", forge = "SFX_FORGE_AMBIENT";

Res<Sound> beep(double seconds, Id path = {}) {
	auto effect = make_resource<SoundEffect>();
	effect.edit().layers = {{.attack = 0, .decay = seconds}};
	effect.edit().set_path(path);
	return effect;
}

class AudioTest : public testing::Test {
protected:
	TestTree tree;
	SoundManager* manager = nullptr;

	void start() { manager = &tree.root().make_child<SoundManager>("SoundManager"); }
	const SoundState& last() { return tree.sounds().back().state; }
	int played() { return int(tree.sounds().size()); }
};

class EffectTest : public AudioTest {
protected:
	EffectTest() { start(); }
};
}

TEST_F(EffectTest, every_id_of_the_game_has_a_sound) {
	LogCapture log;
	for (auto& ids : {manager->获取P0音效标识(), manager->获取P0背景音乐标识()})
		for (Id id : ids) EXPECT_TRUE(manager->play_sfx(id)) << id.text();
	EXPECT_GE(manager->获取P0音效标识().size(), 119u);
	EXPECT_TRUE(log.lines().empty());
}

TEST_F(EffectTest, an_id_is_not_repeated_within_its_interval) {
	struct Case {
		int at, interval;
		bool plays;
	};
	int now = 0;
	for (auto [at, interval, plays] : {Case{0, 80, true},
	                                   {50, 80, false},
	                                   {50, 0, true},
	                                   {50, 40, true},
	                                   {80, 40, false},
	                                   {80, 30, true},
	                                   {170, 80, true}}) {
		tree.clock().advance((at - now) / 1000.0);
		now = at;
		EXPECT_EQ(manager->play_sfx(hit, 0, 0, interval) != nullptr, plays) << at << " ms, every " << interval;
	}
	// The minimum interval between two sounds counts for `play_sfx` and `play_sfx_at` together.
	EXPECT_FALSE(manager->play_sfx_at(hit, {}, 0, 0, 80));
	EXPECT_TRUE(manager->play_sfx_at(forge, {}, 0, 0, 80));
}

TEST_F(EffectTest, volume_and_pitch_come_from_caller_and_entry) {
	auto entry = make_resource<SoundEntry>();
	entry.edit().随机变体文件 = {beep(1), nullptr};
	entry.edit().默认音量分贝 = -4;
	entry.edit().默认随机音高范围 = 0.1;
	tree.resources().add("声音表/X", entry);
	struct Case {
		double asked, range;
	};
	for (auto [asked, range] : {Case{0, 0.1}, {0.3, 0.3}, {2, 0.95}}) {
		double low = 9, high = 0;
		for (int i = 0; i < 200; i++) {
			manager->play_sfx("X", -2, asked);
			low = std::min(low, last().pitch);
			high = std::max(high, last().pitch);
		}
		EXPECT_NEAR(low, 1 - range, range / 10);
		EXPECT_NEAR(high, 1 + range, range / 10);
	}
	EXPECT_DOUBLE_EQ(last().volume, -6);
	EXPECT_EQ(last().bus, Id("SFX"));
}

TEST_F(EffectTest, pools_take_over_their_first_player_and_some_ids_are_capped) {
	manager->注册运行时音频(magnet, beep(1));
	manager->注册运行时音频(hit, beep(3));
	std::vector<SoundNode2D*> players;
	for (int i = 0; i < 10; i++) players.push_back(manager->play_sfx_at(magnet, {double(i), 0}));
	EXPECT_FALSE(manager->play_sfx_at(magnet, {}, 0, 0, 500));
	tree.step(0.4);
	players[3]->stop();
	// The last attempt to play this sound was 400 ms ago. This call asks for an interval of 500 ms, so it is refused.
	EXPECT_FALSE(manager->play_sfx_at(magnet, {}, 0, 0, 500));
	EXPECT_EQ(manager->play_sfx_at(magnet, {}), players[3]);
	for (int i = 10; i < 28; i++) EXPECT_TRUE(manager->play_sfx_at(hit, {}));
	EXPECT_FALSE(manager->play_sfx_at(magnet, {}));
	// All 28 players are busy, so the one that started first is reused.
	EXPECT_EQ(manager->play_sfx_at(hit, {7, 8}), players[0]);
	EXPECT_EQ(players[0]->world_position(), Vec2(7, 8));
	EXPECT_EQ(tree.sound().voice_count(), 28);
	EXPECT_TRUE(manager->play_sfx_at(magnet, {})); // at most ten of these play at once, and one was just cut off
}

TEST_F(EffectTest, what_has_no_sound_is_told_once_and_skipped) {
	LogCapture log;
	tree.resources().add("声音表/EMPTY", make_resource<SoundEntry>());
	for (int i = 0; i < 3; i++)
		for (Id id : {Id("EMPTY"), Id("UNKNOWN"), Id()}) EXPECT_FALSE(manager->play_sfx(id));
	EXPECT_FALSE(manager->play_bgm("BGM_UNKNOWN"));
	EXPECT_TRUE(log.has(LogLevel::Warning, "[SoundManager] 音效占位尚未填充：EMPTY"));
	EXPECT_TRUE(log.has(LogLevel::Warning, "SFX:UNKNOWN"));
	EXPECT_TRUE(log.has(LogLevel::Warning, "[SoundManager] 背景音乐占位尚未填充：BGM_UNKNOWN"));
	EXPECT_EQ(log.count(LogLevel::Warning), 6);
	manager->注册运行时音频("UNKNOWN", beep(1));
	EXPECT_TRUE(manager->play_sfx("UNKNOWN"));
	manager->注册运行时音频("UNKNOWN", nullptr);
	EXPECT_FALSE(manager->play_sfx("UNKNOWN"));
	EXPECT_EQ(log.count(LogLevel::Warning), 7);
}

TEST_F(EffectTest, an_attached_sound_lives_with_its_owner) {
	manager->注册运行时音频(forge, beep(0.5));
	auto &owner = tree.root().make_child<Node2D>("owner"), &other = tree.root().make_child<Node2D>("other");
	Ref<SoundNode2D> loop = manager->play_sfx_attached(forge, owner, true),
	                 once = manager->play_sfx_attached(forge, owner),
	                 faded = manager->play_sfx_attached(forge, other, true);
	tree.step(1.2);
	EXPECT_FALSE(once);
	ASSERT_TRUE(loop && loop->playing());
	manager->stop_sfx_player(faded.get(), 0.5);
	tree.step(0.4);
	EXPECT_LT(faded->volume, -40);
	tree.step(0.2);
	EXPECT_FALSE(faded);
	owner.free_later();
	EXPECT_FALSE(manager->play_sfx_attached(forge, owner));
	tree.step(0.1);
	EXPECT_EQ(tree.sound().voice_count(), 0);
}

TEST_F(EffectTest, a_pooled_player_can_be_stopped_and_used_again) {
	manager->注册运行时音频(hit, beep(2));
	auto player = manager->play_sfx(hit);
	manager->stop_sfx_player(player, 0.5);
	tree.pause(); // the fade-out goes on in a pause
	tree.step(0.6);
	EXPECT_FALSE(player->playing());
	EXPECT_EQ(manager->play_sfx(hit), player);
	manager->stop_sfx_player(player, 0.5);
	// The last of these sounds reuses the player that is fading out.
	for (int i = 0; i < 20; i++) manager->play_sfx(hit);
	tree.step(1);
	EXPECT_TRUE(player->playing());
	EXPECT_EQ(player->volume, 0);
	manager->stop_sfx_player(player);
	EXPECT_FALSE(player->playing());
	manager->stop_sfx_player(nullptr);
}

TEST_F(AudioTest, buses_follow_the_settings) {
	auto& game = tree.root().make_child<Game>("Game");
	game.设置音乐音量(0.6);
	start();
	EXPECT_NEAR(tree.sound().bus_volume("BGM"), -4.44, 0.01);
	game.设置音乐音量(0);
	game.设置音效音量(0.5);
	EXPECT_TRUE(tree.sound().bus_muted("BGM"));
	EXPECT_NEAR(tree.sound().bus_volume("SFX"), -6.02, 0.01);
	game.设置音乐音量(1);
	EXPECT_FALSE(tree.sound().bus_muted("BGM"));
	EXPECT_NEAR(tree.sound().bus_volume("BGM"), 0, 0.01);
}

// --- Music

namespace {
class Course : public Node, public 事件进程 {
public:
	Id stage = "early";
	Res<EncounterEventResource> event;

	void begin(EventType type) {
		event = make_resource<EncounterEventResource>();
		event.edit().事件类型 = type;
		事件开始(*event);
	}
	void end() {
		事件完成(*event);
		event = nullptr;
	}
	Id 获取当前编排阶段标识() const override { return stage; }
	Res<EncounterEventResource> 获取当前事件资源() const override { return event; }
	bool 当前事件允许永久货币掉落() const override { return false; }
	bool 是否处于敌人已参战的事件() const override { return false; }
	Res<EventDifficultyProfileData> 获取当前难度事件配置() const override { return nullptr; }
	std::span<const Res<EventDifficultyProfileData>> 获取可用难度事件配置() const override { return {}; }
};

// Each piece of music lasts 10 s in these tests.
class MusicTest : public AudioTest {
protected:
	static constexpr double usual = -4; // decibels of all music in a battle
	Course& course = tree.root().make_child<Course>("Event_system");

	MusicTest() {
		start();
		for (const char* stage : {"EARLY", "EARLY_MID", "MID_LATE", "LATE"})
			for (const char* number : {"_1", "_2"}) {
				std::string id = std::string("BGM_BATTLE_") + stage + number;
				manager->注册运行时音频(Id(id), beep(10, Id(id)));
			}
	}
	std::string_view current() { return manager->获取当前背景音乐标识().text(); }
	// Returns a piece's volume in dB, or nothing if the piece is silent.
	std::optional<double> heard(std::string_view piece) {
		std::optional<double> volume;
		manager->each([&](Node& node) {
			auto player = dynamic_cast<SoundNode*>(&node);
			if (player && player->playing() && player->sound->path().text() == piece) volume = player->volume;
		});
		return volume;
	}
};
}

TEST_F(MusicTest, pieces_take_turns_with_a_silence_between_them) {
	manager->进入战斗场景();
	tree.step(1);
	EXPECT_EQ(played(), 0);
	course.begin(EventType::ENEMY);
	tree.set_speed(1.5); // the game's speed doesn't change music
	std::string heard;   // one digit per second: the number of the piece that plays
	tree.step(0.5);
	for (int second = 0; second < 80; second++, tree.step(1)) {
		heard += current().empty() ? '.' : current().back();
		if (second == 60) course.stage = "late", course.事件阶段开始(course.stage, 3);
	}
	std::string one = "1111111111........", two = "2222222222........", both = heard[0] == '1' ? one + two : two + one;
	EXPECT_EQ(heard.substr(0, 72), both + both);
	EXPECT_TRUE(current().starts_with("BGM_BATTLE_LATE_"));
	manager->退出战斗场景();
	tree.step(1);
	EXPECT_EQ(tree.sound().voice_count(), 0);
	course.begin(EventType::ENEMY);
	EXPECT_EQ(current(), "");
}

TEST_F(MusicTest, without_silences_it_still_waits_for_a_piece_that_can_be_played) {
	LogCapture log;
	for (std::string id : {"BGM_BATTLE_EARLY_1", "BGM_BATTLE_EARLY_2"}) {
		tree.resources().add(Id("声音表/" + id), make_resource<SoundEntry>());
		manager->注册运行时音频(Id(id), nullptr);
	}
	manager->刷新音频缓存();
	manager->曲间等待时间 = 0;
	manager->进入战斗场景();
	course.begin(EventType::ENEMY);
	EXPECT_EQ(current(), "");
	manager->注册运行时音频("BGM_BATTLE_EARLY_2", beep(10));
	tree.step(1.1);
	EXPECT_EQ(current(), "BGM_BATTLE_EARLY_2");
}

TEST_F(MusicTest, new_pieces_wait_for_a_fight_and_for_the_end_of_a_pause) {
	course.begin(EventType::ENEMY);
	manager->进入战斗场景(); // the battle's scene begins in the middle of a fight
	EXPECT_NE(current(), "");
	course.end();
	course.begin(EventType::TREASURE_CHEST);
	tree.step(30);
	EXPECT_EQ(current(), "");
	course.begin(EventType::ENEMY);
	EXPECT_NE(current(), "");
	tree.step(10.1);
	tree.pause();
	tree.step(10);
	EXPECT_EQ(current(), "");
	tree.pause(false);
	tree.step(0.1);
	EXPECT_NE(current(), "");
}

TEST_F(MusicTest, pauses_and_other_events_dim_it) {
	manager->进入战斗场景();
	course.begin(EventType::ENEMY);
	auto piece = std::string(current());
	EXPECT_EQ(heard(piece), -60);
	auto settles_at = [&](double dimmed) {
		tree.step(1);
		EXPECT_NEAR(heard(piece).value_or(-99), usual + dimmed, 0.01);
	};
	settles_at(0);
	tree.pause();
	settles_at(-4.44);
	course.begin(EventType::SHOP);
	settles_at(-1.94);
	tree.pause(false);
	settles_at(-1.94);
	course.end();
	settles_at(0);
}

TEST_F(MusicTest, one_piece_fades_into_the_other) {
	Id first = "BGM_BATTLE_LATE_1", second = "BGM_BATTLE_LATE_2";
	EXPECT_TRUE(manager->play_bgm(first, 0, -3));
	EXPECT_EQ(heard(first.text()), usual - 3);
	EXPECT_TRUE(manager->play_bgm(first));
	EXPECT_EQ(played(), 1);
	EXPECT_TRUE(manager->play_bgm(second));
	tree.step(0.4);
	EXPECT_NEAR(*heard(first.text()), -31.5, 3);
	EXPECT_NEAR(*heard(second.text()), -30, 3);
	tree.pause(); // a pause dims the new piece; the old one still fades out
	tree.step(0.5);
	EXPECT_FALSE(heard(first.text()));
	EXPECT_NEAR(*heard(second.text()), usual - 4.44, 0.01);
	LogCapture log;
	EXPECT_FALSE(manager->play_bgm("BGM_NONE"));
	EXPECT_EQ(current(), second.text());
	manager->stop_bgm();
	EXPECT_EQ(current(), "");
	tree.step(1);
	EXPECT_EQ(tree.sound().voice_count(), 0);
}

// --- Interface

TEST_F(AudioTest, buttons_and_sliders_are_heard) {
	auto& layer = tree.root().make_child<Layer>("screen");
	auto& panel = layer.make_child<Control>("panel");
	auto button = [&](Id name, double y) -> Button& {
		auto& made = panel.make_child<Button>(name);
		made.set_place({{0, y}, {100, 50}});
		return made;
	};
	Button &early = button("early", 0), &disabled = button("disabled", 100);
	start();
	Button& late = button("late", 200);
	disabled.set_disabled(true);
	auto& slider = panel.make_child<Slider>("slider");
	slider.set_place({{0, 300}, {300, 30}});
	tree.step(0.1);
	auto heard = [&](auto act) {
		tree.step(0.1);
		int before = played();
		act();
		return played() - before;
	};
	auto tap = [&](Control& control) { tree.tap(control.screen_rect().center()); };

	for (Button* b : {&early, &late}) EXPECT_EQ(heard([&] { tap(*b); }), 1) << b->name().text();
	EXPECT_DOUBLE_EQ(last().volume, -4);
	late.reparent(layer);
	late.pressed.connect(late, [this] { manager->play_通用按钮音效(); });
	EXPECT_EQ(heard([&] { late.press(); }), 1);
	EXPECT_EQ(heard([&] { tap(disabled), tap(disabled); }), 1);
	EXPECT_EQ(tree.sounds().back().sound->name(), "SFX_UI_DISABLED");
	int ticks = heard([&] { tree.drag({20, 315}, {280, 315}, 30); }); // a drag of half a second
	EXPECT_GE(ticks, 8);
	EXPECT_LE(ticks, 12);

	panel.store().set(按钮静音, true);
	EXPECT_EQ(heard([&] { tap(early); }), 0);
	EXPECT_EQ(heard([&] { tap(disabled); }), 1);
}
