#pragma once
#include "engine/core/id.h"

class SkillCaster;
class SkillContext;

// The clip of a cast: it strikes at its moment, through the hero's release node. Also what happens when it is broken
// off, and the follow-ups that strike again within the same cast.
class 武器技能动画 {
public:
	explicit 武器技能动画(SkillCaster& 释放器) : _释放器(释放器) {}

	// False where there is no clip for it; then its effects begin at once.
	bool 开始(int 槽, int cast_uid, bool 是否追加释放);
	void 计时(double delta); // notices a clip that was stopped, and tries once more
	void 中断();             // the clip, the second try and all follow-ups; nothing strikes any more
	void 取消职业技能动作();

	int 等待中的施法() const { return _等待中的施法; } // 0: no clip plays
	bool 有待追加() const;
	bool 请求追加(const SkillContext& context, int 最大追加次数);

private:
	SkillCaster& _释放器;
	int _等待中的施法 = 0;
};
