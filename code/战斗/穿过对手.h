#pragma once
#include "engine/core/object.h"

class Body;
class HurtBox;

// Lets a fighter leap into an opponent or over him: for that time the two pass through each other. They collide again
// as soon as they are apart, or they would be thrown out of each other.
class 穿过对手 {
public:
	explicit 穿过对手(Body& 自己) : _自己(自己) {}

	void 开始(const HurtBox* 对方受击区域); // nothing changes while there is one already
	void 结束();                            // as soon as they are apart
	void 更新();                            // in each fixed step, also of the dead
	// Whether they are apart or not. A corpse has a mask of its own and keeps it.
	void 立即结束(bool 恢复遮罩 = true);

private:
	bool 仍重叠() const;

	struct 对手 {
		Ref<Body> 身体;
		std::uint32_t 原遮罩;
		bool 等待分离 = false;
	};
	Body& _自己;
	std::optional<对手> _对手;
};
