#pragma once
#include "engine/core/object.h"

class Body;
class HurtBox;

// Lets a fighter leap into an opponent or over him: until 结束 the two pass through each other. They can collide again
// only when they no longer overlap; otherwise the physics would hurl them away from each other.
class 穿过对手 {
public:
	explicit 穿过对手(Body& 自己) : _自己(自己) {}

	void 开始(const HurtBox* 对方受击区域); // does nothing while the fighter already passes through another opponent
	void 结束();                            // takes effect as soon as the two no longer overlap
	void 更新();                            // call in each fixed step, even when the fighter is dead
	// Makes the two collide again even while they overlap. If `恢复遮罩` is true, the fighter also gets back the mask
	// that he had before. Pass false for a corpse: it must keep the mask that `禁用身体碰撞` has set.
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
