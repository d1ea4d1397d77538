#include "code/奇迹系统/miracle_controller.h"
#include "code/奇迹系统/miracle_item_resource.h"
#include "code/物品/物品目录.h"
#include "engine/tree/tree.h"

// Saves and loads the miracle items' section of a checkpoint. The backpack saves which items lie in the bar.

Value MiracleController::导出本局存档() const {
	Value::Dict 状态表;
	Value::List 已救人;
	for (auto& 效果 : _效果列表) {
		const Id 标识 = 效果->获取稳定标识();
		if (auto 状态 = 效果.edit().本局状态(); 状态.值) 状态表.set(标识.text(), 状态.类型->write(状态.值));
		if (效果->_已救人) 已救人.push_back(标识);
	}
	return Value::Dict{
	    {"encounter_serial", _遭遇序号}, {"effect_states", std::move(状态表)}, {"revives_used", std::move(已救人)}};
}

操作结果 MiracleController::验证本局存档(const Value& 快照) const {
	auto 序号 = 读取整数(快照, "encounter_serial");
	if (!序号 || *序号 < 0 || !std::in_range<int>(*序号)) return 失败("invalid_miracle_encounter_serial");
	auto& 状态表 = 快照["effect_states"];
	if (!状态表.is_null() && !状态表.as_dict()) return 失败("invalid_miracle_effect_states");
	return {};
}

操作结果 MiracleController::导入本局存档(const Value& 快照) {
	if (auto 结果 = 验证本局存档(快照); !结果) return 结果;
	_当前遭遇 = 0;
	_遭遇序号 = int(快照.get("encounter_serial", 0));

	// The checkpoint also has the effects of items that lie in the backpack or were sold, because such an effect may
	// still have a debt or a count. So look for effects among all items of the game.
	std::map<Id, 效果> 全部效果;
	if (auto 目录 = singleton<物品目录>(*this))
		for (auto& 物品 : 目录->获取全部物品())
			if (auto 奇迹物 = 物品.as<MiracleItemResource>())
				for (auto& 定义 : 奇迹物->奇迹效果列表) 全部效果.emplace(定义->获取稳定标识(), 定义);
	auto 查找 = [&](const std::string& 标识) {
		auto 已有 = 已知效果(Id(标识));
		auto 找到 = 全部效果.find(Id(标识));
		return 已有 || 找到 == 全部效果.end() ? 已有 : 认识(找到->second);
	};
	if (auto 状态表 = 快照["effect_states"].as_dict())
		for (auto& [标识, 内容] : *状态表)
			if (auto 效果 = 查找(标识)) {
				fields_detail::ValueOnly 读者;
				// Invalid values are ignored.
				if (auto 状态 = 效果.edit().本局状态(); 状态.值) 状态.类型->read(状态.值, 内容, 读者);
			}
	if (auto 已救人 = 快照["revives_used"].as_list())
		for (auto& 标识 : *已救人)
			if (auto 效果 = 标识.as_text() ? 查找(*标识.as_text()) : nullptr) 效果.edit()._已救人 = true;
	_说明已变 = true;
	return {};
}
