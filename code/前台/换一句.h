#pragma once
#include "engine/system/random.h"
#include "engine/system/text.h"

// Returns a random line. The line 上次 is returned again only if there is no other line. Blank lines are ignored.
inline std::string 换一句(const std::vector<std::string>& 文本列表, const std::string& 上次, Random& 随机) {
	std::vector<std::string> 候选;
	for (auto& 文本 : 文本列表)
		if (文本 != 上次 && !trimmed(文本).empty()) 候选.push_back(文本);
	return 候选.empty() ? 上次 : 随机.one_of(候选);
}
