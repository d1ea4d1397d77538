#pragma once
#include "engine/sound/player.h"

// Plays every sound of the game by its id, and the music of a battle. Players come from two pools and are taken back
// from the oldest sound when all are busy.
class SoundManager : public Node {
public:
	// --- Effects. Who stops a sound later keeps a Ref to the player; everybody else ignores the answer, which is null
	// when nothing was played.
	SoundNode* play_sfx(Id 音效标识, double 附加音量分贝 = 0, double 随机音高范围 = 0, int 最小间隔毫秒 = 0);
	SoundNode2D* play_sfx_at(Id 音效标识, Vec2 世界坐标, double 附加音量分贝 = 0, double 随机音高范围 = 0,
	                         int 最小间隔毫秒 = 0);
	// Follows a node and ends with it.
	SoundNode2D* play_sfx_attached(Id 音效标识, Node2D& 归属节点, bool 是否循环 = false, double 附加音量分贝 = 0,
	                               double 随机音高范围 = 0);
	void stop_sfx_player(Node* player, double 淡出时间 = 0);
	void play_主角色死亡音效(Vec2 世界坐标, double 附加音量分贝 = 0, double 随机音高范围 = 0, int 最小间隔毫秒 = 200);
	void play_主角色复活音效(Vec2 世界坐标, double 附加音量分贝 = 0, double 随机音高范围 = 0, int 最小间隔毫秒 = 100);
	void play_广告成功返回音效();
	void play_通用按钮音效(double 附加音量分贝 = -4);

	// --- Music
	void 进入战斗场景();
	void 退出战斗场景();
	bool play_bgm(Id 音乐标识, double 淡入淡出时间 = -1, double 目标音量分贝 = 0);
	void stop_bgm(double 淡出时间 = -1);
	Id 获取当前背景音乐标识() const;

	FIELDS(SoundManager, Node)
};
