#include "code/save_system/每日任务数据.h"
#include "code/save_system/日期.h"

namespace {
constexpr auto 击败 = std::size_t(每日任务::击败Boss);

std::optional<std::size_t> 任务序号(const Value& 标识) {
	auto 文本 = 标识.as_text();
	auto 找到 = std::ranges::find_if(每日任务数据::任务标识, [&](Id 任务) { return 文本 && *文本 == 任务.text(); });
	if (找到 == 每日任务数据::任务标识.end()) return {};
	return std::size_t(找到 - 每日任务数据::任务标识.begin());
}

// Empty if the record is invalid.
std::optional<每日任务数据> 读取(const Value& 数据) {
	auto 日期 = 数据["date"].as_text();
	auto 已领取 = 数据["claimed"].as_list(), Boss键 = 数据["boss_keys"].as_list();
	if (!日期 || !已领取 || !Boss键) return {};
	每日任务数据 记录{*日期};
	for (std::size_t i = 0; i < 记录.进度.size(); i++) {
		auto 次数 = 数据["progress"][每日任务数据::任务标识[i].text()].as_int();
		if (!次数 || *次数 < 0 || *次数 > 每日任务数据::目标次数[i]) return {};
		记录.进度[i] = int(*次数);
	}
	for (auto& 标识 : *已领取) {
		auto i = 任务序号(标识);
		if (!i || std::exchange(记录.已领取[*i], true)) return {};
	}
	for (auto& 键 : *Boss键) {
		if (!键.as_text()) return {};
		记录.Boss键.push_back(*键.as_text());
	}
	if (!每日任务数据::验证(记录)) return {};
	return 记录;
}
}

每日任务数据 每日任务数据::创建(std::string 日期) { return {std::move(日期)}; }

bool 每日任务数据::验证(const Value& 数据) { return 读取(数据).has_value(); }

bool 每日任务数据::验证(const 每日任务数据& 数据) {
	if (!数据.日期.empty() && 规范日期(数据.日期) != 数据.日期) return false;
	for (std::size_t i = 0; i < 任务数量; i++) {
		int 次数 = 数据.进度[i];
		if (次数 < 0 || 次数 > 目标次数[i] || (数据.已领取[i] && 次数 < 目标次数[i])) return false;
	}
	std::set<std::string> 不同键(数据.Boss键.begin(), 数据.Boss键.end());
	return 不同键.size() == 数据.Boss键.size() && !不同键.contains("") && int(不同键.size()) == 数据.进度[击败];
}

每日任务数据 每日任务数据::清理(const Value& 数据) { return 读取(数据).value_or(每日任务数据()); }

每日任务数据 每日任务数据::合并同日(const 每日任务数据& 云端, const 每日任务数据& 本机) {
	if (云端.日期.empty() || 云端.日期 != 本机.日期) return 云端;
	每日任务数据 合并 = 本机;
	for (auto& 键 : 云端.Boss键)
		if (int(合并.Boss键.size()) < 目标次数[击败] && std::ranges::find(合并.Boss键, 键) == 合并.Boss键.end())
			合并.Boss键.push_back(键);
	for (std::size_t i = 0; i < 任务数量; i++) {
		合并.进度[i] = std::max(云端.进度[i], 本机.进度[i]);
		合并.已领取[i] = 云端.已领取[i] || 本机.已领取[i];
	}
	合并.进度[击败] = int(合并.Boss键.size());
	return 合并;
}

Value 每日任务数据::导出() const {
	Value::Dict 次数;
	Value::List 已领取标识;
	for (std::size_t i = 0; i < 任务数量; i++) {
		次数.set(任务标识[i].text(), 进度[i]);
		if (已领取[i]) 已领取标识.push_back(任务标识[i]);
	}
	return Value::Dict{{"date", 日期},
	                   {"progress", std::move(次数)},
	                   {"claimed", std::move(已领取标识)},
	                   {"boss_keys", Value::List(Boss键.begin(), Boss键.end())}};
}
