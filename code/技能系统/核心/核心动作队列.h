#pragma once
#include "engine/core/object.h"

class AnimationPlayer;
class CoreController;
class SkillReleaseNode;

// A move of the hero that the effect of his core wants before it strikes: a clip of his skills' player, which calls
// back at its blow. One waits at most, until he is free, while another may play. Casts wait until it is over, and
// neither a hit nor a stun breaks it off, since the energy is spent by then.
class 核心动作队列 {
public:
	explicit 核心动作队列(CoreController& 控制器) : _控制器(控制器) {}

	// False, and nothing happens, while another one waits.
	bool 请求(Id 动画名, std::function<void()> 提交回调, std::function<void()> 取消回调);
	bool 取消待执行();       // false when there is none, or while one plays
	void 提交(int 动作令牌); // the clip's blow
	void 全部取消();
	void 计时();
	Id 名称() const; // of the one that plays, else of the one that waits; empty without any

private:
	struct 动作 {
		int 令牌 = 0; // 0: none
		Id 动画名;
		std::function<void()> 提交回调, 取消回调; // empty once one of them was called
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
