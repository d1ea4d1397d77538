#include "engine/physics/physics.h"

Physics::Physics(Tree&) {}
Physics::~Physics() = default;
void Physics::step(double) {}
