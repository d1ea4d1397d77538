#pragma once
#include "engine/core/object.h"

class AnimationPlayer;
class CoreController;
class SkillReleaseNode;

// Plays clips of the hero for his core's effect, which strikes at the clip's blow. A requested clip waits until he is
// free; only one can wait. Casts are postponed until the clip ends. Neither hits nor stuns break the clip off, since
// the core's energy is already spent.
class 核心动作队列 {
public:
	explicit 核心动作队列(CoreController& 控制器) : _控制器(控制器) {}

	// False if another clip is waiting already; nothing happens then.
	bool 请求(Id 动画名, std::function<void()> 提交回调, std::function<void()> 取消回调);
	bool 取消待执行();       // false if no clip waits, or one is playing
	void 提交(int 动作令牌); // called at the clip's blow
	void 全部取消();
	void 计时();
	Id 名称() const; // the playing clip, else the waiting one; empty if there is neither

private:
	struct 动作 {
		int 令牌 = 0; // 0: none
		Id 动画名;
		std::function<void()> 提交回调, 取消回调; // when either of them is called, both are cleared
		void 提交();
		void 取消();
	};
	bool 进行中() const { return _当前.令牌 > 0; }
	void 尝试开始();
	void 开始(AnimationPlayer& 播放器, SkillReleaseNode& 释放节点);
	void 检查();
	void 动画结束();
	void 结束();
	void 锁定武器(bool 是否锁定);

	static constexpr int 最大令牌 = 2'147'483'640;
	CoreController& _控制器;
	int _令牌计数 = 0;
	动作 _待执行, _当前;
	Ref<AnimationPlayer> _播放器;
	Ref<SkillReleaseNode> _释放节点;
};
