#pragma once
#include "code/战斗/移动/移动部件.h"
#include "engine/core/object.h"

// Keeps enemies from colliding one way only: those who do not both look for each other pass through each other.
class 敌人互撞过滤部件 : public 移动部件 {
public:
	using 移动部件::移动部件;
	bool 双向许可(const MovingBody& 目标) const;
	// At the end of the frame, once.
	void 请求刷新();
	void 刷新();
	// Does so when he has changed his layers.
	void 检查层();
	void 移除全部();

private:
	void 设置例外(MovingBody& 目标, bool 忽略);
	void 解除(MovingBody& 对方); // on both sides
	static 敌人互撞过滤部件* 属于(const MovingBody& 对方);

	std::unordered_map<ObjectId, Ref<MovingBody>> _例外; // those made here; others may have made more
	std::uint32_t _层 = 0, _遮罩 = 0;
	bool _已排队 = false;
};
