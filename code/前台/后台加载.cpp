/*
 * Requests each distinct resource once and follows its progress until it is loaded or given up.
 */
#include "code/前台/后台加载.h"

namespace {
constexpr double 最小进展 = 0.001; // a smaller step doesn't count as progress
}

后台加载::后台加载(资源来源& 来源, const std::vector<Id>& 路径列表) : _来源(来源) {
	for (Id 路径 : 路径列表) {
		if (std::ranges::find(_列表, 路径, &项::路径) != _列表.end()) continue;
		来源.request(路径);
		_列表.push_back({路径});
	}
}

bool 后台加载::推进(double 秒, double 停滞超时秒) {
	for (auto& 一个 : _列表) {
		if (已结束(一个)) continue;
		double 进度 = _来源.fraction(一个.路径);
		// Compared with the highest value so far, so small steps add up: three of 0.0004 make
		// 0.0012 and count as progress.
		if (进度 > 一个.最高进度 + 最小进展) {
			一个.最高进度 = 进度;
			一个.停滞秒 = 0;
		} else {
			一个.停滞秒 += 秒;
			一个.停滞 = 一个.停滞秒 >= 停滞超时秒;
		}
	}
	return std::ranges::all_of(_列表, [this](auto& 一个) { return 已结束(一个); });
}

void 后台加载::放弃其余() {
	// Loaded entries keep their false flag, so 停滞列表 names only what was given up.
	for (auto& 一个 : _列表) 一个.停滞 = !已结束(一个) || 一个.停滞;
}

double 后台加载::进度() const {
	double 总和 = 0;
	for (auto& 一个 : _列表) 总和 += 已结束(一个) ? 1 : std::clamp(_来源.fraction(一个.路径), 0.0, 1.0);
	return _列表.empty() ? 1 : 总和 / double(_列表.size());
}

std::vector<Id> 后台加载::停滞列表() const {
	std::vector<Id> 停滞;
	for (auto& 一个 : _列表)
		if (一个.停滞) 停滞.push_back(一个.路径);
	return 停滞;
}
