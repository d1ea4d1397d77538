/*
 * Keeps the latest snapshot of a status and shows it as icon, tint and tooltip. 更新状态 compares it
 * with what is on screen: a new icon flashes, a known one takes the opacity of its remaining time,
 * and a missing one fades out. Flash and fade share `_补间`; `_淡出中` tells them apart, so a status
 * that arrives during the fade flashes like a new one. `_长按` only delays the tooltip under a
 * finger.
 */
#include "objects/组件/战斗/status_board.h"
#include "code/状态系统/status_data.h"
#include "engine/system/text.h"
#include "engine/ui/input_event.h"
#include "engine/ui/picture_box.h"
#include "objects/组件/通用/提示窗.h"

DEFINE_FIELDS(StatusBoard, field_range("提示最大屏幕宽度比例", 0.25, 1), field_range("提示与状态板间距", 0, 80),
              field_range("提示内边距", 1, 32), field_range("提示字体大小", 6, 48),
              field_range("移动端长按预览时长", 0.1, 1), field_range("移动端长按取消距离", 0, 128),
              field_range("闪烁亮度峰值", 1, 2.5), field_range("闪烁回落时长", 0.05, 1),
              field_range("移除淡出时长", 0.05, 1))

namespace {
Color 着色(double 亮度, double 不透明度) { return {float(亮度), float(亮度), float(亮度), float(不透明度)}; }
}

void StatusBoard::ready() {
	mouse_entered.connect(*this, &StatusBoard::显示状态提示);
	mouse_left.connect(*this, &StatusBoard::隐藏状态提示);
	更新状态({});
}

void StatusBoard::更新状态(const 状态快照& 快照) {
	// Read first, because the lines below change the picture and the visibility.
	bool 原有显示 = visible() && 图标 && 图标->picture();
	_快照 = 快照;
	if (!图标 || !快照.data || !快照.data->状态图标) return 原有显示 ? 淡出() : 收起();

	auto& 图片 = 快照.data->状态图标;
	图标->set_picture(图片);
	// Status icons have the right size. Larger pictures, such as those of items, are shrunk.
	Vec2 大小 = 图片->size() * 图标->zoom();
	// On a board of 40 × 40, a picture of 64 × 64 after zoom gets Fit, and one of 32 × 32 gets
	// Center.
	图标->mode = 大小.x > size().x || 大小.y > size().y ? PictureMode::Fit : PictureMode::Center;
	set_visible(true);
	if (!原有显示 || _淡出中) return 闪烁提示();
	// Don't disturb a running flash. The first snapshot after the flash sets the right opacity.
	if (!_补间.running()) tint = 着色(1, 正常不透明度());
}

double StatusBoard::正常不透明度() const {
	constexpr double 最低 = 0.35;
	// With half the time left the opacity is 0.35 + 0.65 × 0.5 = 0.675.
	return lerp(最低, 1.0, _快照.剩余比例());
}

void StatusBoard::闪烁提示() {
	if (visible() && _快照.data && 图标 && 图标->picture()) 变亮后回落(正常不透明度(), 闪烁回落时长, {});
}

void StatusBoard::停止闪烁补间() {
	_补间.stop();
	_淡出中 = false;
}

void StatusBoard::变亮后回落(double 不透明度, double 时长, std::function<void()> 之后) {
	停止闪烁补间();
	tint = 着色(闪烁亮度峰值, 1);
	_补间 = tween(*this);
	_补间.to("tint", 着色(1, 不透明度), 时长).ease(Ease::QuadOut);
	if (之后) _补间.then().call(std::move(之后));
}

void StatusBoard::淡出() {
	// Further empty snapshots must not restart the fade with a new flash.
	if (_淡出中) return;
	隐藏状态提示();
	变亮后回落(0, 移除淡出时长, [this] { 收起(); });
	// Set last, since 变亮后回落 clears the flag through 停止闪烁补间.
	_淡出中 = true;
}

void StatusBoard::收起() {
	停止闪烁补间();
	隐藏状态提示();
	if (图标) 图标->set_picture(nullptr);
	set_visible(false);
	tint = {};
}

// --- Tooltip

std::string StatusBoard::获取提示文本() const {
	if (!_快照.data) return {};
	if (启用自定义提示) return std::string(trimmed(_快照.data->状态描述));
	auto& 名称 = _快照.data->显示名称;
	return _快照.stacks > 1 ? 名称 + " ×" + std::to_string(_快照.stacks) : 名称;
}

void StatusBoard::显示状态提示() {
	auto 文本 = 获取提示文本();
	if (文本.empty()) return;
	if (!_提示)
		_提示 = add(std::make_unique<提示窗>(
		    Id("状态提示"), 提示窗::样式{提示最大屏幕宽度比例, 提示内边距, 提示字体大小, 提示背景颜色, 提示描边颜色}));
	const bool 减益 = _快照.data->状态类型 == 状态类型枚举::减益;
	_提示->写上(std::move(文本), 减益 ? 减益提示文字颜色 : 增益提示文字颜色);
	_提示->显示在旁(screen_rect(), 提示与状态板间距, 提示窗口偏移);
}

void StatusBoard::隐藏状态提示() {
	if (_提示) _提示->收起();
}

// --- Pointer: the tooltip appears at once under a mouse, after a long press under a finger

void StatusBoard::pointer(InputEvent& event) {
	using Kind = InputEvent::Kind;
	if (event.kind == Kind::Press && event.main_button()) {
		if (!event.touch) return 显示状态提示();
		// Moves are measured from here: at a limit of 24, a drift of 23 px keeps the preview and
		// 24 px ends it.
		_触摸起点 = event.position;
		_长按.stop();
		_长按 = tween(*this);
		_长按.wait(移动端长按预览时长).then().call([this] { 显示状态提示(); });
	} else if (event.kind == Kind::Release && event.main_button())
		结束触摸();
	else if (event.kind == Kind::Move && event.touch && (event.position - _触摸起点).length() >= 移动端长按取消距离)
		结束触摸();
}

void StatusBoard::pointer_lost() { 结束触摸(); }

void StatusBoard::结束触摸() {
	// Without this, the tooltip would still open after a short tap.
	_长按.stop();
	隐藏状态提示();
}
