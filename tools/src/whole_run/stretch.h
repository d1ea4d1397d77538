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
	Value left_with;                 // where it continues: the "left_with" of the stretch before
	int events = 0;                  // to be played before it leaves; 0: all
	int miracles = 0;                // items in the miracle bar from the beginning
	bool equipment = false;          // the heroes begin in pieces that act
	bool experienced = false;        // the player: see Taste. Out of a career he begins with all that the camp sells
	std::vector<std::string> builds; // cores that he keeps to, as CORE or CORE/BRANCH
	std::vector<Beginning> begin_with;
	double harder = 1; // times as strong are the enemies
	// It begins and ends in the camp, where the player chooses the difficulty and spends what he has earned. Each seed
	// is the third of a day later than the one before.
	bool career = false;
	bool sounds = false; // are mixed and measured
	// Game time after which he leaves, wherever he is; and what somebody else wants to do there.
	double seconds = std::numeric_limits<double>::infinity();
	std::function<void(Tree&)> when_left;
	// Who listens to this is told of every save (see Witness), and the player goes back to the camp in the end.
	bool witnessed = false;
	int listener = -1;
};

// What happened: ending (victory, defeat, saved, left; stuck, not started), events, game_seconds,
// choice_seconds (what a person would have needed beside), wall_seconds, kills, gold, accounts (gold earned and spent
// in each stage), level, what the heroes wore, the items that they had found, their casts (of each skill all and those
// in vain), for how many fights they had the energy, what their cores, relics and miracle items did, whom they fought,
// what they found, learnt and began with, copper and crystals earned, warnings, and stood where it did not go on. A
// defeat adds the event in which it came ("lost_in") and whether there was a boss ("boss"). A career adds difficulty,
// bought, what is left in copper and crystals, which difficulties have been opened, and whether nothing is left to be
// bought and won ("has_everything"). Whoever leaves at a checkpoint says what he had then ("left_with", see
// belongings), and who continues there says what is different ("changed"). "sounds": see Ear.
Value::Dict play(const Stretch& stretch);

// Where two values differ, as keys and numbers.
std::vector<std::string> differences(const Value& a, const Value& b);
