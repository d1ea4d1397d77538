/*
 * Keeps the run's plan in _系统.状态: the list of events, one entry for each event at the same index,
 * and a summary. A new plan is tried from the present difficulty, then from the fixed list 事件序列,
 * and 装入 replaces the old plan as a whole. Making a plan, changing the difficulty and importing a
 * checkpoint are refused while an event runs, since they would replace the plan under it. The
 * format of checkpoints is left to 写出编排存档 and 读出编排存档.
 */
#include "code/事件系统/本局编排.h"
#include "code/event_planning/派生种子.h"
#include "code/save_system/save_manager.h"
#include "code/事件系统/event_system.h"
#include "code/事件系统/后期经济.h"
#include "code/事件系统/红色保底.h"
#include "code/事件系统/编排存档.h"
#include "engine/system/clock.h"
#include "engine/system/log.h"

namespace {
constexpr int 时钟种子尝试次数 = 8;

// Makes a plan. A seed may fail, because events don't fit together where two stages meet. Then the following seeds are
// tried, 次数 seeds in all.
编排结果 尝试编排(const EventDifficultyProfileData& 难度, std::int64_t 随机种子, int 次数) {
	// With seed 100 and 次数 8, the seeds 100 to 107 are tried in turn until one works. With 次数 1
	// there is no second try.
	auto 编排 = EventSequencePlanner().生成本局事件序列(&难度, 随机种子);
	for (int i = 1; !编排 && i < 次数; i++) 编排 = EventSequencePlanner().生成本局事件序列(&难度, 随机种子 + i);
	if (!编排)
		log_warning("[EventSystem] 难度“%s”编排失败：%s（%s）", 难度.难度显示名称.c_str(), 编排.reason.c_str(),
		            编排.warnings.front().c_str());
	return 编排;
}
}

// --- Making a plan

void 本局编排::确保生成本局事件序列() {
	if (!_系统.启用本局事件编排 || !_系统.状态.本局事件序列.empty()) return;
	if (auto 结果 = 重新生成本局事件序列(-1); !结果)
		_系统.调试日志("本局事件编排失败，继续使用固定事件序列：%s", 结果.reason.c_str());
}

操作结果 本局编排::重新生成本局事件序列(std::int64_t 随机种子) {
	if (是否正在恢复存档路线()) return 失败("restore_in_progress");
	if (有事件在运行()) return 失败("event_running");
	// Two steps: a negative seed becomes 固定随机种子, and if the result is still 0 or less, the clock
	// gives the seed. The mask keeps that seed between 0 and 2147483647.
	if (随机种子 < 0) 随机种子 = _系统.固定随机种子;
	bool 种子来自时钟 = 随机种子 <= 0;
	if (种子来自时钟) 随机种子 = _系统.tree()->clock().microseconds() & 0x7fffffff;

	auto 难度 = 获取有效难度配置();
	// A seed that was asked for gets one try, so that the caller doesn't get the plan of another
	// seed. A clock seed is arbitrary and may move on to the next.
	auto 编排 =
	    难度 ? 尝试编排(*难度, 随机种子, 种子来自时钟 ? 时钟种子尝试次数 : 1) : 失败<编排结果>("missing_profile");
	if (编排) {
		装入(编排);
		_系统.调试日志("本局事件序列已生成：%zu项，随机%d项，种子%s", 编排.sequence.size(), 编排.random_count(),
		               std::to_string(编排.seed).c_str());
		return {};
	}
	auto 兜底 = 生成固定事件序列兜底(随机种子);
	// Without valid fixed events either, the old plan stays, and the caller learns why the
	// difficulty failed.
	if (兜底.sequence.empty()) return 编排;
	// With no difficulty set, 获取当前难度标识 takes the id from the summary, which says 兜底难度标识.
	_系统.当前难度事件配置 = nullptr;
	装入(兜底);
	_系统.调试日志("难度编排全部失败，已回退固定事件序列：%zu项", 兜底.sequence.size());
	return {};
}

编排结果 本局编排::生成固定事件序列兜底(std::int64_t 随机种子) const {
	编排结果 编排;
	编排.seed = 随机种子;
	编排.difficulty_id = 兜底难度标识;
	编排.difficulty_name = "固定序列兜底";
	for (auto& 事件 : _系统.事件序列) {
		if (!事件 || !事件->是否有效()) continue;
		// Counts only the events that are kept, so that sequence and entries stay aligned when an
		// invalid one is skipped. The position also keeps the instance ids distinct if the list
		// has an event twice: seed 42 at position 3 gives "42:3:" and the path.
		int 位置 = int(编排.sequence.size());
		编排.sequence.push_back(事件);
		编排.entries.push_back({
		    .event_id = 事件->path(),
		    .event_name = 事件->获取提示文本(),
		    .stage_id = "fallback",
		    .stage_name = 编排.difficulty_name,
		    .global_index = 位置,
		    .event_instance_id = std::to_string(随机种子) + ":" + std::to_string(位置) + ":" + 事件->path().str(),
		    .event_seed = 派生种子(随机种子, 位置 * 7919),
		});
	}
	return 编排;
}

void 本局编排::装入(const 编排结果& 编排) {
	清空编排();
	auto& 状态 = _系统.状态;
	状态.本局事件序列 = 编排.sequence;
	状态.本局事件编排条目 = 编排.entries;
	状态.本局事件编排快照 = 写出编排摘要(编排);
	// Called last, when the state already holds the new plan.
	_系统.本局事件序列已生成(int(编排.sequence.size()), 编排.random_count(), 编排.seed);
}

void 本局编排::清理本局事件编排运行状态() {
	清空编排();
	// 装入 skips this step by calling 清空编排 directly, so a plan that is made again keeps the record
	// of red items.
	_系统.状态.本局曾获得红色圣遗物 = _系统.状态.本局曾获得红色奇迹物 = false;
}

void 本局编排::清空编排() {
	auto& 状态 = _系统.状态;
	状态.本局事件序列.clear();
	状态.本局事件编排条目.clear();
	状态.本局事件编排快照 = {};
	状态.当前事件索引 = -1;
	状态.下一检查点事件索引 = 0;
	状态.当前编排阶段标识 = {};
	状态.当前编排阶段索引 = 状态.调试强制下一事件索引 = -1;
	_系统.经济->重置后期经济事件状态();
}

// --- Where the run stands in the plan

bool 本局编排::是否正在恢复存档路线() const {
	auto 存档 = singleton<SaveManager>(_系统);
	return 存档 && 存档->正在恢复本局();
}

bool 本局编排::有事件在运行() const { return _系统.状态.当前事件 || _系统.调试事件启动中(); }

阶段内位置 本局编排::获取阶段内事件位置(int 事件索引) const {
	auto& 条目 = _系统.状态.本局事件编排条目;
	if (事件索引 < 0 || 事件索引 >= int(条目.size()) || 条目[事件索引].stage_index < 0) return {};
	auto 同阶段 = [&](auto& 另一条) { return 另一条.stage_index == 条目[事件索引].stage_index; };
	// With the stage indexes 0, 0, 1, 1, 1, event 3 gives index 1 and count 3: one event of its
	// stage comes before it.
	return {int(std::count_if(条目.begin(), 条目.begin() + 事件索引, 同阶段)),
	        int(std::ranges::count_if(条目, 同阶段))};
}

Id 本局编排::获取当前难度标识() const {
	if (_系统.当前难度事件配置) return _系统.当前难度事件配置->难度标识;
	return Id(_系统.状态.本局事件编排快照.get("difficulty_id", ""));
}

int 本局编排::获取有效阶段数量() const {
	return _系统.当前难度事件配置 ? int(_系统.当前难度事件配置->获取有效阶段配置().size()) : 0;
}

// --- Difficulties

std::vector<Res<EventDifficultyProfileData>> 本局编排::获取全部难度配置() const {
	std::vector<Res<EventDifficultyProfileData>> 全部;
	auto 加入 = [&](auto& 难度) {
		if (难度 && 难度->是否有效() && std::ranges::find(全部, 难度) == 全部.end()) 全部.push_back(难度);
	};
	std::ranges::for_each(_系统.可用难度事件配置, 加入);
	// Added last, so that the available difficulties come first in the list. 加入 drops it if it is
	// already there.
	加入(_系统.当前难度事件配置);
	return 全部;
}

Res<EventDifficultyProfileData> 本局编排::获取有效难度配置() {
	auto& 当前 = _系统.当前难度事件配置;
	if (当前 && 当前->是否有效()) return 当前;
	auto 全部 = 获取全部难度配置();
	if (!全部.empty()) 当前 = 全部.front();
	return 全部.empty() ? nullptr : 当前;
}

操作结果 本局编排::设置当前难度配置(Res<EventDifficultyProfileData> 难度配置) {
	if (是否正在恢复存档路线()) return 失败("restore_in_progress");
	if (有事件在运行()) return 失败("event_running");
	if (!难度配置 || !难度配置->是否有效()) return 失败("invalid_profile");
	auto 全部 = 获取全部难度配置();
	if (std::ranges::find(全部, 难度配置) == 全部.end()) return 失败("profile_not_available");
	_系统.当前难度事件配置 = std::move(难度配置);
	// The old plan may come from another difficulty, so it goes. No new one is made here; the list
	// of events stays empty until a plan is generated or imported.
	清理本局事件编排运行状态();
	return {};
}

std::vector<难度配置摘要> 本局编排::获取可用难度配置摘要() const {
	std::vector<难度配置摘要> 摘要;
	for (auto& 难度 : 获取全部难度配置())
		摘要.push_back({难度->难度标识, 难度->难度显示名称, 难度 == _系统.当前难度事件配置});
	return 摘要;
}

操作结果 本局编排::设置当前难度配置索引(int 配置索引) {
	if (有事件在运行()) return 失败("event_running");
	auto 全部 = 获取全部难度配置();
	if (配置索引 < 0 || 配置索引 >= int(全部.size())) return 失败("invalid_profile_index");
	return 设置当前难度配置(全部[配置索引]);
}

// --- Checkpoints

Value 本局编排::获取本局事件编排快照() const {
	// Comes first, so that the checkpoint also counts red items which the party holds but which
	// haven't been recorded yet.
	_系统.保底->同步本局红色物品持有状态();
	return 写出编排存档(_系统.状态, _系统.当前难度事件配置, 获取当前难度标识());
}

Value 本局编排::导出本局存档() const {
	auto 存档 = 获取本局事件编排快照();
	存档.as_dict()->set("format_version", 2);
	return 存档;
}

操作结果 本局编排::验证本局存档(const Value& 快照) const {
	事件运行状态 读到;
	Res<EventDifficultyProfileData> 难度;
	return 读出编排存档(快照, _系统.tree()->resources(), 读到, 难度);
}

操作结果 本局编排::导入本局存档(const Value& 快照) {
	// Call this before reading the saved plan: in a new scene, the call clears whatever plan is there.
	_系统._sync_scene_context();
	if (有事件在运行()) return 失败("event_running");
	// Reads into a copy: if a check fails, the present plan and difficulty stay as they were. For
	// a saved fixed list, 难度 stays null.
	auto 读到 = _系统.状态;
	Res<EventDifficultyProfileData> 难度;
	if (auto 结果 = 读出编排存档(快照, _系统.tree()->resources(), 读到, 难度); !结果) return 结果;
	_系统.状态 = std::move(读到);
	_系统.当前难度事件配置 = 难度;
	return {};
}

// --- Debug tools

阶段跳转结果 本局编排::调试跳转到阶段(Id 阶段标识) {
	auto& 条目 = _系统.状态.本局事件编排条目;
	auto 找到 = std::ranges::find(条目, 阶段标识, &编排条目::stage_id);
	if (找到 == 条目.end()) return 失败<阶段跳转结果>("stage_not_found");
	_系统.状态.调试强制下一事件索引 = int(找到 - 条目.begin());
	return {{}, _系统.状态.调试强制下一事件索引};
}

编排模拟结果 本局编排::模拟生成事件序列(int 模拟次数, std::int64_t 起始随机种子) {
	auto 难度 = 获取有效难度配置();
	if (!难度) return 失败<编排模拟结果>("missing_profile");
	编排模拟结果 结果;
	结果.simulation_count = std::clamp(模拟次数, 1, 10'000);
	for (int i = 0; i < 结果.simulation_count; i++) {
		auto 编排 = EventSequencePlanner().生成本局事件序列(难度.get(), 起始随机种子 + i);
		if (!编排) {
			结果.failure_count++;
			continue;
		}
		结果.average_event_count += double(编排.sequence.size());
		结果.average_random_count += 编排.random_count();
		结果.average_ordered_random_count += 编排.ordered_random_count;
		结果.average_inserted_random_count += 编排.inserted_random_count;
		for (auto& 条目 : 编排.entries)
			if (条目.is_random) 结果.random_event_occurrences[条目.event_id]++;
	}
	结果.success = 结果.failure_count < 结果.simulation_count;
	// Failed plans add nothing to the sums: with 1000 plans and 40 failures, the sums are divided
	// by 960. The lower limit of 1 avoids a division by zero when every plan fails.
	for (auto 平均 : {&结果.average_event_count, &结果.average_random_count, &结果.average_ordered_random_count,
	                  &结果.average_inserted_random_count})
		*平均 /= std::max(结果.simulation_count - 结果.failure_count, 1);
	return 结果;
}
