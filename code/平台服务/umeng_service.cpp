#include "code/平台服务/umeng_service.h"
#include "code/平台服务/TapTap桥接.h"
#include "code/平台服务/平台回复.h"
#include "code/平台服务/登录验证.h"
#include "code/核心/game.h"
#include "engine/system/log.h"
#include "engine/system/text.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(UmengService)

// --- Start

void UmengService::enter() {
	defer([this] { 初始化友盟(); });
}

void UmengService::初始化友盟() {
	_凭据 = 平台凭据::读取(tree()->files());
	auto 插件 = 桥接();
	auto game = singleton<Game>(*this);
	if (!插件 || !game || !game->启用友盟统计) return;
	插件->预初始化(_凭据.UMENG_APPKEY, game->友盟渠道);
	if (game->友盟自动正式初始化) 正式初始化(*插件);
	game->请求进入结局.connect(*this, [this](结局状态 状态) { 上报结局(状态 == 结局状态::胜利); });
	if (auto 登录 = singleton<登录验证>(*this)) 登录->登录验证完成.connect(*this, &UmengService::on登录验证完成);
}

友盟桥接* UmengService::桥接() const { return _凭据.UMENG_APPKEY.empty() ? nullptr : singleton<友盟桥接>(*this); }

bool UmengService::同意隐私协议后初始化() {
	auto 插件 = 桥接();
	if (!插件 || !singleton<Game>(*this)) return false;
	正式初始化(*插件);
	return true;
}

void UmengService::正式初始化(友盟桥接& 插件) {
	插件.启动结果.connect(*this, &UmengService::on启动结果);
	插件.正式初始化(_凭据.UMENG_APPKEY, singleton<Game>(*this)->友盟渠道);
}

void UmengService::on启动结果(bool 成功, const std::string& 原因) {
	if (!成功) return log_warning("[友盟统计] 初始化失败：%s", _凭据.遮去(原因).c_str());
	_已就绪 = true;
	for (auto& 一个 : std::exchange(_待上报, {})) 上报(一个);
}

void UmengService::on登录验证完成(bool 成功, Id) {
	auto 平台 = 成功 ? TapTap桥接::查找(*this) : nullptr;
	if (平台) 设置用户标识(首个文本(平台->获取当前档案(), {"union_id", "unionId", "open_id", "openId"}));
}

// --- Reports

void UmengService::上报(一项 新的) {
	if (!_已就绪) {
		if (_待上报.size() < 最大缓存事件数) _待上报.push_back(std::move(新的));
	} else if (auto 插件 = 桥接()) {
		新的(*插件);
	}
}

void UmengService::上报事件(std::string 事件名, Value::Dict 参数) {
	上报([=](友盟桥接& 插件) { 插件.上报事件(事件名, 参数); });
}

void UmengService::上报数值事件(std::string 事件名, Value::Dict 参数, std::int64_t 数值) {
	上报([=](友盟桥接& 插件) { 插件.上报数值事件(事件名, 参数, 数值); });
}

void UmengService::设置用户标识(std::string_view 用户标识) {
	std::string 标识(trimmed(用户标识));
	if (!标识.empty()) 上报([=](友盟桥接& 插件) { 插件.登记用户(标识); });
}

void UmengService::页面开始(const std::string& 页面名) {
	if (_已就绪) 上报([&](友盟桥接& 插件) { 插件.页面开始(页面名); });
}

void UmengService::页面结束(const std::string& 页面名) {
	if (_已就绪) 上报([&](友盟桥接& 插件) { 插件.页面结束(页面名); });
}

void UmengService::设置用户属性(const std::string& 属性名, const std::string& 属性值) {
	if (_已就绪) 上报([&](友盟桥接& 插件) { 插件.设置用户属性(属性名, 属性值); });
}

std::string UmengService::设备标识() const {
	auto 插件 = 桥接();
	return 插件 ? 插件->设备标识() : "";
}
