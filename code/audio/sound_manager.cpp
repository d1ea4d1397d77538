/*
 * Turns sound ids into playing sounds. `ready` builds the catalogue, the two pools, the music node
 * and the click node, so it has to run before the play and music calls. A pooled play looks the id
 * up, checks the minimum interval, draws a sound, takes a player and starts it with the volume and
 * pitch of the call and the entry. Music calls go on to the music node, which shares the same
 * catalogue.
 */
#include "code/audio/sound_manager.h"
#include "code/audio/声音目录.h"
#include "code/audio/战斗音乐.h"
#include "code/audio/界面点击音.h"
#include "code/核心/game.h"
#include "engine/system/clock.h"
#include "engine/time/tween.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(SoundManager, field_range("普通音效池大小", 1, 64), field_range("空间音效池大小", 1, 64),
              field_range("空间音效最大距离", 100, 4000), field_range("默认背景音乐淡入淡出时间", 0, 5),
              field_range("曲间等待时间", 0, 30), field_range("暂停音乐音量倍率", 0, 1),
              field_range("非战斗事件音乐音量倍率", 0, 1), field_range("状态音量过渡时间", 0, 2))

namespace {
// What a pool adds to its players. `stop_sfx_player` also recognises a pooled player by this base,
// and stops it without freeing it.
struct 池成员 {
	virtual ~池成员() = default;
	Id 音效标识; // the sound that this player played last
	Tween 淡出;
};

// Refused calls don't record a time, so they don't prolong the wait. With an interval of 35 ms and
// calls at 0, 20 and 40 ms, the first and the third are allowed.
bool 允许本次播放(声音目录::声音& 声音, std::int64_t 现在, int 最小间隔毫秒) {
	if (最小间隔毫秒 <= 0) return true;
	if (声音.上次播放 && 现在 - *声音.上次播放 < 最小间隔毫秒) return false;
	声音.上次播放 = 现在;
	return true;
}

void 开始播放(SoundPlayer& 播放器, const 声音目录::声音& 声音, Res<Sound> 音频, double 附加音量分贝, double 音高范围,
              Random& 随机) {
	if (音高范围 <= 0 && 声音.条目) 音高范围 = 声音.条目->默认随机音高范围;
	// The limit of 0.95 keeps the lowest possible pitch at 0.05, above zero.
	音高范围 = std::clamp(音高范围, 0.0, 0.95);
	播放器.volume = 附加音量分贝 + 声音.默认音量分贝();
	播放器.pitch = 音高范围 > 0 ? 随机.real(1 - 音高范围, 1 + 音高范围) : 1;
	播放器.play(std::move(音频));
}
}

template <class 播放器> class SoundManager::池播放器 : public 播放器, public 池成员 {};

SoundManager::SoundManager() = default;
// Defined here, where 声音目录 is a complete type, because the `unique_ptr` must be able to delete it.
SoundManager::~SoundManager() = default;

void SoundManager::ready() {
	set_pause_mode(PauseMode::AlwaysRuns);
	_目录 = std::make_unique<声音目录>(tree()->resources());
	auto 建池 = [this]<class 播放器>(播放器池<播放器>& 池, int 大小, const char* 名称) {
		for (int i = 0; i < 大小; i++) 池.push_back(make_child<池播放器<播放器>>(Id(名称 + std::to_string(i))));
	};
	建池(_普通音效播放器池, 普通音效池大小, "SFXPlayer");
	建池(_空间音效播放器池, 空间音效池大小, "SFX2DPlayer");
	for (auto& 播放器 : _空间音效播放器池) {
		播放器->reach = 空间音效最大距离;
		播放器->set_visible(false); // nothing to draw
	}

	_音乐 = add(std::make_unique<战斗音乐>(*this, *_目录));
	add(std::make_unique<界面点击音>(*this));

	auto 游戏 = singleton<Game>(*this);
	if (!游戏) return;
	// The signal only tells of later changes, so the present settings are applied once below.
	游戏->设置配置变化.connect(*this, &SoundManager::跟随音量设置);
	跟随音量设置(游戏->获取设置配置());
}

void SoundManager::跟随音量设置(const 设置配置& 配置) {
	auto 设置 = [&](Id 总线, double 音量) {
		音量 = std::clamp(音量, 0.0, 1.0);
		tree()->sound().set_bus_volume(总线, linear_to_db(音量));
		// Zero has no finite value in decibels, so the bus is muted too. The threshold 0.0001 is
		// −80 dB.
		tree()->sound().set_bus_muted(总线, 音量 <= 0.0001);
	};
	设置("BGM", 配置.音乐音量);
	设置("SFX", 配置.音效音量);
}

// --- Effects

// Returns the first idle player. When all are busy, the first one of the pool is reused.
template <class 播放器> 播放器* SoundManager::取出播放器(const 播放器池<播放器>& 池, Id 音效标识) {
	auto 空闲 = std::ranges::find_if(池, [](auto& 成员) { return !成员->playing(); });
	// An empty pool has no front player, so the pool sizes must be at least 1.
	auto& 选中 = 空闲 != 池.end() ? **空闲 : *池.front();
	// A fade left from the previous sound would go on lowering the volume and then stop the new
	// sound.
	选中.淡出.stop();
	选中.音效标识 = 音效标识;
	return &选中;
}

SoundNode* SoundManager::play_sfx(Id 音效标识, double 附加音量分贝, double 随机音高范围, int 最小间隔毫秒) {
	auto& 声音 = _目录->查找(音效标识);
	if (!允许本次播放(声音, tree()->clock().milliseconds(), 最小间隔毫秒)) return nullptr;
	auto 音频 = _目录->选取音频(声音);
	if (!音频) return nullptr;
	auto 播放器 = 取出播放器(_普通音效播放器池, 音效标识);
	开始播放(*播放器, 声音, std::move(音频), 附加音量分贝, 随机音高范围, _目录->随机);
	return 播放器;
}

SoundNode2D* SoundManager::play_sfx_at(Id 音效标识, Vec2 世界坐标, double 附加音量分贝, double 随机音高范围,
                                       int 最小间隔毫秒) {
	auto& 声音 = _目录->查找(音效标识);
	if (!允许本次播放(声音, tree()->clock().milliseconds(), 最小间隔毫秒)) return nullptr;
	auto 音频 = _目录->选取音频(声音);
	if (!音频) return nullptr;
	if (int 上限 = 声音.条目 ? 声音.条目->空间并发上限 : 0; 上限 > 0) {
		// A player keeps its id after its sound has ended, so it must also be playing to count.
		// With a limit of 2 and two copies playing, a third call returns null. Attached sounds
		// aren't in the pool and don't count.
		auto 正在播放它 = [&](auto& 成员) { return 成员->音效标识 == 音效标识 && 成员->playing(); };
		if (std::ranges::count_if(_空间音效播放器池, 正在播放它) >= 上限) return nullptr;
	}
	auto 播放器 = 取出播放器(_空间音效播放器池, 音效标识);
	播放器->set_position(世界坐标);
	开始播放(*播放器, 声音, std::move(音频), 附加音量分贝, 随机音高范围, _目录->随机);
	return 播放器;
}

SoundNode2D* SoundManager::play_sfx_attached(Id 音效标识, Node2D& 归属节点, bool 是否循环, double 附加音量分贝,
                                             double 随机音高范围) {
	if (!归属节点.in_tree() || 归属节点.freeing()) return nullptr;
	auto& 声音 = _目录->查找(音效标识);
	auto 音频 = _目录->选取音频(声音);
	if (!音频) return nullptr;
	auto& 播放器 = 归属节点.make_child<SoundNode2D>(音效标识);
	播放器.reach = 空间音效最大距离;
	播放器.looping = 是否循环;
	// This player belongs to no pool, so nothing would reuse it once its sound has ended.
	播放器.finished.connect(播放器, &Node::free_later);
	开始播放(播放器, 声音, std::move(音频), 附加音量分贝, 随机音高范围, _目录->随机);
	return &播放器;
}

void SoundManager::stop_sfx_player(Node* player, double 淡出时间) {
	auto 播放器 = dynamic_cast<SoundPlayer*>(player);
	if (!播放器) return;
	auto 成员 = dynamic_cast<池成员*>(player);
	auto 停止 = [player, 播放器, 留下 = 成员 != nullptr] {
		播放器->stop();
		if (!留下) player->free_later();
	};
	if (淡出时间 <= 0) return 停止();
	auto 淡出 = tween(*player, {.pause = PauseRule::RunsOn}).to("volume", 静音分贝, 淡出时间).then().call(停止);
	// Kept so that 取出播放器 can cancel the fade if the player is reused before it ends.
	if (成员) 成员->淡出 = 淡出;
}

void SoundManager::play_主角色死亡音效(Vec2 世界坐标, double 附加音量分贝, double 随机音高范围, int 最小间隔毫秒) {
	play_sfx_at("SFX_HERO_DEATH", 世界坐标, 附加音量分贝, 随机音高范围, 最小间隔毫秒);
}

void SoundManager::play_主角色复活音效(Vec2 世界坐标, double 附加音量分贝, double 随机音高范围, int 最小间隔毫秒) {
	play_sfx_at("SFX_STATUS_REVIVE", 世界坐标, 附加音量分贝, 随机音高范围, 最小间隔毫秒);
}

void SoundManager::play_广告成功返回音效() { play_sfx("SFX_AD_REWARD", 0, 0, 300); }
void SoundManager::play_通用按钮音效(double 附加音量分贝) { play_sfx("SFX_UI_BUTTON", 附加音量分贝, 0, 35); }

// --- Music

void SoundManager::进入战斗场景() { _音乐->进入战斗场景(); }
void SoundManager::退出战斗场景() { _音乐->退出战斗场景(); }
bool SoundManager::play_bgm(Id 音乐标识, double 淡入淡出时间, double 目标音量分贝) {
	return _音乐->播放(音乐标识, 淡入淡出时间, 目标音量分贝);
}
void SoundManager::stop_bgm(double 淡出时间) { _音乐->停止(淡出时间); }
Id SoundManager::获取当前背景音乐标识() const { return _音乐->获取当前标识(); }

// --- Ids of sounds and music

std::vector<Id> SoundManager::获取P0音效标识() const { return _目录->列出("SFX_"); }
std::vector<Id> SoundManager::获取P0背景音乐标识() const { return _目录->列出("BGM_"); }
void SoundManager::注册运行时音频(Id 音频标识, Res<Sound> 音频流) {
	_目录->注册运行时音频(音频标识, std::move(音频流));
}
void SoundManager::刷新音频缓存() { _目录->刷新(); }
