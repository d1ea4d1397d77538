#pragma once
#include "code/核心/操作结果.h"
#include "code/站点/站点控制器.h"
#include "engine/core/resource.h"

class CoreData;
class 主角色;

// Whose turn it is at a core altar, and what he can choose from.
struct 核心祭坛状态 {
	Ref<主角色> role;
	std::string role_name = "角色";
	int role_index = -1, role_count = 0; // of those who choose, from 0
	std::vector<Res<CoreData>> candidates;
	bool waiting_close = false; // the last one has chosen; the altar waits for the panel to close
	bool finished = false;
};

struct 核心确认结果 : 操作结果 {
	bool finished = false; // he was the last one
};

// What the panel in which heroes choose their cores needs of the altar. The panel is opened with a 站点控制器, which is
// one of these. 结束站点 ends it without a choice.
class 核心祭坛 : public 站点控制器 {
public:
	// The next hero's turn, or the last one has chosen; also right after the panel has been asked for.
	Signal<const 核心祭坛状态&> 核心选择状态变化;
	virtual 核心祭坛状态 获取界面状态() const = 0;
	virtual 核心确认结果 尝试确认核心(const Res<CoreData>& 核心) = 0; // for whose turn it is
	virtual void 确认核心界面已关闭() = 0;
};
