/*
 * Tests sound from rendered samples up to the nodes of the scene tree. Effects, scores and music
 * streams are read or rendered directly and compared with worked-out numbers. The device tests
 * pass the time in by hand, in microseconds, and ask which voices still play and how loud they are
 * heard. The SoundPlayer_ tests run a whole tree on a recording device, so there the time moves
 * with the tree's steps, frames and clock.
 */
#include "engine/data/resources.h"
#include "engine/sound/music.h"
#include "engine/sound/player.h"
#include "engine/system/clock.h"
#include "engine/tree/tree.h"
#include <gtest/gtest.h>

namespace {
constexpr double second = 1e6;

// Without an attack the beep lasts as many seconds as its decay. Each call makes a new resource,
// and the device merges copies by resource, so two beeps of equal content stay separate.
Res<SoundEffect> beep(double seconds) {
	auto effect = make_resource<SoundEffect>();
	effect.edit().layers = {{.frequency = 880, .attack = 0, .decay = seconds}};
	return effect;
}

// Three entries of two beats each. The second one is the loop; the third one is played twice as fast.
Res<Music> tune() {
	// At tempo 60 with two rows per beat a row lasts 0.5 s and an entry of four rows 2 s. The
	// third entry takes 1 s. With the tail the piece lasts 2 + 2 + 1 + 0.5 = 5.5 s, and its loop
	// runs from 2 s to 4 s.
	auto music = make_resource<Music>();
	auto bell = make_resource<Instrument>();
	bell.edit().layers = {{.decay = 0.3}};
	Music& m = music.edit();
	m.tempo = 60;
	m.rows_per_beat = 2;
	m.tail = 0.5;
	m.tracks[Id("bell")].instrument = bell;
	m.tracks[Id("drum")].instrument = bell;
	m.patterns[Id("a")][Id("bell")] = "C4 . | F#4+Bb5! =";
	m.patterns[Id("b")][Id("drum")] = "x,";
	m.order = {"a b", "a", "@120 a"};
	m.loop_from = 1;
	m.loop_to = 2;
	return music;
}
}

TEST(Effect, is_balanced_free_of_clicks_and_varied) {
	auto effect = beep(0.3);
	SoundEffect& e = effect.edit();
	e.layers.push_back({.wave = Wave::Pink, .volume = 6, .start = 0.1, .decay = 0.1, .low_pass = 2000});
	e.space.echo = 0.4;
	e.loudness = -24;
	for (int variant : {0, 1}) {
		auto samples = render_effect(*effect, variant);
		EXPECT_NEAR(double(samples.size()) / sound_rate, effect->times().length, 0.001);
		EXPECT_NEAR(balanced_loudness(samples), -24, 0.1);
		EXPECT_LT(std::abs(samples.front()), 0.01f);
		EXPECT_LT(std::abs(samples.back()), 0.001f);
		EXPECT_EQ(samples, render_effect(*effect, variant));
	}
	EXPECT_NE(render_effect(*effect, 0), render_effect(*effect, 1));
	e.loudness = -6; // louder than this sound can become without distortion
	// minmax of a temporary returns copies, so both values outlive the samples. The higher peak
	// must stop at -3 dB.
	auto [low, high] = std::ranges::minmax(render_effect(*effect));
	EXPECT_NEAR(linear_to_db(std::max(-low, high)), -3, 0.01);
}

TEST(Effect, one_that_runs_on_has_no_seam) {
	auto effect = make_resource<SoundEffect>();
	effect.edit().layers = {{.wave = Wave::Brown, .attack = 0, .hold = 1, .decay = 0, .low_pass = 500}};
	effect.edit().loop = 0.2;
	auto samples = render_effect(*effect);
	float widest = 0;
	// A seam is a jump from the last sample back to the first. It may be as wide as the widest
	// step inside the noise, so the bound needs no fixed number.
	for (std::size_t i = 1; i < samples.size(); i++) widest = std::max(widest, std::abs(samples[i] - samples[i - 1]));
	EXPECT_LE(std::abs(samples.front() - samples.back()), widest);
}

TEST(Score, patterns_are_laid_out_in_order) {
	Score score = read_score(*tune());
	EXPECT_TRUE(score.errors.empty());
	ASSERT_EQ(score.rows.size(), 12u);
	EXPECT_EQ(score.rows[2].notes.size(), 2u); // the drum's short line starts again in every row
	// Pitches count in semitones from C4: F#4 is 6, and Bb5 is 12 + 10 = 22.
	EXPECT_EQ(score.rows[2].notes[0].pitches, (std::vector<double>{6, 22}));
	EXPECT_GT(score.rows[2].notes[0].volume, 0);
	ASSERT_EQ(score.rows[4].notes.size(), 2u); // the second entry has no drum
	EXPECT_TRUE(score.rows[4].notes[1].pitches.empty());
	// The third entry starts at 4 s with rows of 0.25 s, and row 9 is its second row.
	EXPECT_DOUBLE_EQ(score.rows[9].time, 4.25); // twice as quick from the third entry on
	EXPECT_DOUBLE_EQ(score.times.from, 2);
	EXPECT_DOUBLE_EQ(score.times.to, 4);
	EXPECT_DOUBLE_EQ(score.times.length, 5.5);
}

TEST(Score, mistakes_are_named) {
	auto music = tune();
	music.edit().patterns[Id("b")][Id("flute")] = "C4";
	music.edit().patterns[Id("b")][Id("drum")] = "H4";
	// One call must report all four mistakes, so reading goes on after each. The missing pattern c
	// is told before the bad note in b, because an entry's names are checked before its notes are
	// read.
	music.edit().order = {"b c", "@fast"};
	auto errors = read_score(*music).errors;
	ASSERT_EQ(errors.size(), 4u);
	EXPECT_EQ(errors[0], "no such track: flute");
	EXPECT_EQ(errors[1], "no such pattern: c");
	EXPECT_EQ(errors[2], "not a note: H4");
	EXPECT_EQ(errors[3], "not a tempo: @fast");
}

TEST(Score, all_music_of_the_game_can_be_read) {
	Resources resources(DataFile::of_program());
	int pieces = 0;
	for (Id path : resources.paths_in("声音")) {
		auto music = resources.load<Music>(path);
		if (!music) continue;
		pieces++;
		for (auto& error : read_score(*music).errors) ADD_FAILURE() << path.text() << ": " << error;
	}
	EXPECT_GT(pieces, 0);
}

TEST(MusicStream, loops_until_it_may_end) {
	auto music = tune();
	MusicStream stream(*music, true);
	std::vector<float> part(sound_rate * 2); // one second of stereo sound
	// Nine seconds exceed the 5.5 s of the piece, so sound in each part shows that the loop
	// repeats. The stream then stands (9 - 2) mod 2 = 1 s into its loop.
	for (int i = 0; i < 9; i++) {
		stream.render(part);
		EXPECT_GT(std::ranges::max(part), 0.05f) << i;
	}
	EXPECT_FALSE(stream.over());
	// The loop lasts 2 s and has just played for 1 s. Its second half still follows, and then the ending.
	stream.set_looping(false);
	stream.render(part);
	stream.render(part);
	EXPECT_FALSE(stream.over());
	// Only the tail of 0.5 s is left for this part. The other half must be filled with silence.
	stream.render(part);
	EXPECT_TRUE(stream.over());
	EXPECT_EQ(part.back(), 0.f);
}

TEST(SoundDevice, a_voice_lasts_as_long_as_it_would_be_heard) {
	SoundDevice device;
	device.tell_time(0);
	auto slow = device.start(beep(1), {.pitch = 0.5});
	auto held = device.start(beep(1), {.paused = true});
	auto endless = device.start(beep(1), {.looping = true});
	auto late = device.start(beep(1), {}, 0.8);
	device.tell_time(std::int64_t(0.5 * second));
	EXPECT_FALSE(device.playing(late));
	device.tell_time(std::int64_t(1.9 * second));
	EXPECT_TRUE(device.playing(slow));
	EXPECT_NEAR(device.position(endless), 0.9, 1e-6);
	device.tell_time(std::int64_t(2.1 * second));
	EXPECT_FALSE(device.playing(slow));
	EXPECT_TRUE(device.playing(held));
	// Switching the loop off does not cut the voice. The pass that began at 2 s still runs to 3 s.
	device.change(endless, {.looping = false});
	device.tell_time(std::int64_t(3.1 * second));
	EXPECT_FALSE(device.playing(endless));
	EXPECT_EQ(device.voice_count(), 1);
}

TEST(SoundDevice, a_voice_goes_through_its_buses) {
	RecordingSoundDevice device;
	device.add_bus("Voices", "SFX");
	auto voice = device.start(beep(1), {.bus = "Voices", .volume = -3});
	device.set_bus_volume("SFX", -4);
	device.set_bus_volume("Master", -5);
	device.set_bus_volume("BGM", -20);
	// Decibels add up on the way through Voices and SFX to Master: -3 - 4 - 5 = -12. BGM is not on
	// this way, so its -20 must not count.
	EXPECT_NEAR(linear_to_db(device.heard(voice)), -12, 1e-9);
	device.set_bus_muted("SFX", true);
	EXPECT_EQ(device.heard(voice), 0);
}

TEST(SoundDevice, copies_that_begin_together_are_heard_as_one) {
	SoundDevice device;
	auto coin = beep(1), hit = beep(1);
	device.tell_time(0);
	auto first = device.start(coin, {}), second_one = device.start(coin, {}), other = device.start(hit, {});
	// Of n copies that begin together one is heard √n times as loud and the others are silent. The
	// gain stops at 2, so the 32 copies below do not reach √32, about 5.7.
	EXPECT_NEAR(device.heard(first), std::sqrt(2), 1e-9);
	EXPECT_EQ(device.heard(second_one), 0);
	EXPECT_TRUE(device.playing(second_one)); // a silent sound lasts as long as any other
	for (int i = 0; i < 30; i++) device.start(coin, {});
	EXPECT_NEAR(device.heard(first), 2, 1e-9);
	EXPECT_NEAR(device.heard(other), 1, 1e-9);
	EXPECT_NEAR(device.heard(device.start(coin, {.looping = true})), 1, 1e-9);
	device.tell_time(std::int64_t(0.05 * second));
	EXPECT_NEAR(device.heard(device.start(coin, {.volume = -20})), 0.1, 1e-9);
	// This coin may sound so soon after the last one, because the last one was far away and quiet.
	EXPECT_NEAR(device.heard(device.start(coin, {})), 1, 1e-9);

	// When the copy that is heard stops, the next one takes over with the gain for those left: √2
	// for two, 1 for the last.
	auto third = device.start(hit, {}), fourth = device.start(hit, {}), fifth = device.start(hit, {});
	device.tell_time(std::int64_t(0.5 * second));
	device.stop(third);
	EXPECT_NEAR(device.heard(fourth), std::sqrt(2), 1e-9);
	device.stop(fourth);
	EXPECT_NEAR(device.heard(fifth), 1, 1e-9);
}

// Counts the sounds that are cut off before their end.
class Speakers : public RecordingSoundDevice {
public:
	int cut_off = 0;

protected:
	void cut(const Voice&) override { cut_off++; }
};

// The device is shared, so that the test can still look at its voices after the tree has taken it.
// setup is moved into the tree and must not be used after the constructor.
class SoundPlayer_ : public testing::Test {
protected:
	SoundPlayer_() {
		setup.sound = device;
		setup.clock = std::make_unique<Clock>();
		setup.clock->replace(0);
		tree.emplace(std::move(setup));
	}
	template <class T> T& player(Id name) {
		T& player = tree->root().make_child<T>(name);
		player.sound = beep(1);
		// The name is copied into the lambda, which runs long after this call has returned.
		// finished thus also shows the order of the ends.
		player.finished.connect(tree->root(), [this, name] { finished += name.str() + " "; });
		return player;
	}

	std::shared_ptr<Speakers> device = std::make_shared<Speakers>();
	TreeSetup setup;
	std::optional<Tree> tree;
	std::string finished;
};

TEST_F(SoundPlayer_, tells_only_of_a_natural_end) {
	auto &whole = player<SoundNode>("whole"), &cut = player<SoundNode>("cut"), &looping = player<SoundNode>("looping");
	whole.pitch = 2;
	looping.looping = true;
	for (SoundNode* node : {&whole, &cut, &looping}) node->play();
	tree->step(0.4);
	cut.stop();
	EXPECT_EQ(finished, "");
	tree->step(0.2);
	EXPECT_EQ(finished, "whole ");
	EXPECT_FALSE(whole.playing());
	tree->step(1.8);
	// After 2.4 s the third pass stands at 0.4 s. It ends at 3 s, so the node still plays at 2.9 s
	// and has finished by 3.1 s.
	EXPECT_NEAR(looping.position(), 0.4, 0.05);
	looping.looping = false; // the current pass is still played to its end
	tree->step(0.5);
	EXPECT_TRUE(looping.playing());
	tree->step(0.2);
	EXPECT_EQ(finished, "whole looping ");
	EXPECT_EQ(device->voice_count(), 0);
}

TEST_F(SoundPlayer_, keeps_to_the_pause_and_to_real_time) {
	auto &game = player<SoundNode>("game"), &menu = player<SoundNode>("menu");
	menu.set_pause_mode(PauseMode::AlwaysRuns);
	game.play();
	menu.play();
	// The game's speed must not reach the sound: after 0.5 s it stands at 0.5 s, not at 1.5 s.
	tree->set_speed(3);
	tree->step(0.5);
	tree->hold_pause(tree->root());
	tree->step(1);
	EXPECT_EQ(finished, "menu ");
	EXPECT_NEAR(game.position(), 0.5, 0.05);
	tree->release_pause(tree->root());
	tree->step(0.6);
	EXPECT_EQ(finished, "menu game ");
}

// While the computer sleeps, sounds stand still. Afterwards they go on from the same place.
TEST_F(SoundPlayer_, can_still_be_stopped_after_a_sleep) {
	auto& music = player<SoundNode>("music");
	music.play();
	tree->step(0.5);
	// If these 600 s counted, the beep of 1 s would be long over and stop would find no voice to
	// cut off.
	tree->clock().advance(600);
	tree->frame(600);
	EXPECT_EQ(finished, "");
	EXPECT_NEAR(music.position(), 0.5, 0.05);
	music.stop();
	EXPECT_EQ(device->cut_off, 1);
}

TEST_F(SoundPlayer_, stands_still_while_nobody_sees_the_game) {
	auto& music = player<SoundNode>("music");
	// This mode plays on through a pause, but not while the game is hidden. Neither hidden second
	// counts, so the position is 0.5 + 0.2 = 0.7 s.
	music.set_pause_mode(PauseMode::AlwaysRuns);
	music.play();
	tree->step(0.5);
	tree->set_hidden(true);
	tree->step(1);
	tree->clock().advance(1); // a second in which the game gets no frame
	tree->set_hidden(false);
	tree->step(0.2);
	EXPECT_NEAR(music.position(), 0.7, 0.05);
	tree->step(0.4);
	EXPECT_EQ(finished, "music ");
}

TEST_F(SoundPlayer_, falls_silent_when_its_node_leaves_but_not_when_it_moves) {
	auto &moved = player<SoundNode>("moved"), &freed = player<SoundNode>("freed"),
	     &detached = player<SoundNode>("detached");
	for (SoundNode* node : {&moved, &freed, &detached}) node->play();
	moved.reparent(tree->root().make_child<Node>("other"));
	freed.free_later();
	// kept owns the detached node, so it can still be asked below. The freed node is gone after
	// the step and must not be touched.
	auto kept = detached.detach();
	tree->step(0.1);
	EXPECT_TRUE(moved.playing());
	EXPECT_FALSE(detached.playing());
	EXPECT_EQ(device->voice_count(), 1);
	EXPECT_EQ(finished, "");
}

TEST_F(SoundPlayer_, is_heard_from_its_place) {
	auto& node = player<SoundNode2D>("placed");
	Vec2 middle = tree->view_size() / 2;
	struct Case {
		double x, share, pan;
	};
	// The cases fit a share that falls evenly to 0 at a distance of 1200, as in 1 - 120 / 1200 =
	// 0.9, and a pan of x / 500 held within ±0.8, so that 600 / 500 = 1.2 becomes 0.8.
	for (auto [x, share, pan] : {Case{0, 1, 0}, {-120, 0.9, -0.24}, {600, 0.5, 0.8}, {1300, 0, 0.8}}) {
		node.set_position(middle + Vec2{x, 0});
		node.play();
		EXPECT_NEAR(db_to_linear(device->starts.back().state.volume), share, 1e-4) << x;
		EXPECT_NEAR(device->starts.back().state.pan, pan, 1e-9) << x;
	}
	// While a sound is playing, it follows its node.
	node.set_position(middle);
	tree->step(0.1);
	EXPECT_EQ(device->voice_count(), 1);
	// Voice numbers count up from 1, so the number of starts names the latest voice. It began at
	// share 0, and only following its node can have made it audible.
	EXPECT_NEAR(device->heard(SoundDevice::VoiceId(device->starts.size())), 1, 1e-9);
}
