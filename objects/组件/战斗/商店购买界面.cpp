/*
 * Runs the merchant's screen: presses become requests to the shop controller, and its 商品变化 signal
 * redraws the cards. Opening, changing pages and leaving are routines under the shared token _步骤;
 * _正在切换界面 keeps presses out during a change of page and the departure. 结束停留 sets _商店 to null
 * before it ends the stop, so a 站点完成 that arrives from then on finds nothing left to close.
 */
#include "objects/组件/战斗/商店购买界面.h"
#include "code/audio/sound_manager.h"
#include "code/商店/shop_controller.h"
#include "code/战斗/主角色.h"
#include "code/核心/global_data.h"
#include "code/核心/玩家提醒.h"
#include "code/物品/item_dic.h"
#include "engine/time/animation_player.h"
#include "engine/time/routines.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "objects/组件/战斗/卡牌容器2.h"
#include "objects/组件/战斗/商店售出面板.h"
#include "objects/组件/战斗/商店锁头节点.h"
#include "objects/组件/战斗/精力栏.h"
#include "objects/组件/通用/动效.h"

DEFINE_FIELDS(商店购买界面)

namespace {
constexpr Id 打开购买 = "打开商店购买面板", 关闭购买 = "关闭商店购买面板";
constexpr Id 打开售出 = "打开商店售出面板", 关闭售出 = "关闭商店售出面板";
}

商店购买界面::商店购买界面() {
	set_pause_mode(PauseMode::AlwaysRuns);
	set_visible(false);
}

void 商店购买界面::ready() {
	for (int 槽索引 = 0; auto& 卡牌 : 商店卡牌列表) {
		// The card's place in the list is bound to its signals and later serves as the slot number
		// in calls to the shop.
		卡牌->card_selected.connect(*this, &商店购买界面::按下卡牌, 槽索引);
		卡牌->锁头解锁请求.connect(*this, &商店购买界面::解锁, 槽索引);
		槽索引++;
	}
	for (auto& 锁头 : 锁头节点列表) 锁头->锁头按钮按下.connect(*this, &商店购买界面::按下锁头);
	获得按钮->pressed.connect(*this, &商店购买界面::购买);
	刷新按钮->pressed.connect(*this, &商店购买界面::刷新商品);
	售出按钮->pressed.connect(*this, &商店购买界面::去售出);
	售出返回按钮->pressed.connect(*this, &商店购买界面::返回);
	出发按钮->pressed.connect(*this, &商店购买界面::出发);
	if (auto 经济 = singleton<GlobalData>(*this)) 经济->coin_changed.connect(*this, &商店购买界面::标明付得起);
}

// --- Arrival at the merchant

void 商店购买界面::打开(Node2D&, 站点控制器& 控制器) {
	if (_商店) _商店->结束站点(); // ends the stop at an earlier merchant, if that is still open
	_商店 = 认出站点<ShopController>(控制器);
	if (!_商店) return;
	_商店->商品变化.connect(*this, &商店购买界面::刷新);
	控制器.站点完成.connect(*this, &商店购买界面::站点已完成);
	播放音效(*this, "SFX_UI_SHOP_OPEN", 0, 0.02, 250);
	刷新();
	显示精力();
	set_visible(true);
	_技能面板.隐藏(*this, parent());
	_步骤.move_on();
	// A routine cut short by move_on can't reset this flag any more, and a leftover true would
	// block the buttons.
	_正在切换界面 = false;
	start(播放(打开购买, true), _步骤);
}

// --- Goods

void 商店购买界面::刷新() {
	if (!_商店) return;
	auto 商品 = _商店->获取商品槽();
	// Cards and slots are matched by index, so the shop must return at least as many slots as
	// there are cards, and at least five for the two titles below.
	for (std::size_t i = 0; i < 商店卡牌列表.size(); i++) 商店卡牌列表[i]->显示商品(商品[i]);
	槽位4空槽文字->set_visible(商品[3].是否显示());
	槽位5空槽文字->set_visible(商品[4].是否显示());
	刷新按钮->set_text(std::to_string(_商店->获取刷新费用()) + " 刷新");
	标明付得起();
	刷新锁头();
	// The chosen slot may hold another item now. This also ends a choice of an item for a lock.
	选中(-1);
}

void 商店购买界面::显示精力() {
	for (Node* 每人 : 精力行->children()) {
		// The row's children are matched to the heroes by node name; a child whose hero isn't
		// found is hidden.
		auto 英雄 = 主角色::查找(*tree(), 每人->name());
		dynamic_cast<CanvasNode&>(*每人).set_visible(英雄);
		每人->child<精力栏>("栏")->绑定角色(英雄);
	}
}

// Also runs whenever the coins change, so it touches only colours and looks and keeps the player's
// selection, unlike 刷新.
void 商店购买界面::标明付得起() {
	auto 经济 = singleton<GlobalData>(*this);
	if (!_商店 || !经济) return;
	for (std::size_t i = 0; i < 商店卡牌列表.size(); i++)
		商店卡牌列表[i]->标明付得起(经济->是否金币足够(_商店->获取商品槽()[i].价格));
	刷新按钮->set_look(经济->是否金币足够(_商店->获取刷新费用()) ? nullptr : 付不起外观);
}

void 商店购买界面::刷新锁头() {
	auto 目录 = singleton<ItemDic>(*this);
	const int 可用 = 目录 ? 目录->获取本局可用锁头数() : 0;
	锁头栏->set_visible(可用 > 0);
	for (int 第几个 = 0; auto& 锁头 : 锁头节点列表) {
		const bool 显示 = 第几个++ < 可用;
		// A lock that is already in the right state is left alone; otherwise each refresh would
		// repeat its entrance.
		if (显示 == 锁头->visible()) continue;
		显示 ? 锁头->显示锁定状态(true) : 锁头->终止并隐藏();
	}
}

void 商店购买界面::选中(int 槽索引) {
	_选中槽 = 槽索引;
	选择锁定(false);
	for (int 第几张 = 0; auto& 卡牌 : 商店卡牌列表) 卡牌->set_selected(第几张++ == 槽索引);
	获得按钮->set_visible(槽索引 >= 0);
	选购提示->set_visible(槽索引 < 0);
}

void 商店购买界面::按下卡牌(int 槽索引) {
	if (_正在切换界面) return;
	播放按钮音效(*this);
	_锁定选择中 ? 锁定(槽索引) : 选中(槽索引);
}

void 商店购买界面::购买() {
	if (_正在切换界面 || !_商店 || _选中槽 < 0) return;
	const auto 物品 = 商店卡牌列表[std::size_t(_选中槽)]->get_item_resource().as<物品定义>();
	const auto 结果 = _商店->尝试购买(_选中槽, 物品);
	if (结果) 播放音效(*this, "SFX_UI_SHOP_TRANSACTION", 0, 0.03, 100);
	// A plain success shows no text, but a refusal or a 赊购 does.
	if (!结果 || 结果.赊购) 提醒玩家(*this, 结果.message);
}

void 商店购买界面::刷新商品() {
	if (_正在切换界面 || !_商店) return;
	选中(-1);
	if (auto 结果 = _商店->尝试刷新商品槽(); !结果) 提醒玩家(*this, 结果.message);
}

// --- Locks

void 商店购买界面::选择锁定(bool 开始) {
	_锁定选择中 = 开始;
	for (auto& 锁头 : 锁头节点列表) 锁头->点击按钮->set_on(开始);
}

void 商店购买界面::按下锁头() {
	if (_正在切换界面) return;
	// Must be read before 选中, which resets the flag: read afterwards, it would turn every press
	// into a start, and a second press couldn't cancel.
	const bool 开始 = !_锁定选择中;
	选中(-1);
	选择锁定(开始);
	提醒玩家(*this, 开始 ? "请点击要锁定的商品" : "已取消锁定");
}

void 商店购买界面::锁定(int 槽索引) {
	if (!_商店) return;
	const auto 结果 = _商店->尝试锁定商品槽(槽索引);
	if (结果) 播放音效(*this, "SFX_UI_CARD_SELECT", -2, 0.025, 80);
	提醒玩家(*this, 结果.message);
}

void 商店购买界面::解锁(int 槽索引) {
	if (!_正在切换界面 && _商店) _商店->尝试解锁商品槽(槽索引);
}

// --- Pages

Task<> 商店购买界面::播放(Id 动画名, bool 打开) {
	动效::开合(*this, 商店购买界面动画.get(), 动画名, 打开);
	(void)co_await wait_until_over(*商店购买界面动画);
}

Task<> 商店购买界面::换页(Id 关闭动画, Id 打开动画) {
	_正在切换界面 = true;
	选中(-1);
	co_await 播放(关闭动画, false);
	co_await 播放(打开动画, true);
	_正在切换界面 = false;
}

void 商店购买界面::去售出() {
	if (_正在切换界面) return;
	商店售出面板->锁定 = false;
	start(换页(关闭购买, 打开售出), _步骤);
}

void 商店购买界面::返回() {
	// The page closes only when its items are back in the backpack; otherwise they would stay
	// behind on a hidden page.
	if (_正在切换界面 || !商店售出面板->全部退回()) return;
	商店售出面板->锁定 = true;
	start(换页(关闭售出, 打开购买), _步骤);
}

// --- Departure from the merchant

void 商店购买界面::出发() {
	if (!_正在切换界面) start(离开(), _步骤);
}

// Called when the stop ends. Closes the panel if the player hasn't left by himself, for example because a late hit
// drove the party away.
void 商店购买界面::站点已完成() {
	if (!_商店) return;
	商店售出面板->清场();
	// Ends a change of page that is still under way, which could otherwise open a page while 离开
	// closes them.
	_步骤.move_on();
	start(离开(), _步骤);
}

Task<> 商店购买界面::离开() {
	_正在切换界面 = true;
	选中(-1);
	// The stop can end on either page, so both are checked.
	if (商店售出面板->visible()) co_await 播放(关闭售出, false);
	if (商店购买面板->visible()) co_await 播放(关闭购买, false);
	set_visible(false);
	结束停留();
	_技能面板.显示(*this);
}

void 商店购买界面::结束停留() {
	if (auto 商店 = std::exchange(_商店, nullptr)) 商店->结束站点();
}
