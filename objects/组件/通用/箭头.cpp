/*
 * Places an arrow under a chosen card and keeps place and animation apart: 停在卡牌下 sets the
 * position, also in each frame while the arrow is visible, and the tweens change shift, scale and
 * opacity. show_under_card plays the entrance or the glide and then starts the endless bobbing;
 * hide_arrow plays the exit. They share _动作, so showing and hiding first stop whatever is running.
 */
#include "objects/组件/通用/箭头.h"
#include "objects/组件/通用/可选卡牌.h"

DEFINE_FIELDS(箭头, field_range("show_duration", 0.05, 1), field_range("hide_duration", 0.05, 1),
              field_range("switch_duration", 0.05, 1), field_range("breathe_cycle", 0.2, 2),
              field_range("breathe_height", 0, 20), field_range("breathe_scale_amount", 0, 0.5))

namespace {
constexpr TimeOptions 暂停时继续{.pause = PauseRule::RunsOn};
constexpr Vec2 原大小{1, 1}, 缩小{0.85, 0.85};
}

箭头::箭头() { set_pause_mode(PauseMode::AlwaysRuns); }

void 箭头::ready() {
	set_visible(false);
	tint.a = 0;
	defer([this] { 接上卡牌(); });
}

void 箭头::接上卡牌() {
	if (!card_container_root) return;
	for (Node* 节点 : card_container_root->children()) {
		auto 卡牌 = dynamic_cast<可选卡牌*>(节点);
		auto 控件 = dynamic_cast<Control*>(节点);
		if (!卡牌 || !控件) continue;
		卡牌->card_selected.connect(*this, [this, 控件] { show_under_card(控件); });
		卡牌->item_changed.connect(*this, [this, 控件](bool 还有) {
			// Changes on a card other than the chosen one leave the arrow alone.
			if (_selected_card == 控件) 还有 ? show_under_card(控件) : hide_arrow();
		});
	}
}

void 箭头::show_under_card(Control* card_node) {
	if (!Ref(card_node).alive()) return hide_arrow();
	// An arrow that is still fading out counts as shown, so it glides on from its present scale
	// and opacity.
	bool 已显示 = visible() && tint.a > 0.01;
	// This is where the arrow is seen now, and it must be read before 停在卡牌下 moves it. From x 100
	// to a card at 300, the shift then runs from -200 to 0.
	Vec2 原处 = position() + shift();
	_selected_card = card_node;
	停在卡牌下();
	_动作.stop();
	set_visible(true);
	_动作 = tween(*this, 暂停时继续);
	if (已显示)
		_动作.to("shift", Vec2{}, switch_duration)
		    .from(原处 - position())
		    .ease(Ease::CubicOut)
		    .to("scale", 原大小, switch_duration)
		    .ease(Ease::CubicOut)
		    .to("tint.a", 1, switch_duration)
		    .ease(Ease::QuadOut);
	else
		_动作.to("shift", Vec2{}, show_duration)
		    .from(show_start_offset)
		    .ease(Ease::BackOut)
		    .to("scale", 原大小, show_duration)
		    .from(缩小)
		    .ease(Ease::BackOut)
		    .to("tint.a", 1, show_duration)
		    .from(0)
		    .ease(Ease::QuadOut);
	_动作.then().call([this] { 浮动(); });
}

// Begins in the pose in which the entrance ends, without shift and at full size, and each round
// returns to it.
void 箭头::浮动() {
	Vec2 放大 = 原大小 * (1 + breathe_scale_amount);
	_动作 = tween(*this, 暂停时继续).ease(Ease::SineInOut).loop();
	_动作.to("shift", Vec2{0, -breathe_height}, breathe_cycle).to("scale", 放大, breathe_cycle).then();
	_动作.to("shift", Vec2{}, breathe_cycle).to("scale", 原大小, breathe_cycle);
}

void 箭头::hide_arrow() {
	_动作.stop();
	// Without a card 停在卡牌下 does nothing, so the arrow fades out where it is.
	_selected_card = nullptr;
	if (!visible() && tint.a <= 0.01) return;
	_动作 = tween(*this, 暂停时继续)
	            .ease(Ease::QuadIn)
	            .to("shift", shift() + hide_end_offset, hide_duration)
	            .to("scale", 缩小, hide_duration)
	            .to("tint.a", 0, hide_duration)
	            .then()
	            .call([this] { set_visible(false); });
}

void 箭头::frame(double) {
	if (visible()) 停在卡牌下();
}

void 箭头::停在卡牌下() {
	if (!_selected_card) return;
	auto 卡牌 = dynamic_cast<可选卡牌*>(_selected_card.get());
	Rect 牌面 = 卡牌 ? 卡牌->get_card_global_rect() : _selected_card->screen_rect();
	// The arrow is centred: under a card from x 100 to 200, an arrow 20 wide starts at 140, before
	// the offset is added.
	Vec2 屏幕 = Vec2{牌面.center().x - size().x / 2, 牌面.end().y} + card_bottom_offset;
	auto 父 = dynamic_cast<CanvasNode*>(parent());
	Vec2 位置 = 父 ? 父->from_screen(屏幕) : 屏幕;
	if (位置 != position()) set_position(位置);
}
