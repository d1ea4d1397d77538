// The engine's headers that most of the game includes, precompiled for all of its files. They change rarely; a header of
// the game's own in here would rebuild everything.
#pragma once
#include "engine/draw/picture.h"
#include "engine/physics/moving_body.h"
#include "engine/time/tween.h"
#include "engine/tree/tree.h"
