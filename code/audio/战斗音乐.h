#pragma once
#include "engine/sound/player.h"
#include "engine/time/tween.h"

class EncounterEventResource;
class SoundManager;
class Timer;
class 声音目录;

// Plays the music of a battle. Each stage of a run has two pieces; they alternate, with a silence between them. A new
// piece begins only in a fight. During other events and in a pause, the music is quieter. All times here are real time:
// neither a pause nor the game's speed changes them.
class 战斗音乐 : public Node {
public:
	战斗音乐(const SoundManager& 设置, 声音目录& 目录) : _设置(设置), _目录(目录) {}
	void ready() override;
	void frame(double delta) override;

	void 进入战斗场景();
	void 退出战斗场景();
	bool 播放(Id 音乐标识, double 淡入淡出时间 = -1, double 目标音量分贝 = 0);
	void 停止(double 淡出时间 = -1);
	Id 获取当前标识() const { return _当前标识; }

private:
	enum class 事件状态 : std::uint8_t { 无, 战斗, 其他 };
	// Each of the two tracks plays one piece. While one piece fades into the next, both tracks are heard.
	struct 音轨 {
		Ref<SoundNode> 播放器;
		double 基础分贝 = 0; // volume of the track's piece, before a pause or an event lowers it
		Tween 渐变;
	};

	// --- Volume
	double 应用状态倍率(double 分贝) const;
	void 淡出并停止(音轨& 轨, double 时间);
	void 刷新状态音量();

	// --- The next piece
	void 曲终(int 轨);
	void 开始曲间等待();
	void 曲间等待结束();
	void 请求播放阶段音乐();
	void 播放下一首阶段音乐();
	Id 取下一首阶段音乐标识();
	void 清除播放进度();
	void 恢复后台中断的音乐();

	// --- Following the run
	void 设置当前音乐阶段(Id 阶段);
	void 同步事件音乐状态(const EncounterEventResource& 事件);
	void 事件开始(const EncounterEventResource& 事件);
	void 事件完成();

	const SoundManager& _设置;
	声音目录& _目录;
	std::array<音轨, 2> _音轨;
	音轨* _当前音轨 = nullptr;
	Id _当前标识;
	Ref<Timer> _曲间等待计时器;

	bool _处于战斗场景 = false, _上次暂停 = false;
	事件状态 _事件状态 = 事件状态::无;
	std::size_t _当前阶段 = 0;
	Id _上一首;                               // the piece that this battle has played most recently
	std::array<std::vector<Id>, 4> _待播队列; // the pieces still to play in each stage
	bool _下一首已就绪 = false;
};
