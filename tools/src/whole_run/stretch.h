#pragma once
#include "engine/core/value.h"
#include "tools/src/whole_run/beginning.h"

class Tree;

// A part of a run that one process plays: from its beginning or from its checkpoint, to its ending or to a checkpoint.
struct Stretch {
	Id difficulty;
	std::int64_t seed = 1;
	std::string user_folder;
	bool continues = false;
	Value left_with;        // to continue a run: "left_with" from the report of the stretch before
	int events = 0;         // events to play before the player leaves; 0: all
	int miracles = 0;       // items in the miracle bar from the beginning
	bool equipment = false; // the heroes begin in pieces that act in fights
	// The player is an experienced one: see Taste. Outside of a career he begins with all that the camp sells.
	bool experienced = false;
	std::vector<std::string> builds; // the cores that he always chooses, as CORE or CORE/BRANCH
	std::vector<Beginning> begin_with;
	double harder = 1; // factor of the enemies' strength
	// The stretch begins and ends in the camp, where the player chooses the difficulty and spends what he has earned.
	// The run of each seed begins eight hours after that of the seed before.
	bool career = false;
	bool sounds = false; // mix and measure all sounds
	// The player leaves after this much game time, wherever he is. `when_left` is called at that moment.
	double seconds = std::numeric_limits<double>::infinity();
	std::function<void(Tree&)> when_left;
	// Another process is told of every save (see Witness), and the player goes back to the camp in the end.
	bool witnessed = false;
	int listener = -1;
};

// Plays the stretch and returns what happened: ending (victory, defeat, saved, left; stuck, not started), events,
// game_seconds, choice_seconds (what a person would have needed in addition), wall_seconds, kills, gold, accounts (gold
// earned and spent in each stage), level, what the heroes wore, the items that they had found, their casts (for each
// skill all, and those without effect), in how many fights they had energy to cast, what their cores, relics and
// miracle items did, whom they fought, what they found, learnt and began with, copper and crystals earned, warnings,
// and, if the run did not go on, where it stood ("stood"). A defeat adds the event in which it came ("lost_in") and
// whether there was a boss ("boss"). A career adds difficulty, bought, what is left in copper and crystals, which
// difficulties have been opened, and whether nothing is left to be bought and won ("has_everything"). A player who
// leaves at a checkpoint adds what he had there ("left_with", see belongings), and one who continues adds what was
// different afterwards ("changed"). "sounds": see Ear.
Value::Dict play(const Stretch& stretch);

// Lists each place where two values differ: the keys and indices that lead there, and both values.
std::vector<std::string> differences(const Value& a, const Value& b);
