#pragma once
#include "code/站点/站点根节点.h"
#include "engine/time/task.h"

class StationCombinationData;

// A station that is built from several things (a camp, a shop or a forge) or from a single one, such as a core altar.
// One of these things contains the controller.
class StationRuntimeRoot : public 站点根节点 {
public:
	站点控制器* 获取控制器() const override { return _控制器.get(); }

	Res<StationCombinationData> 组合资源;
	std::function<void(站点控制器&)> 配置控制器; // called before the controller enters the world; may be empty
	double 距离回收检测间隔 = 0.25;              // seconds

	void ready() override;
	FIELDS(StationRuntimeRoot, 站点根节点, 组合资源, 距离回收检测间隔)

protected:
	virtual void 离场() { free_later(); } // called when the party has left the station behind

private:
	void 生成组合();
	Task<> 等待远离();

	Ref<站点控制器> _控制器;
};
