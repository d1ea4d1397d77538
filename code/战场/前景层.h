#pragma once
#include "code/战场/循环条带.h"
#include "engine/system/random.h"

class Picture;

// Keeps a row of decor in front of the fighters, wherever the camera is. Each piece that moves to the other end of the
// row shows another picture there.
class 前景层 : public Node2D {
public:
	bool 启用前置点缀随机轮换 = true;
	// If these are empty, they are searched for in the scene.
	Ref<Node2D> 草地前置节点;
	Ref<Camera> 目标相机;
	std::string 前置点缀节点前缀 = "前置点缀板";
	double 前置点缀回收缓冲距离 = 160; // px; margin beyond each side of the view
	double 前置点缀覆盖倍数 = 3;       // width of the row, in widths of the view

	void enter() override;
	void ready() override;
	void frame(double delta) override;
	FIELDS(前景层, Node2D, 启用前置点缀随机轮换, 草地前置节点, 目标相机, 前置点缀节点前缀, 前置点缀回收缓冲距离,
	       前置点缀覆盖倍数)

private:
	void 初始化前置点缀轮换();
	int 最少份数() const;
	void 换上新纹理(Node2D& 槽位);
	Res<Picture> 获取下一张随机点缀纹理(const Res<Picture>& 当前);

	循环条带 _前置点缀槽位;
	std::vector<Res<Picture>> _点缀纹理池;     // the pictures that the placed pieces showed at first
	std::vector<Res<Picture>> _待用纹理轮换袋; // pictures still to be shown; taken from the back
	Random _随机数生成器;
};
