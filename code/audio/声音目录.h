#pragma once
#include "code/audio/sound_entry.h"
#include "engine/system/random.h"

class Resources;

// Finds the sounds of an id. Each id is looked up in the data once, when it is first played.
class 声音目录 {
public:
	struct 声音 {
		Id 标识;
		Res<SoundEntry> 条目;                 // null: the table has no entry for this id
		Res<Sound> 运行时音频;                // if set, played instead of the entry's sounds
		std::vector<Res<Sound>> 可用音频;     // the sounds of the entry
		std::optional<std::int64_t> 上次播放; // time in ms; only set by calls with a minimum interval
		bool 已警告未知 = false, 已警告缺失 = false;

		double 默认音量分贝() const { return 条目 ? 条目->默认音量分贝 : 0; }
	};

	explicit 声音目录(Resources& 资源) : _资源(资源) {}
	// Returns the sounds of an id. The reference stays valid.
	声音& 查找(Id 标识);
	// Picks one of the id's sounds at random. Null if the id has none, which is logged once.
	Res<Sound> 选取音频(声音& 声音);
	void 注册运行时音频(Id 标识, Res<Sound> 音频);
	void 刷新();
	// All ids in the table that begin with `开头`.
	std::vector<Id> 列出(std::string_view 开头) const;

	// A random generator that only sounds use, so that a fight draws the same random numbers with and without sound.
	Random 随机;

private:
	void 读取条目(声音& 声音, Id 标识);
	Resources& _资源;
	std::unordered_map<Id, 声音> _声音;
};
