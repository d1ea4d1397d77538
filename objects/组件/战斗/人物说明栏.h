#pragma once
#include "engine/ui/boxes.h"
#include "objects/组件/战斗/角色绑定.h"

class Label;
class ScrollBox;

// A hero's numbers as they are now, with all that changes them, one group a line. Nothing is written while it cannot be
// seen; then it looks again and again, since not everything tells of its changes.
class 人物说明栏 : public Panel {
public:
	void 绑定角色(主角色* 角色); // null is passed over
	void 设置目标角色路径(std::string 新路径);
	void 刷新显示文本();
	void 滚动到顶部();

	Ref<Label> 文本标签;
	Ref<ScrollBox> 文本滚动容器;
	std::string 目标角色路径; // of whom it shows when nobody is given to it; by default the first of the party
	double 数值刷新间隔 = 0.25;

	void ready() override;
	FIELDS(人物说明栏, Panel, 文本标签, 文本滚动容器, 目标角色路径, 数值刷新间隔)

private:
	void 重新连接();
	void 再次查看();
	void 稍后刷新();
	std::string 写出说明(主角色& 角色) const;

	角色绑定 _绑定{*this};
	bool _等待刷新 = false;
};
