#include "tools/src/monkey/seeker.h"
#include "engine/ui/button.h"

namespace {
constexpr double pace = 0.4; // seconds for each step
constexpr int steps_to_back_key = 9, steps_to_tap_beside = 7;
constexpr std::string_view gives_up = "返回主菜单按钮";
// Controls whose paths contain one of these lead from the camp into the battle, and are pressed `as_often` times as
// often as other controls.
constexpr std::string_view leads_on[] = {"/页签/战斗", "/页面/战斗/", "/继续游戏界面/"};
constexpr int as_often = 4;
}

void Seeker::frame(double delta) {
	_rest -= delta;
	if (_rest > 0 || _hands.busy()) return;
	_rest = pace;
	_steps++;
	if (_steps % steps_to_back_key == 0) return _hands.key("Escape");
	if (_steps % steps_to_tap_beside == 0)
		return _hands.tap(Vec2{_tree.view_size().x / 2, _random.real(0, _tree.view_size().y)});
	auto control = least_pressed();
	if (!control) return;
	_pressed[control->path()]++;
	_hands.tap(*control);
}

// Controls that aren't buttons, such as the cells of a backpack, get two presses added to their count, so that buttons
// are tried first.
Control* Seeker::least_pressed() {
	constexpr int others_after = 2;
	std::vector<std::pair<int, Control*>> ranked;
	auto controls = _hands.controls();
	_random.shuffle(controls);
	for (auto control : controls) {
		if (control->name().str() == gives_up) continue;
		const std::string path = control->path();
		const bool leads = std::ranges::any_of(leads_on, [&](auto part) { return path.find(part) != path.npos; });
		const int pressed = _pressed[path] / (leads ? as_often : 1);
		ranked.emplace_back(pressed + (dynamic_cast<Button*>(control) ? 0 : others_after), control);
	}
	std::ranges::sort(ranked, {}, [](auto& one) { return one.first; });
	auto found = std::ranges::find_if(ranked, [this](auto& one) { return _hands.reaches(*one.second); });
	return found == ranked.end() ? nullptr : found->second;
}
