#pragma once
#include "code/事件系统/当前事件.h"
#include "engine/core/resource.h"
#include "engine/time/task.h"

class ChestRewardProfileData;
class Event_system;
class Node2D;
class TreasureChestEventResource;
class 主角色;
class 物品定义;

// What is to be shown in the chest panel, and for whom.
struct 宝箱开启请求 {
	Id 来源;
	std::optional<事件运行上下文> 上下文;
	Res<ChestRewardProfileData> 奖励配置; // if set, the rewards are drawn from this table
	std::vector<Res<物品定义>> 物品列表;  // the rewards if 奖励配置 is null; empty: the panel chooses them
	bool 只选一项 = false;
	std::string 提示;     // the text of a banner, shown if the panel opens
	Ref<主角色> 停留角色; // the hero who stands still while the panel is open
};

enum class 宝箱开启结果 : std::uint8_t { 没有界面, 没有奖励, 中断, 奖励未处理, 已完成 };

// Plays events with a chest at the roadside, and opens the chest panel for all other events that give a chest.
class 宝箱执行 {
public:
	explicit 宝箱执行(Event_system& 系统) : _系统(系统) {}

	// Plays the current event; the caller must begin and complete the event. Returns false if the event was broken off
	// or has failed. In both cases the panel has been closed, and the hero can walk again.
	Task<bool> 执行(Res<TreasureChestEventResource> 事件资源, Ref<Node2D> 领队, std::uint64_t 场景令牌);
	// Opens the panel and waits until it has closed.
	Task<宝箱开启结果> 打开界面(宝箱开启请求 请求, std::uint64_t 场景令牌);
	// Like 打开界面, but for a choice event. When the panel has closed, the hero walks on. With 关闭后保持角色事件停留
	// he keeps standing.
	Task<bool> 打开通用事件宝箱(宝箱开启请求 请求, bool 关闭后保持角色事件停留);

private:
	Task<bool> 等待到达(Res<TreasureChestEventResource> 事件资源, Ref<Node2D> 宝箱, std::uint64_t 场景令牌);
	Task<bool> 打开宝箱(Res<TreasureChestEventResource> 事件资源, Ref<Node2D> 宝箱, std::uint64_t 场景令牌);
	void 播放打开音效(const TreasureChestEventResource& 事件资源, const Node2D& 宝箱) const;
	Task<bool> 发放配置奖励(Res<TreasureChestEventResource> 事件资源, Ref<Node2D> 领队, std::uint64_t 场景令牌);
	Task<bool> 发放普通奖励(Res<TreasureChestEventResource> 事件资源, Ref<Node2D> 领队, std::uint64_t 场景令牌);

	Event_system& _系统;
};
