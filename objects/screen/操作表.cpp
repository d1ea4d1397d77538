#include "engine/system/log.h"
#include "engine/ui/boxes.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"

// Buttons for testers. The data gives each button a text and the name of an operation; a press calls this operation of
// the node 对象.
namespace {
struct 操作按钮 {
	std::string 文字;
	Id 操作;
	Value 参数; // argument of the operation, if it takes one
	STRUCT_FIELDS(操作按钮, 文字, 操作, 参数)
};
DEFINE_FIELDS(操作按钮)

class 操作组 : public Resource {
public:
	std::string 标题; // shown above the buttons; empty: no title
	int 列数 = 3;
	std::vector<操作按钮> 按钮;
	FIELDS(操作组, Resource, 标题, 列数, 按钮)
};
DEFINE_FIELDS(操作组, field_range("列数", 1, 5))

class 操作表 : public Column {
public:
	Ref<Node> 对象;
	std::vector<Res<操作组>> 各组;

	void ready() override {
		for (auto& 一组 : 各组) 加组(*一组);
	}
	FIELDS(操作表, Column, 对象, 各组)

private:
	void 加组(const 操作组& 一组) {
		if (!一组.标题.empty()) make_child<Label>("标题").set_text(一组.标题);
		auto& 格 = make_child<Grid>("按钮");
		格.set_columns(一组.列数);
		格.set_fit_x(Fit::Fill);
		for (auto& 一个 : 一组.按钮) 加按钮(格, 一个);
	}

	void 加按钮(Grid& 格, const 操作按钮& 一个) {
		if (!对象->class_info().operation(一个.操作))
			log_error("%s has no operation %s", 对象->class_info().name.c_str(), 一个.操作.c_str());
		auto& 按钮 = 格.make_child<Button>(Id(一个.文字));
		按钮.set_text(一个.文字);
		按钮.set_font_size(14);
		按钮.set_wrap(true);
		按钮.set_minimum({0, Button::least_touch});
		按钮.set_grow({1, 0});
		按钮.set_fit_x(Fit::Fill);
		按钮.pressed.connect(*this, [this, &一个] { call_operation(*对象, 一个.操作, {&一个.参数, 1}); });
	}
};
DEFINE_FIELDS(操作表)
}
