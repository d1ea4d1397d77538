#pragma once
#include "engine/ui/button.h"
#include "objects/组件/通用/可选卡牌.h"

// A card that can be chosen with a tap.
class 试验卡牌 : public Button, public 可选卡牌 {
public:
	Rect get_card_global_rect() const override { return screen_rect(); }
	void ready() override {
		pressed.connect(*this, [this] { card_selected(); });
	}
	FIELDS(试验卡牌, Button)
};
