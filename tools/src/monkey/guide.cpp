/*
 * Switches an automatic player and a camper on and off through their pause modes. While they are
 * on, `frame` lets a camper who is at home take gifts, buy and set out, at most once in three
 * seconds.
 */
#include "tools/src/monkey/guide.h"
#include "engine/tree/tree.h"
#include "tools/src/whole_run/automatic_camper.h"
#include "tools/src/whole_run/automatic_player.h"
#include "tools/src/whole_run/taste.h"

Guide::Guide(Tree& tree) {
	tree.root().make_child<ExperiencedTaste>("Taste");
	_player = tree.root().make_child<AutomaticPlayer>("AutomaticPlayer");
	_camper = tree.root().make_child<AutomaticCamper>("AutomaticCamper");
	// `_plays` starts as true, so this call gets past the early return and really disables both
	// nodes.
	play(false);
}

void Guide::play(bool on) {
	if (std::exchange(_plays, on) == on) return;
	for (Node* node : {_player.get(), static_cast<Node*>(_camper.get())})
		node->set_pause_mode(on ? PauseMode::AlwaysRuns : PauseMode::Disabled);
}

void Guide::frame(double delta) {
	constexpr double pace = 3;
	_rest -= delta;
	if (!_plays || _rest > 0 || !_camper->at_home()) return;
	_rest = pace;
	_camper->take_gifts();
	_camper->buy();
	_camper->set_out();
}
