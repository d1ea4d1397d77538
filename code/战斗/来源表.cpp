#include "code/战斗/来源表.h"

bool 来源表::设置(Id 来源标识, double 数值) {
	if (来源标识.empty()) return false;
	数值 = std::max(数值, _下限);
	auto 已有 = std::ranges::find(_来源, 来源标识, &来源::标识);
	if (已有 != _来源.end())
		已有->数值 = 数值;
	else
		_来源.push_back({来源标识, 数值});
	return true;
}

bool 来源表::移除(Id 来源标识) {
	return std::erase_if(_来源, [&](const 来源& 一个) { return 一个.标识 == 来源标识; }) > 0;
}

std::optional<double> 来源表::获取(Id 来源标识) const {
	auto 已有 = std::ranges::find(_来源, 来源标识, &来源::标识);
	if (已有 == _来源.end()) return {};
	return 已有->数值;
}

double 来源表::合计() const {
	double 合计 = _方式 == 合成::相乘 ? 1 : 0;
	for (auto& 一个 : _来源) _方式 == 合成::相乘 ? 合计 *= 一个.数值 : 合计 += 一个.数值;
	return 合计;
}
