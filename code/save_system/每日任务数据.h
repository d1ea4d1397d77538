#pragma once
#include "engine/core/value.h"

enum class 每日任务 : std::uint8_t { 挑战, 击败Boss, 通关 };

// One local day's progress in the three daily tasks. It is stored in the profile and in the cloud record.
struct 每日任务数据 {
	static constexpr std::size_t 任务数量 = 3;
	static constexpr std::array<Id, 任务数量> 任务标识{"challenge", "boss", "clear"};
	static constexpr std::array<int, 任务数量> 目标次数{1, 3, 1};
	static constexpr std::array<int, 任务数量> 铜币奖励{25, 35, 30};

	std::string 日期; // such as 2026-09-06; empty if no day has been recorded
	std::array<int, 任务数量> 进度{};
	std::array<bool, 任务数量> 已领取{};
	std::vector<std::string> Boss键; // the keys of the bosses that were counted, so that none counts twice

	static 每日任务数据 创建(std::string 日期 = {});
	// True if a record, from a file or from memory, is valid.
	static bool 验证(const Value& 数据);
	static bool 验证(const 每日任务数据& 数据);
	// Returns a fresh record without a date if `数据` is invalid.
	static 每日任务数据 清理(const Value& 数据);
	// Merges two records. If both are of the same day, each task gets the better progress. If their days differ,
	// nothing is merged, and the cloud's record is returned.
	static 每日任务数据 合并同日(const 每日任务数据& 云端, const 每日任务数据& 本机);

	Value 导出() const;
	bool operator==(const 每日任务数据&) const = default;
};
