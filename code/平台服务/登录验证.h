#pragma once
#include "code/核心/操作结果.h"
#include "engine/time/signal.h"

// The player's account with the platform that sells the game, and whether he may play now. The service itself shows the
// player messages about the login.
class 登录验证 {
public:
	virtual ~登录验证() = default;
	Signal<bool, Id> 登录验证完成; // 成功, 原因; sent once for every check that has begun

	virtual bool 有平台() const = 0; // false without the platform's plug-in: then nobody can log in
	// Success means that the check has begun.
	virtual 操作结果 请求登录与验证() = 0;
	// The installed game's version as the platform reports it; empty if it doesn't.
	virtual std::string 获取版本名称() const = 0;
};
