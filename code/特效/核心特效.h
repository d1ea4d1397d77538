#pragma once

// The interface of effect scenes that are shown while a core's effect runs; the scene's root implements it.
class 核心特效 {
public:
	virtual ~核心特效() = default;
	// The effect fades and frees itself. Further calls do nothing.
	virtual void 结束核心特效() = 0;
};
