#pragma once
#include "engine/core/fields.h"
#include "engine/tree/node.h"

// Statistics of measured values; 0 for an empty list.
namespace 统计 {
double 平均(std::span<const double> 数值);
// The percentile `比例` (from 0 to 1): this share of all values is lower than or equal to the result.
double 百分位(std::span<const double> 数值, double 比例);
double 最大(std::span<const double> 数值);
int 超过(std::span<const double> 数值, double 阈值);
}

// Number of nodes of one class.
struct 节点计数 {
	Id script;
	int count = 0;
	STRUCT_FIELDS(节点计数, script, count)
};
// The ten largest counts.
std::vector<节点计数> 数量最多(std::map<Id, int> 数量);
// Nodes of this class and of all classes derived from it.
int 种类数量(const std::map<Id, int>& 数量, const ClassInfo& 种类);
// Numbers of nodes for the engine classes that cost the most time.
std::map<Id, int> 统计关键节点(const std::map<Id, int>& 数量);

// The result of one measured phase; the names of its fields appear in reports.
struct 阶段结果 {
	std::string phase;
	int sample_frames = 0;
	double average_fps = 0;
	double frame_ms_average = 0, frame_ms_p50 = 0, frame_ms_p95 = 0, frame_ms_p99 = 0, frame_ms_max = 0;
	int frames_over_16_67_ms = 0, frames_over_33_33_ms = 0;
	// Milliseconds per frame for game logic without drawing, for fixed steps, and for path finding. This game has no
	// path finding, so the last value is always 0.
	double process_ms_average = 0, physics_ms_average = 0, navigation_ms_average = 0;
	double draw_calls_average = 0, render_objects_average = 0;
	double physics_active_objects_average = 0, physics_collision_pairs_average = 0;
	int enemy_count = 0, character_count = 0;
	int node_count = 0, node_count_start = 0, node_count_growth = 0;
	int orphan_node_count = 0, resource_count = 0;
	double static_memory_mb = 0;
	std::map<Id, int> scene_type_counts;
	std::vector<节点计数> top_scripts, top_script_growth;

	STRUCT_FIELDS(阶段结果, phase, sample_frames, average_fps, frame_ms_average, frame_ms_p50, frame_ms_p95,
	              frame_ms_p99, frame_ms_max, frames_over_16_67_ms, frames_over_33_33_ms, process_ms_average,
	              physics_ms_average, navigation_ms_average, draw_calls_average, render_objects_average,
	              physics_active_objects_average, physics_collision_pairs_average, enemy_count, character_count,
	              node_count, node_count_start, node_count_growth, orphan_node_count, resource_count, static_memory_mb,
	              scene_type_counts, top_scripts, top_script_growth)
};

// Records the costs of each frame between 开始 and 停止.
class 性能采样 : public Node {
public:
	性能采样() { set_frame_enabled(false); }
	// Drops earlier samples. `计入本帧`: the rest of the current frame counts as the first sample.
	void 开始(bool 计入本帧 = false);
	void 停止() { set_frame_enabled(false); }
	阶段结果 获取结果(std::string 阶段) const;

	void frame(double delta) override;
	FIELDS(性能采样, Node)

private:
	std::optional<std::int64_t> _上一帧时间微秒;
	struct {
		std::vector<double> 帧毫秒; // time from one frame to the next
		std::vector<double> 逻辑毫秒, 物理毫秒, 绘制调用, 绘制对象, 活动物体, 碰撞对;
	} _样本;
	int _开始节点数 = 0;
	std::map<Id, int> _开始脚本数量;
};
