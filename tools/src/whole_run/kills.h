#pragma once
#include "tools/src/whole_run/stretch.h"

// Plays a run in a process that is killed again and again, and each time continued by a new one. The last kill comes
// when the run ends or soon after; where the run has ended before, the player begins another one. After each, the files
// must hold the run as it was at its last checkpoint, or, once it has ended, what it was to pay. Prints a line and
// answers whether they did.
bool play_killed(Stretch stretch, int kills);
