#pragma once
#include "code/战场/循环条带.h"
#include "engine/time/task.h"

class StaticBody;

// Implemented by scenery that can lay out its strips again.
class 循环背景 {
public:
	virtual ~循环背景() = default;
	virtual void 请求刷新背景循环(int 延迟帧数 = 2) = 0;
};

// Lets the few pieces of scenery in a scene cover an endless world: boards behind the fighters, grass in front of them,
// and the ground on which they stand. The row of decor in front has a component of its own (前景层).
class 循环场景 : public Node2D, public 循环背景 {
public:
	void 请求刷新背景循环(int 延迟帧数 = 2) override;

	// If these are empty, they are searched for in the scene.
	Ref<Camera> 目标相机;
	Ref<Node2D> 背景层, 前景层;
	Ref<StaticBody> 地面节点;
	// Tiles whose names begin with the same prefix form one strip. Each piece listed in 背景整幅节点名 is a strip of
	// its own.
	std::vector<Id> 背景循环前缀{"背景板", "天空板"}, 背景整幅节点名{"天空顶", "地底"}, 前景循环前缀{"草地"};
	std::string 前景循环节点路径 = "草地节点"; // path from the foreground; empty: the foreground itself
	int 单节点最少循环块数 = 3;
	double 回收缓冲距离 = 160;   // px; margin beyond each side of the view
	double 额外视口覆盖倍数 = 1; // minimum width of a strip, in widths of the view; set more if players can zoom out
	bool 输出调试日志 = false;

	void enter() override;
	void exit() override;
	void ready() override;
	void frame(double delta) override;
	FIELDS(循环场景, Node2D, 目标相机, 背景层, 前景层, 地面节点, 背景循环前缀, 背景整幅节点名, 前景循环前缀,
	       前景循环节点路径, 单节点最少循环块数, 回收缓冲距离, 额外视口覆盖倍数, 输出调试日志)

private:
	Task<> 稍后重建(int 延迟帧数);
	void 重建();
	void 登记条带(Node2D* 父节点, Id 名称, bool 是前缀, const char* 标签);
	void 登记地面();
	int 最少份数(double 一份宽度, int 块数) const;
	void 环绕();
	void 记录(const std::string& 内容) const;

	std::vector<循环条带> _循环图层列表;
	循环条带 _地面循环数据;
	RoutineToken _重建请求; // token of the latest request, which cancels earlier ones
};
