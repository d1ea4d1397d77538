#pragma once
#include "engine/time/signal.h"

// Tells the player something in a line that goes by itself. Game offers it:
//
//     if (auto 提醒 = singleton<玩家提醒>(*this)) 提醒->消息提醒("领取失败，请稍后重试");
class 玩家提醒 {
public:
	virtual ~玩家提醒() = default;
	Signal<const std::string&> 消息提醒;
};
