#pragma once
#include "engine/core/value.h"

// A part of a run that one process plays: from its beginning or from its checkpoint, to its ending or to a checkpoint.
struct Stretch {
	Id difficulty;
	std::int64_t seed = 1;
	std::string user_folder;
	bool continues = false;
	int events = 0;         // to be played before it leaves; 0: all
	int miracles = 0;       // items in the miracle bar from the beginning
	bool equipment = false; // the heroes begin in pieces that act
	// It begins and ends in the camp, where the player chooses the difficulty and spends what he has earned. Each seed
	// is the third of a day later than the one before.
	bool career = false;
	// Who listens to this is told of every save (see Witness), and the player goes back to the camp in the end.
	bool witnessed = false;
	int listener = -1;
};

// What happened: ending (victory, defeat, saved; stuck, not continued, not started), events, game_seconds,
// wall_seconds, kills, gold, accounts (gold earned and spent in each stage), level, what the heroes wore, the items
// that they had found, their casts (of each skill all and those in vain), what their cores, relics and miracle items
// did, warnings, and stood where it did not go on. A career adds difficulty, bought, what is left in copper and
// crystals, and which difficulties have been opened.
Value::Dict play(const Stretch& stretch);

// Where two values differ first, as keys and numbers; nothing where they are the same.
std::optional<std::string> difference(const Value& a, const Value& b);
