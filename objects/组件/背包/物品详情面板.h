#pragma once
#include "engine/ui/boxes.h"

class Label;
class 物品定义;
class 物品格子;

// Shows what an item or a core is and does. The panel is as high as its text; 背包面板节点 decides where and when it
// appears.
class 物品详情面板 : public Panel {
public:
	void show_item_details(const Res<Resource>& 物品, bool 显示简短描述 = false);
	// Returns the detailed text of an item; cards show the same text. Empty: there is none.
	std::string 获取物品详细属性文本(const Res<Resource>& 物品) const;

	Ref<物品格子> 格子;
	Ref<Label> 标题, 说明, 重铸, 类别;
	Color 编排数值高亮颜色{1, 0.82f, 0.24f}; // colour of values that other miracle items have changed

	void ready() override;
	FIELDS(物品详情面板, Panel, 格子, 标题, 说明, 重铸, 类别, 编排数值高亮颜色)

private:
	std::string 类别文本(const 物品定义& 物品) const;
	std::string 奇迹实时文本(const 物品定义& 物品) const;

	Res<Resource> _物品;
	bool _显示简短描述 = false;
};
