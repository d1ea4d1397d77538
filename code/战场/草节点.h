#pragma once
#include "engine/system/random.h"
#include "engine/tree/canvas_node.h"

class Camera;
class PackedScene;
class 草地基类;

// Grows tufts of grass on the ground ahead of the camera, at random distances. Tufts that the camera has left behind
// are removed and used again.
class 草节点 : public Node2D {
public:
	Ref<Camera> 目标相机; // if empty, it is searched for in the scene
	std::vector<Res<PackedScene>> 草体场景池;
	bool 启用草体形变 = true;
	double 总体密度 = 0.7;               // the chance that a step places a tuft
	double 最小间隔 = 10, 最大间隔 = 50; // px; the length of a step is random between them
	double 生成Y偏移 = 0, 草体缩放 = 3;
	double 循环缓冲距离 = 160; // px; margin beyond each side of the view
	std::int64_t 随机种子 = 0; // 0: a random seed

	void ready() override;
	void frame(double delta) override;
	FIELDS(草节点, Node2D, 目标相机, 草体场景池, 启用草体形变, 总体密度, 最小间隔, 最大间隔, 生成Y偏移, 草体缩放,
	       循环缓冲距离, 随机种子)

private:
	void 初始化覆盖();
	void 生成前方草体(double 右限);
	void 回收视野外草体(double 左限);
	草地基类* 取得草体();
	void 切换草体(草地基类& 草体, bool 启用) const;

	std::vector<Ref<草地基类>> _活动草体; // from left to right, as they were placed
	std::vector<Ref<草地基类>> _空闲草体; // tufts waiting to be used again; taken from the back
	double _生成游标X = 0, _上次生成X = 0;
	Random _随机数生成器;
	bool _已初始化 = false;
};
