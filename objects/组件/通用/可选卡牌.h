#pragma once
#include "engine/core/math.h"
#include "engine/time/signal.h"

// A card of which one is to be chosen, as the arrow below it sees it.
class 可选卡牌 {
public:
	virtual ~可选卡牌() = default;
	Signal<> card_selected;
	Signal<bool> item_changed;                     // does it still offer something?
	virtual Rect get_card_global_rect() const = 0; // its face on the screen
};
