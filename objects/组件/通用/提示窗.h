#pragma once
#include "engine/tree/canvas_node.h"

class Label;
class Panel;

// A tooltip for a part of the interface. It lies over everything, ignores the pointer, is as large as its text, and
// stays within the screen.
class 提示窗 : public Layer {
public:
	struct 样式 {
		double 最大屏幕宽度比例, 内边距, 字体大小;
		Color 背景颜色, 描边颜色;
	};
	// Starts hidden. `名称` names its panel.
	提示窗(Id 名称, const 样式& 样式);

	void 写上(std::string 文本, Color 颜色, bool 含标记 = false);
	static std::string 着色(std::string_view 文本, Color 颜色); // markup that shows `文本` literally, in this colour
	// Centred above `对象`, or below it if there is no room above.
	void 显示在旁(const Rect& 对象, double 间距, Vec2 偏移);
	// Centred on `中心`, with the lower edge at `底线`. If the text is higher than the room above `底线`, the rest of
	// the text is cut off.
	void 显示在上方(double 中心, double 底线);
	// Centred above the finger at `触点`, with a gap of `间距`, or below it if there is no room above.
	void 避开触点(double 中心, double 触点, double 间距);
	void 收起();
	bool 显示中() const;

private:
	void 安放(Vec2 位置, Vec2 大小);

	double _最大屏幕宽度比例, _内边距;
	Panel* _面板;
	Label* _文本;
};
