#pragma once
#include "engine/core/math.h"
#include "engine/time/signal.h"

// Interface of cards to which 箭头 can point.
class 可选卡牌 {
public:
	virtual ~可选卡牌() = default;
	Signal<> card_selected;
	Signal<bool> item_changed;                     // whether the card still has content
	virtual Rect get_card_global_rect() const = 0; // place of the card's face, in screen coordinates
};
