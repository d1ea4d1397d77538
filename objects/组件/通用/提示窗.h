#pragma once
#include "engine/tree/canvas_node.h"

class Label;
class Panel;

// A text that tells what some part of the interface is. It lies over everything, where the pointer doesn't meet it, is
// as large as its text, and stays on the screen.
class 提示窗 : public Layer {
public:
	struct 样式 {
		double 最大屏幕宽度比例, 内边距, 字体大小;
		Color 背景颜色, 描边颜色;
	};
	// It begins hidden. The name is that of its panel.
	提示窗(Id 名称, const 样式& 样式);

	void 写上(std::string 文本, Color 颜色, bool 含标记 = false);
	static std::string 着色(std::string_view 文本, Color 颜色); // markup that shows just this text
	// Centred above something, or below it where the screen ends.
	void 显示在旁(const Rect& 对象, double 间距, Vec2 偏移);
	// Centred there, with its lower edge at this height. What has no room above that is cut off.
	void 显示在上方(double 中心, double 底线);
	// Centred above a finger and clear of it, or else as far below.
	void 避开触点(double 中心, double 触点, double 间距);
	void 收起();
	bool 显示中() const;

private:
	void 安放(Vec2 位置, Vec2 大小);

	double _最大屏幕宽度比例, _内边距;
	Panel* _面板;
	Label* _文本;
};
