#pragma once
#include "engine/time/signal.h"

// The plug-in that shows advertisements, a node directly below the tree's root. It exists on phones only.
class 广告桥接 {
public:
	virtual ~广告桥接() = default;
	// The text is a code, sometimes followed by a comma and details. Loading ends with 200 (loaded) or 500 (failed). A
	// video sends 201 when it is shown, 205 when the reward is earned, 206 when it is tapped, and at its end 202
	// (closed) or 204 (failed).
	Signal<const std::string&> 回调;

	// Each of these functions returns whether its operation has begun.
	virtual bool 初始化(const std::string& 应用ID, const std::string& 应用Key) = 0;
	virtual bool 加载激励视频(const std::string& 广告位ID) = 0;
	virtual bool 播放激励视频() = 0;
};
