#pragma once
#include "engine/tree/node.h"

class ShopController;
class 商店购买界面;
class 背包;
class 背包主面板;
class 物品定义;

// Trades with merchants by the buttons of their screen: sells what nobody wears, buys what the player wants most of
// all that he can pay, as often as there is something, then one on credit if he has a miracle item for that, looks at
// other goods if his taste says so, and goes on.
class AutomaticTrader : public Node {
public:
	AutomaticTrader() { set_pause_mode(PauseMode::AlwaysRuns); }
	void frame(double delta) override;
	FIELDS(AutomaticTrader, Node)

private:
	bool spare(int place) const; // in the backpack
	void sell();
	bool buy();
	bool browse(); // whether there are other goods now

	Ref<商店购买界面> _screen;
	Ref<背包主面板> _panel; // of the backpack
	Ref<背包> _backpack;
};
