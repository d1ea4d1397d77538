#include "code/站点/chest_reward_profile_data.h"
#include "code/事件系统/难度限制.h"
#include "code/物品/item_dic.h"
#include "code/站点/chest_event_controller.h"
#include "code/站点/chest_reward_data.h"
#include "engine/system/log.h"
#include "engine/system/random.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(ChestRarityWeightData, field_range("白色", 0, 10000), field_range("绿色", 0, 10000),
              field_range("蓝色", 0, 10000), field_range("紫色", 0, 10000), field_range("金色", 0, 10000),
              field_range("红色", 0, 10000))
DEFINE_FIELDS(ChestCategoryRuleData, field_range("大类权重", 0, 10000), field_range("最小数量", 1, 999999999),
              field_range("最大数量", 1, 999999999))
DEFINE_FIELDS(ChestRewardProfileData, field_range("奖励数量", 1, 6), field_range("每次刷新高品质权重增幅", 0, 1e6))

double ChestRarityWeightData::获取权重(稀有度 品质) const {
	const double 各权重[] = {白色, 绿色, 蓝色, 紫色, 金色, 红色};
	return 各权重[std::size_t(品质)];
}

bool ChestCategoryRuleData::接受(const 宝箱候选& 候选) const {
	return 候选.类别 == 奖励大类 && (!品质权重 || 品质权重->获取权重(候选.品质()) > 0);
}

std::unique_ptr<宝箱奖励控制器> ChestRewardProfileData::创建控制器() const {
	return std::make_unique<ChestEventController>();
}

// --- Drawing items

namespace {
// The items from which one chest draws its rewards. Drawn items are removed.
class 宝箱抽取 {
public:
	using 条件 = std::function<bool(const 宝箱候选&)>;

	宝箱抽取(const ChestRewardProfileData& 配置, const ItemDic& 目录, int 刷新次数, Random& 随机数)
	    : _配置(配置), _增幅(1 + 配置.每次刷新高品质权重增幅 * 刷新次数), _随机数(随机数),
	      _全部(配置.基础池->获取有效条目(目录)) {
		auto 难度 = singleton<难度限制>(目录);
		std::erase_if(_全部, [&](auto& 候选) {
			return std::ranges::count(配置.禁用物品标识, 候选.标识) || (难度 && 难度->是否难度排除物品(候选.标识));
		});
		_剩余 = _全部;
	}

	bool 有(const 条件& 合适) const {
		return std::ranges::any_of(_配置.分类规则, [&](auto& 规则) {
			return 规则.大类权重 > 0 &&
			       std::ranges::any_of(_全部, [&](auto& 候选) { return 合适(候选) && 规则.接受(候选); });
		});
	}

	// Null if no suitable item is left.
	Res<ChestRewardData> 抽一件(const 条件& 合适) {
		候选列表 可选;
		std::ranges::copy_if(_剩余, std::back_inserter(可选), [&](auto& 候选) {
			return 合适(候选) && (!_已有特殊 || _配置.允许多个圣遗物或奇迹物 || !候选.是特殊());
		});
		auto 规则 = 抽规则(可选);
		if (!规则) return nullptr;
		const auto 抽中 = 抽候选(*规则, 可选);
		std::erase_if(_剩余, [&](auto& 候选) { return 候选.物品 == 抽中.物品; });
		_已有特殊 |= 抽中.是特殊();
		auto 奖励 = make_resource<ChestRewardData>(抽中.物品);
		奖励.edit().数量 = int(_随机数.whole(规则->最小数量, std::max(规则->最小数量, 规则->最大数量)));
		return 奖励;
	}

private:
	using 候选列表 = std::vector<宝箱候选>;

	const ChestCategoryRuleData* 抽规则(const 候选列表& 可选) const {
		std::vector<double> 权重;
		for (auto& 规则 : _配置.分类规则) {
			bool 有货 = std::ranges::any_of(可选, [&](auto& 候选) { return 规则.接受(候选); });
			权重.push_back(有货 ? 规则.大类权重 : 0);
		}
		auto 第几条 = _随机数.pick(权重);
		return 第几条 ? &_配置.分类规则[*第几条] : nullptr;
	}

	// Draws the rarity and the item in one step: the weight of a rarity is divided among all items of that rarity.
	const 宝箱候选& 抽候选(const ChestCategoryRuleData& 规则, const 候选列表& 可选) const {
		auto 最低品质 = 稀有度::红色;
		for (auto& 候选 : _全部)
			if (规则.接受(候选)) 最低品质 = std::min(最低品质, 候选.品质());
		std::array<double, 6> 同品质权重{};
		for (auto& 候选 : 可选)
			if (规则.接受(候选)) 同品质权重[std::size_t(候选.品质())] += 候选.权重;

		auto 获取权重 = [&](const 宝箱候选& 候选) {
			if (!规则.接受(候选)) return 0.0;
			const auto 品质 = 候选.品质();
			const double 权重 = 候选.权重 * (品质 > 最低品质 ? _增幅 : 1);
			return 规则.品质权重 ? 权重 * 规则.品质权重->获取权重(品质) / 同品质权重[std::size_t(品质)] : 权重;
		};
		std::vector<double> 权重;
		std::ranges::transform(可选, std::back_inserter(权重), 获取权重);
		return 可选[*_随机数.pick(权重)];
	}

	const ChestRewardProfileData& _配置;
	double _增幅;
	Random& _随机数;
	候选列表 _全部, _剩余;
	bool _已有特殊 = false;
};
}

std::vector<Res<ChestRewardData>> ChestRewardProfileData::生成奖励(const ItemDic& 目录, std::int64_t 随机种子,
                                                                   int 刷新次数,
                                                                   std::optional<宝箱红色保底> 保底) const {
	if (!基础池) return {};
	Random 有种子的(static_cast<std::uint64_t>(随机种子));
	Random& 随机数 = 随机种子 < 0 ? 目录.tree()->random() : 有种子的;
	宝箱抽取 抽取(*this, 目录, 刷新次数, 随机数);

	auto 是保底物 = [&](auto& 候选) { return 候选.类别 == 保底->类别 && 候选.品质() == 稀有度::红色; };
	if (保底 && !抽取.有(是保底物)) {
		log_warning("宝箱红色保底已启用，但当前分类规则、禁用列表和物品池中没有有效红色候选，已回退普通生成。");
		保底.reset();
	}
	const int 保底槽 = 保底 && 随机数.chance(保底->概率) ? int(随机数.whole(0, 奖励数量 - 1)) : -1;

	std::vector<Res<ChestRewardData>> 奖励列表;
	while (int(奖励列表.size()) < 奖励数量) {
		const bool 出保底物 = int(奖励列表.size()) == 保底槽;
		auto 奖励 = 抽取.抽一件([&](auto& 候选) { return !保底 || 是保底物(候选) == 出保底物; });
		if (!奖励) break;
		奖励列表.push_back(std::move(奖励));
	}
	return 奖励列表;
}
