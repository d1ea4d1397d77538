#include "code/事件系统/事件提示.h"
#include "code/事件系统/event_system.h"
#include "code/核心/game.h"
#include "engine/data/resources.h"
#include "engine/ui/label.h"

void 事件提示::显示(const std::string& 文本) {
	if (!_系统.显示事件提示) return;
	浮现(文本)
	    .then()
	    .wait(_系统.提示停留时间)
	    .then()
	    .to(*_标签, "tint.a", 0, _系统.提示淡出时间)
	    .to(*_标签, "shift", Vec2{0, -18}, _系统.提示淡出时间)
	    .then()
	    .call([this] { 立即隐藏(); });
}

void 事件提示::持续显示(const std::string& 文本) {
	if (_系统.显示事件提示) 浮现(文本);
}

Tween 事件提示::浮现(const std::string& 文本) {
	_补间.stop();
	auto& 标签 = 准备标签();
	标签.set_text(文本);
	// The label is as large as its text, with some room around it. A text that is too wide gets several lines.
	constexpr Vec2 边距{28, 12};
	const double 最大宽度 = _系统.tree()->view_size().x - 边距.x;
	标签.set_wrap(false);
	标签.set_size({});
	if (标签.least_size().x > 最大宽度) {
		标签.set_wrap(true);
		标签.set_size({最大宽度, 0});
	} else
		标签.set_size(标签.least_size() + 边距);

	标签.set_shift({0, 16});
	标签.tint.a = 0;
	标签.set_visible(true);
	_补间 = tween(标签, real_time); // real time, so that the text can be read at any speed and in a pause
	return _补间.to(标签, "tint.a", 1, _系统.提示淡入时间).to(标签, "shift", Vec2{}, _系统.提示淡入时间);
}

void 事件提示::立即隐藏() {
	_补间.stop();
	if (_标签) _标签->set_visible(false);
}

void 事件提示::让位(bool 是否) {
	if (!_标签) return;
	static_cast<Layer&>(*_标签->parent()).set_visible(!是否);
	_标签->set_pause_mode(是否 ? PauseMode::Disabled : PauseMode::Inherit);
}

Label& 事件提示::准备标签() {
	if (!_标签) {
		auto& 层 = _系统.make_child<Layer>("事件提示层");
		层.layer = Layer::Notices;
		auto& 标签 = 层.make_child<Label>("事件提示文本");
		标签.set_anchor(Anchor::Top);
		标签.set_align(TextAlign::Center);
		标签.set_look(_系统.tree()->resources().load<TextLook>("主题/标题_描边"));
		_标签 = 标签;
	}
	_标签->set_place({{0, _系统.提示顶部偏移}, {}});
	_标签->set_font_size(_系统.提示字体大小);
	_标签->set_color(_系统.提示文字颜色);
	// set_outline takes the width of the outline on one side of a stroke. Both sides together are a quarter of the font
	// size wide.
	_标签->set_outline(std::max(4.0, std::round(_系统.提示字体大小 * 0.25)) / 2);
	return *_标签;
}

void 事件提示::尝试播放寒暄(const EncounterEventResource& 事件资源) {
	auto 文本 = 事件资源.尝试获取寒暄文本(_系统.tree()->random());
	auto game = singleton<Game>(_系统);
	if (game && !文本.empty()) game->播放寒暄文本(文本);
}
