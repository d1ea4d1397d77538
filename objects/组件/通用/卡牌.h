#pragma once
#include "engine/ui/control.h"
#include "objects/组件/通用/可选卡牌.h"

class Label;
class Panel;
class PictureBox;

// What cards have in common of which one is to be chosen by a press. Their first child is their face, with a title, a
// text and an icon. A chosen card gets a larger face instead of a scale, by which its pixels and letters would come out
// uneven.
class 卡牌 : public Control, public 可选卡牌 {
public:
	卡牌() { pointer_mode = PointerMode::Stop; }
	void set_selected(bool 选中);
	void set_interactable(bool 可选);                                    // one that can't be chosen is pale
	Rect get_card_global_rect() const override { return screen_rect(); } // as it is when it isn't chosen

	Ref<Label> title, text;
	Ref<PictureBox> icon, 图标框;
	Ref<CanvasNode> 选中光; // only to be seen around a chosen card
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
