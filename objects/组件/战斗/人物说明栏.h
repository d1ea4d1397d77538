#pragma once
#include "engine/ui/boxes.h"
#include "objects/组件/战斗/角色绑定.h"

class Label;
class ScrollBox;

// Shows a hero's current attributes with all bonuses, one group per line. While visible it also updates at fixed
// intervals, since some changes send no signal; while hidden it doesn't update.
class 人物说明栏 : public Panel {
public:
	void 绑定角色(主角色* 角色); // null is ignored
	void 设置目标角色路径(std::string 新路径);
	void 刷新显示文本();
	void 滚动到顶部();

	Ref<Label> 文本标签;
	Ref<ScrollBox> 文本滚动容器;
	std::string 目标角色路径; // path of the hero, if 绑定角色 isn't called; by default the first one of the party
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
