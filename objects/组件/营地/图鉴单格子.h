#pragma once
#include "engine/ui/button.h"

class Label;
class 图鉴画框;
struct 图鉴条目;

// One entry in a list of the codex.
class 图鉴单格子 : public Button {
public:
	void 设置图鉴条目(const 图鉴条目& 条目);
	Id 获取图鉴稳定标识() const { return _标识; }
	void 设置选中(bool 选中);

	Ref<图鉴画框> 图鉴图像;
	Ref<Label> 图鉴名称; // may take two lines, which make the cell higher
	Ref<CanvasNode> 选中框;
	Color 已知颜色; // colour of the names of discovered entries

	FIELDS(图鉴单格子, Button, 图鉴图像, 图鉴名称, 选中框, 已知颜色)

private:
	Id _标识;
};
