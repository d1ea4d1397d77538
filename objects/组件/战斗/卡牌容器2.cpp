/*
 * Turns the state of one shop slot into what its card shows, and passes a press of the card's lock
 * on through a signal, so that the panel decides what happens.
 */
#include "objects/组件/战斗/卡牌容器2.h"
#include "code/商店/shop_controller.h"
#include "engine/ui/boxes.h"
#include "engine/ui/label.h"
#include "objects/组件/战斗/商店锁头节点.h"

DEFINE_FIELDS(卡牌容器2)

void 卡牌容器2::ready() {
	卡牌容器::ready();
	_价格颜色 = 价格标签->color();
	商店锁头节点->锁头按钮按下.connect(*this, [this] { 锁头解锁请求(); });
}

void 卡牌容器2::显示商品(const ShopProductSlotState& 商品) {
	set_visible(商品.是否显示());
	set_item_resource(商品.物品);
	set_interactable(商品.是否可购买());
	if (!商品.物品) 卡面().set_look(空格外观);
	售罄标记->set_visible(商品.状态 == ShopProductSlotState::状态枚举::购买后售空);
	价格栏->set_visible(商品.是否可购买());
	价格标签->set_text(std::to_string(商品.价格));
	原价标签->set_visible(商品.是否打折());
	原价标签->set_text(std::to_string(商品.折前价格));
	// The lock is animated only when its state changes, so a repeated refresh doesn't start the
	// fade again.
	if (std::exchange(_已锁定, 商品.已锁定) == 商品.已锁定) return;
	商品.已锁定 ? 商店锁头节点->显示锁定状态(true) : 商店锁头节点->播放解锁淡出();
}

void 卡牌容器2::标明付得起(bool 付得起) { 价格标签->set_color(付得起 ? _价格颜色 : 付不起颜色); }
