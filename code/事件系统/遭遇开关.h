#pragma once

// Implemented by the root of a scene that has no run of its own: the main menu, or a test scene that starts single
// events.
class 遭遇开关 {
public:
	virtual ~遭遇开关() = default;
	virtual bool 是否禁用遭遇事件() const = 0;
};
