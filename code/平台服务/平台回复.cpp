#include "code/平台服务/平台回复.h"
#include "engine/system/json.h"
#include "engine/system/text.h"

std::string 回复文本(const Value& 内容) {
	if (auto 整数 = 内容.as_int()) return std::to_string(*整数);
	auto 文本 = 内容.as_text();
	return 文本 ? std::string(trimmed(*文本)) : "";
}

std::string 首个文本(std::string_view JSON, std::initializer_list<const char*> 成员) {
	const auto 回复 = parse_json(JSON).value_or(Value());
	for (auto 名称 : 成员)
		if (auto 文本 = 回复文本(回复[名称]); !文本.empty()) return 文本;
	return {};
}
