/*
 * Turns the skill instances into a list of slots and back. 验证 and 导入 share one reader, so they
 * accept the same snapshots. A wrong id, level or slot count rejects the whole snapshot, while
 * out-of-range times and health are only clamped.
 */
#include "code/技能系统/runtime/技能存档.h"
#include "code/save_system/本局存档参与者.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/技能系统/runtime/圣遗物回声.h"
#include "code/技能系统/runtime/技能槽.h"
#include "code/技能系统/runtime/技能运行状态.h"
#include "code/技能系统/runtime/被动技能组.h"
#include "code/技能系统/skill_dic.h"
#include "engine/tree/tree.h"

Value 技能存档::导出() const {
	Value::List 槽列表;
	// A factor can cut the total below the time passed, say to 5 s after 8 s; the time passed is
	// then saved as 5.
	for (auto& 实例 : _释放器.状态->skill_instances)
		槽列表.push_back(Value::Dict{{"skill_id", 实例->data->获取skill_id()},
		                             {"level", 实例->技能等级},
		                             {"max_health_won", 实例->血量上限加成},
		                             {"cooldown_left", 实例->cooldown_left},
		                             {"base_cooldown_total", 实例->本次基础冷却总时长},
		                             {"cooldown_total", 实例->本次冷却总时长},
		                             {"cooldown_elapsed", std::min(实例->本次冷却已过去, 实例->本次冷却总时长)},
		                             {"cooldown_cast_uid", 实例->当前冷却施法编号}});
	return Value::Dict{{"slots", std::move(槽列表)}};
}

// `到` must be empty at the start, since duplicates are searched for in it. After a failure it
// still holds the entries read before the bad one.
操作结果 技能存档::读出(const Value& 快照, std::vector<std::shared_ptr<SkillInstance>>& 到) const {
	auto& 段 = 快照["slots"];
	if (段.is_null()) return {}; // checkpoints of older versions have no skills
	if (!段.as_list()) return 失败("invalid_skill_slots");
	auto 目录 = singleton<SkillDic>(_释放器);
	int 占槽 = 0;
	for (auto& 项 : *段.as_list()) {
		if (!项.as_dict()) return 失败("invalid_skill_entry");
		auto 技能 = 目录 ? 目录->获取可拥有技能(Id(项.get("skill_id", ""))) : nullptr;
		if (!技能) return 失败("missing_skill_resource");
		if (std::ranges::count(到, 技能, [](auto& 已有) { return 已有->data; })) return 失败("duplicate_skill");
		auto 等级 = 读取整数(项, "level", 1);
		if (!等级 || *等级 < 1 || *等级 > 技能->获取最大等级()) return 失败("invalid_skill_level");
		// Skills that occupy no slot aren't counted. With a limit of 4, the fifth that does is
		// refused.
		if (技能->占用技能槽 && ++占槽 > _释放器.最大可占用技能槽数) return 失败("too_many_occupied_skills");

		auto 数值 = [&](const char* 键, double 缺省, double 最多) {
			return std::clamp(项[键].as_real().value_or(缺省), 0.0, 最多);
		};
		constexpr double 最长 = 9999;
		auto& 实例 = *到.emplace_back(std::make_shared<SkillInstance>(技能, int(*等级)));
		实例.血量上限加成 = 数值("max_health_won", 0, 最长);
		实例.cooldown_left = 数值("cooldown_left", 0, 最长);
		实例.本次基础冷却总时长 = 数值("base_cooldown_total", 0, 最长);
		// The total is raised to the time left if necessary, and must be set before the next line
		// uses it as a limit.
		实例.本次冷却总时长 = std::max(数值("cooldown_total", 0, 最长), 实例.cooldown_left);
		实例.本次冷却已过去 = 数值("cooldown_elapsed", 0, 实例.本次冷却总时长);
		实例.当前冷却施法编号 =
		    int(std::clamp<std::int64_t>(读取整数(项, "cooldown_cast_uid").value_or(0), 0, INT_MAX));
	}
	return {};
}

操作结果 技能存档::验证(const Value& 快照) const {
	std::vector<std::shared_ptr<SkillInstance>> 忽略;
	return 读出(快照, 忽略);
}

操作结果 技能存档::导入(const Value& 快照) {
	std::vector<std::shared_ptr<SkillInstance>> 新的;
	// Everything is read before anything changes, so a bad snapshot leaves the hero's present
	// skills untouched.
	if (auto 结果 = 读出(快照, 新的); !结果) return 结果;
	_释放器.中断技能动作();
	_释放器.回声->清空();
	// The passives are taken off while the old instances are still in their slots; 重建 then
	// replaces these.
	_释放器.被动组->全部卸下();
	_释放器.状态->施法记录表.clear();
	_释放器.槽->重建(std::move(新的));
	return {};
}
