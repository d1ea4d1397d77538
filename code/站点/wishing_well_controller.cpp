#include "code/audio/sound_manager.h"
#include "code/物品/consumable_resource.h"
#include "code/物品/item_dic.h"
#include "code/站点/chest_reward_data.h"
#include "code/站点/chest_reward_profile_data.h"
#include "code/站点/general_event_controller.h"
#include "code/站点/通用事件宿主.h"
#include "engine/time/routines.h"
#include "engine/tree/tree.h"

namespace {
constexpr Id 许愿 = "wish", 离开 = "leave";

class WishingWellEventData : public GeneralEventData {
public:
	bool 是否有效() const override;
	Res<ChestRewardProfileData> 获取阶段奇迹物奖励配置(Id 阶段标识) const;
	Res<ChestRewardProfileData> 获取阶段圣遗物奖励配置(Id 阶段标识) const;

	std::vector<int> 许愿费用列表{0, 5, 10, 25}; // in gold, for the first wish, the second one, and so on
	// Weights of the possible results.
	double 无奖励概率 = 0.5, 经济物概率 = 0.2, 奇迹物概率 = 0.1, 圣遗物概率 = 0.1, 消耗品概率 = 0.1;
	double 经济物中特殊物品概率 = 0.01;
	std::vector<Id> 特殊经济物标识列表{"远古宝石", "紫荆碎片"};
	Res<ChestRewardProfileData> 前期奇迹物奖励配置, 前中期奇迹物奖励配置, 中后期奇迹物奖励配置, 后期奇迹物奖励配置;
	Res<ChestRewardProfileData> 前期圣遗物奖励配置, 前中期圣遗物奖励配置, 中后期圣遗物奖励配置, 后期圣遗物奖励配置;

	FIELDS(WishingWellEventData, GeneralEventData, 许愿费用列表, 无奖励概率, 经济物概率, 奇迹物概率, 圣遗物概率,
	       消耗品概率, 经济物中特殊物品概率, 特殊经济物标识列表, 前期奇迹物奖励配置, 前中期奇迹物奖励配置,
	       中后期奇迹物奖励配置, 后期奇迹物奖励配置, 前期圣遗物奖励配置, 前中期圣遗物奖励配置, 中后期圣遗物奖励配置,
	       后期圣遗物奖励配置)
};

DEFINE_FIELDS(WishingWellEventData, field_range("许愿费用列表", 0, 9999), field_range("无奖励概率", 0, 1),
              field_range("经济物概率", 0, 1), field_range("奇迹物概率", 0, 1), field_range("圣遗物概率", 0, 1),
              field_range("消耗品概率", 0, 1), field_range("经济物中特殊物品概率", 0, 1))

bool WishingWellEventData::是否有效() const {
	auto 有 = [](auto&... 配置) { return (bool(配置) && ...); };
	return GeneralEventData::是否有效() && !许愿费用列表.empty() &&
	       无奖励概率 + 经济物概率 + 奇迹物概率 + 圣遗物概率 + 消耗品概率 > 0 &&
	       有(前期奇迹物奖励配置, 前中期奇迹物奖励配置, 中后期奇迹物奖励配置, 后期奇迹物奖励配置, 前期圣遗物奖励配置,
	          前中期圣遗物奖励配置, 中后期圣遗物奖励配置, 后期圣遗物奖励配置);
}

Res<ChestRewardProfileData> WishingWellEventData::获取阶段奇迹物奖励配置(Id 阶段标识) const {
	if (阶段标识 == "early_mid") return 前中期奇迹物奖励配置;
	if (阶段标识 == "mid_late") return 中后期奇迹物奖励配置;
	return 阶段标识 == "late" ? 后期奇迹物奖励配置 : 前期奇迹物奖励配置;
}

Res<ChestRewardProfileData> WishingWellEventData::获取阶段圣遗物奖励配置(Id 阶段标识) const {
	if (阶段标识 == "early_mid") return 前中期圣遗物奖励配置;
	if (阶段标识 == "mid_late") return 中后期圣遗物奖励配置;
	return 阶段标识 == "late" ? 后期圣遗物奖励配置 : 前期圣遗物奖励配置;
}

// A well that grants a few wishes for gold; each wish costs more than the one before. About half of the wishes bring
// something.
class WishingWellController : public GeneralEventController {
	void 已配置() override { _数据 = 配置为<WishingWellEventData>(); }
	std::string 资源提示() const override { return "它或许会带来某种馈赠，也可能很快归于平静。"; }

	std::vector<通用事件选项> 选项列表() const override {
		return {{许愿, 费用() > 0 ? "投入" + std::to_string(费用()) + "金币许愿" : "免费许愿",
		         "投入后立即消耗本次机会；即使没有获得物品也不会退款。",
		         !还能许愿()       ? "本次许愿机会已经用完"
		         : 金币() < 费用() ? "金币不足"
		                           : ""},
		        {离开, "离开许愿池", "保留剩余金币，继续前进。"}};
	}
	int 费用() const { return 还能许愿() ? _数据->许愿费用列表[_已许愿] : 0; }
	bool 还能许愿() const { return _已许愿 < _数据->许愿费用列表.size(); }

	Task<bool> 执行选项(Id 选项) override {
		if (选项 == 离开) co_return false;
		if (!尝试支付(费用())) co_return true;
		_已许愿++;
		播放音效(*this, "SFX_WISHING_COIN", world_position(), 0, 0.03, 120);
		if (auto 奖励 = 抽取奖励())
			co_await 交出(奖励);
		else
			co_await 显示结果("投入的金币沉入池底，水面很快恢复平静。你什么也没有得到。",
			                  还能许愿() ? "继续" : "离开许愿池");
		co_return 还能许愿();
	}

	// Shows the reward in a chest. If the chest can't be shown, the player can try once more. If that fails as well,
	// the party walks on without the reward.
	Task<> 交出(Res<物品定义> 奖励) {
		for (bool 再试 : {true, false}) {
			co_await 关闭界面();
			if (!宿主() || co_await 宿主()->播放并等待通用事件普通宝箱({奖励}, true) || !再试) co_return;
			co_await 显示结果("愿望已经回应，但奖励界面暂时无法打开。请重试领取，本次不会重复收费。", "重试领取");
		}
	}

	// --- The result of a wish; null: nothing
	Res<物品定义> 抽取奖励() {
		auto 目录 = singleton<ItemDic>(*this);
		auto 结果 = 随机数().pick(
		    {_数据->无奖励概率, _数据->经济物概率, _数据->奇迹物概率, _数据->圣遗物概率, _数据->消耗品概率});
		if (!目录) return nullptr;
		switch (结果.value_or(0)) {
		case 1: return 抽取经济物(*目录);
		case 2: return 抽取(*目录, _数据->获取阶段奇迹物奖励配置(上下文().stage_id));
		case 3: return 抽取(*目录, _数据->获取阶段圣遗物奖励配置(上下文().stage_id));
		case 4: return 抽取消耗品(*目录);
		default: return nullptr;
		}
	}

	Res<物品定义> 其中之一(const std::vector<Res<物品定义>>& 候选) {
		return 候选.empty() ? nullptr : 随机数().one_of(候选);
	}

	Res<物品定义> 抽取经济物(const ItemDic& 目录) {
		std::vector<Res<物品定义>> 特殊, 普通;
		for (Id 标识 : _数据->特殊经济物标识列表)
			if (auto 物品 = 目录.获取物品(标识)) 特殊.push_back(物品);
		std::ranges::copy_if(目录.获取全部经济物品(), std::back_inserter(普通),
		                     [&](auto& 物品) { return !std::ranges::count(特殊, 物品); });
		const bool 抽中特殊 = !特殊.empty() && 随机数().chance(_数据->经济物中特殊物品概率);
		return 其中之一(抽中特殊 ? 特殊 : 普通);
	}

	Res<物品定义> 抽取(const ItemDic& 目录, const Res<ChestRewardProfileData>& 奖励配置) {
		if (!奖励配置) return nullptr;
		auto 奖励 = 奖励配置->生成奖励(目录, 随机数().whole(1, std::numeric_limits<std::int32_t>::max()));
		return 奖励.empty() ? nullptr : 奖励.front()->物品资源;
	}

	Res<物品定义> 抽取消耗品(const ItemDic& 目录) {
		auto 候选 = 目录.获取全部物品();
		std::erase_if(候选, [](auto& 物品) { return !物品.template as<ConsumableResource>(); });
		return 其中之一(候选);
	}

	Res<WishingWellEventData> _数据;
	std::size_t _已许愿 = 0;

	FIELDS(WishingWellController, GeneralEventController)
};

DEFINE_FIELDS(WishingWellController)
}
