#pragma once
#include "engine/core/resource.h"
#include "engine/time/task.h"

class EncounterEventResource;
class EncounterSpawnEntry;
class Event_system;
class Node;
class Node2D;

// Plays one event from its banner to its end. Chests and stations have parts of their own; fights are played here. The
// enemies of a fight appear one after the other, out of sight. The fight ends when all are dead and their rewards are
// settled.
class 遭遇执行 {
public:
	explicit 遭遇执行(Event_system& 系统) : _系统(系统) {}

	// Returns false if the scene has ended or the party was lost: the event isn't completed then. An event that has
	// failed for another reason ends with a warning, so that the run goes on.
	Task<bool> 执行事件(Res<EncounterEventResource> 事件资源, std::uint64_t 场景令牌);
	// For a fight or an ambush: waits until all enemies who have joined the event are dead and their rewards are
	// settled.
	Task<bool> 等待当前事件清场(std::uint64_t 场景令牌);
	void 清空当前事件();

	// --- Enemies
	// Makes an enemy of a fight or an ambush and prepares it. Null if that is impossible.
	Node2D* 生成敌人(const EncounterSpawnEntry& 条目, int 重复索引 = 0);
	// Adds 敌人 to the event, which then can't end before this enemy is dead.
	void 加入当前事件(Node2D& 敌人);
	Vec2 获取召唤生成位置(double 出生距离覆盖, Vec2 出生偏移, bool 朝左) const;
	bool 注册召唤敌人(Node2D& 敌人);
	bool 有存活敌人() const; // whether an enemy who has joined the event is still alive
	bool 从屏幕右侧重新进场(Node2D& 敌人);
	void 检查身后敌人(); // call in every frame

	// --- Placing nodes; also used for chests and stations
	Node* 获取生成父节点(const Node2D& 角色) const; // the hero's own parent node
	// Adds 节点 to 父节点 at 世界位置. The position is set before the node enters the tree, because a falling node
	// measures its fall from the height at which it enters.
	static Node2D& 放入世界(std::unique_ptr<Node2D> 节点, Node& 父节点, Vec2 世界位置);
	std::optional<Rect> 获取镜头可见区域() const;

private:
	Task<bool> 播放(Res<EncounterEventResource> 事件资源, std::uint64_t 场景令牌);
	Task<bool> 执行遭遇(Res<EncounterEventResource> 事件资源, std::uint64_t 场景令牌);
	Task<bool> 等待击败收益(std::uint64_t 场景令牌);
	Task<bool> 等待拾取永久货币(std::uint64_t 场景令牌);
	bool 有未付收益() const;
	double 获取出生方向符号(const EncounterSpawnEntry& 条目) const;
	Vec2 获取生成位置(const Node2D& 领队, const EncounterSpawnEntry& 条目) const;
	Vec2 避开存活敌人(Vec2 位置, bool 朝左) const;
	void 准备新敌人(Node2D& 敌人);
	void 标记每日任务键(Node2D& 敌人, const std::string& 来源) const;

	// An enemy behind the party, and the time in ms at which this was first noticed.
	struct 身后敌人 {
		Ref<Node2D> 敌人;
		std::int64_t 开始毫秒;
	};
	Event_system& _系统;
	std::vector<身后敌人> _身后敌人;
	int _召唤序号 = 0;
	bool _有永久货币Boss = false; // whether a boss that drops permanent currency has appeared in this event
};
