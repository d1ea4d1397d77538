// The engine's headers that most of the game includes, precompiled for all of its files. Don't add headers of the game
// itself: they change often, and each change would rebuild everything.
#pragma once
#include "engine/draw/picture.h"
#include "engine/physics/moving_body.h"
#include "engine/time/tween.h"
#include "engine/tree/tree.h"
