#pragma once

// What the event driver needs of the miracle system, which offers it.
class 奇迹遭遇 {
public:
	virtual ~奇迹遭遇() = default;
	// The fight is over without an end: what its items would do then is left out.
	virtual void 取消当前遭遇() = 0;
};
