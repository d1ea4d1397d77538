#pragma once
#include "engine/core/record.h"
#include "engine/tree/canvas_node.h"

class Camera;
class Sprite;

// Returns the nearest camera that is a sibling of the node or of one of its ancestors. For scenery this is the camera
// of the battle.
Camera* 查找战斗相机(const Node& 节点);
// How much of the world's width a camera shows, in px.
double 可见世界宽度(const Camera& 相机);
double 精灵宽度(const Sprite& 精灵);

// The visible range of x in a node's own coordinates, with a margin on both sides.
struct 条带视野 {
	double 左 = 0, 右 = 0;
	条带视野(const Camera& 相机, const CanvasNode& 节点, double 缓冲距离);
};

// Tiles that stand side by side and cover the view wherever the camera is. Copies make the row longer than the view,
// and a tile that has left the view on one side moves to the other end of the row. All tiles are as wide as the first
// one.
class 循环条带 {
public:
	循环条带() = default;
	// The tiles that the scene has placed, all with one parent.
	循环条带(std::vector<Node2D*> 放好的块, double 块宽);

	// The width of all placed tiles together.
	double 一份宽度() const { return _一份宽度; }
	// Adds copies of the placed tiles on both sides. Afterwards the row has at least `最少份数` times as many tiles as
	// before. Copies get the mark `标记`.
	void 铺开(int 最少份数, Key<bool> 标记);
	// Removes the copies and puts the placed tiles back to where the scene had them.
	void 收回();

	CanvasNode* 父节点() const;
	template <class Call> void 每一块(Call call) const {
		for (auto& 一块 : _块)
			if (auto 节点 = 一块.节点.alive()) call(*节点);
	}
	// Moves tiles so that the row covers the view, and calls `已换位` for each tile that has moved. Very cheap while
	// the row covers the view anyway.
	template <class Call> void 环绕(const 条带视野& 视野, Call 已换位) {
		if (视野.左 >= _左端 && 视野.右 <= _右端) return;
		for (auto& 一块 : _块)
			if (移近(一块, (视野.左 + 视野.右) / 2)) 已换位(*一块.节点);
		记录两端();
	}
	void 环绕(const 条带视野& 视野) {
		环绕(视野, [](Node2D&) {});
	}

private:
	struct 块 {
		Ref<Node2D> 节点;
		Vec2 原位;
		bool 是副本 = false;
	};
	bool 移近(const 块& 一块, double 中心) const;
	void 记录两端();

	std::vector<块> _块; // ordered by x, as they were laid out
	double _块宽 = 0, _一份宽度 = 0, _总宽 = 0;
	double _左端 = 0, _右端 = 0;
};
