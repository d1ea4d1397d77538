#pragma once
#include "code/战斗/移动/移动部件.h"
#include "engine/core/math.h"
#include "engine/core/object.h"

class Node2D;

// Keeps a warrior behind whoever stands in his way. A warrior like himself he remembers: hurt boxes vanish for a moment
// after each hit, and he must not run on meanwhile.
class 前方阻挡部件 : public 移动部件 {
public:
	using 移动部件::移动部件;
	bool 应停下();
	void 忘记();
	void 倒计时(double delta);

	// He was held up by somebody whom he remembers, and stands a moment longer.
	bool 保持静止() const { return _静止保持 > 0 && 是战士(); }
	// His legs keep moving meanwhile, and a little longer.
	bool 保持摇晃() const { return _摇晃保持 > 0 && 是战士(); }

private:
	bool 是战士() const;
	double 间距() const; // how far he is ahead
	// A hero loses no swing because his opponent was pushed out of his reach: he steps after him at once, but no nearer
	// than he stood.
	bool 应追上() const;
	bool 仍被挡住();
	void 记住(Node2D& 角色);
	void 延长静止();

	Ref<Node2D> _阻挡者;
	Ref<BasicMoveNode> _阻挡者移动;
	Vec2 _记录位置;
	double _看见间距 = 0; // when he was last seen
	double _未见期限 = 0; // time left to see somebody again, or he has been pushed out of reach and must be followed
	double _释放缓冲 = 0, _静止保持 = 0, _摇晃保持 = 0; // seconds left
};
