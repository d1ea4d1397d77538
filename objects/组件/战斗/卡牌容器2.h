#pragma once
#include "objects/组件/通用/卡牌容器.h"

class 商店锁头节点;
struct ShopProductSlotState;

// Shows an item that the merchant sells: the item, its price, and a lock if the player has reserved it.
class 卡牌容器2 : public 卡牌容器 {
public:
	Signal<> 锁头解锁请求;

	void 显示商品(const ShopProductSlotState& 商品);
	void 标明付得起(bool 付得起);

	Ref<Control> 价格栏;
	Ref<Label> 价格标签, 原价标签;
	Ref<CanvasNode> 售罄标记;
	Ref<::商店锁头节点> 商店锁头节点;
	Res<FrameLook> 空格外观;
	Color 付不起颜色{1, 0, 0};

	void ready() override;
	FIELDS(卡牌容器2, 卡牌容器, 价格栏, 价格标签, 原价标签, 售罄标记, 商店锁头节点, 空格外观, 付不起颜色)

private:
	std::optional<Color> _价格颜色;
	bool _已锁定 = false;
};
