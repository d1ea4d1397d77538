#pragma once
#include "tools/src/whole_run/stretch.h"

// Plays a run in a process that is killed again and again. After each kill a new process continues the run. The last
// kill comes when a run ends or soon after; if a run ends before that, the player begins another one. After each kill
// the files must contain the run as it was at its last checkpoint, or its payment once the run has ended. Prints a line
// of JSON and returns whether the files were right.
bool play_killed(Stretch stretch, int kills);
