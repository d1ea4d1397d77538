#pragma once
#include "engine/core/value.h"
#include "engine/tree/node.h"

class AutomaticCamper;
class SaveManager;

// The part of the profile that a run may change.
Value::Dict profile_of(const SaveManager& saves);

// Tells another process where the player is ("at") whenever that changes. Before each write it also sends what is about
// to be saved: the run with its state, and the profile as it should be by now. Add it below the tree's root.
class Witness : public Node {
public:
	Witness() { set_pause_mode(PauseMode::AlwaysRuns); }
	int listener = -1;

	void enter() override;
	void exit() override;
	void frame(double delta) override;
	bool has_come_home() const { return _frames_at_home > 60; }
	FIELDS(Witness, Node)

private:
	const char* place() const;
	void before_write(std::string_view path);
	Value profile() const;

	Ref<AutomaticCamper> _camper; // created at the ending, to go back to the camp
	std::string _place;
	int _frames_at_home = 0;
};
