#include "code/平台服务/平台回复.h"
#include "engine/system/json.h"
#include "engine/system/text.h"

std::string 首个文本(std::string_view JSON, std::initializer_list<const char*> 成员) {
	const auto 回复 = parse_json(JSON).value_or(Value());
	for (auto 名称 : 成员) {
		auto& 内容 = 回复[名称];
		if (auto 整数 = 内容.as_int()) return std::to_string(*整数); // an id may come as a number
		if (auto 文本 = 内容.as_text(); 文本 && !trimmed(*文本).empty()) return std::string(trimmed(*文本));
	}
	return {};
}
