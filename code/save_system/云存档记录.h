#pragma once
#include "code/save_system/长期玩家数据.h"
#include "code/核心/操作结果.h"

// The result of applying a cloud record.
struct 云存档结果 : 操作结果 {
	Id field;       // the entry that is no number, when the reason is "invalid_numeric_value"
	Id save_reason; // why the profile could not be written, when it is "save_failed"
};

// What the cloud keeps of a player: currencies, goods, daily counts, settled runs, won difficulties and used codes, as
// a JSON object. Discoveries and everything else in the profile stay on their device. A record comes from outside, and
// JSON may have made reals of its numbers.
struct 云存档记录 : 云存档结果 {
	长期玩家数据改动 改动; // all that a record holds; those of older versions may lack the daily tasks

	static 云存档记录 读取(const Value& 数据, std::int64_t 当前时间戳);
	static Value 导出(const 长期玩家数据& 数据, std::int64_t 当前时间戳);
};
