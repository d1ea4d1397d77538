#pragma once
#include "code/平台服务/平台凭据.h"
#include "code/平台服务/激励广告.h"
#include "engine/time/signal.h"
#include "engine/time/task.h"
#include "engine/tree/node.h"

class 广告桥接;

// Shows the player videos for rewards: one at a time, in the order of the requests. Each is loaded when its turn comes.
// Videos are only available on phones with the advertisement plug-in.
class AdUpService : public Node, public 激励广告 {
public:
	Signal<const std::string&> 激励广告回调; // every code from the plug-in, before this class handles it
	Signal<> 激励奖励可发放;                 // sent once for each video, before the requester's callback

	bool 是否可用() override;
	bool 是否忙碌() const { return _当前 || (_状态 != 状态::空闲 && _状态 != 状态::已加载); }

	// --- Videos without a requester pay nothing. A video that was loaded but not shown is kept for the next request.
	void 加载广告() { 加载(false); }
	void 播放广告();
	void 加载并播放广告() { 加载(true); }

	void enter() override;
	FIELDS(AdUpService, Node)

private:
	enum class 状态 : std::uint8_t { 空闲, 加载中, 已加载, 等待展示, 播放中 };

	bool 排队(请求 新的) override;
	bool 已在等(const Ref<Object>& 请求者) const;
	void 开始下一条();
	void 结束当前请求(); // calls the request's failure callback, unless the reward was granted

	void 加载(bool 随后播放);
	void 加载完成();
	void 加载失败(const std::string& 代码文本);
	void 播放();
	void 播放失败(const char* 原因);
	void 发奖();
	void 关闭();

	void 处理回调(const std::string& 原文);
	void 进入(状态 新的);
	Task<> 等待答复(double 秒数);
	广告桥接* 桥接();
	广告桥接* 已初始化的桥接(); // null: no videos are available

	std::optional<平台凭据> _凭据; // read when a plug-in was found
	bool _sdk已初始化 = false;
	状态 _状态 = 状态::空闲;
	RoutineToken _期限; // the time limit of the present step
	bool _加载后自动播放 = false;
	// Whether the player has received the reward of this video. Empty until the video has earned it.
	std::optional<bool> _已领取;
	std::optional<请求> _当前;
	std::deque<请求> _等待;
};
