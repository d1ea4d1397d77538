#pragma once
#include "engine/ui/boxes.h"

class Button;
class Label;
class PictureBox;
class ShopItem;
class 货币价格;

// One product of the permanent shop: description and price of its next level, and a button to buy it. The button can be
// pressed even if the player can't pay: he is then told what is missing.
class 商店单格子 : public Column {
public:
	Res<ShopItem> 商品资源;
	Ref<PictureBox> 图标节点;
	Ref<Label> 标题节点, 描述节点;
	Ref<货币价格> 铜币价格节点, 晶石价格节点;
	Ref<Button> 购买按钮;
	Ref<Label> 等级标签; // visible only if the product has several levels
	Ref<Label> 类别标签; // visible only if the product is a skill
	Ref<CanvasNode> 商品栏;
	Color 已购色调; // tint of 商品栏 when there is nothing left to buy

	void ready() override;
	FIELDS(商店单格子, Column, 商品资源, 图标节点, 标题节点, 描述节点, 铜币价格节点, 晶石价格节点, 购买按钮, 等级标签,
	       类别标签, 商品栏, 已购色调)

private:
	void 刷新显示();
	void 购买();
	std::string 成功提醒(std::int64_t 新等级) const;
};
