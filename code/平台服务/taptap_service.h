#pragma once
#include "code/平台服务/TapTap桥接.h"
#include "code/平台服务/登录验证.h"
#include "engine/tree/node.h"

class Game;

// Stands between the game and the platform that sells it: lets the player in once he is logged in and may play, sends
// his scores to the leaderboards, and hands the platform's cloud to CloudSaveService. Without a plug-in, or without the
// game's keys, every login fails, and the player is told so.
class TapTapService : public Node, public 登录验证, public 排行榜 {
public:
	// Real seconds, which also pass in a pause.
	static constexpr double 登录验证超时秒数 = 90, 防沉迷验证超时秒数 = 25;
	static constexpr double 防沉迷放行等待秒数 = 1.2; // the wait after a pass, since a refusal may still follow
	static constexpr double 登录态兜底轮询秒数 =
	    0.5; // time between checks of the login, in case its result never comes

	bool 有平台() const override;
	操作结果 请求登录与验证() override;
	std::string 获取版本名称() const override;
	bool 是否已登录() const;

	// --- Leaderboards. The submitting functions return whether the platform has accepted the score. No score is
	// accepted if the player isn't logged in, or if Game has no id for the leaderboard.
	void 打开游玩天数排行榜() override;
	bool 提交游玩天数成绩(bool 显示错误消息 = false);
	bool 提交击败敌人数量(std::int64_t 数量);
	bool 提交单次最高伤害(std::int64_t 伤害值);

	void enter() override;
	FIELDS(TapTapService, Node)

private:
	// A login goes through these steps from left to right, and returns to 空闲 at its end.
	enum class 步骤 : std::uint8_t { 空闲, 等待SDK, 等待登录, 等待防沉迷, 待放行 };

	TapTap桥接* 可用桥接() const; // also null if the platform doesn't serve this device
	void 启动();
	void 初始化(TapTap桥接& 插件);

	void 继续登录流程();
	Task<> 轮询登录态();
	void 启动防沉迷验证(const char* 提示);
	Task<> 放行();
	Task<> 限时(double 秒数, 步骤 最迟, Id 原因, const char* 提示);
	void 登录失败(Id 原因, const std::string& 提示);
	void 结束流程(bool 成功, Id 原因);

	void on初始化结果(int 代码, const std::string& 消息);
	void on登录结果(int 代码, const std::string& 回复);
	void on防沉迷结果(int 代码);
	void on成绩结果(bool 成功, int 代码, const std::string& 消息);
	void on本局统计已结算();

	std::string 排行榜ID(std::string Game::*设置) const; // empty if this leaderboard is switched off
	bool 提交成绩(std::string Game::*设置, std::int64_t 成绩);

	步骤 _步骤 = 步骤::空闲;
	RoutineToken _流程;           // the timers of the present login
	bool _应用配置不一致 = false; // the platform has rejected this game's ids, so waiting wouldn't help
	bool _验证后打开排行榜 = false, _提交后打开排行榜 = false;
};
