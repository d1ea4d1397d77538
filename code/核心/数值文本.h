#pragma once
#include "engine/system/text.h"
#include <charconv>

// Formats a number for players: 2.5, but 2 instead of 2.0; never with an exponent.
inline std::string 数值文本(double 数值) {
	char 文本[400];
	数值 = std::floor(数值 * 10 + 0.5) / 10;
	return {文本, std::to_chars(文本, std::end(文本), 数值, std::chars_format::fixed).ptr};
}

// Always with one decimal, such as 2.0.
inline std::string 一位小数(double 数值) {
	char 文本[400];
	return {文本, std::to_chars(文本, std::end(文本), 数值, std::chars_format::fixed, 1).ptr};
}

// With at most two decimals.
inline std::string 两位小数(double 数值) { return real_text(std::round(数值 * 100) / 100); }

// Puts a whole number where a text says %d.
inline std::string 填入数量(std::string 格式, std::int64_t 数量) {
	auto 位置 = 格式.find("%d");
	return 位置 == 格式.npos ? 格式 : 格式.replace(位置, 2, std::to_string(数量));
}

// A Roman number: IV for 4. Numbers below 1 become I.
inline std::string 罗马数字(int 数值) {
	constexpr std::pair<int, const char*> 罗马数字表[] = {{1000, "M"}, {900, "CM"}, {500, "D"}, {400, "CD"}, {100, "C"},
	                                                      {90, "XC"},  {50, "L"},   {40, "XL"}, {10, "X"},   {9, "IX"},
	                                                      {5, "V"},    {4, "IV"},   {1, "I"}};
	std::string 文本;
	数值 = std::max(数值, 1);
	for (auto& [值, 字] : 罗马数字表)
		for (; 数值 >= 值; 数值 -= 值) 文本 += 字;
	return 文本;
}
