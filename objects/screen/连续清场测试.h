#pragma once
#include "engine/core/resource.h"
#include "engine/time/task.h"
#include "objects/screen/性能采样.h"

class EncounterEventResource;
class 后期性能模拟场景;

// Numbers of nodes, resources and pooled objects at one moment.
struct 清场快照 {
	struct 敌人详情 {
		std::string name;
		Id scene;
		bool alive = false, queued = false, death_flag = false, on_floor = false;
		Id animation;
		bool animation_playing = false;
		STRUCT_FIELDS(敌人详情, name, scene, alive, queued, death_flag, on_floor, animation, animation_playing)
	};
	int node_count = 0, orphan_node_count = 0, resource_count = 0;
	double static_memory_mb = 0;
	int enemy_count = 0;
	std::vector<敌人详情> enemy_details;
	std::map<Id, int> scene_type_counts;
	std::map<Id, Value> pools;
	std::map<Id, int> watched_scripts;

	STRUCT_FIELDS(清场快照, node_count, orphan_node_count, resource_count, static_memory_mb, enemy_count, enemy_details,
	              scene_type_counts, pools, watched_scripts)
};

// The legion appears again and again, and all of it dies in one frame. Measures what that costs, and checks that each
// death is reported once and in order, and that all objects return to their pools.
class 连续清场测试 : public Node {
public:
	void ready() override;
	FIELDS(连续清场测试, Node)

private:
	后期性能模拟场景& 模拟() const;
	Task<> 运行();
	// These two functions return the record of the round. If the legion didn't appear, the record contains the reason.
	Task<Value::Dict> 生成军团(int 轮次, Res<EncounterEventResource> 军团);
	Task<Value::Dict> 击杀军团(Value::Dict 记录);
	// False: the time ran out before the condition was met.
	Task<bool> 等待(double 最多秒数, std::function<bool()> 条件);
	int 同帧触发全部敌人死亡();
	bool 已清理() const;
	void 强制清理已死残留敌人();
	void 完成(const 清场快照& 起点);

	清场快照 生成清场快照() const;
	Value 击败批次记录() const;
	Value 奇迹触发记录() const;
	Value 货币价值记录() const;

	// Signals received since the enemies of this round were killed.
	struct 通知 {
		std::vector<int> 逐杀, 批次; // 击杀序号 of each death, in the order of the reports
		std::vector<int> 批次大小;
		std::map<Id, int> 奇迹触发; // number of triggers by the item's title
	};
	通知 _本轮;
	Value::List _各轮;
};
