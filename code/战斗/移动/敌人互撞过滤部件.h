#pragma once
#include "code/战斗/移动/移动部件.h"
#include "engine/core/object.h"

// Two enemies collide only if the mask of each contains the layer of the other. If only one mask does, both still pass
// through each other.
class 敌人互撞过滤部件 : public 移动部件 {
public:
	using 移动部件::移动部件;
	bool 双向许可(const MovingBody& 目标) const;
	// Calls 刷新 at the end of the frame, once for any number of requests.
	void 请求刷新();
	void 刷新();
	// Requests a refresh if the fighter's layer or mask has changed.
	void 检查层();
	void 移除全部();

private:
	void 设置例外(MovingBody& 目标, bool 忽略);
	void 解除(MovingBody& 对方); // removes the exception from both bodies
	static 敌人互撞过滤部件* 属于(const MovingBody& 对方);

	std::unordered_map<ObjectId, Ref<MovingBody>> _例外; // only the exceptions made here; the body may have others
	std::uint32_t _层 = 0, _遮罩 = 0;
	bool _已排队 = false;
};
