#include "code/奇迹系统/miracle_sequence_modifier_effect_resource.h"

DEFINE_FIELDS(MiracleSequenceModifierEffectResource, field_range("强度倍率", 0.01, 100),
              field_range("数值加成", -1'000'000, 1'000'000))

namespace {
constexpr 编排参数 强度倍率参数 = 倍率参数("强度倍率", 数值极性::正面, 0.01, 100);
constexpr 编排参数 数值加成参数{
    .参数标识 = "数值加成", .极性 = 数值极性::正面, .最小值 = -1'000'000, .最大值 = 1'000'000};
}

bool MiracleSequenceModifierEffectResource::匹配参数(const 编排参数& 参数) const {
	const bool 极性相符 = 作用极性 == 作用极性类型::全部 ||
	                      参数.极性 == (作用极性 == 作用极性类型::正面 ? 数值极性::正面 : 数值极性::负面);
	if (作用数值类别 == 数值类别::全部) return 极性相符 && 修正运算 == 修正运算类型::强度倍率;
	return 极性相符 && 作用数值类别 == 参数.类别;
}

std::vector<编排数值> MiracleSequenceModifierEffectResource::全部编排数值() const {
	if (修正运算 == 修正运算类型::强度倍率) return {{强度倍率参数, 强度倍率}};
	return {{数值加成参数, 数值加成}};
}

double MiracleSequenceModifierEffectResource::获取有效倍率(MiracleController& 控制器) const {
	return 获取编排数值(控制器, 强度倍率参数, 强度倍率);
}

double MiracleSequenceModifierEffectResource::修正数值(double 数值, const 编排参数& 参数, bool 目标是修正,
                                                       MiracleController& 控制器) const {
	const double 中性值 = 参数.中性值;
	if (修正运算 == 修正运算类型::强度倍率) {
		const double 倍率 = 获取有效倍率(控制器);
		if (参数.算法 == 强度算法::减小更强) return 数值 / 倍率;
		return 目标是修正 ? 数值 * 倍率 : 中性值 + (数值 - 中性值) * 倍率;
	}
	const double 加成 = 获取编排数值(控制器, 数值加成参数, 数值加成);
	switch (参数.算法) {
	case 强度算法::增大更强: return 数值 + 加成;
	case 强度算法::减小更强: return 数值 - 加成;
	case 强度算法::远离中性值: break;
	}
	const double 距离 = std::max(std::abs(数值 - 中性值) + 加成, 0.0);
	return 数值 < 中性值 ? 中性值 - 距离 : 中性值 + 距离;
}
