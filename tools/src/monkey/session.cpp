#include "tools/src/monkey/session.h"
#include "code/singletons.h"
#include "code/事件系统/event_system.h"
#include "code/前台/end_screen.h"
#include "code/核心/game.h"
#include "code/核心/global_stats.h"
#include "engine/data/resources.h"
#include "engine/draw/gl_renderer.h"
#include "engine/draw/picture.h"
#include "engine/picture/image_file.h"
#include "engine/system/clock.h"
#include "engine/system/device.h"
#include "engine/system/files.h"
#include "engine/system/text.h"
#include "objects/组件/战斗/弹窗.h"
#include "tools/src/monkey/guide.h"
#include "tools/src/monkey/monkey.h"
#include "tools/src/monkey/seeker.h"
#include <unistd.h>

namespace {
constexpr Id first_scene = "objects/screen/logo演示", battle = "objects/screen/battle_screen";
constexpr double patience = 30; // seconds for which a monkey may keep the battle waiting
// How long the seeker may look for a way out, in seconds. After `long_way_out` the search is reported, after
// `longest_way_out` it is a fault.
constexpr double long_way_out = 60, longest_way_out = 180;
constexpr double longest_fight = 300;   // seconds of the game without a kill or a finished event
constexpr double hitch_chance = 0.0005; // the chance that a frame takes far longer than usual
constexpr unsigned longest_frame = 60;  // in real seconds; a longer frame counts as a hang
constexpr Id panels[] = {弹窗名::宝箱开启界面, 弹窗名::获取技能界面, 弹窗名::核心选择界面,
                         弹窗名::设置界面,     弹窗名::整顿状态界面, 弹窗名::商店购买界面,
                         弹窗名::魔法治炼界面, 弹窗名::通用事件界面, 弹窗名::复活界面};

// A renderer that paints nothing, but now and then lets the tree draw everything, to find faults in the drawing. Like a
// window, it also sets the tree's size.
class Glances : public Renderer {
public:
	explicit Glances(const Vec2& window) : _window(window) {}
	void draw(Tree& tree) override {
		if (tree.view_size() != _window) tree.set_view_size(_window);
		if (tree.frame_number() % frames_between == 0) Renderer::draw(tree);
	}

private:
	static constexpr int frames_between = 30;
	const Vec2& _window;
};
}

// The program from one start to its end.
class Session::Program {
public:
	explicit Program(Session& session)
	    : _session(session), _tree(setup()), _hands(_tree, session._book),
	      _monkey(_tree, _hands, session._random, session._window) {
		_hands.note("starts the program");
		add_singletons(_tree.root());
		if (session._guided) _guide.emplace(_tree);
		_tree.change_scene(first_scene);
		auto& events = get<Event_system>();
		events.事件完成.connect(events, [this](auto&) { _session._events++, progress(); });
		get<Global_stats>().杀敌数量变化.connect(events, [this](int) { _session._kills++, progress(); });
		get<Game>().请求进入结局.connect(events, [this](auto) { _session._endings++, progress(); });
	}

	// A killed program must not write anything more while it is destroyed.
	~Program() {
		_session._now = _tree.clock().unix_seconds();
		if (killed()) _tree.files().fault = [](auto, auto) { return FileError::Denied; };
	}

	bool killed() const { return _monkey.leaves(); }
	bool over() const { return _over || killed() || _tree.quit_requested(); }

	void frame() {
		const double delta = _session._random.chance(hitch_chance) ? _session._random.real(0.05, 1) : Tree::fixed_step;
		_session._time += delta;
		act(delta);
		_hands.frame(delta);
		// Finish loading now, so that it always takes the same number of frames.
		_tree.resources().work(longest_frame);
		_tree.clock().advance(delta);
		_tree.frame(delta);
		watch(delta);
		if (_tree.frame_number() % 60 == 0) look();
	}

	std::string where() {
		auto scene = _tree.current_scene();
		std::string text = scene ? scene->scene_path().str() : "between two scenes";
		if (auto event = get<Event_system>().获取当前事件资源()) text += ", " + event->path().str();
		if (_tree.paused()) text += ", paused";
		for (Id panel : panels)
			if (shown(panel)) text += ", " + panel.str();
		return text;
	}

	// Saves what a player would see now. The first frames only upload textures.
	void save_picture(const std::string& path) {
		auto screen =
		    GlRenderer::open({.width = int(_session._window.x), .height = int(_session._window.y), .offscreen = true});
		if (!screen) return;
		for (int i = 0; i < 3; i++) screen->draw(_tree), screen->present();
		save_png(screen->picture(), path);
	}

private:
	template <class T> T& get() { return *singleton<T>(_tree.root()); }

	TreeSetup setup() {
		TreeSetup setup;
		setup.renderer = std::make_unique<Glances>(_session._window);
		setup.clock = std::make_unique<Clock>();
		setup.clock->replace(_session._now);
		setup.random = std::make_unique<Random>(_session._random.bits());
		setup.files = std::make_unique<Files>(_session._user_folder);
		setup.device = std::make_unique<Device>();
		setup.device->link_opener = [](auto&) { return true; };
		setup.device->vibrator = [](int, double) {};
		setup.resources = std::make_shared<Resources>(DataFile::of_program());
		add_pictures(*setup.resources);
		return setup;
	}

	void act(double delta) {
		if (!_seeker && (_turn -= delta) < 0 && _guide) {
			_guides = !_guides;
			_turn = _guides ? _session._random.real(20, 300) : _session._random.real(10, 60);
			_hands.note(_guides ? "the guide plays" : "the monkey plays");
		}
		if (_guide) _guide->play(_guides && !_seeker);
		if (_seeker) return _seeker->frame(delta);
		_guides ? _guide->frame(delta) : _monkey.frame(delta);
	}

	bool shown(Id panel) {
		Node* hud = _tree.current_scene() ? _tree.current_scene()->child("主视口窗") : nullptr;
		auto node = hud ? hud->child<CanvasNode>(panel) : nullptr;
		return node && node->visible();
	}

	bool in_battle() { return _tree.current_scene() && _tree.current_scene()->scene_path() == battle; }

	bool battle_goes_on() {
		return in_battle() && !_tree.paused() &&
		       std::ranges::none_of(panels, [this](Id panel) { return shown(panel); });
	}

	void progress() { _last_progress = _tree.game_time(); }

	void watch(double delta) {
		_waiting = battle_goes_on() ? 0 : _waiting + delta;
		if (_waiting == 0 && _seeker) {
			auto& longest = _session._longest_ways[_sought_from];
			longest = std::max(longest, _sought_for);
			_sought_for = 0;
			_seeker.reset();
		}
		if (_waiting > patience && !_seeker) {
			_sought_from = where();
			_hands.note("seeks the way out of " + _sought_from);
			_seeker.emplace(_tree, _hands, _session._random);
			_session._sought++;
			_sought_for = 0;
		}
		if (_seeker) _sought_for += delta;
		if (_sought_for > longest_way_out) give_up("no way out");
		if (!in_battle()) progress();
		if (_tree.game_time() - _last_progress > longest_fight) give_up("the fight does not go on");
	}

	void give_up(const char* why) {
		_session.fault(why);
		_over = true;
	}

	// Called about once a second: adds a second to each scene that is on the screen.
	void look() {
		std::set<std::string> scenes;
		_tree.root().each([&](Node& node) {
			auto canvas = dynamic_cast<CanvasNode*>(&node);
			if (!node.scene_path().empty() && (!canvas || canvas->visible_in_tree()))
				scenes.insert(node.scene_path().str());
		});
		for (auto& scene : scenes) _session._scenes[scene]++;
	}

	Session& _session;
	Tree _tree;
	Hands _hands;
	Monkey _monkey;
	std::optional<Guide> _guide;
	std::optional<Seeker> _seeker;
	double _turn = 0; // seconds until the monkey hands over to the guide, or the guide to the monkey
	bool _guides = false;
	std::string _sought_from;
	double _waiting = 0, _sought_for = 0, _last_progress = 0;
	bool _over = false;
};

Session::Session(int seed, bool guided, std::string user_folder, std::string pictures, Logbook& book)
    : _seed(seed), _guided(guided), _user_folder(std::move(user_folder)), _pictures(std::move(pictures)), _book(book),
      _random(std::uint64_t(seed)) {}
Session::~Session() = default;

Value::Dict Session::play(double minutes) {
	while (_time < minutes * 60) {
		_program = std::make_unique<Program>(*this);
		_starts++;
		while (!_program->over() && _time < minutes * 60) {
			alarm(longest_frame);
			_program->frame();
			tell_warnings();
		}
		std::optional<LogCapture> refused; // catches the warnings about what a killed program could not write
		if (_program->killed()) refused.emplace();
		_program.reset();
		refused.reset();
		tell_warnings();
	}
	Value::Dict scenes, ways;
	for (auto& [from, seconds] : _longest_ways)
		if (seconds > long_way_out) ways.set(from, std::round(seconds));
	for (auto& [scene, seconds] : _scenes) scenes.set(scene, seconds);
	return {{"seed", _seed},         {"faults", _faults}, {"starts", _starts},   {"actions", _book.written},
	        {"events", _events},     {"kills", _kills},   {"endings", _endings}, {"sought", _sought},
	        {"long_ways_out", ways}, {"scenes", scenes}};
}

void Session::tell_warnings() {
	for (; _log_read < _log.lines().size(); _log_read++)
		if (auto& line = _log.lines()[_log_read]; line.level != LogLevel::Info) fault(line.text);
}

void Session::fault(const std::string& what) {
	if (auto known = _faults[what].as_dict()) return known->set("times", *(*known)["times"].as_int() + 1);
	Value::List before;
	for (auto& line : _book.last()) before.push_back(line);
	if (_program && !_pictures.empty())
		_program->save_picture(formatted("%s/%d_%d.png", _pictures.c_str(), _seed, int(_time)));
	_faults.set(what, Value::Dict{{"times", 1},
	                              {"at", formatted("%d:%02.0f", int(_time / 60), std::fmod(_time, 60))},
	                              {"where", _program ? _program->where() : "at the end of the program"},
	                              {"before", before}});
}
