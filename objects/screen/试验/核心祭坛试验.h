#pragma once
#include "code/事件系统/遭遇开关.h"
#include "code/站点/核心祭坛.h"
#include "engine/time/task.h"
#include "engine/tree/canvas_node.h"

// The heroes in its scene come to an altar again and again, each time without cores and with others to choose from. In
// between their cores fill as if they fought, are full for a while, and fill anew.
class 核心祭坛试验 : public Node2D, public 遭遇开关, public 核心祭坛 {
public:
	Ref<Node2D> 祭坛;
	double 间隔 = 0.8; // between two gains of energy

	bool 是否禁用遭遇事件() const override { return true; }
	核心祭坛状态 获取界面状态() const override;
	核心确认结果 尝试确认核心(const Res<CoreData>& 核心) override;
	void 确认核心界面已关闭() override { 结束站点(); }
	void 结束站点() override;

	void ready() override;
	FIELDS(核心祭坛试验, Node2D, 祭坛, 间隔)

private:
	Task<> 反复到来();
	void 到来();
	Task<bool> 充能();
	主角色* 轮到谁() const; // null when all have chosen
	int _第几次 = 0;
};
