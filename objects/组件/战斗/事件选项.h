#pragma once
#include "engine/ui/boxes.h"

class Button;
class Label;
struct 通用事件选项;

struct 事件选项样式 {
	Res<FrameLook> 框;
	Color 标题颜色, 说明颜色;

	STRUCT_FIELDS(事件选项样式, 框, 标题颜色, 说明颜色)
};

// One option of a choice event. The panel is as high as its text, and its button covers all of it.
class 事件选项 : public Panel {
public:
	void 显示(const 通用事件选项& 选项, bool 已选中);
	Id 获取标识() const { return _标识; }

	Ref<Label> 标题, 说明, 原因;
	Ref<CanvasNode> 对勾; // visible on the chosen option
	Ref<Button> 按钮;
	事件选项样式 普通样式, 禁用样式, 选中样式;

	FIELDS(事件选项, Panel, 标题, 说明, 原因, 对勾, 按钮, 普通样式, 禁用样式, 选中样式)

private:
	Id _标识;
};
