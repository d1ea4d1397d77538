#include "code/event_planning/派生种子.h"
#include "engine/system/text.h"

int 派生种子(std::int64_t 基础种子, std::int64_t 位移, std::initializer_list<std::string_view> 文本列表) {
	constexpr std::uint64_t 低位 = 0x7fffffff;
	std::uint64_t 种子 = (std::uint64_t(基础种子) + 低位 + std::uint64_t(位移)) & 低位;
	for (auto 文本 : 文本列表)
		while (!文本.empty()) 种子 = (种子 * 1103515245 + next_character(文本) + 12345) & 低位;
	return std::max(int(种子), 1);
}
