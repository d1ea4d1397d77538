#pragma once
#include "engine/time/tween.h"
#include "engine/ui/picture_box.h"

// Points at the card that the player has chosen, from below: it pops in, glides to another card, bobs while it rests,
// and follows a card that moves. It runs on in a pause. Screens call its functions; a chosen card in
// card_container_root moves the arrow by itself.
class 箭头 : public PictureBox {
public:
	箭头();
	void show_under_card(Control* card_node);
	void hide_arrow();

	Ref<Control> card_container_root; // those of its children that are 可选卡牌 move the arrow when they are chosen
	Vec2 card_bottom_offset{0, 8};
	Vec2 show_start_offset{0, 12}, hide_end_offset{0, 10};
	double show_duration = 0.18, hide_duration = 0.12, switch_duration = 0.14;
	double breathe_cycle = 0.72; // seconds in which the arrow rises; it takes as long to sink again
	double breathe_height = 5, breathe_scale_amount = 0.08;

	void ready() override;
	void frame(double delta) override;
	FIELDS(箭头, PictureBox, card_container_root, card_bottom_offset, show_start_offset, hide_end_offset, show_duration,
	       hide_duration, switch_duration, breathe_cycle, breathe_height, breathe_scale_amount)

private:
	void 接上卡牌();
	void 停在卡牌下();
	void 浮动();

	Ref<Control> _selected_card;
	Tween _动作; // animates the shift; 停在卡牌下 sets the position
};
