#include "code/平台服务/TapTap桥接.h"
#include "code/平台服务/平台凭据.h"
#include "code/平台服务/平台回复.h"
#include "code/核心/玩家提醒.h"
#include "engine/system/clock.h"
#include "engine/system/files.h"
#include "engine/system/json.h"
#include "engine/system/log.h"
#include "engine/system/text.h"
#include "engine/time/routines.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "objects/组件/通用/开合面板.h"
#include "objects/组件/通用/自行弹出.h"

namespace {
constexpr const char *检查记录文件 = "version_update_check.json", *检查记录键 = "last_check_date",
                     *检查版本代码键 = "last_version_code";
constexpr double 开始检查延迟 = 0.1, 重试间隔 = 0.5;
constexpr int 商店确认无更新代码 = 404, 玩家取消代码 = 499;

// Returns " message=…" with the text of `内容`, or nothing if there is no text.
std::string 附上(const char* 名称, const Value& 内容) {
	auto 文本 = 回复文本(内容);
	return 文本.empty() ? "" : std::string(" ") + 名称 + "=" + 文本;
}

// Asks the store once a day whether there is a newer version of the game, and tells the player. A file remembers the
// day of the last answer and the version that was installed then. A failed check is repeated some times; if all
// attempts fail, the file isn't written.
class 版本更新界面 : public 开合面板 {
	struct 答复 {
		int 代码 = 0;
		std::string 内容;
	};

	Ref<Label> 版本信息, 更新说明;
	Ref<Button> 立即更新按钮;
	bool 启用更新检查 = true;
	// The latest version known to this build, for devices on which the store can't be asked. 最新版本代码 0: this check
	// is skipped.
	int 最新版本代码 = 0;
	std::string 新版本名称;
	std::string 更新说明文本 = "修复了已知问题，优化了游戏体验。"; // used if the store sends no text
	double SDK初始化等待超时秒数 = 10, 商店查询超时秒数 = 15, 失败重试间隔秒数 = 3;
	int 最大失败重试次数 = 2;

	void ready() override {
		开合面板::ready();
		立即更新按钮->pressed.connect(*this, &版本更新界面::立即更新);
		start(每日检查());
	}

	// --- The check

	Task<> 每日检查() {
		if (!co_await wait_seconds(开始检查延迟)) co_return;
		for (int 失败次数 = 0; 启用更新检查 && !是否当前版本今日已完成检查();) {
			while (弹出处被占用(*this))
				if (!co_await wait_seconds(重试间隔)) co_return;
			const std::string 失败原因 = co_await 检查一次();
			if (失败原因.empty()) co_return;
			if (++失败次数 > 最大失败重试次数) {
				日志("更新检查已停止重试：" + 失败原因 + "；本次未写入每日检查记录");
				co_return;
			}
			日志(formatted("将在 %.1f 秒后重试（%d/%d）", 失败重试间隔秒数, 失败次数, 最大失败重试次数));
			if (!co_await wait_seconds(失败重试间隔秒数, real_time)) co_return;
		}
	}

	// This and the next three functions return the reason of the failure; empty: success.
	Task<std::string> 检查一次() {
		auto 桥接 = 连接桥接();
		if (!桥接 || !桥接->是否可用()) {
			日志("TapTap桥接不可用，执行本地版本兜底检查");
			co_await 本地兜底检查();
			co_return "";
		}
		if (!桥接->是否已初始化()) {
			const std::string 失败原因 = co_await 等待初始化();
			if (!失败原因.empty()) co_return 失败原因;
		}
		co_return co_await 查询商店();
	}

	Task<std::string> 等待初始化() {
		日志("TapTap SDK尚未初始化，等待初始化完成");
		_初始化答复.reset();
		const auto 结果 = co_await 等答复(&版本更新界面::_初始化答复, SDK初始化等待超时秒数);
		if (!结果) {
			日志("TapTap SDK初始化等待超时");
			co_return "SDK初始化等待超时";
		}
		if (结果->代码 == 0) {
			日志("TapTap SDK初始化完成，开始查询商店版本");
			co_return "";
		}
		const std::string 原因 = "SDK初始化失败 code=" + std::to_string(结果->代码) + 附上("message", 结果->内容);
		日志(原因);
		co_return 原因;
	}

	Task<std::string> 查询商店() {
		const std::string 今日 = 今天();
		日志("开始查询TapTap商店版本");
		_商店答复.reset();
		_商店查询中 = true;
		auto 桥接 = 连接桥接();
		const bool 已发出 = 桥接 && 桥接->查询商店更新();
		if (!已发出 && !_商店答复) { // the answer may arrive during the call
			_商店查询中 = false;
			日志("原生桥接拒绝商店查询，执行本地版本兜底检查");
			co_await 本地兜底检查();
			co_return "";
		}
		const auto 结果 = co_await 等答复(&版本更新界面::_商店答复, 商店查询超时秒数);
		_商店查询中 = false;
		if (!结果) {
			日志("TapTap商店版本查询超时");
			co_return "商店版本查询超时";
		}
		co_return co_await 处理商店答复(今日, *结果);
	}

	Task<std::string> 处理商店答复(std::string 今日, 答复 结果) {
		const Value 内容 = parse_json(结果.内容).value_or(Value());
		if (结果.代码 == 0) {
			const std::string 版本名 = 回复文本(内容["version_name"]);
			日志("TapTap商店确认存在新版本" + (版本名.empty() ? "" : " V" + 版本名));
			co_await 告知新版本(今日, 版本名, 回复文本(内容["whats_new"]));
			co_return "";
		}
		if (结果.代码 == 商店确认无更新代码 && 回复文本(内容["code"]) == "no_update") {
			保存检查记录(今日);
			日志("TapTap商店确认当前版本无需更新");
			co_return "";
		}
		const std::string 原因 = "TapTap商店版本查询失败 code=" + std::to_string(结果.代码) +
		                         附上("reason", 内容["code"]) + 附上("message", 内容["message"]);
		日志(原因);
		co_return 原因;
	}

	Task<> 本地兜底检查() {
		const int 已装 = 已装版本代码();
		if (最新版本代码 <= 0) {
			日志("未配置本地最新版本代码，跳过兜底检查");
		} else if (已装 < 0) {
			日志(TapTap桥接::查找(*this) ? "本地版本代码无效，跳过兜底检查" : "无法读取本地版本代码，跳过兜底检查");
		} else if (已装 >= 最新版本代码) {
			保存检查记录(今天());
			日志("本地兜底确认当前版本无需更新");
		} else {
			日志("本地兜底检测到新版本");
			co_await 告知新版本(今天(), 新版本名称, "");
		}
	}

	// Waits until no other panel is open, then tells the player. Only then is the day's check recorded as done.
	Task<> 告知新版本(std::string 今日, std::string 版本名, std::string 商店说明) {
		co_await 轮到自行弹出(*this);
		保存检查记录(今日);
		版本信息->set_text(版本名.empty() ? "游戏已发布新版本，建议尽快更新" : "游戏已发布新版本 V" + 版本名);
		更新说明->set_text(first_text({商店说明, 更新说明文本, "本次更新带来了体验优化。"}));
		应用打开状态(true);
	}

	void 日志(const std::string& 文本) const {
		log_info("[版本更新检查] %s", 平台凭据::读取(tree()->files()).遮去(文本).c_str());
	}

	// --- The record

	std::string 今天() const { return tree()->clock().local().date(); }

	int 已装版本代码() const {
		auto 桥接 = TapTap桥接::查找(*this);
		return 桥接 ? 桥接->获取版本代码() : -1;
	}

	// A check counts only for the version that was installed at the time: after an update the store is asked again.
	bool 是否当前版本今日已完成检查() const {
		const Value 记录 = parse_json(tree()->files().read(检查记录文件).bytes).value_or(Value());
		if (记录.get(检查记录键, "") != 今天()) return false;
		const int 已装 = 已装版本代码();
		return 已装 < 0 || 记录.get(检查版本代码键, -1) == 已装;
	}

	// If the file can't be written, the store is asked again at the next start.
	void 保存检查记录(const std::string& 日期) const {
		Value::Dict 记录{{检查记录键, 日期}, {检查版本代码键, 已装版本代码()}};
		tree()->files().write(检查记录文件, write_json(std::move(记录), {.indent = "\t"}), Flush::Later);
	}

	// --- The plug-in

	TapTap桥接* 连接桥接() {
		auto 桥接 = TapTap桥接::查找(*this);
		if (!桥接) return nullptr;
		桥接->初始化结果.connect(*this, &版本更新界面::收到初始化结果);
		桥接->商店更新结果.connect(*this, &版本更新界面::收到商店答复);
		桥接->更新结果.connect(*this, &版本更新界面::收到更新结果);
		return 桥接;
	}

	Task<std::optional<答复>> 等答复(std::optional<答复> 版本更新界面::*收件, double 秒数) {
		auto& 时钟 = tree()->clock();
		const auto 截止 = 时钟.milliseconds() + round_to_int(秒数 * 1000);
		while (!(this->*收件) && 时钟.milliseconds() < 截止)
			if (!co_await next_frame()) break;
		co_return std::exchange(this->*收件, {});
	}

	void 收到初始化结果(int 代码, const std::string& 信息) {
		if (!_初始化答复) _初始化答复 = {代码, 信息};
	}

	void 收到商店答复(int 代码, const std::string& 内容) {
		if (std::exchange(_商店查询中, false))
			_商店答复 = {代码, 内容};
		else
			日志("忽略没有对应请求的商店更新回调 code=" + std::to_string(代码));
	}

	// --- The update

	void 立即更新() {
		auto 桥接 = 连接桥接();
		if (!桥接 || !桥接->是否可用()) return 提醒玩家(*this, "当前设备不支持TapTap更新");
		if (!桥接->更新游戏()) 提醒玩家(*this, "唤起更新失败，请稍后重试");
	}

	void 收到更新结果(int 代码, const std::string& 信息) {
		if (代码 == 0) return 提醒玩家(*this, "正在唤起TapTap更新…");
		if (代码 == 玩家取消代码) return 提醒玩家(*this, "已取消更新");
		提醒原文(*this, "唤起更新失败：" + first_text({信息, "请稍后重试"}));
	}

	std::optional<答复> _初始化答复, _商店答复;
	bool _商店查询中 = false;

	FIELDS(版本更新界面, 开合面板, 版本信息, 更新说明, 立即更新按钮, 启用更新检查, 最新版本代码, 新版本名称,
	       更新说明文本, SDK初始化等待超时秒数, 商店查询超时秒数, 失败重试间隔秒数, 最大失败重试次数)
};

DEFINE_FIELDS(版本更新界面, field_range("最新版本代码", 0, 2147483647), field_range("SDK初始化等待超时秒数", 1, 30),
              field_range("商店查询超时秒数", 1, 60), field_range("失败重试间隔秒数", 0.5, 30),
              field_range("最大失败重试次数", 0, 5))
}
