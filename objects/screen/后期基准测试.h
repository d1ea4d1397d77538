#pragma once
#include "engine/time/task.h"
#include "objects/screen/性能采样.h"

class 后期性能模拟场景;

// Measures six phases: the first has only the warrior, the last has both heroes with all skills and items against the
// legion. Each phase runs for a while before it is measured.
class 后期基准测试 : public Node {
public:
	void ready() override;
	FIELDS(后期基准测试, Node)

private:
	后期性能模拟场景& 模拟() const;
	Task<> 运行();
	Task<> 采样阶段(std::string 名称, double 预热秒数, double 采样秒数);
	Task<> 采样无遮挡阶段(std::string 名称, double 预热秒数, double 采样秒数);
	Task<bool> 启动后期军团();
	void 清理上阶段黑烟();
	void 完成();

	std::vector<阶段结果> _阶段报告;
};
