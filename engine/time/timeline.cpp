#include "engine/time/timeline.h"

Timeline::Timeline(Tree&) {}
Timeline::~Timeline() = default;
void Timeline::fixed_step(double) {}
void Timeline::frame(double, double) {}
