#include "engine/time/routines.h"

Routines::Routines(Tree&) {}
Routines::~Routines() = default;
void Routines::frame(double, double) {}
void Routines::fixed_step(double) {}
void Routines::left_tree(Node&) {}
