#pragma once
#include "engine/core/object.h"

// Videos that the player watches for a reward.
class 激励广告 {
public:
	using 领奖 = std::function<bool()>; // answers whether the player has got it
	using 回调 = std::function<void()>;

	virtual ~激励广告() = default;
	// Can there be any at all, on this device and with these settings?
	virtual bool 是否可用() = 0;
	// False when no video can be had; otherwise one of the two callbacks is called later, once. Neither is called when
	// the requester has gone before its video begins, or when it already waits for a video: then only its first request
	// is answered. A video that was watched is always paid: `奖励回调` may come after the requester has gone, and must
	// not use it.
	bool 请求播放激励广告(Object& 请求者, 领奖 奖励回调, 回调 失败回调 = {}) {
		const Ref 谁(请求者);
		return 排队({谁, std::move(奖励回调), [谁, 失败回调 = std::move(失败回调)] {
			             if (谁.alive() && 失败回调) 失败回调();
		             }});
	}

protected:
	struct 请求 {
		Ref<Object> 请求者; // if it has gone before its turn, the request is dropped
		领奖 奖励回调;
		回调 失败回调;
	};
	virtual bool 排队(请求 新的) = 0;
};
