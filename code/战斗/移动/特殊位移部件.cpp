#include "code/战斗/移动/移动部件组.h"

void 特殊位移部件::开始(Id 来源, double 目标X, double 持续时间, 回调 完成, 回调 取消的, bool 保持朝向,
                        Node2D* 碰撞完成目标) {
	if (进行中()) 取消();
	_来源 = 来源;
	_起点X = 身体().world_position().x;
	_持续时间 = std::max(持续时间, 0.001);
	_经过时间 = 0;
	_完成回调 = std::move(完成);
	_取消回调 = std::move(取消的);
	改变目标(目标X, 碰撞完成目标);
	if (!保持朝向) 节点().设置朝向符号(目标X - _起点X);
	_全部.击退.清除();
	_全部.跳击.结束();
	身体().velocity = {};
	_全部.走路摇晃.停止();
}

void 特殊位移部件::改变目标(double 目标X, Node2D* 碰撞完成目标) {
	_目标X = 目标X;
	_碰撞完成目标 = 碰撞完成目标;
}

void 特殊位移部件::推进(double delta) {
	if (_全部.被锁定()) return 取消();
	_经过时间 = std::min(_经过时间 + delta, _持续时间);
	double 进度 = _经过时间 / _持续时间;
	double 路程 = lerp(_起点X, _目标X, 进度) - 身体().world_position().x;
	if (!approximately_equal(路程, 0))
		if (auto 碰撞 = 身体().move_until_contact({路程, 0}))
			return 碰撞->who && 是碰撞目标(*碰撞->who) ? 结束(_完成回调) : 取消();
	身体().velocity = {};
	if (进度 >= 1) 结束(_完成回调);
}

// True if `碰到的` belongs to the target of the dash. The target may be a fighter's body while the dash has touched his
// hurt box, or the other way round.
bool 特殊位移部件::是碰撞目标(const Node2D& 碰到的) const {
	auto 目标 = _碰撞完成目标.get();
	return 目标 && (目标 == &碰到的 || 目标->is_ancestor_of(碰到的) || 碰到的.is_ancestor_of(*目标));
}

void 特殊位移部件::结束(回调& 要调用的) {
	auto 调用 = std::move(要调用的);
	_来源 = {};
	_完成回调 = _取消回调 = nullptr;
	_碰撞完成目标 = nullptr;
	身体().velocity.x = 0;
	if (调用) 节点().defer(std::move(调用));
}
