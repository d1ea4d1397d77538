#pragma once
#include "engine/core/object.h"

// Videos that the player watches for a reward.
class 激励广告 {
public:
	using 领奖 = std::function<bool()>; // returns whether the player has received the reward
	using 回调 = std::function<void()>;

	virtual ~激励广告() = default;
	// False if this device can't show videos, or if the settings in Game switch them off.
	virtual bool 是否可用() = 0;
	// False if no video is available. Otherwise one of the two callbacks is called later, once. Neither is called if
	// the requester is gone before its video begins, or if it already waits for a video from an earlier request. A
	// video that was watched is always paid. So `奖励回调` may be called when the requester is already gone, and must
	// not use the requester.
	bool 请求播放激励广告(Object& 请求者, 领奖 奖励回调, 回调 失败回调 = {}) {
		const Ref 谁(请求者);
		return 排队({谁, std::move(奖励回调), [谁, 失败回调 = std::move(失败回调)] {
			             if (谁.alive() && 失败回调) 失败回调();
		             }});
	}

protected:
	struct 请求 {
		Ref<Object> 请求者; // if the requester is gone before his turn, the request is dropped
		领奖 奖励回调;
		回调 失败回调;
	};
	virtual bool 排队(请求 新的) = 0;
};
