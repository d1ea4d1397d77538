#pragma once
#include "code/核心/操作结果.h"
#include "engine/core/value.h"

// The content of one save file: its type, its time and its data.
struct 存档记录 {
	Id 类型; // "profile" or "run"
	std::string 对局标识;
	std::int64_t 检查点序号 = 0;
	std::int64_t 保存时间 = 0; // Unix seconds
	Value 载荷;

	// The bytes of a file: one value, whose last entry is a checksum over all before it.
	std::string 编码() &&;
	struct 解码结果;
	static 解码结果 解码(std::string_view 字节, Id 期望类型);
};

struct 存档记录::解码结果 : 操作结果 {
	存档记录 记录;
};

// The path of the first infinite real or NaN in a value ("characters/0/health"); empty if there is none. Such a number
// would spoil whatever is computed from it after loading, so no save may contain one.
std::optional<std::string> 非有限数位置(const Value& 值);
