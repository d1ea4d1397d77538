#include "code/站点/chest_reward_data.h"
#include "code/核心/global_data.h"
#include "code/物品/gold_resource.h"
#include "code/物品/背包.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(ChestRewardData, field_range("数量", 1, 999999999))

操作结果 ChestRewardData::发放(const Node& 节点) const {
	if (auto 金币 = 物品资源.as<GoldResource>()) {
		auto 经济 = singleton<GlobalData>(节点);
		if (!经济) return 失败("global_data_missing");
		经济->增加金币(std::int64_t(金币->获取金币数量()) * 数量, "宝箱");
		return {};
	}
	auto 包 = 背包::查找(*节点.tree());
	return 包 ? 包->尝试添加物品(物品资源, 数量) : 失败("inventory_missing");
}

std::vector<Res<ChestRewardData>> 作为奖励(const std::vector<Res<物品定义>>& 物品列表) {
	std::vector<Res<ChestRewardData>> 奖励列表;
	for (auto& 物品 : 物品列表) 奖励列表.push_back(make_resource<ChestRewardData>(物品));
	return 奖励列表;
}
