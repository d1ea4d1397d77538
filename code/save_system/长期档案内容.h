#pragma once
#include "code/save_system/长期玩家数据.h"

// The whole content of the profile. Profiles of any version can be read: missing values get their defaults, wrong ones
// are corrected, and entries that this version does not know are written back as they were.
struct 长期档案内容 {
	长期玩家数据 玩家;

	bool 首次探索已开始 = false;
	bool 序章已播放 = false;
	bool 评价提醒已展示 = false;
	bool 装备栏提醒已展示 = false;
	bool 背包栏提醒已展示 = false;
	bool 魔法栏提醒已展示 = false;
	std::int64_t 通关次数 = 0;
	// The id of the run that was won last. If that run is continued and won again, it doesn't count again.
	std::optional<std::string> 最近通关对局;
	std::vector<std::string> 图鉴发现标识;

	static 长期档案内容 读取(const Value& 载荷, std::int64_t 当前时间戳);
	Value 导出() const;
	void 应用(const 长期玩家数据改动& 改动);
	// Corrects values that are out of range, and removes repeats from lists.
	void 整理();

private:
	Value::Dict _其余, _其余货币, _其余永久内容;
};

// Trims the texts and drops empty ones and repeats. The order stays.
std::vector<std::string> 去重文本(const std::vector<std::string>& 文本列表);
