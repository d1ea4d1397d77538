#pragma once
#include "engine/core/record.h"
#include "engine/sound/player.h"

class 声音目录;
class 战斗音乐;
struct 设置配置;

// Plays all sounds of the game by id (声音表 maps ids to sounds), the music of a battle, and the clicks of buttons.
// Effects use two pools of players; when all players of a pool are busy, its first one is reused.
class SoundManager : public Node {
public:
	static constexpr double 静音分贝 = -60; // the volume at which fades end; a sound this quiet can't be heard

	SoundManager();
	~SoundManager() override;
	void ready() override;

	// --- Effects. Each function returns the sound's player, or null if nothing is played. To stop a sound later, keep
	// a Ref to its player. A pitch range of 0.1 plays the sound at 0.9 to 1.1 times its normal pitch; 0 uses the range
	// of the id's SoundEntry. Nothing is played if the same id was played less than 最小间隔毫秒 ago.
	SoundNode* play_sfx(Id 音效标识, double 附加音量分贝 = 0, double 随机音高范围 = 0, int 最小间隔毫秒 = 0);
	SoundNode2D* play_sfx_at(Id 音效标识, Vec2 世界坐标, double 附加音量分贝 = 0, double 随机音高范围 = 0,
	                         int 最小间隔毫秒 = 0);
	// The sound follows 归属节点 and stops when that node is freed.
	SoundNode2D* play_sfx_attached(Id 音效标识, Node2D& 归属节点, bool 是否循环 = false, double 附加音量分贝 = 0,
	                               double 随机音高范围 = 0);
	void stop_sfx_player(Node* player, double 淡出时间 = 0);
	void play_主角色死亡音效(Vec2 世界坐标, double 附加音量分贝 = 0, double 随机音高范围 = 0, int 最小间隔毫秒 = 200);
	void play_主角色复活音效(Vec2 世界坐标, double 附加音量分贝 = 0, double 随机音高范围 = 0, int 最小间隔毫秒 = 100);
	void play_广告成功返回音效();
	// For taps on things that aren't buttons. Buttons click by themselves.
	void play_通用按钮音效(double 附加音量分贝 = -4);

	// --- Music
	void 进入战斗场景();
	void 退出战斗场景();
	// A negative fade time means `默认背景音乐淡入淡出时间`. Returns whether the piece is playing now.
	bool play_bgm(Id 音乐标识, double 淡入淡出时间 = -1, double 目标音量分贝 = 0);
	void stop_bgm(double 淡出时间 = -1);
	Id 获取当前背景音乐标识() const;

	// --- Ids of sounds and music
	std::vector<Id> 获取P0音效标识() const;
	std::vector<Id> 获取P0背景音乐标识() const;
	// Makes the id play 音频流 instead of its sounds in 声音表; null undoes this.
	void 注册运行时音频(Id 音频标识, Res<Sound> 音频流);
	void 刷新音频缓存();

	// --- Settings. The sizes of the pools and the distance are read only once, in `ready`.
	int 普通音效池大小 = 20, 空间音效池大小 = 28;
	double 空间音效最大距离 = 1200; // in px; sounds from further away aren't heard
	double 默认背景音乐淡入淡出时间 = 0.8;
	double 曲间等待时间 = 8;       // seconds of silence between two pieces of music
	double 暂停音乐音量倍率 = 0.6; // factor of the music's volume in a pause
	// Factor of the music's volume during an event without a fight. It replaces 暂停音乐音量倍率 if the game is paused
	// in such an event.
	double 非战斗事件音乐音量倍率 = 0.8;
	double 状态音量过渡时间 = 0.35;

	FIELDS(SoundManager, Node, 普通音效池大小, 空间音效池大小, 空间音效最大距离, 默认背景音乐淡入淡出时间, 曲间等待时间,
	       暂停音乐音量倍率, 非战斗事件音乐音量倍率, 状态音量过渡时间)

private:
	template <class 播放器> class 池播放器;
	template <class 播放器> using 播放器池 = std::vector<Ref<池播放器<播放器>>>;
	template <class 播放器> 播放器* 取出播放器(const 播放器池<播放器>& 池, Id 音效标识);
	void 跟随音量设置(const 设置配置& 配置);

	std::unique_ptr<声音目录> _目录;
	播放器池<SoundNode> _普通音效播放器池;
	播放器池<SoundNode2D> _空间音效播放器池;
	Ref<战斗音乐> _音乐;
};

// Calls `play_sfx`, or does nothing if there is no SoundManager. Example: 播放音效(*this, "SFX_UI_CONFIRM").
inline void 播放音效(const Node& 节点, Id 音效标识, double 附加音量分贝 = 0, double 随机音高范围 = 0,
                     int 最小间隔毫秒 = 0) {
	if (auto 声音 = singleton<SoundManager>(节点)) 声音->play_sfx(音效标识, 附加音量分贝, 随机音高范围, 最小间隔毫秒);
}

// Like the function above, but the sound comes from a place in the world.
inline void 播放音效(const Node& 节点, Id 音效标识, Vec2 世界坐标, double 附加音量分贝 = 0, double 随机音高范围 = 0,
                     int 最小间隔毫秒 = 0) {
	if (auto 声音 = singleton<SoundManager>(节点))
		声音->play_sfx_at(音效标识, 世界坐标, 附加音量分贝, 随机音高范围, 最小间隔毫秒);
}

inline void 播放按钮音效(const Node& 节点) {
	if (auto 声音 = singleton<SoundManager>(节点)) 声音->play_通用按钮音效();
}

// If a node's store has this key with the value true, the node and all buttons below it make no clicks.
inline constexpr Key<bool> 按钮静音{"sound_manager_mute"};
