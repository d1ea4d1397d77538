/*
 * Records what each frame costs and condenses it into one result per phase. 开始 clears the samples
 * and notes which nodes exist, frame then adds a value to each series, and 获取结果 computes averages,
 * percentiles and growth. 停止 keeps the samples, so the result can be read after it; node counts,
 * memory and group sizes, however, are those of the moment when 获取结果 is called.
 */
#include "objects/screen/性能采样.h"
#include "code/战斗/分组.h"
#include "engine/draw/particles.h"
#include "engine/draw/view.h"
#include "engine/physics/area.h"
#include "engine/physics/moving_body.h"
#include "engine/sound/player.h"
#include "engine/system/clock.h"
#include "engine/system/counters.h"
#include "engine/time/animation_player.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(节点计数)
DEFINE_FIELDS(阶段结果)
DEFINE_FIELDS(性能采样)

// --- Statistics

double 统计::平均(std::span<const double> 数值) {
	double 总和 = 0;
	for (double 值 : 数值) 总和 += 值;
	return 数值.empty() ? 0 : 总和 / double(数值.size());
}

double 统计::百分位(std::span<const double> 数值, double 比例) {
	if (数值.empty()) return 0;
	std::vector<double> 排序(数值.begin(), 数值.end());
	// The nearest rank, counted from 1: ten values with 0.95 give ceil(9.5) = 10, the largest. The
	// clamp turns rank 0, from a share of 0, into 1.
	const auto 名次 =
	    std::clamp<std::ptrdiff_t>(std::ptrdiff_t(std::ceil(double(排序.size()) * 比例)), 1, std::ssize(排序));
	auto 位置 = 排序.begin() + 名次 - 1;
	// Puts just the wanted value in its place, which is cheaper than sorting. It reorders the
	// copy, not the samples.
	std::ranges::nth_element(排序, 位置);
	return *位置;
}

double 统计::最大(std::span<const double> 数值) { return 数值.empty() ? 0 : std::ranges::max(数值); }

int 统计::超过(std::span<const double> 数值, double 阈值) {
	// A value equal to the limit doesn't count.
	return int(std::ranges::count_if(数值, [=](double 值) { return 值 > 阈值; }));
}

// --- Nodes

std::vector<节点计数> 数量最多(std::map<Id, int> 数量) {
	constexpr std::size_t 最多条数 = 10;
	std::vector<节点计数> 列表;
	for (auto& [种类, 多少] : 数量) 列表.push_back({种类, 多少});
	// The negated count puts the largest first; equal counts are ordered by script.
	std::ranges::sort(列表, {}, [](auto& 项) { return std::pair(-项.count, 项.script); });
	// The minimum keeps resize from filling a short list up with empty entries.
	列表.resize(std::min(列表.size(), 最多条数));
	return 列表;
}

int 种类数量(const std::map<Id, int>& 数量, const ClassInfo& 种类) {
	int 总数 = 0;
	// Each name must belong to a known class, since the result of find is used unchecked.
	for (auto& [名称, 多少] : 数量)
		if (ClassInfo::find(名称)->is(种类)) 总数 += 多少;
	return 总数;
}

std::map<Id, int> 统计关键节点(const std::map<Id, int>& 数量) {
	std::map<Id, int> 结果;
	// A class without nodes still gets an entry of 0, so the keys are the same in each result.
	for (auto 种类 :
	     {&Particles::static_class(), &Area::static_class(), &Shape::static_class(), &MovingBody::static_class(),
	      &AnimationPlayer::static_class(), &SoundNode2D::static_class(), &View::static_class()})
		结果[种类->name] = 种类数量(数量, *种类);
	return 结果;
}

// --- Sampling

void 性能采样::开始(bool 计入本帧) {
	_样本 = {};
	_开始节点数 = tree()->counters().nodes_in_tree;
	_开始脚本数量 = nodes_by_kind(tree()->root());
	// With no earlier time the first frame has no duration, so 帧毫秒 ends up one value shorter than
	// the other series. 计入本帧 measures that frame from now on.
	_上一帧时间微秒.reset();
	if (计入本帧) _上一帧时间微秒 = tree()->clock().microseconds();
	set_frame_enabled(true);
}

void 性能采样::frame(double) {
	const auto 现在 = tree()->clock().microseconds();
	if (_上一帧时间微秒) _样本.帧毫秒.push_back(double(现在 - *_上一帧时间微秒) / 1000);
	_上一帧时间微秒 = 现在;
	const Counters& 计数 = tree()->counters();
	// The counters hold seconds, the samples milliseconds.
	_样本.逻辑毫秒.push_back((计数.frame_time - 计数.fixed_time - 计数.drawing_time) * 1000);
	_样本.物理毫秒.push_back(计数.fixed_time * 1000);
	_样本.绘制调用.push_back(计数.draw_calls);
	_样本.绘制对象.push_back(计数.drawn_objects);
	_样本.活动物体.push_back(计数.moving_bodies);
	_样本.碰撞对.push_back(计数.colliding_pairs);
}

阶段结果 性能采样::获取结果(std::string 阶段) const {
	const Counters& 计数 = tree()->counters();
	const auto 脚本数量 = nodes_by_kind(tree()->root());
	std::map<Id, int> 增长;
	for (auto& [种类, 多少] : 脚本数量) {
		auto 之前 = _开始脚本数量.find(种类);
		// A class that wasn't there at the start counts from 0. From 5 to 8 nodes is a growth of
		// 3; classes that shrank or stayed level are left out.
		const int 多出 = 多少 - (之前 == _开始脚本数量.end() ? 0 : 之前->second);
		if (多出 > 0) 增长[种类] = 多出;
	}
	// The frame rate comes from this average, not from the rates of single frames: 10 ms and 30 ms
	// average 20 ms, which makes 50 FPS.
	const double 平均帧 = 统计::平均(_样本.帧毫秒);
	return {
	    .phase = std::move(阶段),
	    .sample_frames = int(_样本.帧毫秒.size()),
	    .average_fps = 平均帧 > 0 ? 1000 / 平均帧 : 0,
	    .frame_ms_average = 平均帧,
	    .frame_ms_p50 = 统计::百分位(_样本.帧毫秒, 0.5),
	    .frame_ms_p95 = 统计::百分位(_样本.帧毫秒, 0.95),
	    .frame_ms_p99 = 统计::百分位(_样本.帧毫秒, 0.99),
	    .frame_ms_max = 统计::最大(_样本.帧毫秒),
	    .frames_over_16_67_ms = 统计::超过(_样本.帧毫秒, 16.67),
	    .frames_over_33_33_ms = 统计::超过(_样本.帧毫秒, 33.33),
	    .process_ms_average = 统计::平均(_样本.逻辑毫秒),
	    .physics_ms_average = 统计::平均(_样本.物理毫秒),
	    .draw_calls_average = 统计::平均(_样本.绘制调用),
	    .render_objects_average = 统计::平均(_样本.绘制对象),
	    .physics_active_objects_average = 统计::平均(_样本.活动物体),
	    .physics_collision_pairs_average = 统计::平均(_样本.碰撞对),
	    .enemy_count = tree()->group_size(分组::敌人),
	    .character_count = tree()->group_size(分组::主角色),
	    .node_count = 计数.nodes_in_tree,
	    .node_count_start = _开始节点数,
	    .node_count_growth = 计数.nodes_in_tree - _开始节点数,
	    .orphan_node_count = 计数.nodes_outside,
	    .resource_count = 计数.resources,
	    .static_memory_mb = double(计数.memory) / (1 << 20),
	    .scene_type_counts = 统计关键节点(脚本数量),
	    .top_scripts = 数量最多(脚本数量),
	    .top_script_growth = 数量最多(增长),
	};
}
