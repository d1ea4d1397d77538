#include "engine/ui/layout.h"

Layout::Layout(Tree&) {}
Layout::~Layout() = default;
void Layout::update() {}
void Layout::input(InputEvent&) {}
