#pragma once

// What a scene offers at its root if it is shown for as long as a core is at work.
class 核心特效 {
public:
	virtual ~核心特效() = default;
	// It fades and leaves. Asked again, it does no harm.
	virtual void 结束核心特效() = 0;
};
