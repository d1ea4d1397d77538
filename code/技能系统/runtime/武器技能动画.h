#pragma once
#include "engine/core/object.h"

class AnimationPlayer;
class SkillCaster;
class SkillContext;
class SkillData;
class SkillInstance;
class SkillReleaseNode;

// The clip of a cast: it strikes at its moment, through the hero's release node. Also what happens when it is broken
// off, and the follow-ups that strike again within the same cast.
class 武器技能动画 {
public:
	explicit 武器技能动画(SkillCaster& 释放器) : _释放器(释放器) {}

	// False where there is no clip for it; then its effects begin at once.
	bool 开始(int cast_uid, bool 是否追加释放);
	// Somebody else may have stopped the clip, or played another one. Then the cast, which is paid for, takes effect a
	// moment later without it.
	void 检查(double delta = 0);
	void 计时(double delta);
	void 中断();                          // the clip, the second try and all follow-ups: nothing strikes any more
	void 放弃(const SkillInstance& 实例); // the same for one skill only; what has not struck yet costs nothing
	void 取消职业技能动作();              // the encounter is over; what has not been shot yet costs nothing
	void 退还未生效();                    // what has not struck yet has cost nothing; to be broken off next

	int 等待中的施法() const { return _等待.cast_uid; } // 0: no clip plays
	double 最长等待() const { return _等待.最长; }      // seconds from its start
	bool 有待追加() const;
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
	bool 可以重试(int cast_uid) const;
	void 开始追加(int cast_uid);

	SkillCaster& _释放器;
	等待 _等待;
	int _重试施法 = 0;
	double _重试剩余 = 0;
};
