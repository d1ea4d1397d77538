#pragma once
#include "code/save_system/本局存档参与者.h"
#include "code/掉落/场景物品接收者.h"
#include "code/物品/快捷引用.h"
#include "code/物品/物品堆.h"
#include "engine/time/signal.h"
#include "engine/tree/node.h"

class EquipNode;
class MiracleItemResource;
class Tree;

// The panel that shows the backpack. The backpack's node is a descendant of the panel. When an item is picked up, it
// flies to a control that the panel chooses.
class 背包显示 {
public:
	virtual ~背包显示() = default;
	virtual Control* 获取场景物品飞行目标(int 格号) = 0; // −1: no particular slot
	virtual void 播放场景物品格子弹跳(int 格号) = 0;
};

// All items that the player carries in a run. The slots are numbered: first the normal ones, then the miracle row. That
// row takes only miracle items, at most one of each kind, and miracle items only work there. Relics and miracle items
// in the backpack are separate copies.
class 背包 : public Node, public 场景物品接收者, public 本局存档参与者 {
public:
	static constexpr Id 组名 = "inventory_panels_ui"; // name of the group that contains the backpack
	// Never change these numbers, because saved runs depend on them.
	static constexpr int 每行格数 = 5, 普通格数 = 25, 奇迹格数 = 5, 总格数 = 普通格数 + 奇迹格数;

	static 背包* 查找(const Tree& 树); // null if there is none
	static bool 是奇迹格(int 格号) { return 格号 >= 普通格数; }

	Signal<> 物品变化; // emitted after each operation that has changed something
	快捷引用 快捷{*this};

	// --- Contents
	const 物品堆& 格子(int 格号) const { return _格子[std::size_t(格号)]; }
	std::span<const 物品堆> 普通格子() const { return std::span(_格子).first(普通格数); }
	std::span<const 物品堆> 奇迹格子() const { return std::span(_格子).last(奇迹格数); }
	std::vector<Res<物品定义>> 获取全部背包物品列表() const; // one entry for each used slot
	int 获取物品总数量(const 物品定义& 物品) const;          // counts only this very object, not its copies
	int 获取普通背包经济物总数量() const;

	// --- Adding and removing items; each call moves the whole quantity or nothing
	struct 添加结果 : 操作结果 {
		int 格号 = -1; // the first slot that took a piece; −1: none, because a hero wears the item now
	};
	添加结果 尝试添加物品(const Res<物品定义>& 物品, int 数量 = 1);
	// Never puts a relic on a hero. With 搁着, a miracle item goes to the miracle row only if there is no other room.
	添加结果 尝试收入背包(const Res<物品定义>& 物品, int 数量 = 1, bool 搁着 = false);
	操作结果 尝试移除物品(const 物品定义& 物品, int 数量 = 1);
	// For items that already belong to the player: they wait until there is room. Waiting items are saved, too.
	void 有空位时放入(const 物品堆& 什么);
	int 获取可接收数量(const 物品定义& 物品) const;
	bool 是否可接收物品列表(std::span<const 物品堆> 列表) const; // whether there is room for all of them together
	void 整备背包排序();                                         // sorts by kind

	// --- A single slot
	bool 可放入格子(int 格号, const 物品定义& 物品, int 腾出格号 = -1) const;
	int 查找空格(const 物品定义& 物品, bool 搁着 = false) const; // −1: no free slot for this item
	物品堆 放入格子(int 格号, 物品堆 新的);                      // returns the previous content
	// Like 放入格子, but 新的 may be larger than the item's limit: the rest goes to other slots.
	struct 换入结果 : 操作结果 {
		物品堆 换出;
	};
	换入结果 尝试换入格子(int 格号, const 物品堆& 新的);
	int 从格子提取(int 格号, int 数量); // returns how many were taken
	操作结果 尝试交换背包格子(int 来源, int 目标);
	// Relics and miracle items can't be taken off during a fight.
	static constexpr const char* 战斗取下限制提示 = "战斗事件中无法取下或交换：需在双方尚未交战时，或非战斗事件中操作";
	static bool 是否战斗锁定(const Node& 节点);

	// --- Items on their way from the battlefield
	场景物品预留 请求接收场景物品(const Res<物品定义>& 物品, Node& 场景物品) override;
	bool 完成接收场景物品(int 预留标识) override;
	void 取消接收场景物品(int 预留标识) override { _预留.erase(预留标识); }

	// --- The miracle row
	std::vector<Res<MiracleItemResource>> 获取已装备奇迹物槽位() const; // null for a free slot
	std::vector<Res<MiracleItemResource>> 获取已装备奇迹物列表() const;
	bool 消耗已装备奇迹物(const MiracleItemResource& 物品);

	// --- Saves
	Value 导出本局存档() const override;
	操作结果 验证本局存档(const Value& 快照) const override;
	操作结果 导入本局存档(const Value& 快照) override;
	Value::Dict 导出物品(const 物品堆& 堆) const; // empty for an empty stack
	Res<物品定义> 查找存档物品(const Value& 条目) const;

	void enter() override;
	void exit() override;
	FIELDS(背包, Node)

private:
	using 全部格子 = std::array<物品堆, 总格数>;
	struct 格区 {
		int 起, 止;
	};
	// The slots that may take an item, in the order in which they are tried.
	std::vector<格区> 接收区(const 物品定义& 物品, bool 搁着 = false) const;
	bool 同类奇迹物已装备(const 物品定义& 物品, std::initializer_list<int> 除外格号 = {}) const;
	Id 标识(const 物品定义& 物品) const;
	int 整理次序(const 物品定义& 物品) const;

	// Adds as many pieces as fit, and returns the first slot that took one.
	int 放入(全部格子& 格子, std::span<const 格区> 区, const Res<物品定义>& 物品, int& 剩余) const;
	Res<物品定义> 自有实例(const Res<物品定义>& 物品) const; // returns a copy if the item is a relic or miracle item

	bool 自动装备启用() const; // whether the player has switched this on
	// Calls 调用 for each free relic slot of the living heroes. Stops once 调用 returns true.
	bool 逐个圣遗物槽(const std::function<bool(EquipNode&, Id 槽位名)>& 调用) const;
	bool 有空圣遗物槽(const 物品定义& 物品) const;
	bool 自动装备(const Res<物品定义>& 物品);
	void 记录获得(const 物品定义& 物品) const;

	void 已变化();
	void 放入等待的();
	void 排队更新奇迹栏();
	void 更新奇迹栏() const;
	操作结果 读出(const Value& 快照, 全部格子& 到, std::vector<物品堆>& 等待空位) const;
	操作结果 读出格子(const Value& 条目, bool 奇迹格, 物品堆& 到) const;

	struct 预留 {
		int 格号; // −1: the item goes to a hero
		Res<物品定义> 物品;
	};
	全部格子 _格子;
	std::vector<物品堆> _等待空位; // each stack fits into one slot
	std::map<int, 预留> _预留;
	int _预留序号 = 0;
	bool _奇迹栏待更新 = false;
};
