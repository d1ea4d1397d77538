#pragma once
#include "tools/src/whole_run/stretch.h"

// Plays a run in a process that is killed again and again, and each time continued by a new one. The last kill comes
// when a run ends or soon after; if a run ends before that, the player begins another one. After each kill the files
// must hold the run as it was at its last checkpoint, or, once it has ended, its payment. Prints a line and answers
// whether they did.
bool play_killed(Stretch stretch, int kills);
