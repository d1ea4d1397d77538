/*
 * Waits until the fingers are idle and a random rest is over, then picks one habit by weight and
 * lets it act through Hands. Most habits look for a control that a tap can reach and do nothing if
 * none is found. After a double tap on something that may cost, the monkey does nothing else until
 * it has compared the player's purse before, between and after the taps. A double payment is
 * logged as a warning, which Session turns into a fault.
 */
#include "tools/src/monkey/monkey.h"
#include "engine/system/clock.h"
#include "engine/system/log.h"
#include "engine/system/text.h"
#include "engine/ui/button.h"
#include "engine/ui/keys.h"
#include "engine/ui/layout.h"
#include "objects/组件/背包/快捷栏.h"

// The weights are relative and needn't add up to 100. Here their sum is 114.1, so tap_control gets
// about 44% of the choices and leave about one in 1,100.
const Monkey::Habit Monkey::habits[] = {
    {50, &Monkey::tap_control}, {4, &Monkey::tap_quickly},     {12, &Monkey::tap_twice},    {8, &Monkey::tap_anywhere},
    {4, &Monkey::hold_control}, {8, &Monkey::drag_to_control}, {4, &Monkey::drag_anywhere}, {2, &Monkey::use_mouse},
    {1, &Monkey::pinch},        {3, &Monkey::use_two_fingers}, {3, &Monkey::press_key},     {1, &Monkey::type},
    {1, &Monkey::turn_wheel},   {0.5, &Monkey::resize},        {0.5, &Monkey::look_away},   {12, &Monkey::watch},
    {0.1, &Monkey::leave},
};

void Monkey::frame(double delta) {
	_rest -= delta;
	// No habit may start during the check, or its costs would be blamed on the two taps.
	if (_two_taps) return watch_two_taps();
	if (_rest > 0 || _hands.busy()) return;
	// Set before the habit acts, so that a habit can replace it: tap_quickly sets it to 0, and
	// watch to 2 seconds or more.
	_rest = _random.real(0, 1);
	std::vector<double> weights;
	for (auto& habit : habits) weights.push_back(habit.weight);
	(this->*habits[*_random.pick(weights)].act)();
}

// --- Choosing a control or a place

Control* Monkey::any_control() {
	// Covered controls are drawn too and then rejected, so the result can be null even if some
	// control is within reach. Callers have to check for it.
	constexpr int tries = 8;
	auto controls = _hands.controls();
	for (int i = 0; i < tries && !controls.empty(); i++)
		if (auto control = _random.one_of(controls); _hands.reaches(*control)) return control;
	return nullptr;
}

Vec2 Monkey::anywhere() {
	Vec2 size = _tree.view_size();
	return {_random.real(0, size.x), _random.real(0, size.y)};
}

// --- Habits

void Monkey::tap_control() {
	if (auto control = any_control()) _hands.tap(*control);
}

void Monkey::tap_quickly() {
	if (auto control = any_control()) _hands.tap(*control, 0);
	_rest = 0;
}

void Monkey::tap_twice() {
	constexpr double a_moment = 0.4;
	auto control = any_control();
	if (!control) return;
	const Vec2 at = Hands::middle(*control);
	// `later` counts from the start of the first tap and includes its hold, so the finger is up
	// for at least 0.05 s between the taps.
	const double hold = _random.real(0, 0.08), later = hold + _random.real(0.05, 0.2);
	_hands.note("taps twice on " + control->path());
	_hands.drag(at, at, hold, 0);
	_hands.drag(at, at, hold, 0, 0, later);
	// Two quick taps on a cell of a page are meant to move the item, so they aren't checked for a double payment.
	if (!dynamic_cast<Button*>(control) && !control->ancestor<快捷栏>()) return;
	// With a player's time of 10 and `later` 0.15, the second tap is due at 10.15 and the check at
	// 10.55.
	const double second = _tree.player_time() + later;
	_two_taps = {second, second + a_moment, control->path(), _tree.current_scene(), Purse::of(_tree), {}};
}

void Monkey::watch_two_taps() {
	auto& taps = *_two_taps;
	const double now = _tree.player_time();
	if (now < taps.second) return;
	// Splits the cost: losses up to this frame belong to the first tap, later ones to the second.
	if (!taps.between) taps.between = Purse::of(_tree);
	if (now < taps.end) return;
	// While the guide or the seeker plays, this method isn't called. If the check comes more than
	// 0.5 s late, their actions may have cost something, so the result is dropped.
	const bool others_played = now > taps.end + 0.5, same_scene = taps.scene == _tree.current_scene();
	const auto first = taps.between->lost_since(taps.before), second = Purse::of(_tree).lost_since(*taps.between);
	// With 10 coins before, 7 between and 4 now, both taps have cost 3. The texts begin with a
	// space, so the format has none before them.
	if (!first.empty() && !second.empty() && same_scene && !others_played)
		log_warning("two taps on %s have cost%s and%s", taps.on.c_str(), first.c_str(), second.c_str());
	_two_taps.reset();
}

void Monkey::tap_anywhere() { _hands.tap(anywhere()); }

void Monkey::hold_control() {
	if (auto control = any_control()) _hands.tap(*control, _random.real(0.4, 2));
}

void Monkey::drag_to_control() {
	auto from = any_control(), to = any_control();
	if (from && to) _hands.drag(Hands::middle(*from), Hands::middle(*to), _random.real(0, 0.6), _random.real(0.1, 0.8));
}

void Monkey::drag_anywhere() { _hands.drag(anywhere(), anywhere(), 0, _random.real(0.05, 1)); }

void Monkey::use_mouse() { _hands.mouse_drag(anywhere(), anywhere(), _random.real(0, 1)); }

void Monkey::pinch() {
	// The fingers lie opposite each other around the middle. With the middle at (180, 390) and
	// `before` (50, 60), they start at (130, 330) and (230, 450). Whether they spread or close
	// depends on which offset is longer.
	const Vec2 middle = anywhere(), before = anywhere() * 0.3, after = anywhere() * 0.3;
	const double length = _random.real(0.1, 0.8);
	_hands.drag(middle - before, middle - after, 0, length, 0);
	_hands.drag(middle + before, middle + after, 0, length, 1);
}

// Each of two fingers presses a control of its own. They leave the screen at different times.
void Monkey::use_two_fingers() {
	for (int finger : {0, 1})
		if (auto control = any_control()) {
			const Vec2 at = Hands::middle(*control);
			_hands.drag(at, at, _random.real(0, 0.3), 0, finger);
		}
}

void Monkey::press_key() {
	static constexpr std::string_view keys[] = {"Escape", "AC Back", "Return", "Space", "Left",     "Right",
	                                            "Up",     "Down",    "Tab",    "A",     "Backspace"};
	_hands.key(_random.one_of(keys));
}

void Monkey::type() {
	static constexpr std::string_view texts[] = {"1", "恶龙", "[b]", "%s", "😀", " ", "VIP666"};
	_hands.type(std::string(_random.one_of(texts)));
}

void Monkey::turn_wheel() { _hands.turn_wheel(anywhere(), _random.chance(0.5) ? 3 : -3); }

// Only the height changes: a wider window would only get black borders.
void Monkey::resize() {
	static constexpr double heights[] = {780, 800, 844, 960};
	// This is the session's own size: the renderer passes it to the tree at its next draw, and it
	// outlasts a restart of the program.
	_window.y = _random.one_of(heights);
	_hands.note(formatted("window is %.0f high", _window.y));
}

// Another program has the screen for a while, from seconds to more than a day.
void Monkey::look_away() {
	// The exponent is what is drawn evenly, so short and long absences both come up: 0 gives 1 s,
	// 6 about 7 minutes and 12 about 45 hours.
	const double seconds = std::exp(_random.real(0, 12));
	_hands.note(formatted("looks away for %.0f s", seconds));
	_tree.layout().keys().let_go();
	_tree.clock().advance(seconds);
	_tree.clock().leave_out(seconds); // as the game does when its frames have paused for so long
	_tree.focus_regained();
}

void Monkey::watch() { _rest = _random.real(2, 20); }
