#include "code/技能系统/core_effect_data.h"
#include "code/技能系统/skill_charge_profile_data.h"
#include "code/技能系统/skill_data.h"
#include "code/技能系统/核心/core_controller.h"
#include "engine/data/resources.h"
#include "engine/tree/tree.h"

namespace {
constexpr const char* 核心文件夹 = "objects/技能/核心";

std::vector<Res<CoreData>> 全部核心(const Node& 节点) {
	std::vector<Res<CoreData>> 列表;
	auto& 资源 = 节点.tree()->resources();
	for (Id 路径 : 资源.paths_in(核心文件夹))
		if (auto 核心 = 资源.load<CoreData>(路径)) 列表.push_back(核心);
	return 列表;
}

// Copies a saved value into 到. If the value is missing, 到 stays as it is. Returns false if the value has a wrong
// type.
bool 读取(const Value& 值, bool& 到) {
	if (auto 开关 = 值.as_bool()) 到 = *开关;
	return 值.is_null() || 值.as_bool();
}
bool 读取(const Value& 值, Id& 到) {
	if (auto 文字 = 值.as_text()) 到 = Id(*文字);
	return 值.is_null() || 值.as_text();
}
}

std::vector<Res<CoreData>> CoreController::获取可选核心(std::span<const Res<SkillData>> 主动技能列表) const {
	if (当前核心) return {};
	std::set<const SkillTagData*> 标签;
	for (auto& 技能 : 主动技能列表)
		if (技能 && 技能->核心充能配置 && 技能->核心充能配置->允许核心选择)
			for (auto& 一个 : 技能->核心充能配置->获取全部出现标签()) 标签.insert(一个.get());
	auto 列表 = 全部核心(*this);
	std::erase_if(列表, [&](auto& 核心) { return !标签.contains(核心->充能标签.get()); });
	return 列表;
}

// --- Checkpoints

struct CoreController::存档内容 {
	Res<CoreData> 核心; // null: he has no core, and the other fields don't count
	int 等级 = 1;
	double 能量 = 0;
	Id 分支标识, 首个命中技能;
	bool 满后无目标 = false, 已连携不同技能 = false;
};

Value CoreController::导出本局存档() const {
	return Value::Dict{{"current_energy", 当前能量},
	                   {"core_id", 当前核心 ? 当前核心->标识 : Id()},
	                   {"core_level", 当前核心等级},
	                   {"core_branch_id", 当前核心分支ID},
	                   {"ready_pending", _能量满后无目标 || 是否已满()}, // a full core starts its effect after loading
	                   {"different_skill_triggered", _已连携不同技能},
	                   {"first_hit_skill_id", _首个命中技能ID}};
}

操作结果 CoreController::读出存档(const Value& 快照, 存档内容& 到) const {
	if (快照.is_null()) return {}; // checkpoints of older versions have no cores
	if (!快照.as_dict() || 快照.as_dict()->empty()) return 失败("empty_core_save");
	Id 标识;
	if (!读取(快照["core_id"], 标识)) return 失败("missing_core_resource");
	if (标识.empty()) return {};
	for (auto& 核心 : 全部核心(*this))
		if (核心->标识 == 标识) 到.核心 = 核心;
	if (!到.核心) return 失败("missing_core_resource");

	auto 等级 = 读取整数(快照, "core_level", 1);
	if (!等级 || (*等级 != 1 && *等级 != 2)) return 失败("invalid_core_level");
	到.等级 = int(*等级);
	// A branch belongs to level 2: at level 1 there must be none.
	bool 分支可读 = 读取(快照["core_branch_id"], 到.分支标识);
	if (!分支可读 || (到.等级 == 1 ? !到.分支标识.empty() : !到.核心->获取进阶选项(到.分支标识)))
		return 失败("invalid_core_branch");

	auto& 能量 = 快照["current_energy"];
	到.能量 = 能量.as_real().value_or(0);
	if ((!能量.is_null() && !能量.is_number()) || !std::isfinite(到.能量) ||
	    !读取(快照["ready_pending"], 到.满后无目标) || !读取(快照["different_skill_triggered"], 到.已连携不同技能) ||
	    !读取(快照["first_hit_skill_id"], 到.首个命中技能))
		return 失败("core_import_failed");
	return {};
}

操作结果 CoreController::验证本局存档(const Value& 快照) const {
	存档内容 忽略;
	return 读出存档(快照, 忽略);
}

操作结果 CoreController::导入本局存档(const Value& 快照) {
	存档内容 内容;
	if (auto 结果 = 读出存档(快照, 内容); !结果) return 结果;
	立即清空周期();
	if (!内容.核心) return {};
	当前核心 = 内容.核心;
	当前核心等级 = 内容.等级;
	当前核心分支ID = 内容.分支标识;
	当前能量 = std::clamp(内容.能量, 0.0, 最多能量());
	是否准备完成 = 是否已满();
	_能量满后无目标 = 内容.满后无目标 || 是否准备完成;
	_已连携不同技能 = 内容.已连携不同技能;
	_首个命中技能ID = 内容.首个命中技能;
	当前面板显示能量 = std::min(当前能量, 当前核心->能量上限);
	进入(是否准备完成 ? 核心周期状态::准备完成 : 核心周期状态::充能中);
	宣告核心();
	return {};
}
