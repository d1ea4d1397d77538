#include "code/奇迹系统/miracle_controller.h"
#include "code/奇迹系统/miracle_item_resource.h"
#include "code/奇迹系统/miracle_sequence_modifier_effect_resource.h"
#include "code/核心/数值文本.h"

// Computes the numbers of miracle items, as neighbours in the bar change them.

double 编排参数::完成(double 数值) const {
	数值 = std::clamp(数值, 最小值, 最大值);
	switch (取整) {
	case 取整方式::不取整: return 数值;
	case 取整方式::四舍五入: return std::round(数值);
	case 取整方式::向下: return std::floor(数值);
	case 取整方式::向上: return std::ceil(数值);
	}
	return 数值;
}

double MiracleController::解析奇迹物数值(const MiracleEffectResource& 效果, const 编排参数& 参数, double 基础值) {
	// Two modifiers may strengthen each other. To avoid an endless recursion, a number that is already being computed
	// counts with its base value.
	if (std::exchange(效果._解析中, true)) return 参数.完成(基础值);
	const double 有效值 = 参数.完成(应用相邻修正(效果, 参数, 基础值));
	效果._解析中 = false;
	return 有效值;
}

double MiracleController::应用相邻修正(const MiracleEffectResource& 目标, const 编排参数& 参数, double 数值) {
	if (!在栏内(目标)) return 数值;
	for (std::size_t i = 0; i < _栏内数; i++) {
		auto& 邻居 = *_效果列表[i];
		auto 修正 = 邻居.作为编排修正();
		if (!修正 || 邻居._槽位 + 修正->获取作用方向() != 目标._槽位 || !修正->匹配参数(参数)) continue;
		// While the neighbour computes the new value, other items may strengthen the neighbour. 邻居._修正来源 collects
		// these items. They have contributed to the change, so they are added to 目标._修正来源 together with the
		// neighbour.
		const auto 之前的来源 = std::exchange(邻居._修正来源, 0);
		const double 新数值 = 修正->修正数值(数值, 参数, 目标.作为编排修正(), *this);
		const auto 参与的 = std::exchange(邻居._修正来源, 之前的来源) | 1 << 邻居._槽位;
		if (!approximately_equal(数值, 新数值)) 目标._修正来源 |= std::uint8_t(参与的);
		数值 = 新数值;
	}
	return 数值;
}

static std::string 显示(double 数值, 数值类别 类别) {
	switch (类别) {
	case 数值类别::比例:
	case 数值类别::概率: return 两位小数(数值 * 100) + "%";
	case 数值类别::倍率: return "×" + 两位小数(数值);
	case 数值类别::秒数:
	case 数值类别::间隔: return 两位小数(数值) + "秒";
	case 数值类别::次数: return 两位小数(数值) + "次";
	default: return 两位小数(数值);
	}
}

std::vector<奇迹参数变化> MiracleController::获取奇迹物编排参数变化(const MiracleItemResource& 物品) const {
	std::vector<奇迹参数变化> 变化;
	逐个已知(物品, [&](auto& 效果, auto& 控制器) {
		auto 全部 = 效果.全部编排数值();
		std::ranges::sort(全部, {}, [](auto& 一个) { return 一个.参数.参数标识; });
		for (auto& [参数, 基础值] : 全部) {
			const double 原来的 = 参数.完成(基础值), 有效值 = 控制器.解析奇迹物数值(效果, 参数, 基础值);
			if (!approximately_equal(原来的, 有效值))
				变化.push_back({参数.参数标识, 显示(原来的, 参数.类别), 显示(有效值, 参数.类别)});
		}
	});
	return 变化;
}
