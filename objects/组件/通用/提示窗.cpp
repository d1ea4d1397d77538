/*
 * Measures a text, sizes a panel around it and places the panel beside an object, above a line or
 * clear of a finger. 写上 has to run first, because the three placing functions work out the panel's
 * size from the label's size that it leaves behind. They all end in 安放, which keeps the panel on
 * the screen and makes it visible.
 */
#include "objects/组件/通用/提示窗.h"
#include "engine/tree/tree.h"
#include "engine/ui/boxes.h"
#include "engine/ui/label.h"

namespace {
constexpr double 圆角 = 4, 描边宽度 = 3;
constexpr double 屏幕边距 = 8; // margin at the left and right edge of the screen, as in the rest of the interface
constexpr double 最窄文本 = 32, 最矮文本 = 24;
}

提示窗::提示窗(Id 名称, const 样式& 样式)
    : _最大屏幕宽度比例(样式.最大屏幕宽度比例), _内边距(样式.内边距), _面板(&make_child<Panel>(名称)),
      _文本(&_面板->make_child<Label>("文本")) {
	set_name(Id(名称.str() + "层"));
	layer = Tooltips;
	auto 外观 = make_resource<FrameLook>();
	外观.edit().color = 样式.背景颜色;
	外观.edit().radius = 圆角;
	外观.edit().margins = 样式.内边距;
	_面板->set_look(外观);
	_面板->pointer_mode = PointerMode::Ignore;
	_面板->clips = true;
	_面板->set_visible(false);

	auto 字体 = make_resource<TextLook>();
	字体.edit().size = 样式.字体大小;
	字体.edit().outline = 描边宽度;
	字体.edit().outline_color = 样式.描边颜色;
	_文本->set_look(字体);
	_文本->set_align(TextAlign::Center);
	_文本->level = Level::Top;
}

// The text stays on one line unless that would be too wide.
void 提示窗::写上(std::string 文本, Color 颜色, bool 含标记) {
	// The limit is for the text alone, so the padding of both sides comes off: a view 1000 wide, a
	// share of 0.4 and a padding of 10 leave 380.
	const double 最宽 = std::max(tree()->view_size().x * _最大屏幕宽度比例 - 2 * _内边距, 最窄文本);
	_文本->set_color(颜色);
	_文本->set_markup(含标记);
	_文本->set_text(std::move(文本));
	// Wrapping is off while the natural width is measured; the result then decides whether to turn
	// it on.
	_文本->set_wrap(false);
	const double 宽 = _文本->layout().width();
	_文本->set_wrap(宽 > 最宽);
	_文本->set_size({std::min(宽, 最宽), 0});
	_面板->set_size({}); // the panel then grows to fit the new text
}

std::string 提示窗::着色(std::string_view 文本, Color 颜色) {
	return "[color=" + 颜色.with_alpha(1).text() + "]" + as_markup(文本) + "[/color]";
}

void 提示窗::显示在旁(const Rect& 对象, double 间距, Vec2 偏移) {
	const Vec2 大小 = _文本->size() + Vec2{_内边距, _内边距} * 2;
	Vec2 位置{对象.center().x - 大小.x / 2, 对象.position.y - 大小.y - 间距};
	if (位置.y < 0) 位置.y = 对象.end().y + 间距;
	安放(位置 + 偏移, 大小);
}

void 提示窗::显示在上方(double 中心, double 底线) {
	Vec2 文本 = _文本->size();
	const double 余地 = 底线 - 2 * _内边距;
	// With 底线 at 100 and a padding of 10, a text 120 high is cut to 80, and the panel fills the
	// room from 0 to 100. The label keeps the lower height until 写上 sizes it again.
	if (文本.y > 余地) {
		文本.y = std::max(余地, 最矮文本);
		_文本->set_size(文本);
	}
	const Vec2 大小{文本.x + 2 * _内边距, std::min(文本.y + 2 * _内边距, 底线)};
	安放({中心 - 大小.x / 2, 底线 - 大小.y}, 大小);
}

void 提示窗::避开触点(double 中心, double 触点, double 间距) {
	const Vec2 大小 = _文本->size() + Vec2{_内边距, _内边距} * 2;
	const double 上方 = 触点 - 间距 - 大小.y;
	安放({中心 - 大小.x / 2, 上方 >= 0 ? 上方 : 触点 + 间距}, 大小);
}

void 提示窗::安放(Vec2 位置, Vec2 大小) {
	const Vec2 余地 = tree()->view_size() - 大小;
	// The inner max keeps the upper bound from falling below the lower one, which std::clamp
	// forbids. A panel wider than the screen starts at the left margin.
	const double 左 = std::clamp(位置.x, 屏幕边距, std::max(余地.x - 屏幕边距, 屏幕边距));
	_面板->set_rect({{左, std::clamp(位置.y, 0.0, std::max(余地.y, 0.0))}, 大小});
	_面板->set_visible(true);
}

void 提示窗::收起() { _面板->set_visible(false); }

bool 提示窗::显示中() const { return _面板->visible(); }
