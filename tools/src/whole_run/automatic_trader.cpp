#include "tools/src/whole_run/automatic_trader.h"
#include "code/商店/shop_controller.h"
#include "code/核心/global_data.h"
#include "code/物品/equipment_resource.h"
#include "code/物品/item_dic.h"
#include "code/物品/背包.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "objects/组件/战斗/卡牌容器2.h"
#include "objects/组件/战斗/商店售出面板.h"
#include "objects/组件/战斗/商店购买界面.h"
#include "objects/组件/背包/物品格子.h"
#include "objects/组件/背包/背包主面板.h"
#include "tools/src/whole_run/miracle_keeper.h"
#include "tools/src/whole_run/taste.h"

DEFINE_FIELDS(AutomaticTrader)

// The buttons do nothing while pages change. They are pressed again in the next frame.
void AutomaticTrader::frame(double) {
	Node* battle = tree()->current_scene();
	if (battle && !_screen) {
		_screen = battle->first<商店购买界面>();
		_panel = battle->first<背包主面板>();
		_backpack = 背包::查找(*tree());
	}
	if (!_screen || !_screen->visible()) return;
	if (_screen->商店售出面板->visible()) return sell();
	for (int place = 0; place < 背包::普通格数; place++)
		if (spare(place)) return _screen->售出按钮->press();
	if (!buy() && !browse()) _screen->出发按钮->press();
}

// Whether the item in this place of the backpack can be sold. Items that a hero could wear may be sold,
// too: if they were better than his own, he would already wear them.
bool AutomaticTrader::spare(int place) const {
	auto& item = _backpack->格子(place).物品;
	auto& catalogue = *singleton<ItemDic>(*this);
	if (!item || catalogue.获取物品售出价格(*item) <= 0) return false;
	return item->是否为奇迹物 || item.as<EquipmentResource>() || std::ranges::count(catalogue.获取全部经济物品(), item);
}

void AutomaticTrader::sell() {
	bool laid_down = false;
	for (int place = 0; place < 背包::普通格数; place++)
		while (spare(place) && 选中格子::快速投放(*_panel, *_panel->获取格子控件(place), 投放组::售出栏))
			laid_down = true;
	(laid_down ? _screen->商店售出面板->售出确认按钮 : _screen->售出返回按钮)->press();
}

bool AutomaticTrader::browse() {
	auto shop = tree()->current_scene()->first<ShopController>();
	const auto gold = singleton<GlobalData>(*this)->coin();
	if (!shop || !singleton<Taste>(*this)->browses(shop->获取刷新费用(), gold)) return false;
	const int price = shop->获取刷新费用();
	_screen->刷新按钮->press();
	return shop->获取刷新费用() != price;
}

bool AutomaticTrader::buy() {
	auto shop = tree()->current_scene()->first<ShopController>();
	if (!shop) return false;
	auto goods = shop->获取商品槽();
	auto wanted = [&](bool on_credit) {
		int best = -1;
		double most = 0;
		for (int i = 0; i < ShopController::槽数; i++) {
			auto& good = goods[std::size_t(i)];
			const bool payable = on_credit || singleton<GlobalData>(*this)->是否金币足够(good.价格);
			const double worth = good.是否可购买() && payable ? singleton<Taste>(*this)->buy(*good.物品) : 0;
			if (worth > most) std::tie(best, most) = std::pair(i, worth);
		}
		return best;
	};
	int best = wanted(false);
	if (best < 0 && MiracleKeeper::in_bar(*this, "旅商赊账簿")) best = wanted(true);
	if (best < 0) return false;
	_screen->商店卡牌列表[std::size_t(best)]->card_selected();
	_screen->获得按钮->press();
	return !goods[std::size_t(best)].是否可购买(); // an item for which there was no room is still on sale
}
