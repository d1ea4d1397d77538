#pragma once

// Implemented by services that must be notified of each new run, such as the analytics service.
class 新局上报 {
public:
	virtual ~新局上报() = default;
	virtual void 上报新局开始() = 0;
};
