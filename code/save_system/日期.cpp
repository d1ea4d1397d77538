#include "code/save_system/日期.h"
#include "engine/system/clock.h"
#include "engine/system/text.h"
#include <charconv>

std::optional<std::string> 规范日期(std::string_view 文本) {
	文本 = trimmed(文本);
	std::array<int, 3> 数字{};
	for (std::size_t i = 0; i < 数字.size(); i++) {
		auto 结尾 = i < 2 ? 文本.find('-') : 文本.size();
		if (结尾 == 文本.npos) return {};
		auto [停在, 错误] = std::from_chars(文本.data(), 文本.data() + 结尾, 数字[i]);
		if (错误 != std::errc() || 停在 != 文本.data() + 结尾) return {};
		文本.remove_prefix(std::min(结尾 + 1, 文本.size()));
	}
	auto [年, 月, 日] = 数字;
	if (年 < 2000 || 年 > 9999 || 月 < 1 || 月 > 12 || 日 < 1 || 日 > 31) return {};
	return LocalTime{年, 月, 日}.date();
}
