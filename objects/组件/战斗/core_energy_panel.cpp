/*
 * Turns a controller's signals into the position and look of a bar. Binding a controller drops the
 * old connections, makes new ones and redraws the bar from the controller's current state. The bar
 * moves in two ways: 立即显示 jumps and cancels a pending refill, while 滑到 glides. A recharge display
 * glides twice, so `_随后` keeps the second target until `frame` sees that the first glide has
 * ended.
 */
#include "objects/组件/战斗/core_energy_panel.h"
#include "code/战斗/主角色.h"
#include "code/技能系统/核心/core_controller.h"
#include "code/核心/数值文本.h"
#include "code/玩家数据/character_definition_data.h"
#include "engine/tree/tree.h"
#include "engine/ui/label.h"
#include "objects/组件/战斗/角色绑定.h"

DEFINE_FIELDS(CoreEnergyPanel, field_range("动画时长", 0, 2), field_range("充能动画时长", 0, 2),
              field_range("满能脉动时长", 0.05, 2), field_range("满能脉动最低透明度", 0.1, 1),
              field_range("显现动画时长", 0, 2))

namespace {
constexpr double 清空时长 = 0.2;
constexpr double 缺省上限 = 100; // upper end of the bar while the hero has no core
}

void CoreEnergyPanel::ready() {
	// Saved before 清空显示, which puts `_平时外观` back on the bar.
	_平时外观 = look();
	清空显示();
}

// --- The hero on display

void CoreEnergyPanel::enter() {
	tree()->node_added.connect(*this, [this](Node& 节点) {
		if (_等待自动绑定 && 节点.in_group(主角色组名)) defer([this] { 自动绑定(); });
	});
	defer([this] { 自动绑定(); });
}

void CoreEnergyPanel::exit() { 绑定角色(nullptr); }

void CoreEnergyPanel::自动绑定() {
	if (!_等待自动绑定) return;
	if (auto 角色 = 查找英雄(*this, 指定角色路径, 主角色组名, 角色定义)) 绑定角色(角色);
}

void CoreEnergyPanel::绑定角色(主角色* 角色) {
	// Null turns the search on again, so a panel that leaves the tree can bind anew when it
	// returns. A hero without a CoreController still ends the search.
	_等待自动绑定 = !角色;
	绑定控制器(角色 ? 角色->first<CoreController>() : nullptr);
}

void CoreEnergyPanel::绑定控制器(CoreController* 控制器) {
	ConnectionBase::end_all(_监听);
	_当前控制器 = 控制器;
	if (控制器) 监听(*控制器);
	刷新显示();
}

void CoreEnergyPanel::监听(CoreController& 控制器) {
	控制器.核心选择变化.connect(_监听, [this] { 刷新显示(); });
	控制器.核心等级变化.connect(_监听, [this] { 刷新显示(); });
	控制器.核心能量变化.connect(_监听, [this](double 当前, double 上限, double, Id, Id) { 能量变化(当前, 上限); });
	控制器.核心准备完成.connect(_监听, [this] { 显示满能(); });
	控制器.核心已触发.connect(_监听, [this] { 显示满能(); });
	控制器.核心周期状态变化.connect(_监听, [this](核心周期状态 状态) { 周期状态变化(状态); });
	控制器.核心能量重显开始.connect(_监听,
	                                [this](double 目标, double 上限, double 时长) { 重显开始(目标, 上限, 时长); });
	控制器.核心能量重显完成.connect(_监听, [this](double 当前, double 上限) { 立即显示(当前, 上限); });
}

// --- Signals of the controller

void CoreEnergyPanel::能量变化(double 当前, double 上限) {
	set_highest(std::max(上限, 1.0));
	// Outside 充能中 only the upper end changes, so a late energy signal can't pull down a full bar.
	if (!visible() || _当前控制器->当前周期状态 != 核心周期状态::充能中) return;
	_随后.reset();
	// With the bar at 40, a new energy of 55 takes 充能动画时长 and one of 10 takes 动画时长.
	滑到(std::clamp(当前, 0.0, highest()), 当前 > value() ? 充能动画时长 : 动画时长);
}

void CoreEnergyPanel::周期状态变化(核心周期状态 状态) {
	switch (状态) {
	case 核心周期状态::未选择: return 清空显示();
	case 核心周期状态::充能中:
	case 核心周期状态::展示新能量: return 停止脉动();
	case 核心周期状态::准备完成:
	case 核心周期状态::效果生效中:
	case 核心周期状态::结算缓冲: return 显示满能();
	}
}

void CoreEnergyPanel::重显开始(double 目标能量, double 上限, double 时长) {
	set_highest(std::max(上限, 1.0));
	停止脉动();
	_随后 = {std::clamp(目标能量, 0.0, highest()), 时长};
	滑到(0, 清空时长);
	// `frame` must run, since it shows `_随后`. If the bar is already empty, 滑到 doesn't enable `frame`.
	set_frame_enabled(true);
}

void CoreEnergyPanel::frame(double delta) {
	滑动条::frame(delta);
	if (!_随后 || 正在滑动()) return;
	滑到(_随后->目标, _随后->时长);
	_随后.reset();
}

// --- Display

void CoreEnergyPanel::刷新显示() {
	auto 控制器 = 获取当前控制器();
	if (!控制器 || !控制器->当前核心) return 清空显示();
	立即显示(控制器->当前面板显示能量, 控制器->当前核心->能量上限);
	写等级(控制器->当前核心等级);
	// Must follow 立即显示: in the full states it replaces the energy with the upper limit.
	周期状态变化(控制器->当前周期状态);
	if (visible()) return;
	set_visible(true);
	tint.a = 0;
	tween(*this).to("tint.a", 1, std::max(显现动画时长, 0.01)).ease(显现使用弹性 ? Ease::BackOut : Ease::CubicOut);
}

void CoreEnergyPanel::清空显示() {
	停止脉动();
	立即显示(0, 缺省上限);
	写等级(1);
	set_visible(!未选择核心时隐藏);
}

void CoreEnergyPanel::立即显示(double 能量, double 上限) {
	停下();
	_随后.reset();
	set_highest(std::max(上限, 1.0));
	set_value(能量);
}

void CoreEnergyPanel::写等级(int 等级) {
	if (等级标签) 等级标签->set_text(填入数量(等级文字格式, 等级));
}

void CoreEnergyPanel::显示满能() {
	const double 上限 = _当前控制器->获取能量上限();
	立即显示(上限, 上限);
	// Several signals lead here for the same full core; a pulse that already runs goes on without
	// a jump.
	if (!_脉动补间.running()) 开始脉动();
}

void CoreEnergyPanel::开始脉动() {
	换上外观(true);
	_脉动补间 = tween(*this).ease(Ease::SineInOut).loop();
	// One loop falls and then rises, so at 0.55 s each way it lasts 1.1 s.
	_脉动补间.run(1.0, 满能脉动最低透明度, 满能脉动时长, [this](double 透明度) { 脉动(透明度); }).then();
	_脉动补间.run(满能脉动最低透明度, 1.0, 满能脉动时长, [this](double 透明度) { 脉动(透明度); });
}

void CoreEnergyPanel::停止脉动() {
	_脉动补间.stop();
	// The tween may stop halfway, which would leave the bar and the halo pale.
	脉动(1);
	换上外观(false);
}

void CoreEnergyPanel::脉动(double 透明度) {
	self_tint.a = float(透明度);
	if (满能光环) 满能光环->tint.a = float(透明度);
}

void CoreEnergyPanel::换上外观(bool 满能) {
	set_look(满能 && 满能外观 ? 满能外观 : _平时外观);
	if (满能光环) 满能光环->set_visible(满能);
}
