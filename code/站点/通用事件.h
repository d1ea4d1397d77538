#pragma once
#include "engine/core/id.h"
#include "engine/time/signal.h"

struct 通用事件选项 {
	Id id;
	std::string title, description;
	std::string disabled_reason; // empty: the option can be chosen
	bool 可选() const { return disabled_reason.empty(); }
};

// What the panel of a choice event shows.
struct 通用事件界面状态 {
	std::string title, body;
	std::string resource_hint; // the small line below the text; empty: none
	bool 有结果 = false;       // true: the panel shows the result of the choice instead of the options
	std::vector<通用事件选项> options;
	Id selected_id;
	bool busy = false; // true: the panel ignores presses
	std::string result_text;
	std::string confirm_text = "确认选择", continue_text = "继续";
};

// A choice event, as its panel sees it. The event's 站点控制器 opens the panel.
class 通用事件 {
public:
	virtual ~通用事件() = default;
	Signal<const 通用事件界面状态&> 界面状态变化;
	virtual 通用事件界面状态 获取界面状态() const = 0;
	virtual void 选择选项(Id 选项) = 0; // selecting the selected option again clears the selection
	virtual void 确认当前选项() = 0;
	virtual void 继续当前结果() = 0;
};
