#pragma once
#include "engine/tree/node.h"

// Shows the player a line of text that disappears by itself. Implemented by Game.
class 玩家提醒 {
public:
	virtual ~玩家提醒() = default;
	Signal<const std::string&> 消息提醒;
};

// Example: 提醒玩家(*this, "领取失败，请稍后重试"). Brackets in the text are markup.
inline void 提醒玩家(const Node& 节点, const std::string& 文本) {
	if (auto 提醒处 = singleton<玩家提醒>(节点)) 提醒处->消息提醒(文本);
}
// For texts with messages of other companies' services: brackets are shown as they are, and the game's keys are masked.
void 提醒原文(const Node& 节点, const std::string& 文本);
