#pragma once
#include "engine/ui/control.h"
#include "objects/组件/通用/可选卡牌.h"

class Label;
class Panel;
class PictureBox;

// Base of cards from which the player chooses one by a press. The first child is the card's face, with a title, a text
// and an icon. A chosen card gets a larger face; scaling the card instead would distort its pixels and letters.
class 卡牌 : public Control, public 可选卡牌 {
public:
	卡牌() { pointer_mode = PointerMode::Stop; }
	void set_selected(bool 选中);
	void set_interactable(bool 可选); // a card that can't be chosen is pale
	// The card's normal place, even while it is chosen and has a larger face.
	Rect get_card_global_rect() const override { return screen_rect(); }

	Ref<Label> title, text;
	Ref<PictureBox> icon, 图标框;
	Ref<CanvasNode> 选中光; // visible only around a chosen card
	Vec2 选中缩放{1.05, 1.05};
	double 禁用透明度 = 0.42;

	void ready() override { 刷新外观(); }
	void pointer(InputEvent& event) override;
	FIELDS(卡牌, Control, title, text, icon, 图标框, 选中光, 选中缩放, 禁用透明度)

protected:
	Panel& 卡面() const;

private:
	void 刷新外观();

	bool _选中 = false, _可选 = true;
};
