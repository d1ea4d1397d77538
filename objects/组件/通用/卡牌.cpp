/*
 * Derives the whole look of a card from two flags, chosen and choosable; both setters redraw it. A
 * press only sends `card_selected` and doesn't mark the card as chosen.
 */
#include "objects/组件/通用/卡牌.h"
#include "engine/ui/boxes.h"
#include "engine/ui/input_event.h"
#include "engine/ui/label.h"
#include "engine/ui/picture_box.h"

DEFINE_FIELDS(卡牌, field_range("禁用透明度", 0, 1))

namespace {
constexpr double 像素 = 2; // size of a picture's pixel on the screen; a card's frame grows by a multiple of it
constexpr Color 选中色调{1.12f, 1.12f, 1.12f, 1};

double 整像素(double 长度) { return std::round(长度 / 像素) * 像素; }
}

// The first child must be a Panel, since the cast doesn't check it.
Panel& 卡牌::卡面() const { return static_cast<Panel&>(*children().front()); }

void 卡牌::set_selected(bool 选中) {
	_选中 = 选中;
	刷新外观();
}

void 卡牌::set_interactable(bool 可选) {
	_可选 = 可选;
	刷新外观();
}

void 卡牌::刷新外观() {
	Vec2 伸出;
	if (_选中) {
		// Growth for each side: a width of 100 at scale 1.05 gives 2.5, rounded to 2, so the face
		// becomes 104 wide.
		const Vec2 多出 = size() * (选中缩放 - Vec2{1, 1}) * 0.5;
		伸出 = {整像素(多出.x), 整像素(多出.y)};
	}
	卡面().set_place({-伸出, 伸出 * 2});
	卡面().tint = _选中 && _可选 ? 选中色调 : Color();
	卡面().tint.a = _可选 ? 1 : float(禁用透明度);
	pointer_mode = _可选 ? PointerMode::Stop : PointerMode::Ignore;
	选中光->set_visible(_选中);
}

void 卡牌::pointer(InputEvent& event) {
	if (event.kind == InputEvent::Kind::Press && event.main_button()) card_selected();
}
