#include "code/站点/chest_event_controller.h"
#include "code/事件系统/红色品质保底.h"
#include "code/物品/item_dic.h"
#include "code/站点/chest_reward_data.h"
#include "code/站点/chest_reward_profile_data.h"
#include "engine/tree/tree.h"

namespace {
constexpr std::int64_t 刷新种子间隔 = 7919;

// Altars are special chests. Each refresh makes their rewards better. An altar offers a red item of its kind if the run
// hasn't had one yet.
struct 祭坛种类 {
	std::string_view 宝箱标识开头;
	奖励类别 类别;
	bool 红色品质保底配置::*缺少;
};
constexpr 祭坛种类 祭坛种类表[] = {
    {"stone_altar_relic_", 奖励类别::圣遗物, &红色品质保底配置::missing_relic},
    {"stone_altar_miracle_", 奖励类别::奇迹物, &红色品质保底配置::missing_miracle},
};
const 祭坛种类* 所属祭坛(const ChestRewardProfileData& 配置) {
	for (auto& 种类 : 祭坛种类表)
		if (配置.宝箱标识.text().starts_with(种类.宝箱标识开头)) return &种类;
	return nullptr;
}
}

void ChestEventController::配置宝箱(Res<ChestRewardProfileData> 奖励配置,
                                    const std::optional<事件运行上下文>& 事件上下文, bool 只选一项) {
	_奖励配置 = std::move(奖励配置);
	_上下文 = 事件上下文;
	_只选一项 = 只选一项;
	_刷新次数 = 0;
	_奖励列表 = 抽取(0);
}

std::vector<ChestEventController::奖励项> ChestEventController::抽取(int 刷新次数) const {
	auto 目录 = singleton<ItemDic>(*this);
	if (!_奖励配置 || !目录) return {};
	const std::int64_t 种子 = _上下文 ? _上下文->event_seed + 刷新次数 * 刷新种子间隔 : -1;
	std::vector<奖励项> 列表;
	for (auto& 奖励 : _奖励配置->生成奖励(*目录, 种子, 所属祭坛(*_奖励配置) ? 刷新次数 : 0, 获取红色保底()))
		列表.push_back({奖励});
	return 列表;
}

std::optional<宝箱红色保底> ChestEventController::获取红色保底() const {
	auto 祭坛 = _只选一项 ? 所属祭坛(*_奖励配置) : nullptr;
	auto 系统 = singleton<红色品质保底>(*this);
	if (!祭坛 || !系统) return {};
	auto 保底 = 系统->获取红色品质保底配置(_上下文);
	if (!保底.enabled() || !(保底.*祭坛->缺少)) return {};
	return 宝箱红色保底{祭坛->类别, 保底.probability};
}

std::vector<Res<ChestRewardData>> ChestEventController::获取奖励列表() const {
	std::vector<Res<ChestRewardData>> 列表;
	for (auto& 项 : _奖励列表) 列表.push_back(项.奖励);
	return 列表;
}

std::vector<Res<ChestRewardData>> ChestEventController::重新生成奖励() {
	auto 新的 = 抽取(_刷新次数 + 1);
	if (新的.empty()) return {};
	_刷新次数++;
	_奖励列表 = std::move(新的);
	return 获取奖励列表();
}

// --- Taking rewards, or throwing them away

操作结果 ChestEventController::检查(const Res<ChestRewardData>& 奖励) const {
	auto 项 = std::ranges::find(_奖励列表, 奖励, &奖励项::奖励);
	if (项 == _奖励列表.end()) return 失败("unknown_reward");
	return 项->已处理 ? 失败("reward_already_resolved") : 操作结果();
}

操作结果 ChestEventController::尝试领取奖励(const Res<ChestRewardData>& 奖励) {
	auto 结果 = 检查(奖励);
	if (结果) 结果 = 奖励->发放(*this);
	if (结果) 标记处理(奖励);
	return 结果;
}

操作结果 ChestEventController::放弃奖励(const Res<ChestRewardData>& 奖励) {
	auto 结果 = 检查(奖励);
	if (结果 && _只选一项) return 失败("single_choice_required");
	if (结果) 标记处理(奖励);
	return 结果;
}

void ChestEventController::标记处理(const Res<ChestRewardData>& 奖励) {
	for (auto& 项 : _奖励列表)
		if (_只选一项 || 项.奖励 == 奖励) 项.已处理 = true;
}

bool ChestEventController::是否全部处理() const { return std::ranges::all_of(_奖励列表, &奖励项::已处理); }
