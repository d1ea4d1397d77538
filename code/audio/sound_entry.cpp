/*
 * Sets the ranges of a sound entry's fields and collects the sounds it can play.
 */
#include "code/audio/sound_entry.h"

DEFINE_FIELDS(SoundEntry, field_range("默认音量分贝", -60, 12), field_range("默认随机音高范围", 0, 0.95),
              field_range("空间并发上限", 0, 64))

std::vector<Res<Sound>> SoundEntry::获取可用音频列表() const {
	std::vector<Res<Sound>> 列表;
	if (音频) 列表.push_back(音频);
	// A repeated variant would otherwise be drawn more often than the others.
	for (auto& 变体 : 随机变体文件)
		if (变体 && std::ranges::find(列表, 变体) == 列表.end()) 列表.push_back(变体);
	return 列表;
}
