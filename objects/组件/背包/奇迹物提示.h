#pragma once
#include "engine/tree/node.h"

class 奇迹物格子;
class 提示窗;

// The tooltip for items in the miracle bar: an item's effect and its current values, which are kept up to date.
class 奇迹物提示 : public Node {
public:
	void 显示奇迹提示(奇迹物格子& 格子);
	void 隐藏奇迹提示();
	void 刷新奇迹提示();

	bool 启用自定义提示 = true; // off: no tooltip
	double 提示最大屏幕宽度比例 = 0.75;
	double 长按触点上方避让高度 = 56;
	double 提示内边距 = 6, 提示字体大小 = 16;
	Color 提示背景颜色{0.13, 0.13, 0.16, 0.92}, 提示描边颜色{0.08, 0.08, 0.1, 1}, 提示文字颜色;
	Color 提示基础描述颜色, 提示编排数值颜色{1, 0.82, 0.24, 1}; // 提示编排数值颜色: for values that change in a fight

	void ready() override;
	FIELDS(奇迹物提示, Node, 启用自定义提示, 提示最大屏幕宽度比例, 长按触点上方避让高度, 提示内边距, 提示字体大小,
	       提示背景颜色, 提示描边颜色, 提示文字颜色, 提示基础描述颜色, 提示编排数值颜色)

private:
	std::string 富文本() const;

	Ref<提示窗> _窗;
	Ref<奇迹物格子> _格子; // the cell whose item is described; null: the tooltip is closed
	double _触点 = 0;
};
