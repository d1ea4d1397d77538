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
