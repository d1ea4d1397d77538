/*
 * Shows the state of a 通用事件 and passes the player's presses to it; the event answers through
 * 界面状态变化, which leads to 刷新. Opening, changing the page and closing are coroutines that share _步骤,
 * so that a new one takes the place of the one before. During the first two, _动画中 keeps the
 * options and 确认按钮 disabled, and a last call of 刷新 enables them again.
 */
#include "objects/组件/战斗/通用事件界面.h"
#include "code/前台/end_typewriter_label.h"
#include "code/站点/通用事件.h"
#include "engine/time/animation_player.h"
#include "engine/time/routines.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "objects/组件/战斗/事件选项.h"

DEFINE_FIELDS(通用事件界面, field_range("正文每字时间", 0.005, 0.2), field_range("资源提示每字时间", 0.005, 0.2))

namespace {
constexpr double 移动时长 = 0.18;
}

通用事件界面::通用事件界面() {
	set_pause_mode(PauseMode::AlwaysRuns);
	set_visible(false);
}

void 通用事件界面::ready() {
	for (auto& 选项 : 选项按钮) 选项->按钮->pressed.connect(*this, &通用事件界面::选择, 选项.get());
	确认按钮->pressed.connect(*this, &通用事件界面::确认);
	继续按钮->pressed.connect(*this, &通用事件界面::继续);
}

void 通用事件界面::打开(Node2D&, 站点控制器& 控制器) {
	_事件 = 认出站点<通用事件>(控制器);
	if (!_事件) return;
	_事件->界面状态变化.connect(*this, &通用事件界面::刷新);
	控制器.站点完成.connect(*this, &通用事件界面::关闭); // the event may also end before the player has chosen
	const auto 状态 = _事件->获取界面状态();
	_步骤.move_on();
	_动画中 = true;
	// Sets _有结果 before 刷新 compares it, so that opening on a result doesn't also start a page
	// change.
	显示页面(状态.有结果);
	刷新(状态);
	正文标签->visible_characters = 资源提示标签->visible_characters = 0;
	set_visible(true);
	_技能面板.隐藏(*this, parent());
	start(出场(), _步骤);
}

void 通用事件界面::关闭() {
	// Taking the event out makes a second call harmless, and 刷新 then ignores late changes while
	// the panel slides out.
	if (!std::exchange(_事件, nullptr)) return;
	_步骤.move_on();
	for (auto& 打字机 : {正文打字机, 资源提示打字机}) 打字机->显示全文();
	start(退场(), _步骤);
}

// --- Display

void 通用事件界面::刷新(const 通用事件界面状态& 状态) {
	if (!_事件) return;
	标题标签->set_text(状态.title);
	正文标签->set_text(状态.body);
	显示资源提示(状态.resource_hint);
	if (状态.有结果 != _有结果) {
		显示页面(状态.有结果);
		_步骤.move_on();
		_动画中 = true;
		start(换页(), _步骤);
	}
	// Only the visible page is updated: the one that slides out keeps its content.
	if (状态.有结果) {
		if (状态.result_text != 结果标签->text()) 继续按钮->meaning_changed(); // a hasty tap must not skip the new text
		结果标签->set_text(状态.result_text);
		继续按钮->set_text(状态.continue_text);
		继续按钮->set_disabled(状态.busy);
		return;
	}
	const bool 忙碌 = 状态.busy || _动画中;
	auto 选项 = 状态.options.begin();
	for (auto& 按钮 : 选项按钮) {
		按钮->set_visible(选项 != 状态.options.end());
		if (!按钮->visible()) continue;
		按钮->显示(*选项, 选项->id == 状态.selected_id);
		按钮->按钮->set_disabled(忙碌 || !选项->可选());
		选项++;
	}
	确认按钮->set_text(状态.confirm_text);
	确认按钮->set_disabled(忙碌 || 状态.selected_id.empty());
}

// The panel's lower edge stays in place. When its height changes, its text glides to the new place.
void 通用事件界面::显示资源提示(const std::string& 文本) {
	资源提示标签->set_text(文本);
	// True when the bar is already shown or hidden as the text requires, so the height needs no
	// animation.
	if (资源提示栏->visible() != 文本.empty()) return;
	const double 原高 = 故事面板->size().y;
	资源提示栏->set_visible(!文本.empty());
	// If the panel grows from 300 to 340, its content starts 40 lower, where it was before, and
	// glides up to 0.
	if (visible())
		tween(*this).to(*故事面板, "shift.y", 0, 移动时长).from(故事面板->size().y - 原高).ease(Ease::QuadOut);
}

void 通用事件界面::显示页面(bool 有结果) {
	_有结果 = 有结果;
	选择页面->set_visible(!有结果);
	结果页面->set_visible(有结果);
}

// --- Animations

Task<> 通用事件界面::播放(Id 动画名) {
	动画->play_posed(动画名);
	(void)co_await wait_until_over(*动画);
}

Task<> 通用事件界面::出场() {
	co_await 播放("打开");
	(void)co_await wait_for(正文打字机->播放打字机(正文标签->text(), 正文每字时间));
	(void)co_await wait_for(资源提示打字机->播放打字机(资源提示标签->text(), 资源提示每字时间));
	if (!_有结果) co_await 播放("弹出选项");
	_动画中 = false;
	刷新(_事件->获取界面状态());
}

Task<> 通用事件界面::换页() {
	// The page change may have cut 出场 short while the hint was still being typed.
	资源提示打字机->显示全文();
	co_await 播放(_有结果 ? Id("换到结果") : Id("换到选择"));
	_动画中 = false;
	刷新(_事件->获取界面状态());
}

Task<> 通用事件界面::退场() {
	co_await 播放("关闭");
	set_visible(false);
	_技能面板.显示(*this);
}

// --- The player's actions

void 通用事件界面::选择(事件选项* 选项) {
	if (_事件) _事件->选择选项(选项->获取标识());
}

void 通用事件界面::确认() {
	if (_事件) _事件->确认当前选项();
}

void 通用事件界面::继续() {
	if (_事件) _事件->继续当前结果();
}
