#pragma once
#include "code/核心/操作结果.h"
#include "engine/core/resource.h"
#include "engine/time/signal.h"

class CoreData;

// The hero whose turn it is at a core altar, and the cores to choose from.
struct 核心祭坛状态 {
	std::string role_name;
	std::vector<Res<CoreData>> candidates; // at least one
	bool waiting_close = false;            // all heroes have chosen; the altar waits for the panel to close
};

struct 核心确认结果 : 操作结果 {
	bool finished = false; // all heroes have chosen
};

// A core altar, as its panel sees it. The heroes choose their cores in this panel. The altar's 站点控制器 opens the
// panel.
class 核心祭坛 {
public:
	virtual ~核心祭坛() = default;
	// Emitted when the next hero's turn begins, when the last hero has chosen, and right after 请求打开界面.
	Signal<const 核心祭坛状态&> 核心选择状态变化;
	virtual 核心祭坛状态 获取界面状态() const = 0;
	virtual 核心确认结果 尝试确认核心(const Res<CoreData>& 核心) = 0; // for the hero whose turn it is
	virtual void 确认核心界面已关闭() = 0;                            // ends the station if all heroes have chosen
};
