#pragma once
#include "engine/std.h"

class Files;

// The ids and keys by which other companies' services know this game. They are no part of the game: they come from the
// environment (TAPTAP_CLIENT_ID=…) or, with the same names, from platform.json in the player's data folder. A service
// whose entry is empty stays off. Never log them.
struct 平台凭据 {
	std::string TAPTAP_CLIENT_ID, TAPTAP_CLIENT_TOKEN;
	std::string UMENG_APPKEY;
	std::string ADUP_APP_ID, ADUP_APP_KEY, ADUP_PLACEMENT_ID;

	static 平台凭据 读取(const Files& 文件);
	bool 有TapTap() const { return !TAPTAP_CLIENT_ID.empty() && !TAPTAP_CLIENT_TOKEN.empty(); }
	// Hides these keys in a text that a service has sent. Use it before the text goes to the log or the player.
	std::string 遮去(std::string 文本) const;
};
