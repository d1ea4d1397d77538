#pragma once
#include "engine/data/resources.h"

// Loads resources for the loading page. Tests replace it by one that never finishes.
class 资源来源 {
public:
	virtual ~资源来源() = default;
	virtual void request(Id 路径) = 0;
	virtual LoadState state(Id 路径) const = 0; // returns Loading as long as the resource may still come
	virtual double fraction(Id 路径) const = 0;
};

// Everything that one change of scenes loads in the background. A resource that makes no progress for too long is given
// up, so that it can't hold up the loading page forever.
class 后台加载 {
public:
	后台加载(资源来源& 来源, const std::vector<Id>& 路径列表);

	// Call this regularly with the seconds since the last call. True when every resource is loaded or given up.
	bool 推进(double 秒, double 停滞超时秒);
	void 放弃其余();
	// From 0 to 1; what was given up counts as loaded.
	double 进度() const;
	std::vector<Id> 停滞列表() const;

private:
	struct 项 {
		Id 路径;
		double 最高进度 = -1, 停滞秒 = 0;
		bool 停滞 = false;
	};
	bool 已结束(const 项& 一个) const { return 一个.停滞 || _来源.state(一个.路径) != LoadState::Loading; }

	资源来源& _来源;
	std::vector<项> _列表;
};
