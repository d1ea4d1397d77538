#pragma once
#include "engine/tree/node.h"

class ShopController;
class 商店购买界面;
class 背包;
class 背包主面板;
class 物品定义;

// Trades with merchants by pressing the buttons of their screen. First it sells what nobody wears. Then it buys one
// item after another, each time the one that the player wants most and can pay for. If the player has the miracle item
// that gives credit, it buys one more item on credit. If the player's taste says so, it pays the merchant to show other
// goods, and buys from those. Then it leaves the merchant.
class AutomaticTrader : public Node {
public:
	AutomaticTrader() { set_pause_mode(PauseMode::AlwaysRuns); }
	void frame(double delta) override;
	FIELDS(AutomaticTrader, Node)

private:
	bool spare(int place) const; // whether the item in this place of the backpack can be sold
	void sell();
	bool buy();
	bool browse(); // returns whether the merchant shows other goods now

	Ref<商店购买界面> _screen;
	Ref<背包主面板> _panel; // the backpack's panel
	Ref<背包> _backpack;
};
