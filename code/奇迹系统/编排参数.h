#pragma once
#include "engine/core/fields.h"

// A number of a miracle item that its neighbours in the bar may strengthen.

enum class 数值极性 : std::uint8_t { 正面, 负面, 混合 }; // whether the number is good or bad for the party
ENUM_NAMES(数值极性, 正面, 负面, 混合)
// The kind of a number. No number has the kind 全部: a modifier with this value changes numbers of all kinds.
enum class 数值类别 : std::uint8_t { 全部, 数值, 比例, 倍率, 概率, 秒数, 次数, 间隔, 权重 };
ENUM_NAMES(数值类别, 全部, 数值, 比例, 倍率, 概率, 秒数, 次数, 间隔, 权重)
enum class 强度算法 : std::uint8_t { 增大更强, 减小更强, 远离中性值 };
ENUM_NAMES(强度算法, 增大更强, 减小更强, 远离中性值)
enum class 取整方式 : std::uint8_t { 不取整, 四舍五入, 向下, 向上 };
ENUM_NAMES(取整方式, 不取整, 四舍五入, 向下, 向上)

// Describes a number that neighbours may strengthen, without its value. An effect has a constant of this type for each
// of its numbers.
struct 编排参数 {
	static constexpr double 无限 = std::numeric_limits<double>::infinity();

	Id 参数标识; // also shown to the player
	数值极性 极性 = 数值极性::混合;
	数值类别 类别 = 数值类别::数值;
	double 最小值 = -无限, 最大值 = 无限;
	强度算法 算法 = 强度算法::增大更强;
	double 中性值 = 0;
	取整方式 取整 = 取整方式::不取整;

	double 完成(double 数值) const; // clamps the value to the limits and rounds it
};
// For a number that is a factor. A modifier strengthens it by moving it further away from 1.
constexpr 编排参数 倍率参数(Id 标识, 数值极性 极性, double 最小值, double 最大值) {
	return {.参数标识 = 标识,
	        .极性 = 极性,
	        .类别 = 数值类别::倍率,
	        .最小值 = 最小值,
	        .最大值 = 最大值,
	        .算法 = 强度算法::远离中性值,
	        .中性值 = 1};
}

// A number of an item with its base value, before any neighbour changes it.
struct 编排数值 {
	template <class T> 编排数值(const 编排参数& 参数, T 基础值) : 参数(参数), 基础值(double(基础值)) {}
	编排参数 参数;
	double 基础值;
};
