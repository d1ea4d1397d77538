#pragma once
#include "code/save_system/长期玩家数据.h"
#include "code/核心/操作结果.h"

// How the battle scene begins. An empty id means that there is no run to play.
namespace 进入模式 {
inline constexpr Id 新局 = "new", 恢复 = "restore", 进行中 = "active";
}

// The part of SaveManager that PlayerData needs: `singleton<长期档案>(*this)`, which may be null.
//
// A write is finished when the function returns. It may take as long as a frame, so don't write in every frame. A
// failed write changes nothing, neither on disk nor in memory. So write first, and send signals only after a success.
class 长期档案 {
public:
	static constexpr std::int64_t 每日宝箱上限 = 3;
	static constexpr std::int64_t 每日奇迹宝石上限 = 5;

	virtual ~长期档案() = default;

	// The present state. The next write changes this object, so copy the values that you need for longer.
	virtual const 长期玩家数据& 获取长期玩家数据() const = 0;
	virtual 操作结果 保存长期玩家数据(const 长期玩家数据改动& 改动) = 0;
	操作结果 保存圣女祈福冷却(std::int64_t 剩余秒数) {
		长期玩家数据改动 改动;
		改动.圣女祈福冷却剩余秒数 = 剩余秒数;
		return 保存长期玩家数据(改动);
	}

	virtual Id 获取本次进入模式() const = 0;
	// True while a checkpoint is being loaded. Changes then only bring back an old state: don't announce them to the
	// player.
	bool 正在恢复本局() const { return 获取本次进入模式() == 进入模式::恢复; }
	virtual std::string 获取当前对局标识() const = 0; // empty if there is no run
};
