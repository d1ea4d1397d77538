#pragma once
#include "engine/sound/recipe.h"

// What one sound id plays, and how. 声音表 has an entry for each id of the game.
class SoundEntry : public Resource {
public:
	// The sound and its variants, each once.
	std::vector<Res<Sound>> 获取可用音频列表() const;

	Res<Sound> 音频;
	std::vector<Res<Sound>> 随机变体文件; // each as likely as the sound itself
	double 默认音量分贝 = 0;
	// 0.1: a pitch between 0.9 and 1.1 times the normal one. For calls that give no range themselves.
	double 默认随机音高范围 = 0;
	int 空间并发上限 = 0; // how many may sound in the world at once; 0: any number

	FIELDS(SoundEntry, Resource, 音频, 随机变体文件, 默认音量分贝, 默认随机音高范围, 空间并发上限)
};
