#pragma once
#include "engine/core/id.h"

// Numbers that several effects add to one value of a fighter. Each effect has an id of its own, so that it can remove
// exactly the number it has set. The numbers stay in the order in which they were added.
class 来源表 {
public:
	enum class 合成 : std::uint8_t { 相乘, 相加 };
	static constexpr double 无下限 = -std::numeric_limits<double>::infinity();

	constexpr explicit 来源表(合成 方式, double 下限 = 0) : _方式(方式), _下限(下限) {}

	// 设置 ignores an empty id and returns false then. 移除 returns false if there is no such id.
	bool 设置(Id 来源标识, double 数值);
	bool 移除(Id 来源标识);
	void 清空() { _来源.clear(); }
	std::optional<double> 获取(Id 来源标识) const;
	// The product or the sum of all numbers, depending on 合成. Without numbers the product is 1 and the sum 0.
	double 合计() const;
	bool 为空() const { return _来源.empty(); }

	struct 来源 {
		Id 标识;
		double 数值;
	};
	std::span<const 来源> 全部() const { return _来源; }

private:
	std::vector<来源> _来源;
	合成 _方式;
	double _下限;
};
