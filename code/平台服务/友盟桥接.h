#pragma once
#include "engine/core/value.h"
#include "engine/time/signal.h"

// The analytics service's plug-in, a node directly below the tree's root. It exists on phones only.
class 友盟桥接 {
public:
	virtual ~友盟桥接() = default;
	Signal<bool, const std::string&> 启动结果; // result of 正式初始化: 是否成功, 原因

	virtual void 预初始化(const std::string& 应用Key, const std::string& 渠道) = 0;
	virtual void 正式初始化(const std::string& 应用Key, const std::string& 渠道) = 0;
	virtual void 上报事件(const std::string& 事件名, const Value::Dict& 参数) = 0;
	virtual void 上报数值事件(const std::string& 事件名, const Value::Dict& 参数, std::int64_t 数值) = 0;
	virtual void 页面开始(const std::string& 页面名) = 0;
	virtual void 页面结束(const std::string& 页面名) = 0;
	virtual void 登记用户(const std::string& 用户标识) = 0;
	virtual void 设置用户属性(const std::string& 属性名, const std::string& 属性值) = 0;
	virtual std::string 设备标识() const = 0;
};

// Implemented by services that must be notified of what players do with advertisements.
class 广告上报 {
public:
	virtual ~广告上报() = default;
	virtual void 上报广告展示() = 0;
	virtual void 上报广告点击() = 0;
};
