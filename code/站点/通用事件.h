#pragma once
#include "engine/core/id.h"
#include "engine/time/signal.h"

struct 通用事件选项 {
	Id id;
	std::string title, description;
	std::string disabled_reason; // empty: it can be chosen
	bool 可选() const { return disabled_reason.empty(); }
};

// What the panel of a choice event shows.
struct 通用事件界面状态 {
	std::string title, body;
	std::string resource_hint; // the small line below; empty: none
	bool 有结果 = false;       // shows the result of the choice in place of the options
	std::vector<通用事件选项> options;
	Id selected_id;
	bool busy = false; // the panel ignores presses now
	std::string result_text;
	std::string confirm_text = "确认选择", continue_text = "继续";
};

// What the panel of a choice event needs of the event. The panel is opened through the event's 站点控制器.
class 通用事件 {
public:
	virtual ~通用事件() = default;
	Signal<const 通用事件界面状态&> 界面状态变化;
	virtual 通用事件界面状态 获取界面状态() const = 0;
	virtual void 选择选项(Id 选项) = 0; // the selected option again: none is selected
	virtual void 确认当前选项() = 0;
	virtual void 继续当前结果() = 0;
};
