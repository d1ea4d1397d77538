/*
 * Turns the run's plan and progress into a checkpoint dictionary and back. Writing starts from the
 * summary made with the plan and adds what changes during the run. Reading has a fixed order,
 * because later steps need the number of events and the next index from earlier ones, and it stops
 * with a reason at the first value that is refused. A failed read can leave the state half
 * changed, so callers must pass one that they can throw away. Saved resource paths are first
 * brought up to date by 迁移旧事件资源路径.
 */
#include "code/事件系统/编排存档.h"
#include "code/save_system/本局存档参与者.h"
#include "code/事件系统/战斗悬赏.h"
#include "code/事件系统/本局编排.h"
#include "code/站点/monster_bounty_event_data.h"
#include "engine/data/resources.h"
#include "engine/system/log.h"

DEFINE_FIELDS(编排条目)

namespace {
// Ties a kind of late extra event to its field in the run state and its keys in the checkpoint.
// Writing and reading both loop over the table, which keeps them in step. A pending extra event
// must have a 类型 from this table.
struct 后期经济键 {
	Id 类型;
	后期经济辅助 事件运行状态::*辅助;
	const char *已安插, *已关闭, *最后判定索引;
};
constexpr 后期经济键 后期经济键表[] = {
    {"shop", &事件运行状态::后期商店, "late_extra_shop_inserted", "late_shop_assist_closed",
     "late_shop_last_evaluated_index"},
    {"forge", &事件运行状态::后期熔炉, "late_extra_forge_inserted", "late_forge_assist_closed",
     "late_forge_last_evaluated_index"},
};
}

// --- Writing a checkpoint

Value 写出编排摘要(const 编排结果& 编排) {
	Value::Dict 摘要{
	    {"seed", 编排.seed},
	    {"difficulty_id", 编排.difficulty_id},
	    {"difficulty_name", 编排.difficulty_name},
	    {"event_count", 编排.sequence.size()},
	    {"random_count", 编排.random_count()},
	    {"ordered_random_count", 编排.ordered_random_count},
	    {"inserted_random_count", 编排.inserted_random_count},
	};
	if (编排.stages.empty()) return 摘要; // the plan is the fixed list
	Value::List 各阶段;
	for (auto& 阶段 : 编排.stages)
		各阶段.push_back(Value::Dict{
		    {"stage_id", 阶段.stage_id},
		    {"stage_name", 阶段.stage_name},
		    {"stage_index", 阶段.stage_index},
		    {"target_count", 阶段.target_count},
		    {"event_count", 阶段.event_count},
		    {"guaranteed_count", 阶段.guaranteed_count},
		    {"random_count", 阶段.random_count()},
		    {"ordered_random_count", 阶段.ordered_random_count},
		    {"inserted_random_count", 阶段.inserted_random_count},
		});
	摘要.set("reason", 编排.reason);
	摘要.set("stages", std::move(各阶段));
	摘要.set("warnings", Value::List(编排.warnings.begin(), 编排.warnings.end()));
	return 摘要;
}

Value 写出编排存档(const 事件运行状态& 状态, const Res<EventDifficultyProfileData>& 难度, Id 难度标识) {
	Value::List 路径;
	for (auto& 事件 : 状态.本局事件序列) 路径.push_back(事件->path());
	// A bounty lasts until its fight is won. A run that is saved during the fight must still have the bounty when it is
	// restored.
	auto& 悬赏 = 状态.当前事件 && 状态.当前战斗悬赏 ? 状态.当前战斗悬赏 : 状态.下一场战斗悬赏;
	// An extra event belongs to the event before which it comes, so a jump has to wait for its end.
	const bool 将跳转 = 状态.调试强制下一事件索引 >= 0 && 状态.待执行后期经济事件类型.empty();

	// The copy carries the seed and the stage statistics along. Keys set below replace those of
	// the same name, such as difficulty_id. Without a summary, the checkpoint starts empty.
	auto 摘要 = 状态.本局事件编排快照.as_dict();
	auto 存档 = 摘要 ? *摘要 : Value::Dict();
	存档.set("success", !状态.本局事件序列.empty());
	存档.set("current_event_index", 状态.当前事件索引);
	// With a jump to 7 marked and 4 as the next index, 7 is saved. While an extra event is
	// pending, 4 is saved, since 读出后期经济 accepts that event only if its target is the saved next
	// index.
	存档.set("next_event_index", 将跳转 ? 状态.调试强制下一事件索引 : 状态.下一检查点事件索引);
	存档.set("current_stage_id", 状态.当前编排阶段标识);
	存档.set("current_stage_index", 状态.当前编排阶段索引);
	存档.set("difficulty_profile_path", 难度 ? 难度->path() : Id());
	存档.set("difficulty_id", 难度标识);
	存档.set("pending_bounty_type", 悬赏.类型);
	存档.set("pending_bounty_config_path", 悬赏.配置 ? 悬赏.配置->path() : Id());
	存档.set("ever_obtained_red_relic", 状态.本局曾获得红色圣遗物);
	存档.set("ever_obtained_red_miracle", 状态.本局曾获得红色奇迹物);
	for (auto& 键 : 后期经济键表) {
		auto& 辅助 = 状态.*键.辅助;
		存档.set(键.已安插, 辅助.已安插);
		存档.set(键.已关闭, 辅助.已关闭);
		存档.set(键.最后判定索引, 辅助.最后判定索引);
	}
	存档.set("pending_late_extra_event_type", 状态.待执行后期经济事件类型);
	存档.set("pending_late_extra_target_index", 状态.待执行后期经济事件目标索引);
	存档.set("pending_late_extra_event_seed", 状态.待执行后期经济事件种子);
	存档.set("sequence_paths", std::move(路径));
	存档.set("entries", field_type<std::vector<编排条目>>().write(&状态.本局事件编排条目));
	return 存档;
}

// --- Reading a checkpoint

namespace {
操作结果 无效(Id 原因, std::string_view 处 = {}) {
	// A string_view need not end in a zero byte, so its length is passed along.
	log_warning("[EventSystem] 存档中的事件编排无效：%s %.*s", 原因.c_str(), int(处.size()), 处.data());
	return 失败(原因);
}

// Loads a resource from a saved path. Fails if the resource doesn't exist or isn't valid.
template <class 类> 操作结果 查找(Resources& 资源, const Value& 路径, Res<类>& 到, Id 没有, Id 不对) {
	// A value that isn't text becomes an empty path. The test and the load below both use the
	// migrated path.
	Id 现路径(迁移旧事件资源路径(路径.as_text() ? *路径.as_text() : ""));
	if (!资源.exists(现路径)) return 无效(没有, 现路径.text());
	到 = 资源.load<类>(现路径);
	return 到 && 到->是否有效() ? 操作结果() : 无效(不对, 现路径.text());
}

操作结果 读出难度(const Value& 存档, Resources& 资源, Res<EventDifficultyProfileData>& 难度) {
	Id 标识(存档.get("difficulty_id", ""));
	// A run on the fixed list has no difficulty resource, so 难度 is left as the caller passed it.
	if (标识 == 本局编排::兜底难度标识) return {};
	auto 结果 =
	    查找(资源, 存档["difficulty_profile_path"], 难度, "missing_difficulty_profile", "invalid_difficulty_profile");
	// The resource at this path must still be the difficulty that was saved. A checkpoint without
	// an id skips the comparison.
	if (结果 && !标识.empty() && 标识 != 难度->难度标识) return 无效("saved_difficulty_mismatch", 难度->path().text());
	return 结果;
}

操作结果 读出事件(const Value& 存档, Resources& 资源, 事件运行状态& 状态) {
	auto 路径列表 = 存档["sequence_paths"].as_list();
	if (!路径列表 || 路径列表->empty()) return 无效("empty_saved_sequence");
	// On import, the state is a copy of the present one, so the events already in it must go
	// first.
	状态.本局事件序列.clear();
	for (auto& 路径 : *路径列表) {
		auto& 事件 = 状态.本局事件序列.emplace_back();
		if (auto 结果 = 查找(资源, 路径, 事件, "missing_event_resource", "invalid_event_resource"); !结果) return 结果;
	}
	return {};
}

操作结果 读出条目(const Value& 存档, 事件运行状态& 状态) {
	auto 列表 = 存档["entries"].as_list();
	// Entries and events belong together by index, so their numbers must match.
	if (!列表 || 列表->size() != 状态.本局事件序列.size()) return 无效("event_entry_count_mismatch");
	状态.本局事件编排条目.clear();
	fields_detail::ValueOnly 读者;
	std::unordered_set<std::string> 实例;
	for (int i = 0; auto& 值 : *列表) {
		// Both starting values are refused by the checks below, so an entry that leaves them unset
		// doesn't pass.
		编排条目 条目{.global_index = -1, .event_seed = 0};
		auto 处 = std::to_string(i);
		if (!field_type<编排条目>().read(&条目, 值, 读者)) return 无效("invalid_event_entry", 处);
		if (条目.event_instance_id.empty() || !实例.insert(条目.event_instance_id).second)
			return 无效("invalid_event_instance_id", 处);
		// The third entry must say 2. The count goes up here, after 处 has taken the number of this
		// entry.
		if (条目.global_index != i++) return 无效("invalid_event_global_index", 处);
		if (条目.event_seed == 0) return 无效("invalid_event_seed", 处);
		if (条目.is_random && 条目.random_source.empty()) 条目.random_source = "insertion_pool";
		状态.本局事件编排条目.push_back(std::move(条目));
	}
	return {};
}

操作结果 读出位置(const Value& 存档, 事件运行状态& 状态) {
	auto 数量 = std::int64_t(状态.本局事件序列.size());
	auto 当前 = 读取整数(存档, "current_event_index", -1);
	// Without a saved next index, the event after the current one is taken: current 3 gives 4, and
	// a missing current index gives 0. In a plan of 10 events, the next index may be 10, which
	// means that none is left.
	auto 下一 = 当前 ? 读取整数(存档, "next_event_index", std::min(*当前, 数量) + 1) : std::nullopt;
	if (!下一 || *下一 < 0 || *下一 > 数量) return 无效("invalid_next_event_index");
	// Only the next index has to be exact. A current index out of range is pulled back: with 10
	// events, 12 becomes 9.
	状态.当前事件索引 = int(std::clamp<std::int64_t>(*当前, -1, 数量 - 1));
	状态.下一检查点事件索引 = int(*下一);
	状态.当前编排阶段标识 = Id(存档.get("current_stage_id", ""));
	状态.当前编排阶段索引 = int(std::clamp<std::int64_t>(存档.get("current_stage_index", -1), -1, 数量));
	return {};
}

操作结果 读出后期经济(const Value& 存档, 事件运行状态& 状态) {
	auto 数量 = int(状态.本局事件序列.size());
	Id 待执行(存档.get("pending_late_extra_event_type", ""));
	状态.待执行后期经济事件类型 = 待执行;
	状态.待执行后期经济事件目标索引 = -1;
	状态.待执行后期经济事件种子 = 0;
	if (!待执行.empty()) {
		if (std::ranges::find(后期经济键表, 待执行, &后期经济键::类型) == std::end(后期经济键表))
			return 无效("invalid_pending_late_extra_event_type");
		auto 目标 = 读取整数(存档, "pending_late_extra_target_index", -1);
		// An extra event comes before its target, so the target must be the next event and must
		// exist: with 10 events, a next index of 10 is refused. A target without a value is
		// unequal too and is also refused.
		if (目标 != 状态.下一检查点事件索引 || 目标 == 数量) return 无效("invalid_pending_late_extra_target_index");
		auto 种子 = 读取整数(存档, "pending_late_extra_event_seed");
		if (!种子 || *种子 <= 0) return 无效("invalid_pending_late_extra_event_seed");
		状态.待执行后期经济事件目标索引 = int(*目标);
		状态.待执行后期经济事件种子 = *种子;
	}
	for (auto& 键 : 后期经济键表) {
		auto 判定 = 读取整数(存档, 键.最后判定索引, -1);
		if (!判定 || *判定 < -1 || *判定 >= 数量) return 无效("invalid_late_economy_evaluated_index", 键.最后判定索引);
		// A pending extra event already counts as inserted, and an inserted one closes its kind.
		// With "shop" pending, the shop gets true for both, even if the checkpoint lacks the two
		// flags.
		bool 已安插 = 存档.get(键.已安插, false) || 待执行 == 键.类型;
		状态.*键.辅助 = {已安插, 已安插 || 存档.get(键.已关闭, false), int(*判定)};
	}
	return {};
}

操作结果 读出悬赏(const Value& 存档, Resources& 资源, 事件运行状态& 状态) {
	// Replaces the bounty in the copied state even if the checkpoint has none, which an empty type
	// stands for.
	auto& 悬赏 = 状态.下一场战斗悬赏 = {Id(存档.get("pending_bounty_type", "")), nullptr};
	if (悬赏.类型.empty()) return {};
	auto 结果 =
	    查找(资源, 存档["pending_bounty_config_path"], 悬赏.配置, "missing_bounty_config", "invalid_bounty_config");
	return 结果 && !战斗悬赏::是悬赏类型(悬赏.类型) ? 无效("invalid_bounty", 悬赏.类型.text()) : 结果;
}
}

操作结果 读出编排存档(const Value& 存档, Resources& 资源, 事件运行状态& 状态, Res<EventDifficultyProfileData>& 难度) {
	auto 结果 = 读出难度(存档, 资源, 难度);
	if (结果) 结果 = 读出事件(存档, 资源, 状态);
	if (结果) 结果 = 读出条目(存档, 状态);
	if (结果) 结果 = 读出位置(存档, 状态);
	if (结果) 结果 = 读出后期经济(存档, 状态);
	if (结果) 结果 = 读出悬赏(存档, 资源, 状态);
	if (!结果) return 结果;
	状态.本局曾获得红色圣遗物 = 存档.get("ever_obtained_red_relic", false);
	状态.本局曾获得红色奇迹物 = 存档.get("ever_obtained_red_miracle", false);
	// There is a dictionary here, since 读出事件 has found a list under one of its keys.
	auto 摘要 = *存档.as_dict();
	// Paths and entries now have their own fields in the state, from which 写出编排存档 writes them
	// again, so the summary needn't hold them too.
	摘要.erase("sequence_paths");
	摘要.erase("entries");
	状态.本局事件编排快照 = std::move(摘要);
	return {};
}

// --- Paths saved by older versions

std::string 迁移旧事件资源路径(std::string 路径) {
	static constexpr std::pair<std::string_view, std::string_view> 改名表[] = {
	    {"objects/event/编排配置/双人怪物巢穴事件配置", "objects/event/编排配置/深入腹地事件编排"},
	    {"objects/event/可疑宝箱事件", "objects/event/事件资源/通用选择/可疑宝箱事件"},
	    {"objects/event/怪物悬赏令事件", "objects/event/事件资源/通用选择/怪物悬赏令事件"},
	};
	// The first match wins, so a longer prefix must stand before a shorter one that it begins
	// with. If duo_early_ came first, duo_early_mid_x would become 深入腹地_前期_mid_x instead of
	// 深入腹地_前中期_x.
	static constexpr std::pair<std::string_view, std::string_view> 前缀表[] = {
	    {"objects/event/编排配置/双人怪物巢穴_", "objects/event/编排配置/深入腹地_"},
	    {"objects/event/事件资源/双人怪物巢穴/duo_early_mid_", "objects/event/事件资源/深入腹地/深入腹地_前中期_"},
	    {"objects/event/事件资源/双人怪物巢穴/duo_mid_late_", "objects/event/事件资源/深入腹地/深入腹地_中后期_"},
	    {"objects/event/事件资源/双人怪物巢穴/duo_early_", "objects/event/事件资源/深入腹地/深入腹地_前期_"},
	    {"objects/event/事件资源/双人怪物巢穴/duo_late_", "objects/event/事件资源/深入腹地/深入腹地_后期_"},
	    {"objects/event/事件资源/双人怪物巢穴/", "objects/event/事件资源/深入腹地/"},
	    {"objects/event/遭遇", "objects/event/事件资源/战斗遭遇/遭遇"},
	    {"objects/event/宝箱事件_", "objects/event/事件资源/宝箱/宝箱事件_"},
	    {"objects/event/休息站事件_", "objects/event/事件资源/休息站/休息站事件_"},
	    {"objects/event/商店事件_", "objects/event/事件资源/商店/商店事件_"},
	    {"objects/event/魔法熔炉事件_", "objects/event/事件资源/魔法熔炉/魔法熔炉事件_"},
	};
	// Full paths are compared first. A path that fits neither table is returned unchanged.
	for (auto& [旧, 新] : 改名表)
		if (路径 == 旧) return std::string(新);
	auto 前缀 = std::ranges::find_if(前缀表, [&](auto& 前缀) { return 路径.starts_with(前缀.first); });
	if (前缀 == std::end(前缀表)) return 路径;
	// Must be determined before the replacement, which removes the old folder name from the path.
	bool 在双人怪物巢穴 = 路径.starts_with("objects/event/事件资源/双人怪物巢穴/");
	路径.replace(0, 前缀->first.size(), 前缀->second);
	if (!在双人怪物巢穴) return 路径;
	constexpr std::string_view 候选 = "_candidate", 固定 = "_fixed";
	// Replaces each occurrence; the new text doesn't contain the old one, so the loop ends. By
	// contrast, _fixed is replaced only at the end of the path.
	for (std::size_t 处; (处 = 路径.find(候选)) != std::string::npos;) 路径.replace(处, 候选.size(), "_候选");
	if (路径.ends_with(固定)) 路径.replace(路径.size() - 固定.size(), 固定.size(), "_固定");
	return 路径;
}
