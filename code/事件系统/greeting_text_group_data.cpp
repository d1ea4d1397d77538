/*
 * Draws a random greeting from the trimmed lines, leaving blank ones out.
 */
#include "code/事件系统/greeting_text_group_data.h"
#include "engine/system/random.h"
#include "engine/system/text.h"

DEFINE_FIELDS(GreetingTextGroupData)

std::vector<std::string> GreetingTextGroupData::获取有效文本列表() const {
	std::vector<std::string> 有效;
	for (auto& 文本 : 寒暄文本列表)
		if (!trimmed(文本).empty()) 有效.emplace_back(trimmed(文本));
	return 有效;
}

std::string GreetingTextGroupData::获取随机文本(Random& 随机) const {
	auto 列表 = 获取有效文本列表();
	// If all lines are blank, the result is empty and no random number is drawn.
	return 列表.empty() ? "" : 随机.one_of(列表);
}
