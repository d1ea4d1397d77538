#include "objects/组件/战斗/主视口窗.h"
#include "code/事件系统/event_system.h"
#include "code/事件系统/事件提示.h"
#include "code/掉落/world_item_base.h"
#include "code/核心/game.h"
#include "engine/time/animation_player.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "engine/ui/layout.h"
#include "engine/ui/pointer.h"
#include "objects/组件/战斗/弹窗.h"

DEFINE_FIELDS(主视口窗)

namespace {
constexpr Id 打开动画名 = "open";
constexpr float 倒下时遮罩 = 0.6F; // share of the veil's normal opacity, so that the fallen hero can be seen
constexpr double 隐去时间 = 0.15;
constexpr Id 遮挡来源 = "弹出界面";
constexpr Id 遮挡战场的弹窗[] = {弹窗名::宝箱开启界面, 弹窗名::获取技能界面, 弹窗名::核心选择界面,
                                 弹窗名::设置界面,     弹窗名::整顿状态界面, 弹窗名::商店购买界面,
                                 弹窗名::魔法治炼界面, 弹窗名::通用事件界面, 弹窗名::复活界面};
constexpr auto 暂停游戏的弹窗 = std::span(遮挡战场的弹窗).first<4>(); // the first four, up to 设置界面
}

主视口窗::主视口窗() { set_pause_mode(PauseMode::AlwaysRuns); }

void 主视口窗::ready() {
	if (点击按钮) 点击按钮->pressed.connect(*this, &主视口窗::切换暂停状态);
	if (继续游戏按钮) 继续游戏按钮->pressed.connect(*this, [this] { tree()->release_pause(*this); });
}

void 主视口窗::frame(double delta) {
	for (Id 弹窗 : 暂停游戏的弹窗) 核对暂停(弹窗);
	显示暂停状态();
	让出位置();
	隐去底下(delta);
}

// --- Panels

template <class 种类> 种类* 主视口窗::查找(Id 弹窗) const {
	Node* 界面 = child(弹窗);
	return 界面 ? 界面->first<种类>(Order::DepthFirst, true) : nullptr;
}

bool 主视口窗::是否可见(Id 弹窗) const {
	auto 界面 = child<CanvasNode>(弹窗);
	return 界面 && 界面->visible();
}

void 主视口窗::暂停并显示(Id 弹窗) {
	auto 界面 = child<CanvasNode>(弹窗);
	if (!界面) return;
	// Ends all presses: a finger that is lifted over the new panel must not use the skill beneath it.
	tree()->layout().pointer().cut_short();
	界面->set_visible(true);
	核对暂停(弹窗);
	if (auto 动画 = 界面->child<AnimationPlayer>(Id(弹窗.str() + "动画"))) 动画->play_posed(打开动画名);
}

bool 主视口窗::打开宝箱(const 奖励列表& 奖励, 宝箱模式 模式, const 宝箱结算上下文& 上下文) {
	auto 界面 = 查找<宝箱弹窗>(弹窗名::宝箱开启界面);
	if (!界面) return false;
	暂停并显示(弹窗名::宝箱开启界面);
	界面->打开(奖励, 模式, 上下文);
	return true;
}

bool 主视口窗::播放宝箱开启界面(const 奖励列表& 奖励, const 宝箱结算上下文& 上下文) {
	return 打开宝箱(奖励, 宝箱模式::全部领取, 上下文);
}

bool 主视口窗::播放事件奖励三选一(const 奖励列表& 奖励, const 宝箱结算上下文& 上下文) {
	return 打开宝箱(奖励, 宝箱模式::事件奖励三选一, 上下文);
}

bool 主视口窗::播放物品三选一(const 奖励列表& 候选, const 宝箱结算上下文& 上下文) {
	return 打开宝箱(候选, 宝箱模式::物品三选一, 上下文);
}

bool 主视口窗::打开站点(Id 弹窗, Node2D& 角色, 站点控制器& 控制器) {
	auto 界面 = 查找<站点弹窗>(弹窗);
	if (!界面) return false;
	if (弹窗 == 弹窗名::核心选择界面) 暂停并显示(弹窗);
	界面->打开(角色, 控制器);
	return true;
}

bool 主视口窗::播放整顿状态界面(Node2D& 角色, 站点控制器& 控制器) {
	return 打开站点(弹窗名::整顿状态界面, 角色, 控制器);
}

bool 主视口窗::播放商店购买界面(Node2D& 角色, 站点控制器& 控制器) {
	return 打开站点(弹窗名::商店购买界面, 角色, 控制器);
}

bool 主视口窗::播放魔法治炼界面(Node2D& 角色, 站点控制器& 控制器) {
	return 打开站点(弹窗名::魔法治炼界面, 角色, 控制器);
}

bool 主视口窗::播放核心选择界面(Node2D& 角色, 站点控制器& 控制器) {
	return 打开站点(弹窗名::核心选择界面, 角色, 控制器);
}

bool 主视口窗::播放通用事件界面(Node2D& 角色, 站点控制器& 控制器) {
	return 打开站点(弹窗名::通用事件界面, 角色, 控制器);
}

void 主视口窗::关闭通用事件界面() {
	if (auto 界面 = 查找<站点弹窗>(弹窗名::通用事件界面)) 界面->关闭();
}

bool 主视口窗::被占用(const Node& 面板) const {
	if (是否打开(弹窗名::复活界面) || std::ranges::any_of(暂停游戏的弹窗, [this](Id 弹窗) { return 是否打开(弹窗); }))
		return true;
	auto 熔炉 = 查找<魔法治炼弹窗>(弹窗名::魔法治炼界面);
	return 熔炉 && 熔炉->产出将至() && dynamic_cast<Node*>(熔炉) != &面板;
}

// --- Pause

bool 主视口窗::是否打开(Id 弹窗) const {
	Node* 界面 = child(弹窗);
	return 界面 && (是否可见(弹窗) || tree()->holds_pause(*界面));
}

void 主视口窗::核对暂停(Id 弹窗) {
	Node* 界面 = child(弹窗);
	if (!界面) return;
	是否可见(弹窗) ? tree()->hold_pause(*界面) : tree()->release_pause(*界面);
}

void 主视口窗::结束宝箱事件暂停() { 核对暂停(弹窗名::宝箱开启界面); }

// Ends the chest's pause and also the player's own pause, since a choice event must go on after its chest.
void 主视口窗::结束通用事件宝箱暂停() {
	if (是否可见(弹窗名::宝箱开启界面)) return;
	核对暂停(弹窗名::宝箱开启界面);
	tree()->release_pause(*this);
}

// True if the game is paused, and neither a panel nor the end of the run is the reason.
bool 主视口窗::是否普通暂停() const {
	auto game = singleton<Game>(*this);
	return tree()->paused() && !(game && game->是否已请求结局()) &&
	       std::ranges::none_of(暂停游戏的弹窗, [this](Id 弹窗) { return 是否打开(弹窗); });
}

// While a panel holds the pause, the button does nothing.
void 主视口窗::切换暂停状态() {
	if (!tree()->paused())
		tree()->hold_pause(*this);
	else if (是否普通暂停() && !是否可见(弹窗名::复活界面))
		tree()->release_pause(*this);
}

void 主视口窗::显示暂停状态() {
	const bool 普通暂停 = 是否普通暂停(), 倒下 = 是否可见(弹窗名::复活界面);
	if (暂停遮罩) {
		暂停遮罩->set_visible(普通暂停 || 是否打开(弹窗名::设置界面));
		暂停遮罩->tint.a = 倒下 ? 倒下时遮罩 : 1;
	}
	if (暂停提示) 暂停提示->set_visible(普通暂停 && !倒下);
	if (继续按钮) 继续按钮->set_visible(!普通暂停);
	if (恢复按钮) 恢复按钮->set_visible(普通暂停);
	// In a pause, hide the headline of the current event: it would cover the pause's own signs. While a chest is open,
	// the headline stays, since there is room for it.
	if (auto 事件 = singleton<Event_system>(*this))
		事件->提示->让位(tree()->paused() && !是否打开(弹窗名::宝箱开启界面));
}

void 主视口窗::让出位置() {
	const bool 遮挡 = std::ranges::any_of(遮挡战场的弹窗, [this](Id 弹窗) { return 是否可见(弹窗); });
	if (std::exchange(_遮挡, 遮挡) == 遮挡) return;
	if (后排视野镜) 后排视野镜->set_visible(!遮挡);
	for (auto 路径 : {"技能面板节点/技能面板1", "技能面板节点/技能面板2"})
		if (auto 面板 = find<技能面板让位>(路径)) 面板->设置左移隐藏来源(遮挡来源, 遮挡);
	for (auto 路径 : {"背包面板节点/快捷栏面板", "奇迹物栏面板"})
		if (auto 栏 = find<弹窗让位>(路径)) 栏->设置弹出遮挡来源(遮挡);
}

void 主视口窗::隐去底下(double delta) {
	const bool 盖住 = std::ranges::any_of(暂停游戏的弹窗, [this](Id 弹窗) { return 是否可见(弹窗); });
	auto 淡化 = [&](const Ref<CanvasNode>& 节点) {
		if (节点) 节点->tint.a = float(move_toward(节点->tint.a, 盖住 ? 0 : 1, delta / 隐去时间));
	};
	std::ranges::for_each(遮罩下隐去, 淡化);
	淡化(伤害跳字);
	if (寒暄) 寒暄->set_pause_mode(盖住 ? PauseMode::Disabled : PauseMode::AlwaysRuns);
	// While a panel pauses the game, hide the items that fly to the backpack: they would hang still above the panel.
	const bool 可见 = !盖住 && !是否可见(弹窗名::复活界面);
	tree()->each_in_group(WorldItemBase::飞行层组名, [&](Node& 节点) {
		if (auto 层 = dynamic_cast<Layer*>(&节点)) 层->set_visible(可见);
	});
}
