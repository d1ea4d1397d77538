#pragma once
#include "code/平台服务/云存档适配器.h"

class Node;

// The platform that sells the game: accounts, leaderboards, the store, a cloud. Its plug-in is a node directly below
// the tree's root, and exists on phones only. Functions that return a value never wait: they return what the plug-in
// has reported last. Operations that take time send their results as signals, on the main thread.
class TapTap桥接 : public 云存档适配器 {
public:
	// Returns null if the plug-in or the game's keys are missing, since the platform can't be used without both.
	static TapTap桥接* 查找(const Node& 节点);

	// --- Results; a text that should be JSON may also be malformed
	Signal<int, const std::string&> 初始化结果; // 0: ready; else an error code, and the message
	// 200: logged in; 499: the player declined; any other code: the text is a JSON object with "message".
	Signal<int, const std::string&> 登录结果;
	Signal<int> 防沉迷结果;                         // 500: the player may play now
	Signal<bool, int, const std::string&> 成绩结果; // whether the score was accepted, a code, the message
	Signal<int, const std::string&> 商店更新结果;   // 0: there is a newer version, which the JSON object describes
	Signal<int, const std::string&> 更新结果;       // 0: the store opens; 499: the player declined

	virtual void 初始化(const std::string& 客户端ID, const std::string& 客户端令牌) = 0;
	virtual bool 是否可用() const = 0; // false: the platform doesn't serve this device, so don't call anything else
	virtual bool 是否已初始化() const = 0;

	// --- Account
	virtual bool 是否已登录() const = 0;
	virtual void 开始登录() = 0;
	virtual std::string 获取当前档案() const = 0; // a JSON object with the account's ids
	virtual void 开始防沉迷快捷验证(const std::string& 用户标识) = 0;

	// --- Leaderboards; false: the score wasn't accepted, and no signal follows
	virtual bool 提交游玩天数(const std::string& 排行榜ID, int 天数) = 0;
	virtual bool 提交排行榜成绩(const std::string& 排行榜ID, std::int64_t 成绩) = 0;
	virtual void 打开排行榜(const std::string& 排行榜ID, const std::string& 集合) = 0;

	// --- Store; false: the operation hasn't begun, and no signal follows
	virtual int 获取版本代码() const = 0; // the installed game's version code; negative if it is unknown
	virtual std::string 获取版本名称() const = 0;
	virtual bool 查询商店更新() = 0;
	virtual bool 更新游戏() = 0;
};

// Opens the leaderboard for the player.
class 排行榜 {
public:
	virtual ~排行榜() = default;
	virtual void 打开游玩天数排行榜() = 0; // logs the player in first if necessary
};
