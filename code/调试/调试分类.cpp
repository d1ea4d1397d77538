/*
 * Builds the controls that the debug categories place on their page and gives them a shared
 * height, gap and set of looks. Buttons, option lists and number fields pass through 加控件, which
 * makes the child and sets its size; the calling function then adds look, content and callbacks. A
 * switch is a button from 加按钮 with a second callback on top.
 */
#include "code/调试/调试分类.h"
#include "engine/ui/label.h"
#include "engine/ui/option_list.h"
#include "engine/ui/text_field.h"

DEFINE_FIELDS(调试分类)

namespace {
// Large enough for a thumb, because the page is drawn at three quarters of its size.
constexpr double 控件高 = 60, 间隔 = 6;

template <class T> T& 加控件(Control& 到, Id 名称) {
	auto& 新的 = 到.make_child<T>(名称);
	新的.set_minimum({0, 控件高});
	新的.set_fit_x(Fit::Fill);
	// In a row, this weight of 1 stands against the 2 that 加文字 gives a label.
	新的.set_grow({dynamic_cast<Column*>(&到) ? 0.0 : 1.0, 0});
	return 新的;
}
}

调试分类::调试分类() {
	set_fit_x(Fit::Fill);
	set_gap(间隔);
}

void 调试分类::ready() {
	auto& 标题文字 = 加文字(*this, 标题);
	标题文字.set_look(外观<TextLook>("标题"));
	标题文字.set_align(TextAlign::Center);
}

Row& 调试分类::加行() {
	auto& 行 = make_child<Row>("行");
	行.set_gap(间隔);
	行.set_fit_x(Fit::Fill);
	return 行;
}

Grid& 调试分类::加两列() {
	auto& 两列 = make_child<Grid>("两列");
	两列.set_gaps({间隔, 间隔});
	两列.set_fit_x(Fit::Fill);
	return 两列;
}

Label& 调试分类::加文字(Control& 到, std::string 文本, Id 名称) {
	auto& 新的 = 到.make_child<Label>(名称.empty() ? Id("文字") : 名称);
	新的.set_look(外观<TextLook>("文字"));
	新的.set_wrap(true);
	新的.set_fit_x(Fit::Fill);
	新的.set_fit_y(Fit::Middle);
	新的.set_grow({2, 0}); // takes most of the width in a row with a button
	新的.set_text(std::move(文本));
	return 新的;
}

Button& 调试分类::加按钮(Control& 到, std::string 文本, std::function<void()> 按下, Id 名称) {
	// The name copies 文本 here, before the text is moved into the button below.
	auto& 新的 = 加控件<Button>(到, 名称.empty() ? Id(文本) : 名称);
	新的.set_look(外观<ButtonLook>("按钮"));
	新的.set_wrap(true);
	新的.set_text(std::move(文本));
	新的.pressed.connect(*this, std::move(按下));
	return 新的;
}

Button& 调试分类::加开关(Control& 到, std::string 文本, std::function<void(bool)> 切换, Id 名称) {
	// The press does nothing, because the work hangs on `toggled`. The name comes from the bare
	// text, so it stays "无限精力" while the caption changes between "无限精力：关" and "无限精力：开".
	auto& 新的 = 加按钮(
	    到, 文本 + "：关", [] {}, 名称.empty() ? Id(文本) : 名称);
	新的.toggle = true;
	新的.toggled.connect(*this, [&新的, 文本, 切换 = std::move(切换)](bool 开) {
		新的.set_text(文本 + (开 ? "：开" : "：关"));
		切换(开);
	});
	return 新的;
}

OptionList& 调试分类::加选项(Control& 到, const std::vector<std::string>& 文本, Id 名称) {
	auto& 新的 = 加控件<OptionList>(到, 名称);
	新的.set_look(外观<ButtonLook>("按钮"));
	for (auto& 一项 : 文本) 新的.options.push_back({一项, {}, {}});
	新的.set_index(0);
	return 新的;
}

NumberField& 调试分类::加数字(Control& 到, double 最小, double 最大, Id 名称) {
	auto& 新的 = 加控件<NumberField>(到, 名称);
	新的.set_look(外观<FieldLook>("输入框"));
	// Replaces the minimum from 加控件: 2 * 60 + 40 = 160 wide.
	新的.set_minimum({2 * 控件高 + 40, 控件高}); // two square buttons with a number between them
	新的.step = 1;
	新的.set_highest(最大);
	新的.set_lowest(最小);
	新的.set_value(最小);
	return 新的;
}
