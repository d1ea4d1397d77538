#pragma once
#include "engine/tree/node.h"

class SkillCaster;
class 核心控制器;

// The hero's child "技能释放节点". Animation clips of skills call its `take_effect` at the moment of the blow. The code
// that starts a clip sets beforehand what `take_effect` will do. Only the first call in a clip has an effect.
class SkillReleaseNode : public Node {
public:
	void 准备释放技能(SkillCaster& 技能释放器, int 施法编号, bool 是否追加释放 = false);
	void 准备释放核心动作(核心控制器& 核心, int 动作令牌);
	void 取消待释放技能() { _待释放 = {}; }
	bool 是否有待释放技能() const { return _待释放.释放器 != nullptr; }
	bool 是否有待释放核心动作() const { return _待释放.核心 != nullptr; }
	void take_effect();

	FIELDS(SkillReleaseNode, Node)

private:
	struct 待释放 {
		Ref<SkillCaster> 释放器;
		int 施法编号 = 0;
		bool 是否追加 = false;
		Ref<核心控制器> 核心;
		int 动作令牌 = 0;
	} _待释放;
};
