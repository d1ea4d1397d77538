#include "code/平台服务/平台凭据.h"
#include "engine/system/files.h"
#include "engine/system/json.h"
#include "engine/system/text.h"

平台凭据 平台凭据::读取(const Files& 文件) {
	auto 本地 = parse_json(文件.read("platform.json").bytes).value_or(Value());
	auto 取 = [&](const char* 名称) {
		auto 环境 = std::getenv(名称);
		return std::string(trimmed(环境 ? 环境 : 本地.get(名称, "")));
	};
	return {取("TAPTAP_CLIENT_ID"), 取("TAPTAP_CLIENT_TOKEN"), 取("UMENG_APPKEY"),
	        取("ADUP_APP_ID"),      取("ADUP_APP_KEY"),        取("ADUP_PLACEMENT_ID")};
}

std::string 平台凭据::遮去(std::string 文本) const {
	for (auto 凭据 :
	     {&TAPTAP_CLIENT_ID, &TAPTAP_CLIENT_TOKEN, &UMENG_APPKEY, &ADUP_APP_ID, &ADUP_APP_KEY, &ADUP_PLACEMENT_ID})
		for (std::size_t 处 = 0; !凭据->empty() && (处 = 文本.find(*凭据, 处)) != std::string::npos; 处++)
			文本.replace(处, 凭据->size(), "*");
	return 文本;
}
