#pragma once
#include "code/战斗/移动/移动部件.h"
#include "engine/core/id.h"
#include "engine/core/math.h"
#include "engine/core/object.h"

class Node2D;

// A dash on a straight line to a place, in a given time, up to the first thing in the way. Nothing else moves the
// fighter meanwhile, not even gravity.
class 特殊位移部件 : public 移动部件 {
public:
	using 移动部件::移动部件;
	using 回调 = std::function<void()>;

	void 开始(Id 来源, double 目标X, double 持续时间, 回调 完成, 回调 取消, bool 保持朝向, Node2D* 碰撞完成目标);
	void 取消() { 结束(_取消回调); }
	void 改变目标(double 目标X, Node2D* 碰撞完成目标);
	bool 进行中() const { return !_来源.empty(); }
	Id 来源() const { return _来源; }
	void 推进(double delta);

private:
	void 结束(回调& 要调用的);
	bool 是碰撞目标(const Node2D& 碰到的) const;

	Id _来源; // the id of the skill that dashes; empty if no dash is under way
	double _起点X = 0, _目标X = 0, _持续时间 = 0, _经过时间 = 0;
	回调 _完成回调, _取消回调;
	Ref<Node2D> _碰撞完成目标;
};
