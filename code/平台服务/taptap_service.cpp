/*
 * Connects the game with TapTap: it starts the plug-in, offers it to the cloud saves, leads the
 * player through the login and submits scores. A login moves `_步骤` from waiting for the SDK over
 * the account login and the compliance check to a pause before admission. Signals of the plug-in
 * and timed routines both drive it, so the login handlers look at the step before they act.
 * Success and failure both end in 结束流程, which announces the outcome. Scores are sent when a run is
 * settled, and the days played after a verified login or when the leaderboard is opened.
 */
#include "code/平台服务/taptap_service.h"
#include "code/平台服务/平台凭据.h"
#include "code/平台服务/平台回复.h"
#include "code/核心/game.h"
#include "code/核心/global_data.h"
#include "code/核心/global_stats.h"
#include "code/玩家数据/每日足迹.h"
#include "engine/system/device.h"
#include "engine/system/text.h"
#include "engine/time/routines.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(TapTapService)

namespace {
constexpr int 应用配置不一致码 = 1001;

std::string 初始化失败提示(int 代码, std::string_view 消息 = {}) {
	constexpr std::pair<int, const char*> 已知[] = {
	    {1000, "TapTap初始化参数异常，请核对ClientID与ClientToken"},
	    {应用配置不一致码, "TapTap应用配置与开发者中心不一致（包名/签名/ClientID），请核对TapTap后台配置"},
	    {1002, "TapTap初始化失败：网络异常，请稍后重试"},
	};
	for (auto [已知代码, 提示] : 已知)
		if (代码 == 已知代码) return 提示;
	auto 提示 = "TapTap初始化失败（" + std::to_string(代码) + "）";
	if (auto 说明 = trimmed(消息); !说明.empty()) 提示.append("：").append(说明);
	return 提示;
}
}

// --- The plug-in

void TapTapService::enter() {
	if (auto 统计 = singleton<Global_stats>(*this))
		统计->本局统计已结算.connect(*this, &TapTapService::on本局统计已结算);
	defer([this] { 启动(); });
}

void TapTapService::启动() {
	auto 插件 = TapTap桥接::查找(*this);
	if (!插件) return;
	初始化(*插件);
	// The adapter is registered without waiting for the result of the initialisation.
	if (auto 云存档 = singleton<云存档接入>(*this)) 云存档->注册平台适配器(插件);
}

TapTap桥接* TapTapService::可用桥接() const {
	auto 插件 = TapTap桥接::查找(*this);
	return 插件 && 插件->是否可用() ? 插件 : nullptr;
}

void TapTapService::初始化(TapTap桥接& 插件) {
	插件.初始化结果.connect(*this, &TapTapService::on初始化结果);
	插件.登录结果.connect(*this, &TapTapService::on登录结果);
	插件.防沉迷结果.connect(*this, &TapTapService::on防沉迷结果);
	插件.成绩结果.connect(*this, &TapTapService::on成绩结果);
	const auto 凭据 = 平台凭据::读取(tree()->files());
	插件.初始化(凭据.TAPTAP_CLIENT_ID, 凭据.TAPTAP_CLIENT_TOKEN);
}

void TapTapService::on初始化结果(int 代码, const std::string& 消息) {
	// Kept for 请求登录与验证, which can then fail at once if the plug-in doesn't report this error
	// again.
	_应用配置不一致 = 代码 == 应用配置不一致码;
	if (代码 == 0) {
		// During a login the result moves the login on or ends it. Without one, a failure is
		// merely shown to the player.
		if (_步骤 == 步骤::等待SDK) 继续登录流程();
	} else if (auto 提示 = 初始化失败提示(代码, 消息); _步骤 == 步骤::空闲) {
		提醒原文(*this, 提示);
	} else {
		登录失败(Id("sdk_init_" + std::to_string(代码)), 提示);
	}
}

std::string TapTapService::获取版本名称() const {
	auto 插件 = 可用桥接();
	return 插件 ? 插件->获取版本名称() : "";
}

bool TapTapService::是否已登录() const {
	auto 插件 = 可用桥接();
	return 插件 && 插件->是否已登录();
}

// --- The login. A plug-in may report a result within the call that asks for it: `_步骤` may have changed when the call
// returns.

// Also true if the game's keys are missing. Otherwise anybody could skip the login by removing the keys.
bool TapTapService::有平台() const { return singleton<TapTap桥接>(*this); }

操作结果 TapTapService::请求登录与验证() {
	if (_步骤 != 步骤::空闲) {
		提醒玩家(*this, "TapTap登录验证正在进行中…");
		return {};
	}
	auto 插件 = 可用桥接();
	if (!插件) {
		提醒玩家(*this, "当前系统没有可用的TapTap Android插件");
		return 失败("bridge_unavailable");
	}
	_步骤 = 步骤::等待SDK;
	start(限时(登录验证超时秒数, 步骤::待放行, "timeout", "TapTap登录验证超时，请重试"), _流程);
	初始化(*插件);
	// The result may have come within 初始化. Then on初始化结果 has already continued or ended the login,
	// and going on here would do it twice.
	if (_步骤 != 步骤::等待SDK) return {};
	// Covers an SDK that was ready before this request and so may send no new result.
	if (插件->是否已初始化()) {
		继续登录流程();
	} else if (_应用配置不一致) {
		登录失败("sdk_config_error", 初始化失败提示(应用配置不一致码));
		return 失败("sdk_config_error");
	} else {
		提醒玩家(*this, "TapTap SDK正在初始化，请稍候…");
	}
	return {};
}

void TapTapService::继续登录流程() {
	if (是否已登录()) return 启动防沉迷验证("TapTap账号已登录，正在进行快捷验证…");
	// The step is set before the plug-in is called, since on登录结果 drops a result that arrives at
	// any other step.
	_步骤 = 步骤::等待登录;
	提醒玩家(*this, "正在打开TapTap登录…");
	start(轮询登录态(), _流程);
	if (auto 插件 = 可用桥接()) 插件->开始登录();
}

Task<> TapTapService::轮询登录态() {
	while (_步骤 == 步骤::等待登录) {
		if (!co_await wait_seconds(登录态兜底轮询秒数, real_time)) co_return;
		// Catches a login whose signal never arrives. The step is checked again because the signal
		// may have come during the wait; once the step has changed, the loop ends.
		if (_步骤 == 步骤::等待登录 && 是否已登录()) 启动防沉迷验证("已检测到TapTap登录，正在进行快捷验证…");
	}
}

void TapTapService::on登录结果(int 代码, const std::string& 回复) {
	// Polling may have noticed the login first; the signal must not start the compliance check a
	// second time.
	if (_步骤 != 步骤::等待登录) return;
	if (代码 == 200) return 启动防沉迷验证("TapTap登录成功，正在进行快捷验证…");
	if (代码 == 499) return 登录失败("login_cancelled", "已取消TapTap登录");
	auto 错误 = 首个文本(回复, {"message"});
	登录失败(Id("login_" + std::to_string(代码)), 错误.empty() ? "TapTap登录失败，请重试" : "TapTap登录失败：" + 错误);
}

void TapTapService::启动防沉迷验证(const char* 提示) {
	提醒玩家(*this, 提示);
	auto 插件 = 可用桥接();
	if (!插件) return 登录失败("bridge_unavailable", "TapTap插件不可用");
	auto 标识 = 首个文本(插件->获取当前档案(), {"open_id", "openId", "union_id", "unionId"});
	// The device's id stands in if the profile contains no account id.
	if (标识.empty()) 标识 = tree()->device().id();
	if (标识.empty()) return 登录失败("missing_user_id", "无法获取TapTap账号标识");
	_步骤 = 步骤::等待防沉迷;
	start(
	    限时(防沉迷验证超时秒数, 步骤::等待防沉迷, "compliance_timeout", "TapTap快捷验证无响应，请检查网络或稍后再试"),
	    _流程);
	插件->开始防沉迷快捷验证(标识);
}

// A refusal ends the login at any step, and so does leaving the account. A pass counts only at the step 等待防沉迷. At
// other steps it could be a late pass of an earlier login, and would admit somebody who has not logged in.
void TapTapService::on防沉迷结果(int 代码) {
	if (_步骤 == 步骤::空闲) return;
	switch (代码) {
	case 500:
		if (_步骤 != 步骤::等待防沉迷) return;
		_步骤 = 步骤::待放行;
		start(放行(), _流程);
		return;
	// These codes are separate from those of the initialisation: 1001 means here that the account
	// was left, not that the configuration is wrong.
	case 1000:
	case 1001: return 登录失败("account_session_ended", "TapTap账号已退出或请求切换账号");
	case 1030:
	case 1050:
	case 1100:
	case 1200:
	case 9002: return 登录失败(Id("compliance_" + std::to_string(代码)), "TapTap快捷验证未通过");
	default: return 登录失败(Id("unknown_compliance_" + std::to_string(代码)), "TapTap快捷验证返回未知状态");
	}
}

Task<> TapTapService::放行() {
	// During this pause the step is 待放行, so a refusal that closely follows the pass still ends the
	// login. 结束流程 then stops the wait, and nobody is admitted.
	if (!co_await wait_seconds(防沉迷放行等待秒数, real_time)) co_return;
	提醒玩家(*this, "TapTap登录验证通过");
	结束流程(true, "verified");
	提交游玩天数成绩();
	if (std::exchange(_验证后打开排行榜, false)) defer([this] { 打开游玩天数排行榜(); });
}

// Lets the login fail after `秒数`, unless it has passed the step `最迟` by then.
Task<> TapTapService::限时(double 秒数, 步骤 最迟, Id 原因, const char* 提示) {
	if (co_await wait_seconds(秒数, real_time) && _步骤 <= 最迟) 登录失败(原因, 提示);
}

void TapTapService::登录失败(Id 原因, const std::string& 提示) {
	提醒原文(*this, 提示);
	结束流程(false, 原因);
}

void TapTapService::结束流程(bool 成功, Id 原因) {
	// The step is idle before the signal goes out, so a listener may ask for a new login
	// immediately.
	_步骤 = 步骤::空闲;
	_流程.move_on();
	登录验证完成(成功, 原因);
}

// --- Leaderboards

std::string TapTapService::排行榜ID(std::string Game::*设置) const {
	auto game = singleton<Game>(*this);
	// An ID that consists only of blanks counts as not configured.
	return game && !trimmed(game->*设置).empty() ? game->*设置 : "";
}

bool TapTapService::提交成绩(std::string Game::*设置, std::int64_t 成绩) {
	auto ID = 排行榜ID(设置);
	// The order matters: 是否已登录 is true only if 可用桥接 finds a plug-in, which makes the dereference
	// after it valid. A negative score is sent as 0.
	return !ID.empty() && 是否已登录() && 可用桥接()->提交排行榜成绩(ID, std::max<std::int64_t>(成绩, 0));
}

bool TapTapService::提交击败敌人数量(std::int64_t 数量) { return 提交成绩(&Game::TapTap击败敌人排行榜ID, 数量); }

bool TapTapService::提交单次最高伤害(std::int64_t 伤害值) {
	return 提交成绩(&Game::TapTap单次最高伤害排行榜ID, 伤害值);
}

bool TapTapService::提交游玩天数成绩(bool 显示错误消息) {
	auto 拒绝 = [&](const char* 提示) {
		if (显示错误消息) 提醒玩家(*this, 提示);
		return false;
	};
	auto ID = 排行榜ID(&Game::TapTap游玩天数排行榜ID);
	if (ID.empty()) return 拒绝("请先配置TapTap游玩天数排行榜ID");
	if (!是否已登录()) return 拒绝("请先登录TapTap账号");
	auto 足迹 = singleton<每日足迹>(*this);
	if (!足迹) return 拒绝("PlayerData游玩天数接口不可用");
	return 可用桥接()->提交游玩天数(ID, int(足迹->获取累计游玩天数()));
}

void TapTapService::打开游玩天数排行榜() {
	if (排行榜ID(&Game::TapTap游玩天数排行榜ID).empty())
		return 提醒玩家(*this, "请先在Game中配置TapTap游玩天数排行榜ID");
	if (!是否已登录()) {
		// 放行 takes up this flag after a verified login and calls this method again.
		_验证后打开排行榜 = true;
		请求登录与验证();
		return;
	}
	// Set before submitting, because the result may arrive within the call. If the submission is
	// refused, no result will follow, so the flag is withdrawn.
	_提交后打开排行榜 = true;
	if (!提交游玩天数成绩(true)) _提交后打开排行榜 = false;
}

void TapTapService::on成绩结果(bool 成功, int 代码, const std::string& 消息) {
	if (!成功) {
		auto 说明 = trimmed(消息);
		提醒原文(*this, 说明.empty() ? "排行榜成绩提交失败（" + std::to_string(代码) + "）" : std::string(说明));
	}
	// The leaderboard opens even if the score was rejected, as the player asked to see it.
	// Clearing the flag keeps later results from opening it again.
	if (!std::exchange(_提交后打开排行榜, false)) return;
	if (auto 插件 = 可用桥接()) 插件->打开排行榜(排行榜ID(&Game::TapTap游玩天数排行榜ID), "public");
}

void TapTapService::on本局统计已结算() {
	// Reset the flag: it is still set if the platform never answered an earlier request. The scores of this run would
	// then open the leaderboard over the ending.
	_提交后打开排行榜 = false;
	if (auto 伤害 = singleton<Global_stats>(*this)->获取本局最高区间伤害(); 伤害 > 0) 提交单次最高伤害(伤害);
	auto 经济 = singleton<GlobalData>(*this);
	if (!经济) return;
	if (auto 数量 = 经济->获取本局击败敌人数量(); 数量 > 0) 提交击败敌人数量(数量);
	// The count is cleared whether or not it was accepted, so it doesn't run on into the next run.
	经济->重置本局击败敌人数量();
}
