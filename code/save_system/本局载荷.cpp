#include "code/save_system/本局载荷.h"
#include "code/save_system/本局存档参与者.h"
#include "code/战斗/角色标识.h"

namespace {
// The backpack grew from version to version.
constexpr std::size_t 第三版背包格数 = 20;
constexpr std::size_t 背包格数 = 25;

Value::List& 背包格子(Value::Dict& 载荷) {
	auto& 背包 = 载荷["inventory"];
	if (!背包.as_dict()) 背包 = Value::Dict();
	auto& 格子 = (*背包.as_dict())["normal_slots"];
	if (!格子.as_list()) 格子 = Value::List();
	return *格子.as_list();
}
}

操作结果 迁移本局载荷(Value& 载荷) {
	auto 版本 = 读取整数(载荷, "save_version", 1);
	auto 字典 = 载荷.as_dict();
	if (!版本 || !字典 || *版本 < 1) return 失败("missing_migrator");
	if (*版本 > 当前本局存档版本) return 失败("newer_save_version");
	if (*版本 == 当前本局存档版本 && !字典->has("inventory")) return {}; // the run has no backpack
	if (*版本 < 2 && !字典->has("battle_ui")) 字典->set("battle_ui", Value::Dict());
	auto& 格子 = 背包格子(*字典);
	if (*版本 < 3) 格子.resize(std::max(格子.size(), 第三版背包格数), Value::Dict());
	if (*版本 < 4 && 格子.size() == 第三版背包格数) 格子.resize(背包格数, Value::Dict());
	字典->set("save_version", 当前本局存档版本);
	return 格子.size() == 背包格数 ? 操作结果() : 失败("inventory_slot_count_mismatch");
}

操作结果 校验待恢复队伍(const Value& 载荷) {
	auto 角色列表 = 载荷["characters"].as_list();
	if (!角色列表) return 失败("invalid_character_list", "角色存档列表格式错误");
	if (角色列表->empty() || 角色列表->size() > 角色标识::全部.size())
		return 失败("invalid_character_list", "角色存档数量无效");
	std::set<std::string> 队伍;
	for (auto& 角色 : *角色列表) {
		if (!角色.as_dict()) return 失败("invalid_character_save", "角色存档格式错误");
		auto 标识 = 角色.get("character_id", "");
		if (标识.empty() || !队伍.insert(标识).second) return 失败("invalid_character_id", "角色标识为空或重复");
		if (std::ranges::none_of(角色标识::全部, [&](Id 已知) { return 已知.text() == 标识; }))
			return 失败("unknown_character_id", "存档包含未知角色：" + 标识);
	}
	return 队伍.contains(角色标识::战士.str()) ? 操作结果() : 失败("warrior_required", "存档缺少战士1");
}
