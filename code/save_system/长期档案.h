#pragma once
#include "code/save_system/长期玩家数据.h"
#include "code/核心/操作结果.h"

// How the battle scene is entered. Empty: not at all.
namespace 进入模式 {
inline constexpr Id 新局 = "new", 恢复 = "restore", 进行中 = "active";
}

// What PlayerData needs of SaveManager, which offers it: `singleton<长期档案>(*this)`, null where there is none.
//
// A write is over when it returns, and may cost a frame: write at events, not in every frame. When it fails, nothing
// has changed, neither on disk nor in what is read here; so write first, and tell others only after a success.
class 长期档案 {
public:
	static constexpr std::int64_t 每日宝箱上限 = 3;
	static constexpr std::int64_t 每日奇迹宝石上限 = 5;

	virtual ~长期档案() = default;

	// As it is now. The next write changes what is read here, so copy what must outlast it.
	virtual const 长期玩家数据& 获取长期玩家数据() const = 0;
	virtual 操作结果 保存长期玩家数据(const 长期玩家数据改动& 改动) = 0;
	操作结果 保存圣女祈福冷却(std::int64_t 剩余秒数) {
		长期玩家数据改动 改动;
		改动.圣女祈福冷却剩余秒数 = 剩余秒数;
		return 保存长期玩家数据(改动);
	}

	virtual Id 获取本次进入模式() const = 0;
	bool 正在恢复本局() const { return 获取本次进入模式() == 进入模式::恢复; } // nothing that changes then is news
	virtual std::string 获取当前对局标识() const = 0;                          // empty where there is no run
};
