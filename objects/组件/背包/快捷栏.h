#pragma once
#include "engine/time/tween.h"
#include "engine/ui/control.h"
#include "objects/组件/战斗/弹窗.h"

class 主角色;
class 动作栏;
class 物品定义;
class 物品格子;
class 背包;
class 装备栏;

// The quick bar. It shows the items in the backpack's 快捷引用; a tap on an item uses it. The bar makes room for the
// open backpack and for panels over the battle. Its bar of actions (外部选择栏) also serves the equipment bars of the
// heroes.
class 快捷栏 : public Control, public 弹窗让位 {
public:
	// Opens the actions for a piece that a hero wears. The actions are closed when the item's
	// details are closed.
	void 打开装备外部选择栏(装备栏& 栏, 物品格子& 格子);
	void 关闭外部选择栏(bool 立即 = false);

	// Called when the backpack opens and closes. 播放滑入 shows the bar only if no panel covers the battle.
	void 播放滑出() { 让开(_为背包让开, true); }
	void 播放滑入() { 让开(_为背包让开, false); }
	void 设置弹出遮挡来源(bool 是否遮挡) override { 让开(_被遮挡, 是否遮挡); }

	double 滑出距离 = 130, 收起位移比例 = 0.35; // the bar moves by 滑出距离 × 收起位移比例 while it fades out
	double 滑出时长 = 0.22, 显示时长 = 0.22, 隐藏时长 = 0.16;
	double 显示起始缩放 = 0.9;
	bool 使用后自动补充消耗品 = true;

	void ready() override;
	FIELDS(快捷栏, Control, 滑出距离, 收起位移比例, 滑出时长, 显示时长, 隐藏时长, 显示起始缩放, 使用后自动补充消耗品)

private:
	void 添加动作();
	void 刷新();
	void 点击格子(物品格子& 格子);
	void 使用(主角色& 角色);
	void 用掉一个();
	void 脱下();

	void 让开(bool& 为谁, bool 是否让开);
	void 更新显隐();

	Ref<背包> _包;
	Ref<动作栏> _选择栏;
	std::vector<Ref<物品格子>> _格子;
	Res<物品定义> _物品; // the item that was tapped last
	Ref<装备栏> _装备栏; // the bar that shows `_物品` as worn; empty: the item is in the quick bar
	bool _为背包让开 = false, _被遮挡 = false, _已显示 = false;
	Tween _动画;
};
