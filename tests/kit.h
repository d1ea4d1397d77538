#pragma once
#include "engine/data/resources.h"
#include "engine/draw/picture.h"
#include "engine/sound/device.h"
#include "engine/system/clock.h"
#include "engine/system/files.h"
#include "engine/system/log.h"
#include "engine/system/random.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"
#include "engine/ui/input_event.h"
#include <filesystem>
#include <gtest/gtest.h>

// A folder that the destructor deletes. If possible it is in memory, because saving to a disk is slow.
class TemporaryFolder {
public:
	TemporaryFolder() = default;
	TemporaryFolder(const TemporaryFolder&) = delete;
	~TemporaryFolder() {
		std::error_code ignored;
		std::filesystem::remove_all(path, ignored);
	}
	const std::string path =
	    std::filesystem::path(std::filesystem::exists("/dev/shm") ? "/dev/shm" : testing::TempDir()) /
	    ("test-" + std::to_string(getpid()) + "-" + std::to_string(count++));

private:
	static inline std::atomic<int> count = 0;
};

// Reads definitions that a test writes in code, in the form that data/ uses. A mistake in a definition ends the test.
class DefinitionReader : public FieldReader {
public:
	explicit DefinitionReader(Resources& resources) : _resources(resources) {}
	Resource* resource(const Value& value, const ClassInfo& expected) override {
		if (auto path = value.as_text()) {
			auto found = const_cast<Resource*>(_resources.load(Id(*path)).get());
			if (!found || !found->class_info().is(expected)) error("there is no " + expected.name.str() + " " + *path);
			return found;
		}
		Resource* made = Resources::make(value, expected, *this);
		made->read(value, *this);
		made->loaded();
		return made;
	}
	void node(const Value&, void*, const FieldType&) override {}
	void error(std::string text) override {
		throw std::runtime_error((_way.empty() ? "" : _way.back().text() + ": ") + text);
	}

private:
	Resources& _resources;
};

// A tree for a test, with the game's data: time stands still until it is stepped, draws come from a seed or a script,
// nothing is drawn, sounds are only recorded, and the player's files are deleted at the end.
//
//	TestTree tree({0.5, 3});               the next two random draws
//	auto& slime = tree.add_scene<Enemy>("objects/character/史莱姆");
//	tree.step(0.5);
//	EXPECT_EQ(tree.sounds().size(), 1);
class TestTree : TemporaryFolder, public Tree {
public:
	explicit TestTree(std::initializer_list<Random::Draw> draws = {}) : Tree(setup(path)) { random().script(draws); }

	// A scene of the data, under the root.
	template <class T = Node> T& add_scene(Id path) {
		auto scene = resources().load<PackedScene>(path);
		auto made = scene ? scene->make<T>() : nullptr;
		if (!made) throw std::runtime_error("there is no such scene: " + path.str());
		return root().add(std::move(made));
	}

	// Defines a T. "类" may name a subclass instead, even one that is declared only in a .cpp file:
	//	tree.define<StatusEffectData>({{"类", "BurnStatusEffectData"}, {"跳伤间隔", 2}});
	template <class T> Res<T> define(Value::Dict fields) {
		DefinitionReader reader(resources());
		return Res<T>(static_cast<T*>(reader.resource(std::move(fields), T::static_class())));
	}

	// Changes to a scene that consists of a single node of this class.
	template <class T> T& change_to() {
		change_scene(define<PackedScene>({{"类", T::static_class().name}}));
		frame(0);
		return dynamic_cast<T&>(*current_scene());
	}

	const std::vector<RecordingSoundDevice::Start>& sounds() {
		return static_cast<RecordingSoundDevice&>(sound()).starts;
	}
	int heard(std::string_view name) {
		return int(std::ranges::count(sounds(), name, [](auto& start) { return start.sound->name(); }));
	}

	// Pauses the game; `pause(false)` ends this pause. The game stays paused as long as something else holds a pause.
	void pause(bool on = true) { on ? hold_pause(root()) : release_pause(root()); }

	// --- Fingers, at positions in design pixels. Each call plays a frame. Controls ignore taps right after they have
	// appeared, so each press first moves the player's clock on by 5 s, unless `hasty` is set.
	bool hasty = false;
	void press(Vec2 at, int finger = 0) {
		constexpr double a_look = 5;
		if (!hasty) _player_time += a_look;
		send(InputEvent::Kind::Press, at, finger);
	}
	void move(Vec2 to, int finger = 0) { send(InputEvent::Kind::Move, to, finger); }
	void release(int finger = 0) { send(InputEvent::Kind::Release, _fingers[finger], finger); }
	void tap(Vec2 at) { press(at), release(); }
	void drag(Vec2 from, Vec2 to, int frames = 10) {
		press(from);
		for (int i = 1; i <= frames; i++) move(lerp(from, to, double(i) / frames));
		release();
	}

private:
	static TreeSetup setup(const std::string& folder) {
		static const auto data = DataFile::of_program();
		static const auto pictures = all_pictures();
		TreeSetup setup;
		setup.sound = std::make_shared<RecordingSoundDevice>();
		setup.clock = std::make_unique<Clock>();
		setup.clock->replace(1'750'000'000); // a Sunday in June 2025, 15:06
		setup.random = std::make_unique<Random>(1);
		setup.files = std::make_unique<Files>(folder);
		setup.resources = std::make_shared<Resources>(data);
		for (auto& picture : pictures) setup.resources->add(picture->path(), picture);
		return setup;
	}
	static std::vector<Res<Resource>> all_pictures() {
		Resources resources;
		add_pictures(resources);
		std::vector<Res<Resource>> pictures;
		for (Id path : resources.paths_in("")) pictures.push_back(resources.load(path));
		return pictures;
	}

	void send(InputEvent::Kind kind, Vec2 at, int finger) {
		auto event = std::make_unique<InputEvent>();
		event->kind = kind;
		event->touch = true;
		event->finger = finger;
		event->position = event->window_position = at;
		if (kind == InputEvent::Kind::Move) event->motion = event->window_motion = at - _fingers[finger];
		event->velocity = event->window_velocity = event->motion / fixed_step;
		event->buttons = kind != InputEvent::Kind::Release;
		_fingers[finger] = at;
		push_input(std::move(event));
		step(fixed_step);
	}

	std::map<int, Vec2> _fingers; // the last position of each finger
};

// As long as this object exists, all writes to the player's files fail, and the log is captured instead of printed.
class FullDisk {
public:
	explicit FullDisk(Tree& tree) : _files(tree.files()) {
		_files.fault = [](Files::Operation operation, std::string_view) {
			return operation == Files::Operation::Write ? FileError::Full : FileError::None;
		};
	}
	FullDisk(const FullDisk&) = delete;
	~FullDisk() { _files.fault = nullptr; }

private:
	Files& _files;
	LogCapture _log;
};
