#pragma once
#include "engine/sound/recipe.h"

// What one sound id plays, and how. 声音表 has an entry for each id of the game.
class SoundEntry : public Resource {
public:
	// The sound and its variants, without duplicates.
	std::vector<Res<Sound>> 获取可用音频列表() const;

	Res<Sound> 音频;
	std::vector<Res<Sound>> 随机变体文件; // each play picks one of these or 音频, all equally likely
	double 默认音量分贝 = 0;
	// Pitch range for calls that give none themselves. 0.1: between 0.9 and 1.1 times the normal pitch.
	double 默认随机音高范围 = 0;
	int 空间并发上限 = 0; // how many copies of this sound may play in the world at the same time; 0: no limit

	FIELDS(SoundEntry, Resource, 音频, 随机变体文件, 默认音量分贝, 默认随机音高范围, 空间并发上限)
};
