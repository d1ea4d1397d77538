#include "engine/draw/renderer.h"

void NullRenderer::draw(Tree&) {}
