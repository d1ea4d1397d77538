/*
 * Plays one stretch of a run without pictures and returns a report of what happened. A `Session`
 * builds the game tree from the stretch's settings and adds nodes that play or keep records, while
 * signals of the game write results into its fields. `play()` first gets the run into the battle,
 * then steps the tree in fixed frames until `_ending` is no longer empty, and only then collects
 * the report. A career that doesn't continue a run starts in the camp, and after a victory or
 * defeat it returns there to spend the money.
 */
#include "tools/src/whole_run/stretch.h"
#include "code/save_system/battle_save_bridge.h"
#include "code/save_system/save_manager.h"
#include "code/shop_item/shop_item.h"
#include "code/singletons.h"
#include "code/事件系统/event_system.h"
#include "code/前台/end_screen.h"
#include "code/战场/循环场景.h"
#include "code/战斗/level_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/战斗/敌人难度.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/被动技能组.h"
#include "code/核心/global_data.h"
#include "code/核心/global_stats.h"
#include "code/物品/consumable_resource.h"
#include "code/物品/背包.h"
#include "code/物品/装备组件.h"
#include "code/玩家数据/player_data.h"
#include "engine/data/resources.h"
#include "engine/draw/picture.h"
#include "engine/draw/renderer.h"
#include "engine/system/clock.h"
#include "engine/system/files.h"
#include "engine/system/json.h"
#include "engine/system/log.h"
#include "engine/system/random.h"
#include "engine/system/text.h"
#include "engine/tree/canvas_node.h"
#include "tools/src/whole_run/armoury.h"
#include "tools/src/whole_run/automatic_camper.h"
#include "tools/src/whole_run/automatic_caster.h"
#include "tools/src/whole_run/automatic_player.h"
#include "tools/src/whole_run/belongings.h"
#include "tools/src/whole_run/choice_keeper.h"
#include "tools/src/whole_run/core_keeper.h"
#include "tools/src/whole_run/diary.h"
#include "tools/src/whole_run/ear.h"
#include "tools/src/whole_run/energy_keeper.h"
#include "tools/src/whole_run/miracle_keeper.h"
#include "tools/src/whole_run/taste.h"
#include "tools/src/whole_run/witness.h"

namespace {
constexpr Id battle = "objects/screen/battle_screen";
constexpr double longest_without_progress = 180; // game seconds
constexpr double longest_way = 60;               // seconds that the way between camp and battle may take
constexpr std::int64_t career_begins = 1'788'760'800, between_runs = 8 * 3600;

// Nobody looks at the pictures, and drawing would make the run a third slower.
class NoPicture : public Renderer {
	void draw(Tree&) override {}
};

TreeSetup setup(const Stretch& stretch) {
	TreeSetup setup;
	setup.renderer = std::make_unique<NoPicture>();
	setup.clock = std::make_unique<Clock>();
	// In a career seed 1 begins exactly at `career_begins`, and seed 3 begins 2 * 28,800 = 57,600
	// seconds later. Outside of a career the time is the same for each seed.
	setup.clock->replace(stretch.career ? career_begins + (stretch.seed - 1) * between_runs : 1'750'000'000);
	setup.random = std::make_unique<Random>(std::uint64_t(stretch.seed));
	setup.files = std::make_unique<Files>(stretch.user_folder);
	setup.resources = std::make_shared<Resources>(DataFile::of_program());
	add_pictures(*setup.resources);
	// `play()` casts the tree's sound to `Ear` under the same condition, so both places must
	// change together.
	if (stretch.sounds) setup.sound = std::make_shared<Ear>();
	return setup;
}

// The game with an automatic player, and with the nodes that record what happens.
class Session {
public:
	explicit Session(const Stretch& stretch) : _stretch(stretch), _tree(setup(stretch)) {
		// The singletons must exist before the signals below are connected, because `get()`
		// dereferences what it finds without a check.
		add_singletons(_tree.root());
		add_taste();
		_armoury = &_tree.root().make_child<Armoury>("Armoury");
		_caster = _tree.root().make_child<AutomaticPlayer>("AutomaticPlayer").first<AutomaticCaster>();
		_cores = &_tree.root().make_child<CoreKeeper>("CoreKeeper");
		_energy = &_tree.root().make_child<EnergyKeeper>("EnergyKeeper");
		_choices = &_tree.root().make_child<ChoiceKeeper>("ChoiceKeeper");
		_diary = &_tree.root().make_child<Diary>("Diary");
		_miracles = &_tree.root().make_child<MiracleKeeper>("MiracleKeeper");
		if (stretch.sounds) _tree.root().make_child<Listener>("Listener");
		if (stretch.career) _camper = &_tree.root().make_child<AutomaticCamper>("AutomaticCamper");
		if (stretch.witnessed) {
			_witness = &_tree.root().make_child<Witness>("Witness");
			_witness->listener = stretch.listener;
		}
		_events = &get<Event_system>();
		_events->事件完成.connect(*_events, [this](auto&) { _events_done++; });
		// This signal first comes in a run's first frame, before its first event.
		get<Global_stats>().游戏时间推进.connect(*_events, [this](double) { compare_belongings(); });
		get<Global_stats>().杀敌数量变化.connect(*_events, [this](int kills) { _kills = kills; });
		get<GlobalData>().coin_changed.connect(*_events, [this](std::int64_t coins) { keep_accounts(coins); });
		// Each state other than victory counts as a defeat. `play_on()` notices the ending after
		// the step in which this signal came.
		get<Game>().请求进入结局.connect(*_events, [this](结局状态 state) {
			if (state == 结局状态::胜利)
				_ending = "victory";
			else
				lose();
		});
	}

	Value::Dict play() {
		using Time = std::chrono::steady_clock;
		auto begin = Time::now();
		if (begin_run()) play_on();
		// The wall time covers the way into the battle and the battle itself, but not the return
		// to the camp, which happens further below.
		std::chrono::duration<double> wall = Time::now() - begin;
		// These values are read before `spend()` steps the tree again, so game time and gold are
		// those of the battle's end. Times are rounded: 12.34 game seconds become 12.3, and
		// 1.23456 wall seconds become 1.235.
		Value::Dict report{{"ending", _ending},
		                   {"events", _events_done},
		                   {"game_seconds", std::round(_tree.game_time() * 10) / 10},
		                   {"choice_seconds", _choices->seconds()},
		                   {"wall_seconds", std::round(wall.count() * 1000) / 1000},
		                   {"kills", _kills},
		                   {"gold", get<GlobalData>().coin()},
		                   {"accounts", _accounts},
		                   {"level", _level},
		                   {"worn", _worn},
		                   {"items", items()},
		                   {"relics", _armoury->relics()},
		                   {"casts", _caster->casts()},
		                   {"cores", _cores->cores()},
		                   {"energy", _energy->fights()},
		                   {"miracles", _miracles->miracles()}};
		auto money = get<Global_stats>().获取本局永久货币快照();
		report.set("copper", money.run_raven_copper);
		report.set("crystals", money.run_miracle_crystal);
		if (_ending == "defeat") report.set("lost_in", _lost_in), report.set("boss", _boss);
		// After "saved", "left", "stuck" or "not started" there is no way home to wait for, so
		// neither the camper nor the witness gets its turn.
		const bool over = _ending == "victory" || _ending == "defeat";
		if (_camper && over) spend(report);
		if (_witness && over && !wait_until([this] { return _witness->has_come_home(); }))
			report.set("ending", "stuck after the ending");
		_diary->write(report);
		if (_stretch.sounds) report.set("sounds", static_cast<Ear&>(_tree.sound()).report());
		if (!_began_with.empty()) report.set("began_with", _began_with);
		if (!_left_with.empty()) report.set("left_with", _left_with);
		// Reported even when the list is empty, unlike the entries around it.
		if (_stretch.continues) report.set("changed", _changed);
		// Collected after `spend()` and the wait for the witness, so that warnings from the way
		// back are included.
		report.set("warnings", warnings());
		if (!_stood.empty()) report.set("stood", _stood);
		return report;
	}

private:
	// The singleton must exist: a missing one would be dereferenced as null.
	template <class T> T& get() { return *singleton<T>(_tree.root()); }

	void add_taste() {
		if (!_stretch.experienced) return void(_tree.root().make_child<FreshTaste>("Taste"));
		auto& taste = _tree.root().make_child<ExperiencedTaste>("Taste");
		for (const std::string& build : _stretch.builds) {
			// Without a slash, `find` returns `npos` and `end` becomes the length of the text.
			// "fire/ash" gives end = 4, the core "fire" and the branch from index 5, "ash". "fire"
			// also gives end = 4, but the branch begins at min(5, 4) = 4 and is empty. Without
			// this second `min`, `substr` would throw.
			const auto end = std::min(build.find('/'), build.size());
			taste.builds.push_back({Id(build.substr(0, end)), Id(build.substr(std::min(end + 1, build.size())))});
		}
	}

	// Returns true once the battle is ready to be played. On false, `fail()` has already set the
	// ending and the reason, so that `play()` can report them without playing on.
	bool begin_run() {
		auto& saves = get<SaveManager>();
		// Noted before the run, so that `spend()` can tell which difficulties it has opened.
		_open = open_difficulties();
		if (!(_camper && !_stretch.continues ? set_out() : prepare())) return false;
		// Kept for `compare()`, which holds it against the state that the battle restores from it.
		Value checkpoint = saves.获取待恢复快照();
		BattleSaveBridge* bridge = this->bridge();
		Value restored; // the restored run, before it goes on
		// The scene gets at most 10 steps to initialise itself. The export comes before each step,
		// so after the loop `restored` holds the run as it was just before the last of these
		// steps. The bridge can be missing at first and is looked up again after each step.
		for (int frames = 0; saves.是否等待战斗场景初始化() && frames < 10; frames++) {
			if (bridge) restored = bridge->导出本局存档();
			_tree.step(Tree::fixed_step);
			bridge = this->bridge();
		}
		if (!bridge || saves.获取本次进入模式() != 进入模式::进行中)
			return fail("not started", "the battle did not begin");
		hide_world();
		_accounts.clear(); // gold that came with the restored run was earned earlier
		if (_stretch.harder != 1) strengthen_enemies();
		// Equipment, miracle items and additional things are given only at the beginning of a run,
		// not when it is continued from a checkpoint.
		if (_stretch.equipment && !_stretch.continues) _armoury->equip(_stretch.seed);
		// Ends the stretch at the first checkpoint with enough events. With `events` = 3,
		// checkpoints after 0, 1 or 2 events are passed over. The count starts at 0 in each
		// session, so a continued run counts only its own events. An ending that is already set
		// stays as it is.
		bridge->本局检查点已保存详情.connect(*_events, [this](std::int64_t, const Value&) {
			if (_stretch.events <= 0 || _events_done < _stretch.events || !_ending.empty()) return;
			_ending = "saved";
			// Stations pause the passives, so these may not have reacted to the hero's present health yet.
			for (主角色& hero : 全队(_tree)) hero.child<SkillCaster>("SkillCaster")->被动组->同步();
			_left_with = belongings(_tree);
		});
		// A continued run is only compared with its checkpoint. What the player owns is compared
		// later, by `compare_belongings()`.
		if (_stretch.continues) {
			compare(checkpoint, restored);
			return true;
		}
		_miracles->equip(_stretch.miracles, _stretch.seed);
		_began_with = begin_with(_tree, _stretch.begin_with, _stretch.seed);
		return true;
	}

	void strengthen_enemies() {
		// The copy keeps the difficulty's path, because checkpoints contain this path.
		auto own = copy_of(_events->当前难度事件配置, CopyDepth::Shallow, true);
		// The factor comes on top of the multiplier that is computed for this configuration: with
		// 1.5 there and `harder` = 2, the enemies get 3.
		own.edit().敌人难度自定义倍率 =
		    _stretch.harder * 敌人难度::解析难度倍率(敌人难度档位枚举::跟随路由表, own.get());
		_events->当前难度事件配置 = own;
	}

	// Null while there is no scene or the scene contains no bridge. `set_out()` uses this as the
	// sign that the battle has been reached, so ask again after each step instead of keeping an
	// old pointer.
	BattleSaveBridge* bridge() {
		return _tree.current_scene() ? _tree.current_scene()->first<BattleSaveBridge>() : nullptr;
	}

	// Goes straight into the battle, past the camp. After this the scene still has to be
	// initialised, which the loop in `begin_run()` does.
	bool prepare() {
		auto& saves = get<SaveManager>();
		进入战斗结果 prepared;
		if (_stretch.continues) {
			prepared = saves.准备继续本局();
		} else {
			auto difficulties = _events->获取可用难度事件配置();
			auto wanted = std::ranges::find(difficulties, _stretch.difficulty, [](auto& one) { return one->难度标识; });
			if (wanted == difficulties.end()) return fail("not started", "there is no such difficulty");
			// The seed and the difficulty are set before the run is prepared, as in `set_out()`,
			// where the seed is set before the camper leaves.
			_events->固定随机种子 = _stretch.seed;
			_events->设置当前难度配置(*wanted);
			prepared = saves.准备开始新本局(wanted->get());
			if (_stretch.experienced) buy_all();
			// The first attempt names only the difficulty, and its result tells how many heroes
			// are needed. If there must be two, the second one is bought and the preparation is
			// repeated with both.
			if (prepared.required_count == 2) {
				unlock_ranger();
				prepared = saves.准备开始新本局(wanted->get(), {角色标识::战士, 角色标识::游侠});
			}
		}
		if (!prepared) return fail("not started", prepared.reason.str());
		_events->开始存档恢复门闩();
		_tree.change_scene(battle);
		return true;
	}

	// Goes from the camp through the loading page into the battle.
	bool set_out() {
		_tree.change_scene(EndScreen::DEFAULT_MAIN_SCENE_PATH);
		if (!wait_until([this] { return _camper->at_home(); })) return fail("not started", "the camp did not open");
		_events->固定随机种子 = _stretch.seed;
		_camper->set_out();
		// `fail()` returns false, so the whole expression is true only if the bridge appeared in
		// time.
		return wait_until([this] { return bridge(); }) || fail("not started", "nobody left the camp");
	}

	// Back in the camp, the player takes the gifts and buys goods.
	void spend(Value::Dict& report) {
		report.set("difficulty", _events->获取当前难度事件配置()->难度标识.str());
		auto at_home = [this] { return _camper->at_home(); };
		bool home = wait_until(at_home);
		// One step lies between the gifts and the second wait. Without it, `at_home()` could still
		// answer for the moment before the gifts were taken, and the shopping would begin too
		// early.
		if (home) _camper->take_gifts();
		_tree.step(Tree::fixed_step);
		if (!home || !wait_until(at_home)) {
			fail("stuck", "after the ending");
			// The report was filled before the way home, so the new ending must be written into it
			// again.
			return report.set("ending", _ending);
		}
		_camper->buy();
		Value::List opened;
		// Asked after the shopping, so that the result covers the whole visit. If only A was open
		// before the run and now A and B are, the list contains B.
		for (Id difficulty : open_difficulties())
			if (!_open.contains(difficulty)) opened.push_back(difficulty.str());
		report.set("opened", opened);
		report.set("bought", _camper->bought());
		report.set("has_everything", _camper->has_everything());
		auto& player = get<PlayerData>();
		report.set("left", Value::List{player.获取渡鸦铜币数量(), player.获取奇迹晶石数量()});
	}

	std::set<Id> open_difficulties() {
		std::set<Id> open;
		for (auto& difficulty : _events->获取可用难度事件配置())
			if (get<SaveManager>().难度是否已解锁(*difficulty)) open.insert(difficulty->难度标识);
		return open;
	}

	// Checks the condition before the first step, so a condition that already holds costs no game
	// time. The limit is measured in stepped time, not wall time, and begins anew with each call.
	template <class Condition> bool wait_until(Condition condition) {
		for (double waited = 0; !condition(); waited += Tree::fixed_step) {
			if (waited > longest_way) return false;
			_tree.step(Tree::fixed_step);
		}
		return true;
	}

	void keep_accounts(std::int64_t coins) {
		// `_coins` follows the purse even if nothing is booked, so that the next change is
		// measured from the right amount. From 100 to 130 books 30 as earned, then from 130 to 90
		// books 40 as spent. Both sums are positive and belong to the stage in which the change
		// came.
		const auto change = coins - std::exchange(_coins, coins);
		if (change == 0 || !_tree.current_scene()) return;
		auto& stage = _accounts[_events->获取当前编排阶段标识().str()];
		if (stage.is_null()) stage = Value::Dict{{"earned", 0}, {"spent", 0}};
		auto& sum = (*stage.as_dict())[change > 0 ? "earned" : "spent"];
		sum = *sum.as_int() + std::abs(change);
	}

	// Hides and stops the scenery, since nobody looks at it.
	void hide_world() {
		// Needs the battle scene with its world, since neither is checked here. `begin_run()`
		// calls this only after it has found the bridge.
		auto world = _tree.current_scene()->first<循环场景>();
		world->set_visible(false);
		world->set_pause_mode(PauseMode::Disabled);
	}

	void unlock_ranger() { buy(_tree.resources().load<ShopItem>("objects/永久商店/partner_ranger")); }
	void buy_all() {
		// Each item is bought again until the shop refuses it, so one with three levels is bought
		// three times and the fourth attempt ends its loop. Every attempt adds money, so the loop
		// relies on a refusal that has another reason than the price.
		for (Id path : _tree.resources().paths_in("objects/永久商店"))
			while (buy(_tree.resources().load<ShopItem>(path))) {
			}
	}
	// Puts money into the purse before each attempt, and what the purchase doesn't use stays
	// there. The result tells whether the purchase succeeded. `unlock_ranger()` ignores it, so a
	// hero who is already owned does no harm there.
	bool buy(const Res<ShopItem>& item) {
		auto& player = get<PlayerData>();
		player.发放渡鸦铜币(1000);
		player.发放奇迹晶石(100);
		return bool(player.尝试购买商品(item));
	}

	// Gold, plan, heroes: everything except the time must be as it was saved.
	void compare(Value saved, Value restored) {
		// Both values are passed by value because they are trimmed here before the comparison.
		// They must be complete exports: a missing "global_stats" or "miracles" entry would lead
		// to a null pointer.
		for (auto run : {&saved, &restored}) (*run->as_dict())["global_stats"].as_dict()->erase("elapsed_seconds");
		// Returns a pointer into the given run, so that erasing changes the run itself. The loop
		// below therefore walks over a copy of the states while it erases from the original.
		auto states = [](Value& run) { return (*(*run.as_dict())["miracles"].as_dict())["effect_states"].as_dict(); };
		// An item that came in the same frame as the checkpoint has no saved state yet, so its new state isn't
		// compared.
		for (auto& [item, state] : Value::Dict(*states(restored)))
			if (!states(saved)->has(item)) states(restored)->erase(item);
		for (auto& one : differences(saved, restored)) _changed.push_back(one);
	}

	// After a continue, the player must have everything that he had before. Call after the first step, when the heroes'
	// numbers are up to date.
	void compare_belongings() {
		// The signal comes again and again, but only the first call compares. Without "left_with"
		// the flag isn't even touched.
		if (_stretch.left_with.is_null() || std::exchange(_has_compared, true)) return;
		for (auto& one : differences(_stretch.left_with, belongings(_tree))) _changed.push_back(one);
	}

	void play_on() {
		// The loop ends when a signal or `fail()` sets `_ending` during a round.
		for (double next_look = 0; _ending.empty();) {
			_tree.step(Tree::fixed_step);
			if (_tree.game_time() >= _stretch.seconds) {
				_ending = "left";
				// Called while the tree is still alive and in the state in which the player left
				// it.
				if (_stretch.when_left) _stretch.when_left(_tree);
				return;
			}
			// The checks below run about once per game second instead of in each frame. After a
			// look at 12.3 the next one comes at 13.3 or in the first frame after that.
			if (_tree.game_time() < next_look) continue;
			next_look = _tree.game_time() + 1;
			look_at_party();
			if (has_progressed()) _last_progress = _tree.game_time();
			// With the last progress at 400, the run counts as stuck at the first look after 580.
			if (_tree.game_time() - _last_progress > longest_without_progress) fail("stuck", where_it_stands());
		}
	}

	// Whether the run has moved on since the last call: an event has ended, somebody was killed, or an enemy has less
	// health than ever before.
	bool has_progressed() {
		// `_seen` holds the numbers of the call before, so one more event or kill is enough.
		bool progress = _seen != std::pair(_events_done, _kills);
		_seen = {_events_done, _kills};
		std::map<std::uint64_t, double> lowest;
		each_enemy([&](Node2D& enemy, Stats& stats) {
			// An enemy seen for the first time is only noted, so new arrivals alone are no
			// progress. If one falls to 80, heals to 100 and is hit down to 90, its lowest value
			// stays 80, and only less than 80 counts.
			auto known = _lowest_health.find(enemy.object_id());
			bool lower = known == _lowest_health.end() || stats.血量 < known->second;
			progress = progress || (lower && known != _lowest_health.end());
			lowest[enemy.object_id()] = lower ? stats.血量 : known->second;
		});
		// The new map contains only enemies that are still there, so entries of those who are gone
		// disappear.
		_lowest_health = std::move(lowest);
		return progress;
	}

	template <class Call> void each_enemy(Call call) {
		// Members of the group that are no `Node2D` or have no "Stats" child are passed over.
		_tree.each_in_group("敌人", [&](Node& node) {
			auto enemy = dynamic_cast<Node2D*>(&node);
			auto stats = node.child<Stats>("Stats");
			if (enemy && stats) call(*enemy, *stats);
		});
	}

	void lose() {
		// Describes the scene at the moment of the signal. `_lost_in` stays empty if the defeat
		// comes between two events.
		fail("defeat", where_it_stands());
		if (auto event = _events->获取当前事件资源()) _lost_in = event->path().str();
		_boss = Taste::faces_boss(_tree);
	}

	std::string where_it_stands() {
		auto event = _events->获取当前事件资源();
		// Builds one line such as "event 7 PATH; NAME at 120, 40 with 35 of 100 and 12 energy; 2
		// TITLE left", followed by each enemy in the same form, without energy.
		std::string text = "event " + std::to_string(_events->状态.当前事件索引) + " " +
		                   (event ? event->path().str() : "between two events");
		look_at_party();
		text += _party + potions();
		each_enemy([&](const Node2D& enemy, const Stats& stats) { text += place(enemy, stats); });
		return text;
	}

	std::string potions() {
		std::string text;
		auto backpack = 背包::查找(_tree);
		// Looks only at the ordinary places, while `items()` also counts the miracle bar. Without
		// a backpack the text stays empty.
		for (int place = 0; backpack && place < 背包::普通格数; place++)
			if (auto& stack = backpack->格子(place); stack.物品.as<ConsumableResource>())
				text += formatted("; %d %s left", stack.数量, stack.物品->title.c_str());
		return text;
	}

	static std::string place(const Node2D& fighter, const Stats& stats) {
		return formatted("; %s at %.0f, %.0f with %.0f of %.0f", fighter.name().c_str(), fighter.world_position().x,
		                 fighter.world_position().y, stats.血量, stats.最大血量);
	}

	// Notes the heroes' present state for the report. At the end of the run it would be too late: fallen heroes are
	// gone by then.
	void look_at_party() {
		auto heroes = 全队(_tree).列表();
		// If no hero is left, the notes of the last look stay, so that the report can still say
		// how the party stood.
		if (heroes.empty()) return;
		// `_party` is written anew, but `_worn` keeps the entry of a hero who is missing now, and
		// `_level` keeps the highest level that any hero has reached.
		_party.clear();
		for (主角色* hero : heroes) {
			_party += place(*hero, *hero->属性节点) + formatted(" and %.0f energy", hero->属性节点->精力);
			if (auto equipment = hero->获取装备组件()) {
				Value::List pieces;
				for (auto& piece : equipment->获取已装备资源列表()) pieces.push_back(piece->title);
				_worn.set(hero->存档角色标识.str(), pieces);
			}
			if (auto levels = hero->child<LevelNode>("Level_node")) _level = std::max(_level, levels->当前等级);
		}
	}

	// How many items the heroes wear and carry, without the weapons with which they came.
	int items() {
		int count = 0;
		// Uses the pieces noted at the last look. One piece per hero is taken off for the first
		// weapon, so 4 and 3 pieces count as 3 + 2 = 5, and a stack of 2 in the backpack makes it
		// 7. This relies on each noted hero wearing at least one piece.
		for (auto& [hero, pieces] : _worn) count += int(pieces.as_list()->size()) - 1;
		auto backpack = 背包::查找(_tree);
		for (int place = 0; backpack && place < 背包::总格数; place++) count += backpack->格子(place).数量;
		return count;
	}

	// Always returns false, so that callers can fail and return in one statement. The reason
	// appears in the report as "stood", and an earlier ending is replaced.
	bool fail(const char* ending, std::string why) {
		_ending = ending;
		_stood = std::move(why);
		return false;
	}

	Value::List warnings() {
		// The set drops repeated texts and sorts them, so a warning that comes in each frame
		// appears once.
		std::set<std::string> texts;
		for (auto& line : _log.lines())
			if (line.level != LogLevel::Info) texts.insert(line.text);
		return {texts.begin(), texts.end()};
	}

	// Only a reference: the stretch must live as long as the session.
	const Stretch& _stretch;
	// Declared before `_tree`, so it is constructed before the tree and destroyed after it.
	LogCapture _log;
	Tree _tree;
	// These pointers lead to nodes inside `_tree` and are valid only as long as it is.
	Armoury* _armoury;
	AutomaticCaster* _caster;
	CoreKeeper* _cores;
	EnergyKeeper* _energy;
	ChoiceKeeper* _choices;
	Diary* _diary;
	MiracleKeeper* _miracles;
	AutomaticCamper* _camper = nullptr; // only in a career
	Witness* _witness = nullptr;        // only while another process listens
	std::set<Id> _open;                 // difficulties that were open before this run
	Event_system* _events;
	std::string _ending, _stood, _party; // `_party`: the heroes as they were last seen
	std::string _lost_in;
	bool _boss = false;      // a boss was there when the run was lost
	Value::Dict _worn;       // what each hero wears
	Value::Dict _accounts;   // gold earned and spent in each stage
	Value::Dict _began_with; // the names of the additional things, by their kind
	Value::Dict _left_with;  // what the player had at the checkpoint at which he left
	Value::List _changed;    // what was different after a continue
	bool _has_compared = false;
	std::int64_t _coins = 0;
	int _events_done = 0, _kills = 0, _level = 0;
	std::pair<int, int> _seen;
	std::map<std::uint64_t, double> _lowest_health;
	double _last_progress = 0;
};
}

// The session is a temporary object: its tree is already destroyed when the caller receives the
// report.
Value::Dict play(const Stretch& stretch) { return Session(stretch).play(); }

// Descends into dictionaries, and into lists of equal length, and puts the key or index in front
// on the way back. For {"a": [1, 2]} and {"a": [1, 3]} the innermost call gives " was 2, is 3",
// the list makes it "/1 was 2, is 3", and the result is "/a/1 was 2, is 3".
std::vector<std::string> differences(const Value& a, const Value& b) {
	if (a == b) return {};
	std::vector<std::string> all;
	auto look_at = [&](const std::string& place, const Value& x, const Value& y) {
		for (auto& below : differences(x, y)) all.push_back("/" + place + below);
	};
	if (auto x = a.as_dict(), y = b.as_dict(); x && y) {
		for (auto& [key, value] : *x) look_at(key, value, b[key]);
		// The first loop has handled the keys of `x`, so only keys that are new in `y` remain.
		// They are compared with an empty value.
		for (auto& [key, value] : *y)
			if (!x->has(key)) look_at(key, {}, value);
	} else if (auto x = a.as_list(), y = b.as_list(); x && y && x->size() == y->size())
		for (std::size_t i = 0; i < x->size(); i++) look_at(std::to_string(i), (*x)[i], (*y)[i]);
	// Reached without entries for plain values, different types and lists of different length,
	// which are reported as a whole. Unequal values therefore give at least one line.
	if (all.empty()) all.push_back(" was " + write_json(a) + ", is " + write_json(b));
	return all;
}
