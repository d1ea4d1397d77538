#pragma once
#include "code/save_system/长期玩家数据.h"
#include "code/核心/操作结果.h"

// The result of applying a cloud record.
struct 云存档结果 : 操作结果 {
	Id field;       // for the reason "invalid_numeric_value": the entry that isn't a number
	Id save_reason; // for the reason "save_failed": why the profile could not be written
};

// What the cloud stores of a player: currencies, goods, daily counts, settled runs, won difficulties and used codes, as
// a JSON object. Discoveries and everything else in the profile stay on their device. Whole numbers may arrive as
// reals, since JSON doesn't distinguish them.
struct 云存档记录 : 云存档结果 {
	长期玩家数据改动 改动; // all that the record contains; older records may lack the daily tasks

	static 云存档记录 读取(const Value& 数据, std::int64_t 当前时间戳);
	static Value 导出(const 长期玩家数据& 数据, std::int64_t 当前时间戳);
};
