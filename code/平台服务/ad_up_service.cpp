#include "code/平台服务/ad_up_service.h"
#include "code/audio/sound_manager.h"
#include "code/平台服务/友盟桥接.h"
#include "code/平台服务/广告桥接.h"
#include "code/核心/game.h"
#include "engine/system/device.h"
#include "engine/system/text.h"
#include "engine/time/routines.h"
#include "engine/tree/tree.h"
#include <charconv>

DEFINE_FIELDS(AdUpService)

namespace {
enum 回调代码 {
	已加载 = 200,
	已展示 = 201,
	已关闭 = 202,
	播放出错 = 204,
	获得奖励 = 205,
	已点击 = 206,
	加载出错 = 500
};

constexpr double 最久等待秒数 = 30, 最久播放秒数 = 300; // real seconds, without the time in which the game is suspended
constexpr const char *播放出错提醒 = "广告播放出错", *正在加载提醒 = "广告正在加载，请稍候";

// The code at the beginning of a text, such as 500 for "500, no network"; 0 if there is none.
int 读出代码(std::string_view 文本) {
	auto 头 = trimmed(文本.substr(0, 文本.find(',')));
	int 代码 = 0;
	auto [余下, 错误] = std::from_chars(头.data(), 头.data() + 头.size(), 代码);
	return 错误 == std::errc() && 余下 == 头.data() + 头.size() ? 代码 : 0;
}
}

void AdUpService::enter() {
	defer([this] { 桥接(); });
}

// --- The plug-in

广告桥接* AdUpService::桥接() {
	auto 找到 = singleton<广告桥接>(*this);
	if (!找到) return nullptr;
	找到->回调.connect(*this, &AdUpService::处理回调);
	if (!_凭据) _凭据 = 平台凭据::读取(tree()->files());
	return 找到;
}

bool AdUpService::是否可用() {
	auto game = singleton<Game>(*this);
	return 桥接() && game && game->启用AdUp广告 && tree()->device().system_name() == "Android" &&
	       !_凭据->ADUP_APP_ID.empty() && !_凭据->ADUP_APP_KEY.empty();
}

广告桥接* AdUpService::已初始化的桥接() {
	if (!是否可用()) return nullptr;
	if (!_sdk已初始化) _sdk已初始化 = 桥接()->初始化(_凭据->ADUP_APP_ID, _凭据->ADUP_APP_KEY);
	return _sdk已初始化 ? 桥接() : nullptr;
}

// --- Requests

// Adds the request and returns before its video begins. So the requester gets the answer of this call before any
// callback.
bool AdUpService::排队(请求 新的) {
	if (!是否可用()) return false;
	if (已在等(新的.请求者)) {
		提醒玩家(*this, 正在加载提醒);
		return true;
	}
	if (auto 前方 = _等待.size() + 是否忙碌())
		提醒玩家(*this, "广告已加入队列，前方还有" + std::to_string(前方) + "个");
	_等待.push_back(std::move(新的));
	defer([this] { 开始下一条(); });
	return true;
}

bool AdUpService::已在等(const Ref<Object>& 请求者) const {
	const bool 轮到他 = _当前 && !_已领取 && _当前->请求者 == 请求者;
	return 轮到他 || std::ranges::find(_等待, 请求者, &请求::请求者) != _等待.end();
}

void AdUpService::开始下一条() {
	while (!是否忙碌() && !_等待.empty()) {
		_当前 = std::move(_等待.front());
		_等待.pop_front();
		if (_当前->请求者.alive()) return 播放广告();
		_当前.reset();
	}
}

void AdUpService::结束当前请求() {
	if (_当前 && !_已领取) _当前->失败回调();
	_当前.reset();
	_已领取.reset();
	defer([this] { 开始下一条(); });
}

// --- Loading

void AdUpService::加载(bool 随后播放) {
	if (_状态 == 状态::等待展示 || _状态 == 状态::播放中) return;
	if (_状态 == 状态::加载中) {
		_加载后自动播放 |= 随后播放;
		return 提醒玩家(*this, 正在加载提醒);
	}
	auto 插件 = 已初始化的桥接();
	if (!插件) return 结束当前请求();
	if (_凭据->ADUP_PLACEMENT_ID.empty()) {
		提醒玩家(*this, "广告位ID未配置");
		return 结束当前请求();
	}
	进入(状态::加载中);
	_加载后自动播放 = 随后播放;
	// The plug-in may report the result within this call; then the state has already changed.
	if (插件->加载激励视频(_凭据->ADUP_PLACEMENT_ID) || _状态 != 状态::加载中) return;
	进入(状态::空闲);
	提醒玩家(*this, "广告加载请求失败");
	结束当前请求();
}

// If the requester has gone meanwhile, the loaded video stays for the next request.
void AdUpService::加载完成() {
	进入(状态::已加载);
	const bool 无人等 = _当前 && !_当前->请求者.alive();
	if (!_加载后自动播放 || 无人等) return 结束当前请求();
	播放();
}

void AdUpService::加载失败(const std::string& 代码文本) {
	进入(状态::空闲);
	提醒原文(*this, "广告加载失败：" + 代码文本);
	结束当前请求();
}

// --- Showing

void AdUpService::播放广告() { _状态 == 状态::已加载 ? 播放() : 加载(true); }

void AdUpService::播放() {
	auto 插件 = 已初始化的桥接();
	if (!插件) return 结束当前请求();
	进入(状态::等待展示);
	if (!插件->播放激励视频() && _状态 == 状态::等待展示) 播放失败("广告播放请求失败");
}

void AdUpService::播放失败(const char* 原因) {
	进入(状态::空闲);
	提醒玩家(*this, 原因);
	结束当前请求();
}

void AdUpService::发奖() {
	if (_已领取) return;
	_已领取 = false;
	激励奖励可发放();
	if (_当前) _已领取 = _当前->奖励回调();
}

// If `*_已领取` is false, the player has earned the reward but could not receive it. The requester has already told him
// why, so no message is shown here.
void AdUpService::关闭() {
	进入(状态::空闲);
	if (!_已领取) {
		提醒玩家(*this, "广告已关闭，未获得奖励");
	} else if (*_已领取) {
		if (auto 声音 = singleton<SoundManager>(*this)) 声音->play_广告成功返回音效();
		提醒玩家(*this, "成功领取奖励");
	}
	结束当前请求();
}

// --- Reports of the plug-in

// Each state accepts only the codes that belong to it. A late or repeated code would otherwise count for the next
// video.
void AdUpService::处理回调(const std::string& 原文) {
	const std::string 代码文本(trimmed(原文));
	激励广告回调(代码文本);
	const int 代码 = 读出代码(代码文本);
	auto 统计 = singleton<广告上报>(*this);
	switch (_状态) {
	case 状态::空闲:
	case 状态::已加载: break;
	case 状态::加载中:
		if (代码 == 已加载) 加载完成();
		if (代码 == 加载出错) 加载失败(代码文本);
		break;
	case 状态::等待展示:
		if (代码 == 已展示) {
			进入(状态::播放中);
			if (统计) 统计->上报广告展示();
		}
		[[fallthrough]]; // the notice that it is shown may come late or never
	case 状态::播放中:
		if (代码 == 获得奖励) 发奖();
		if (代码 == 已关闭) 关闭();
		if (代码 == 播放出错) 播放失败(播放出错提醒);
		if (代码 == 已点击 && 统计) 统计->上报广告点击();
		break;
	}
}

void AdUpService::进入(状态 新的) {
	_期限.move_on();
	_状态 = 新的;
	if (新的 == 状态::空闲 || 新的 == 状态::已加载) return;
	start(等待答复(新的 == 状态::播放中 ? 最久播放秒数 : 最久等待秒数), _期限);
}

// Ends a step that the plug-in never answers; otherwise no other video could ever be shown.
Task<> AdUpService::等待答复(double 秒数) {
	if (!co_await wait_seconds(秒数, real_time)) co_return;
	if (_状态 == 状态::加载中)
		加载失败(std::to_string(加载出错));
	else if (_状态 == 状态::等待展示)
		播放失败(播放出错提醒);
	else
		关闭();
}
