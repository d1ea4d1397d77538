#pragma once
#include "code/奇迹系统/miracle_effect_resource.h"

enum class 作用方向类型 : std::uint8_t { 左侧, 右侧 };
ENUM_NAMES(作用方向类型, 左侧, 右侧)
enum class 作用极性类型 : std::uint8_t { 正面, 负面, 全部 };
ENUM_NAMES(作用极性类型, 正面, 负面, 全部)
enum class 修正运算类型 : std::uint8_t { 强度倍率, 数值加成 };
ENUM_NAMES(修正运算类型, 强度倍率, 数值加成)

// Strengthens the numbers of a neighbouring item. Its own strength is also a number that neighbours can change. So two
// modifiers side by side can strengthen each other.
class MiracleSequenceModifierEffectResource : public MiracleEffectResource {
public:
	int 获取作用方向() const { return 作用方向 == 作用方向类型::左侧 ? -1 : 1; } // −1: to the left, 1: to the right
	bool 匹配参数(const 编排参数& 参数) const;
	double 修正数值(double 数值, const 编排参数& 参数, bool 目标是修正, MiracleController& 控制器) const;
	const MiracleSequenceModifierEffectResource* 作为编排修正() const override { return this; }
	std::vector<编排数值> 全部编排数值() const override;

	作用方向类型 作用方向 = 作用方向类型::左侧;
	作用极性类型 作用极性 = 作用极性类型::正面;
	数值类别 作用数值类别 = 数值类别::全部; // 全部 has no effect if 修正运算 is 数值加成
	修正运算类型 修正运算 = 修正运算类型::强度倍率;
	double 强度倍率 = 2, 数值加成 = 0;

	FIELDS(MiracleSequenceModifierEffectResource, MiracleEffectResource, 作用方向, 作用极性, 作用数值类别, 修正运算,
	       强度倍率, 数值加成)

protected:
	virtual double 获取有效倍率(MiracleController& 控制器) const;
};
