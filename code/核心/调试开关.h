#pragma once
#include "code/核心/操作结果.h"
#include "engine/core/resource.h"
#include "engine/tree/node.h"

class Game;
class 物品定义;

// A scene that implements this gets no debug items while it is the current one.
class 不发调试物品 {
public:
	virtual ~不发调试物品() = default;
	virtual bool disables_debug_auto_equip() const { return true; }
};

// Shortcuts for developers, set below Game in data/Game.yaml. The game's debug mode itself is a field of Game.
class 调试开关 : public Node {
public:
	// Puts an item on the first hero or into the backpack; by default 调试获得物品. Can be repeated.
	操作结果 调试获得指定物品(Res<物品定义> 物品 = {}, bool 显示消息 = true);

	// In debug mode every scene gives these items once. The first hero wears what he can; the rest goes into the
	// backpack.
	bool 调试自动获得物品 = true;
	Res<物品定义> 调试获得物品;
	std::vector<Res<物品定义>> 调试获得物品列表;

	bool 启动直接进入测试场景 = false;
	bool 调试解锁全部地图关卡 = false; // permanently unlocks all levels in the main menu, then switches itself off

	void enter() override;
	void field_changed(Id 字段) override;
	FIELDS(调试开关, Node, 调试自动获得物品, 调试获得物品, 调试获得物品列表, 启动直接进入测试场景, 调试解锁全部地图关卡)

private:
	Game* game() const;
	std::vector<Res<物品定义>> 获取调试物品() const;
	bool 当前场景不发物品() const;
	void 排队发放物品();
	void 发放物品();
	// Empty if the item can't be worn.
	std::optional<操作结果> 尝试直接装备(const Res<物品定义>& 物品) const;
	void 进入测试场景();
	void 解锁全部关卡();

	bool _发放已排队 = false;
	std::set<std::pair<ObjectId, const 物品定义*>> _已发放; // which scene has already given which item
};
