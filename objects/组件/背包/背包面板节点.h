#pragma once
#include "engine/time/task.h"
#include "engine/ui/control.h"

class Tree;

// Opens and closes the backpack, and shows what an item is, for whoever has one to show: cells and cards. An item's
// source is the control that shows it; asked for it again, the details close.
class 背包面板节点 : public Control {
public:
	static constexpr Id 组名 = "item_detail_hosts_ui";
	static 背包面板节点* 查找(const Tree& 树); // null where there is none

	Signal<> 物品详情开始关闭; // also when none were to be seen

	// --- Details of an item or a core
	void 更新物品详情面板(const Res<Resource>& 物品, Control* 来源 = nullptr); // shows or, for the same source, closes
	void 显示外部物品详情(const Res<Resource>& 物品, Control* 来源 = nullptr, bool 使用默认自动关闭 = false,
	                      bool 显示简短描述 = false);
	void 关闭物品详情面板();
	void 关闭指定来源物品详情(const Control& 来源);
	bool 是当前物品详情来源(const Control& 来源) const;
	std::string 获取物品详细属性文本(const Res<Resource>& 物品) const;

	// --- The backpack
	void 请求切换背包();
	void 请求打开背包();
	// Where an item that was picked up flies to: its cell while that is to be seen, else the button.
	Control* 获取场景物品飞行目标(Control* 格子 = nullptr);

	FIELDS(背包面板节点, Control)
};
