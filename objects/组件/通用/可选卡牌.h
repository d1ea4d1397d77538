#pragma once
#include "engine/core/math.h"
#include "engine/time/signal.h"

// What 箭头, which points at the chosen card, needs to know about a card.
class 可选卡牌 {
public:
	virtual ~可选卡牌() = default;
	Signal<> card_selected;
	Signal<bool> item_changed;                     // whether the card still has content
	virtual Rect get_card_global_rect() const = 0; // of the card's face, in screen coordinates
};
