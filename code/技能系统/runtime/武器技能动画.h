#pragma once
#include "engine/core/object.h"

class AnimationPlayer;
class SkillCaster;
class SkillContext;
class SkillData;
class SkillInstance;
class SkillReleaseNode;

// Plays the animation clip of a cast, whose `take_effect` call applies the effects. Also handles clips that are broken
// off, and follow-up strikes within the same cast.
class 武器技能动画 {
public:
	explicit 武器技能动画(SkillCaster& 释放器) : _释放器(释放器) {}

	// False if the skill has no clip; the caller then applies the effects immediately.
	bool 开始(int cast_uid, bool 是否追加释放);
	// Notices when other code has stopped or replaced the clip. The cast is paid for, so after a short delay a retry
	// applies its effects without the clip.
	void 检查(double delta = 0);
	void 计时(double delta);
	// Cancels the clip, the retry and all follow-ups, without a refund.
	void 中断();
	// Cancels the clip, the retry and the follow-ups of this skill only. If its cast has had no effect yet, refunds it.
	void 放弃(const SkillInstance& 实例);
	// At the end of an encounter: cancels the ranger's clip, and refunds it if nothing was shot yet.
	void 取消职业技能动作();
	void 立即生效();   // the blow that he has paid for falls now
	void 退还未生效(); // refunds casts that have had no effect yet; call 中断 next

	int 等待中的施法() const { return _等待.cast_uid; } // 0: no clip is playing
	double 最长等待() const { return _等待.最长; }      // the clip is given up after this many seconds
	bool 有待追加() const { return !_待追加.empty(); }
	bool 请求追加(const SkillContext& context, int 最大追加次数);

private:
	struct 等待 {
		Ref<AnimationPlayer> 播放器;
		Ref<SkillReleaseNode> 释放节点;
		Id 动画名;
		int cast_uid = 0;
		double 已过 = 0, 最长 = 0;
	};
	AnimationPlayer* 选择播放器(const SkillData& 技能) const;
	void 动画结束(Id 动画名);
	void 结束等待(bool 正常结束);
	void 安排重试();
	void 重试();
	bool 可以重试(int cast_uid) const;
	void 开始追加(int cast_uid);

	SkillCaster& _释放器;
	等待 _等待;
	std::set<int> _待追加; // the numbers of the casts for which a follow-up is waiting
	int _重试施法 = 0;
	double _重试剩余 = 0;
};
