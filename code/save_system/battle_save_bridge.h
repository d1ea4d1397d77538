#pragma once
#include "code/核心/操作结果.h"
#include "engine/core/resource.h"
#include "engine/core/value.h"
#include "engine/time/task.h"
#include "engine/tree/node.h"

class PackedScene;
class 主角色;
struct 事件检查点;
struct 检查点结果;

struct 本局存档结果 : 操作结果 {
	std::string 段;  // the checkpoint's section that was refused
	Id character_id; // the hero to whom the section belongs; empty for a section that the party shares
};

// Starts the run of a battle scene, a new or a saved one, and writes its checkpoints. The parts of a run belong to many
// nodes; the table in the .cpp lists them all. This node stands directly below the scene's root.
class BattleSaveBridge : public Node {
public:
	// 检查点序号, 快照; sent after the checkpoint of an event was written
	Signal<std::int64_t, const Value&> 本局检查点已保存详情;

	操作结果 保存当前进度();
	// Call after a hero was revived. Between events, this writes a new checkpoint. During an event, it keeps the latest
	// checkpoint and updates only two things in it: the number of used revives and the heroes' stats. So a player who
	// leaves during an event will play that event again from its beginning.
	操作结果 保存复活();
	Value 导出复活存档() const;
	Value 导出本局存档() const;
	本局存档结果 验证本局存档(const Value& 快照) const;
	// The task ends one frame after all sections were restored. If a section is refused, those restored before it are
	// not undone.
	Task<本局存档结果> 导入本局存档(Value 快照);

	Id 返回主菜单场景路径 = "objects/screen/main_screen"; // where the player goes when no run can be played
	Res<PackedScene> 读取存档提示场景;                    // shown over the battle when a tester has loaded a run

	void enter() override;
	FIELDS(BattleSaveBridge, Node, 返回主菜单场景路径, 读取存档提示场景)

private:
	Task<> 初始化正式本局();
	void 开始新本局();
	操作结果 发放永久成长开局物品() const;
	Task<> 恢复本局();
	void 处理恢复后暂停核对();
	void 恢复失败(Id 原因, const std::string& 说明);

	void on事件检查点就绪(const 事件检查点& 检查点);
	void 写入安全检查点();
	检查点结果 写入(Value 快照);

	std::vector<主角色*> 获取存档角色列表() const; // sorted by their ids
	void 记录出战角色() const;
	// Restores all sections that the table lists, or only checks them. Stops at the first failure.
	enum class 处理 : std::uint8_t { 验证, 导入 };
	本局存档结果 处理各段(const Value& 快照, 处理 方式) const;

	Value _检查点;                // the checkpoint that is in the file
	std::int64_t _未退还刷新 = 0; // refreshes that a full disk has kept from the player; the next continue returns them
	bool _检查点写入中 = false, _待补写检查点 = false, _已提醒未保存 = false;
};
