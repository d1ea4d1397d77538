#pragma once
#include "code/事件系统/当前事件.h"
#include "engine/core/resource.h"
#include "engine/time/task.h"

class EncounterEventResource;
class EncounterSpawnEntry;
class Event_system;
class Node;
class Node2D;

// Plays one event from its banner to its end. Chests and stations have parts of their own; fights are played here:
// their enemies come one after the other, out of sight, and the fight is over when all of them are dead and paid for.
class 遭遇执行 {
public:
	explicit 遭遇执行(Event_system& 系统) : _系统(系统) {}

	// False when the scene or the party was lost on the way; then it is not completed. An event that went wrong
	// otherwise ends with a warning, so that the run goes on.
	Task<bool> 执行事件(Res<EncounterEventResource> 事件资源, std::uint64_t 场景令牌);
	// Of a fight or an ambush. Ends when nobody lives of those who have joined the event, and all is settled.
	Task<bool> 等待当前事件清场(std::uint64_t 场景令牌);

	// --- Enemies
	// With all that happens to a new one. The caller adds it to those of the event.
	Node2D* 生成敌人(const EncounterSpawnEntry& 条目, int 重复索引 = 0);
	Vec2 获取召唤生成位置(double 出生距离覆盖, Vec2 出生偏移, bool 朝左);
	bool 注册召唤敌人(Node2D& 敌人节点);
	bool 从屏幕右侧重新进场(Node2D& 敌人节点);
	void 检查身后敌人(); // in every frame
	void 清空当前事件敌人();

	// --- Placing things; chests and stations do the same
	Node* 获取生成父节点(Node2D& 角色) const; // beside him
	// At a place of the world, which it has when it enters.
	Node2D& 放入世界(std::unique_ptr<Node2D> 节点, Node& 父节点, Vec2 世界位置) const;
	std::optional<Rect> 获取镜头可见区域() const;

private:
	Task<bool> 执行遭遇(Res<EncounterEventResource> 事件资源, std::uint64_t 场景令牌);
	Event_system& _系统;
};
