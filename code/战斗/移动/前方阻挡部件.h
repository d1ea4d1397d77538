#pragma once
#include "code/战斗/移动/移动部件.h"
#include "engine/core/math.h"
#include "engine/core/object.h"

class Node2D;

// Stops a fighter with the role WARRIOR in front of an opponent. A hit disables the opponent's hurt box for a moment,
// so that the ray doesn't find him. The fighter must not run on meanwhile, so he remembers an opponent with the same
// role.
class 前方阻挡部件 : public 移动部件 {
public:
	using 移动部件::移动部件;
	bool 应停下();
	void 忘记();
	void 倒计时(double delta);

	// True while a remembered opponent blocks the way, and for a moment afterwards.
	bool 保持静止() const { return _静止保持 > 0 && 是战士(); }
	// True while the fighter still sways as if he walked: as long as 保持静止, and a little longer.
	bool 保持摇晃() const { return _摇晃保持 > 0 && 是战士(); }

private:
	bool 是战士() const;
	double 间距() const; // px to the remembered opponent, > 0 ahead
	// True if a hero should walk after an opponent who was pushed away from him. He walks until the distance is the
	// same as before, so that his next swing reaches the opponent.
	bool 应追上() const;
	bool 仍被挡住();
	void 记住(Node2D& 角色);
	void 延长静止();

	Ref<Node2D> _阻挡者;
	Ref<BasicMoveNode> _阻挡者移动;
	Vec2 _记录位置;
	double _看见间距 = 0;                               // `间距` when the opponent was last seen
	double _未见期限 = 0;                               // seconds until an opponent who is out of sight is forgotten
	double _释放缓冲 = 0, _静止保持 = 0, _摇晃保持 = 0; // seconds left
};
