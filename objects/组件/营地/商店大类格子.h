#pragma once
#include "engine/ui/button.h"

class Label;
class PictureBox;

// Icon, title and description of a part of the permanent shop, shown on its cell and on its panel.
class ShopCategoryEntryData : public Resource {
public:
	Res<Picture> 图标;
	std::string 标题, 描述文字;

	FIELDS(ShopCategoryEntryData, Resource, 图标, 标题, 描述文字)
};

// Opens the panel of its part of the shop, and closes it when the panel's 返回节点 is pressed. The panel has an
// AnimationPlayer named 动画 with the clips 打开 and 关闭.
class 商店大类格子 : public Button {
public:
	void 打开目标面板();
	void 关闭目标面板();

	Res<ShopCategoryEntryData> 大类资源;
	Ref<PictureBox> 图标节点;
	Ref<Label> 标题节点, 描述节点;
	Ref<Control> 目标面板;
	Ref<Label> 面板标题, 面板描述;
	// In pixels. A finger that moves this far doesn't press the button, since the player wants to scroll. This is also
	// true if the list is too short to scroll.
	double 滑动取消阈值像素 = 16;

	void ready() override;
	void pointer(InputEvent& event) override;
	FIELDS(商店大类格子, Button, 大类资源, 图标节点, 标题节点, 描述节点, 目标面板, 面板标题, 面板描述, 滑动取消阈值像素)

private:
	Vec2 _按下位置;
};
