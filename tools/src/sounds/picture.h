#pragma once
#include "tools/src/sounds/samples.h"

// Draws wave and spectrum of each sound. The spectrum runs from 50 Hz at the bottom to 20 kHz, with lines at 100, 1000
// and 10000 Hz; brightness covers 80 dB.
bool draw_sounds(const std::string& path, const std::vector<Samples>& sounds);
