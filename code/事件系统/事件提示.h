#pragma once
#include "engine/core/object.h"
#include "engine/time/tween.h"

class EncounterEventResource;
class Event_system;
class Label;

// The banner at the top of the screen that names the present event, and the line that a hero says when it begins.
class 事件提示 {
public:
	explicit 事件提示(Event_system& 系统) : _系统(系统) {}

	void 显示(const std::string& 文本);     // for a moment; replaces the present text
	void 持续显示(const std::string& 文本); // until the next text or 立即隐藏
	void 立即隐藏();
	void 让位(bool 是否); // true: hides the banner and pauses its timer; false: shows it again
	void 尝试播放寒暄(const EncounterEventResource& 事件资源);

private:
	Tween 浮现(const std::string& 文本);
	Label& 准备标签();

	Event_system& _系统;
	Ref<Label> _标签;
	Tween _补间;
};
