/*
 * Keeps a record for each requested id, with its table entry, its sounds and its warning flags. 查找
 * creates the record and loads the entry; 选取音频 fills the list of sounds later, when it first needs
 * one.
 */
#include "code/audio/声音目录.h"
#include "engine/data/resources.h"
#include "engine/system/log.h"

namespace {
constexpr std::string_view 表 = "声音表/";

bool 是音乐(Id 标识) { return 标识.text().starts_with("BGM_"); }
}

声音目录::声音& 声音目录::查找(Id 标识) {
	// An `unordered_map` doesn't move its elements when it grows, so references to them survive
	// later insertions.
	auto [位置, 新] = _声音.try_emplace(标识);
	if (新) 读取条目(位置->second, 标识);
	return 位置->second;
}

// Leaves 运行时音频 and 上次播放 alone, so 刷新 keeps registered sounds and running intervals.
void 声音目录::读取条目(声音& 声音, Id 标识) {
	声音.标识 = 标识;
	声音.条目 = _资源.load<SoundEntry>(Id(std::string(表) + 标识.c_str()));
	声音.可用音频.clear();
	声音.已警告未知 = 声音.已警告缺失 = false;
}

Res<Sound> 声音目录::选取音频(声音& 声音) {
	if (声音.运行时音频) return 声音.运行时音频;
	if (声音.可用音频.empty()) {
		if (!声音.条目 && !std::exchange(声音.已警告未知, true))
			log_warning("[SoundManager] 声音表中没有这个标识：%s:%s", 是音乐(声音.标识) ? "BGM" : "SFX",
			            声音.标识.c_str());
		if (声音.标识.empty()) return nullptr;
		if (声音.条目) 声音.可用音频 = 声音.条目->获取可用音频列表();
	}
	if (!声音.可用音频.empty()) return 随机.one_of(声音.可用音频);
	if (!std::exchange(声音.已警告缺失, true))
		log_warning("[SoundManager] %s占位尚未填充：%s。请在声音表中给它的条目填写音频。本次安全跳过播放。",
		            是音乐(声音.标识) ? "背景音乐" : "音效", 声音.标识.c_str());
	return nullptr;
}

void 声音目录::注册运行时音频(Id 标识, Res<Sound> 音频) {
	if (标识.empty()) return;
	声音& 声音 = 查找(标识);
	声音.运行时音频 = std::move(音频);
	声音.可用音频.clear();
	声音.已警告缺失 = false;
}

void 声音目录::刷新() {
	for (auto& [标识, 声音] : _声音) 读取条目(声音, 标识);
}

std::vector<Id> 声音目录::列出(std::string_view 开头) const {
	std::vector<Id> 列表;
	for (Id 路径 : _资源.paths_in(表.substr(0, 表.size() - 1)))
		if (auto 标识 = 路径.text().substr(表.size()); 标识.starts_with(开头)) 列表.push_back(Id(标识));
	return 列表;
}
