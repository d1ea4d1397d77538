#pragma once
#include "engine/time/tween.h"
#include "engine/ui/control.h"
#include "objects/组件/背包/选中格子.h"

class EquipNode;
class EquipmentResource;
class PackedScene;
class 主角色;

// Shows a hero's equipment in a row of cells beside his portrait. Equipment and consumables can be dropped on it, and
// pieces can be dragged away.
class 装备栏 : public Control, public 消耗品投放目标, public 拖拽来源 {
public:
	static constexpr const char *重复圣遗物提示 = "同一角色不能同时装备两个相同的圣遗物",
	                            *职业不符圣遗物提示 = "该圣遗物仅战士可装备";

	// the bar that shows this hero's equipment; null: there is none
	static 装备栏* 查找(const Tree& 树, const EquipNode& 装备节点);

	void bind_equip_node(EquipNode* 新装备节点); // null: the bar belongs to no hero
	EquipNode* 当前监听装备节点() const { return _装备.alive(); }
	void 手动刷新();
	操作结果 脱下装备到背包(物品格子& 格子); // the result's message can be shown to the player

	Rect 获取拖拽判定矩形() const override;
	bool 可以接收(const 投放物& 物) override;
	投放结果 尝试接收(const 投放物& 物) override;

	投放物 获取投放物(物品格子& 格子) override;
	std::span<const Id> 投放次序() const override;
	bool 交出(物品格子& 格子, const 投放物& 物, const 投放结果& 结果) override;

	Ref<Control> 槽位容器; // contains the cells
	Res<PackedScene> 物品格子场景;
	bool 自动查找装备节点 = true;    // without a call of bind_equip_node the bar shows the first hero of the party
	bool 启用第三圣遗物槽位 = false; // gives the hero a third slot for relics
	double 长按拖拽时长 = 0.2;
	double 双击售出间隔 = 0.32;
	int 最小格子数 = 0, 最大格子数 = 7;
	double 同槽触发去重时间 = 0.12; // for so many seconds after a swing, a piece doesn't swing again

	void enter() override;
	void frame(double delta) override;
	FIELDS(装备栏, Control, 槽位容器, 物品格子场景, 自动查找装备节点, 启用第三圣遗物槽位, 长按拖拽时长, 双击售出间隔,
	       最小格子数, 最大格子数, 同槽触发去重时间)

protected:
	主角色* 投放目标角色() override;

private:
	// --- Cells
	void 备足格子(std::size_t 数量);
	Id 槽位名(const 物品格子& 格子) const; // empty: the cell is free
	void 装备触发(Id 槽位, const EquipmentResource& 装备, Id 触发类型);
	// --- Taps
	void 点击格子(物品格子& 格子);
	void 稍后(物品格子& 格子, Id 面板组, void (装备栏::*动作)(物品格子&));
	void 切换详情(物品格子& 格子);
	void 打开选择(物品格子& 格子);
	void 关闭详情();
	// --- Drags
	void 拿起(物品格子& 格子);
	Id 接收槽位(const 投放物& 物) const;

	Ref<EquipNode> _装备;
	std::vector<Ref<物品格子>> _格子;
	std::vector<Id> _显示槽位; // the slots that the first cells show
	std::map<Id, std::int64_t> _上次触发毫秒;
	Tween _延迟动作; // the action of a single tap, which waits for a possible second one
};
