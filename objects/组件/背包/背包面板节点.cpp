#include "objects/组件/背包/背包面板节点.h"
#include "engine/time/animation_player.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "engine/ui/input_event.h"
#include "engine/ui/layout.h"
#include "engine/ui/pointer.h"
#include "objects/组件/战斗/弹窗.h"
#include "objects/组件/背包/动作栏.h"
#include "objects/组件/背包/快捷栏.h"
#include "objects/组件/背包/物品格子.h"
#include "objects/组件/背包/物品详情面板.h"
#include "objects/组件/通用/可选卡牌.h"

DEFINE_FIELDS(背包面板节点, field_range("物品详情自动关闭延迟", 0, 60), field_range("物品详情动画速度倍率", 0.1, 5))

namespace {
constexpr Id 展开背包 = "展开背包主面板", 合上背包 = "合上背包主面板";
constexpr Id 显示详情 = "显示物品详情面板", 关闭详情 = "关闭物品详情面板";
constexpr Vec2 角上位置{-6, 22}; // offset of the button's lower right corner from the panel's upper right one
constexpr double 离场余地 = 16;  // pixels that the button moves beyond its own width to leave the screen
constexpr double 按钮移动时间 = 0.2, 让位时间 = 0.2;

template <class T> bool 属于(Control& 控件) { return dynamic_cast<T*>(&控件) || 控件.ancestor<T>(); }
}

背包面板节点::背包面板节点() { set_pause_mode(PauseMode::AlwaysRuns); }

背包面板节点* 背包面板节点::查找(const Tree& 树) { return dynamic_cast<背包面板节点*>(树.first_in_group(组名)); }

void 背包面板节点::enter() { join_group(组名); }

void 背包面板节点::ready() {
	if (关闭按钮) 关闭按钮->pressed.connect(*this, &背包面板节点::请求切换背包);
	if (背包主格子)
		背包主格子->pressed.connect(*this, [this] {
			// On a panel that has just opened, the button waits as long as the panel's own buttons.
			if (!_按钮座 || _按钮座->takes_presses()) 请求切换背包();
		});
	主面板->set_visible(false);
	if (背包主格子) _按钮大小 = 背包主格子->place().size;
	通知技能面板(false);
}

// --- The backpack

void 背包面板节点::请求切换背包() {
	if (!_开合.running()) _开合 = start(切换背包());
}

void 背包面板节点::请求打开背包() {
	if (!主面板->visible()) 请求切换背包();
}

void 背包面板节点::请求关闭背包() {
	if (_开合.running() || 主面板->visible()) _开合 = start(关上背包());
}

// Closes the backpack. If it is still opening, waits until it is open and closes it then.
Task<> 背包面板节点::关上背包() {
	if (_开合.running()) (void)co_await wait_for(_开合);
	if (主面板->visible()) co_await 切换背包();
}

Task<> 背包面板节点::切换背包() {
	const bool 打开 = !主面板->visible();
	通知技能面板(打开);
	_快捷栏归位.move_on();
	if (打开) {
		if (快捷栏面板) 快捷栏面板->播放滑出();
	} else {
		start(送回快捷栏(), _快捷栏归位);
		(void)co_await wait_for(收起详情());
	}
	背包动画->play_posed(打开 ? 展开背包 : 合上背包);
	(void)co_await wait_until_over(*背包动画);
}

// The quick bar returns only after the skill boards have left its place.
Task<> 背包面板节点::送回快捷栏() {
	auto 面板 = 技能面板(1);
	const double 时长 = 面板 ? 面板->获取收回时长() : 0;
	if (时长 > 0 && !co_await wait_seconds(时长, {.scaled = false})) co_return;
	if (快捷栏面板) 快捷栏面板->播放滑入();
}

void 背包面板节点::通知技能面板(bool 背包已展开) {
	for (int 第几个 : {1, 2})
		if (auto 面板 = 技能面板(第几个)) 面板->设置背包展开状态(背包已展开);
}

背包让位* 背包面板节点::技能面板(int 第几个) const {
	auto 面板 = find<CanvasNode>(第几个 == 1 ? "../技能面板节点/技能面板1" : "../技能面板节点/技能面板2");
	return 面板 && (第几个 == 1 || 面板->visible()) ? dynamic_cast<背包让位*>(面板) : nullptr;
}

Control* 背包面板节点::获取场景物品飞行目标(Control* 格子) {
	return 格子 && 格子->visible_in_tree() ? 格子 : 背包主格子.get();
}

// --- Visibility, and the places of the button and the quick bar

void 背包面板节点::frame(double) {
	让位();
	陪同();
	安放();
}

// Hiding this node also cancels a drag: the item stays in its cell.
void 背包面板节点::让位() {
	const bool 遮挡 = 遮挡界面 && 遮挡界面->visible();
	if (std::exchange(_被遮挡, 遮挡) != 遮挡 && 遮挡) 请求关闭背包();
	const bool 让开 = std::ranges::any_of(让位界面, [](auto& 界面) { return 界面 && 界面->visible(); });
	if (std::exchange(_已让位, 让开) == 让开) return;
	set_visible(true);
	_淡变.stop();
	_淡变 = tween(*this, {.scaled = false}).to("tint.a", 让开 ? 0 : 1, 让位时间);
	if (让开) _淡变.then().call([this] { set_visible(false); });
}

void 背包面板节点::陪同() {
	const bool 要 = std::ranges::any_of(存取页面, [](auto& 页面) { return 页面 && 页面->visible_in_tree(); });
	if (!要 && !_陪同中) return;
	_陪同中 = 要 || 主面板->visible();
	if (关闭按钮) 关闭按钮->set_visible(!_陪同中);
	if (主面板->visible() != 要) 请求切换背包();
}

void 背包面板节点::安放() {
	if (!背包主格子) return;
	Ref<Control> 座 = 当前按钮座();
	if (std::exchange(_按钮座, 座) != 座) {
		背包主格子->set_size(座 ? 座->size() : _按钮大小);
		if (座) 请求关闭背包();
	}
	const Vec2 偏移 = 按钮偏移();
	if (std::exchange(_按钮偏移, 偏移) == 偏移) return;
	auto 移动 = tween(*this).ease(Ease::CubicOut);
	移动.to(*背包主格子, "shift", 偏移, 按钮移动时间);
	if (快捷栏面板) 移动.to(*快捷栏面板, "shift.y", 技能面板上移(), 按钮移动时间);
}

// The button moves up only if there are two skill boards, since a single board always has the lower place.
double 背包面板节点::技能面板上移() const {
	auto 第一个 = find<CanvasNode>("../技能面板节点/技能面板1");
	return 技能面板(2) && 第一个 && 第一个->visible() ? -背包让位::面板间距 : 0;
}

Control* 背包面板节点::当前按钮座() const {
	auto 座 = std::ranges::find_if(按钮座, [](auto& 一个) { return 一个 && 一个->visible_in_tree(); });
	return 座 == 按钮座.end() ? nullptr : 座->get();
}

Vec2 背包面板节点::按钮偏移() const {
	if (_按钮座) return _按钮座->screen_rect().end() - 背包主格子->rect().end();
	if (_被遮挡) return {背包主格子->size().x + 离场余地, 技能面板上移()};
	for (auto& 面板 : 占位面板)
		if (面板 && 面板->visible_in_tree()) {
			const Rect 矩形 = 面板->screen_rect(), 按钮 = 背包主格子->rect();
			const Vec2 右上角 = Vec2{矩形.end().x, 矩形.position.y} - 面板->shift();
			return 右上角 + 角上位置 - 按钮.end();
		}
	return {0, 技能面板上移()};
}

// --- Details

void 背包面板节点::更新物品详情面板(const Res<Resource>& 物品, Control* 来源) {
	if (来源 && 详情面板->visible() && 是当前物品详情来源(*来源))
		关闭物品详情面板();
	else
		显示外部物品详情(物品, 来源, true);
}

void 背包面板节点::显示外部物品详情(const Res<Resource>& 物品, Control* 来源, bool 使用默认自动关闭,
                                    bool 显示简短描述) {
	if (!物品) return;
	_详情步骤.move_on();
	设置来源(来源);
	start(播放显示(物品, 使用默认自动关闭, 显示简短描述), _详情步骤);
}

void 背包面板节点::关闭指定来源物品详情(const Control& 来源) {
	if (是当前物品详情来源(来源)) 关闭物品详情面板();
}

bool 背包面板节点::是当前物品详情来源(const Control& 来源) const { return _来源.alive() == &来源; }

std::string 背包面板节点::获取物品详细属性文本(const Res<Resource>& 物品) const {
	return 详情面板 ? 详情面板->获取物品详细属性文本(物品) : "";
}

Routine 背包面板节点::收起详情() {
	_详情步骤.move_on();
	设置来源(nullptr);
	物品详情开始关闭();
	return start(播放关闭(), _详情步骤);
}

Task<> 背包面板节点::播放关闭() {
	if (!详情面板->visible()) co_return;
	详情动画->play_posed(关闭详情, 物品详情动画速度倍率);
	(void)co_await wait_for_end(*详情动画);
}

Task<> 背包面板节点::播放显示(Res<Resource> 物品, bool 自动关闭, bool 显示简短描述) {
	if (_开合.running()) (void)co_await wait_for(_开合); // wait until the backpack has opened or closed
	co_await 播放关闭();                                 // closes the former details
	详情面板->show_item_details(物品, 显示简短描述);
	详情动画->play_posed(显示详情, 物品详情动画速度倍率);
	if (!自动关闭 || 物品详情自动关闭延迟 <= 0) co_return;
	if (co_await wait_seconds(物品详情自动关闭延迟)) 关闭物品详情面板();
}

void 背包面板节点::设置来源(Control* 来源) {
	if (auto 格子 = dynamic_cast<物品格子*>(_来源.get())) 格子->设置选中(false);
	_来源 = 来源;
	if (auto 格子 = dynamic_cast<物品格子*>(来源)) 格子->设置选中(true);
}

// A press outside the details closes them. If the press is on a button, the button also reacts; other controls don't. A
// press on a cell, a card or the bar of actions doesn't close them: cells and cards open new details themselves, and
// the actions belong to the details.
void 背包面板节点::input(InputEvent& event) {
	if (event.kind != InputEvent::Kind::Press || !event.main_button()) return;
	if (!详情面板 || !详情面板->visible()) return;
	for (Control* 控件 : tree()->layout().pointer().controls_at(event.position)) {
		if (属于<物品格子>(*控件) || 属于<可选卡牌>(*控件) || 属于<动作栏>(*控件)) return;
		if (dynamic_cast<Button*>(控件)) return 关闭物品详情面板();
		if (控件->pointer_mode == PointerMode::Stop) break;
	}
	关闭物品详情面板();
	event.handle();
}
