/*
 * Chooses the music of a battle and fades it between two tracks. The start of an event or a fight
 * sets the state and asks 请求播放阶段音乐 for a piece, which it starts only if its conditions hold. When
 * the current piece ends by itself, a wait begins; its timer marks the next piece as ready and
 * asks again. If the game is paused or there is no fight at that moment, the mark stays until a
 * later request can use it.
 */
#include "code/audio/战斗音乐.h"
#include "code/audio/sound_manager.h"
#include "code/audio/声音目录.h"
#include "code/事件系统/encounter_event_resource.h"
#include "code/事件系统/事件进程.h"
#include "engine/system/log.h"
#include "engine/time/timer.h"
#include "engine/tree/tree.h"

namespace {
constexpr double 静音分贝 = SoundManager::静音分贝;
constexpr double 最短重试秒数 = 1;

struct 阶段曲目 {
	Id 阶段;
	std::array<Id, 2> 曲目;
};
// A stage's index in this table is also its index in `_待播队列`, so both need the same size.
constexpr std::array<阶段曲目, 4> 阶段背景音乐池{{
    {"early", {"BGM_BATTLE_EARLY_1", "BGM_BATTLE_EARLY_2"}},
    {"early_mid", {"BGM_BATTLE_EARLY_MID_1", "BGM_BATTLE_EARLY_MID_2"}},
    {"mid_late", {"BGM_BATTLE_MID_LATE_1", "BGM_BATTLE_MID_LATE_2"}},
    {"late", {"BGM_BATTLE_LATE_1", "BGM_BATTLE_LATE_2"}},
}};
}

void 战斗音乐::ready() {
	int 编号 = 0;
	for (Id 名称 : {Id("背景音乐播放器甲"), Id("背景音乐播放器乙")}) {
		auto& 播放器 = make_child<SoundNode>(名称);
		播放器.bus = "BGM";
		播放器.finished.connect(*this, &战斗音乐::曲终, 编号);
		_音轨[std::size_t(编号++)].播放器 = 播放器;
	}
	auto& 计时器 = make_child<Timer>("背景音乐曲间等待计时器");
	计时器.once = true;
	计时器.scaled = false;
	计时器.timeout.connect(*this, &战斗音乐::曲间等待结束);
	_曲间等待计时器 = 计时器;

	tree()->focus_regained.connect(*this, [this] { defer([this] { 恢复后台中断的音乐(); }); });
	_上次暂停 = tree()->paused();

	auto 进程 = singleton<事件进程>(*this);
	if (!进程) return;
	进程->事件阶段开始.connect(*this, [this](Id 阶段, int) { 设置当前音乐阶段(阶段); });
	进程->事件开始.connect(*this, &战斗音乐::事件开始);
	进程->敌人交战开始.connect(*this, [this](const EncounterEventResource& 事件) {
		if (_处于战斗场景 && 事件.事件类型 == EventType::ENEMY) 同步事件音乐状态(事件);
	});
	进程->事件完成.connect(*this, &战斗音乐::事件完成);
}

void 战斗音乐::frame(double delta) {
	if (tree()->paused() == _上次暂停) return;
	_上次暂停 = tree()->paused();
	刷新状态音量();
	// The wait may have ended during the pause, when 请求播放阶段音乐 starts nothing.
	if (_下一首已就绪) 请求播放阶段音乐();
}

void 战斗音乐::进入战斗场景() {
	_处于战斗场景 = true;
	_事件状态 = 事件状态::无;
	_当前阶段 = 0;
	_上一首 = {};
	// Has to come before the sync below, which may start a piece at once; this call would fade it
	// out again.
	清除播放进度();
	auto 进程 = singleton<事件进程>(*this);
	if (!进程) return;
	设置当前音乐阶段(进程->获取当前编排阶段标识());
	if (auto 事件 = 进程->获取当前事件资源()) 同步事件音乐状态(*事件);
}

void 战斗音乐::退出战斗场景() {
	_处于战斗场景 = false;
	_事件状态 = 事件状态::无;
	清除播放进度();
}

void 战斗音乐::清除播放进度() {
	for (auto& 队列 : _待播队列) 队列.clear();
	停止();
}

// --- Playing

bool 战斗音乐::播放(Id 音乐标识, double 淡入淡出时间, double 目标音量分贝) {
	// Asking for the piece that is already playing changes nothing, not even its volume.
	if (音乐标识 == _当前标识 && _当前音轨 && _当前音轨->播放器->playing()) return true;
	auto& 声音 = _目录.查找(音乐标识);
	auto 音频 = _目录.选取音频(声音);
	if (!音频) return false;
	double 时间 = 淡入淡出时间 < 0 ? _设置.默认背景音乐淡入淡出时间 : 淡入淡出时间;

	auto& [甲, 乙] = _音轨;
	// After 停止 there is no current track, but a player may still be fading out. If 甲 is playing,
	// the new piece goes to 乙, otherwise to 甲.
	音轨* 旧 = _当前音轨 ? _当前音轨 : 甲.播放器->playing() ? &甲 : &乙;
	音轨& 新 = 旧 == &甲 ? 乙 : 甲;
	// An unfinished fade-out on this track would end by stopping the player, and the new piece
	// with it.
	新.渐变.stop();
	新.基础分贝 = 目标音量分贝 + 声音.默认音量分贝();
	double 目标 = 应用状态倍率(新.基础分贝);
	新.播放器->volume = 时间 > 0 ? 静音分贝 : 目标;
	新.播放器->play(std::move(音频));
	if (时间 > 0) 新.渐变 = tween(*新.播放器, real_time).to("volume", 目标, 时间);
	淡出并停止(*旧, 时间);
	_当前音轨 = &新;
	_当前标识 = 音乐标识;
	return true;
}

void 战斗音乐::停止(double 淡出时间) {
	_曲间等待计时器->stop();
	_下一首已就绪 = false;
	_当前音轨 = nullptr;
	_当前标识 = {};
	for (音轨& 轨 : _音轨) 淡出并停止(轨, 淡出时间 < 0 ? _设置.默认背景音乐淡入淡出时间 : 淡出时间);
}

void 战斗音乐::淡出并停止(音轨& 轨, double 时间) {
	轨.渐变.stop();
	SoundNode& 播放器 = *轨.播放器;
	if (时间 <= 0) return 播放器.stop();
	if (播放器.playing())
		轨.渐变 = tween(播放器, real_time).to("volume", 静音分贝, 时间).then().call([&播放器] { 播放器.stop(); });
}

double 战斗音乐::应用状态倍率(double 分贝) const {
	double 倍率 = _事件状态 == 事件状态::其他 ? _设置.非战斗事件音乐音量倍率
	              : tree()->paused()          ? _设置.暂停音乐音量倍率
	                                          : 1;
	// A factor of 0.6 lowers the volume by about 4.4 dB. Near 0 the logarithm falls without limit,
	// so the fixed silent volume is used.
	return 倍率 <= 0.0001 ? 静音分贝 : 分贝 + linear_to_db(倍率);
}

// Fades the current piece to the volume for the present event or pause. A piece that is fading out isn't changed.
void 战斗音乐::刷新状态音量() {
	if (!_当前音轨 || !_当前音轨->播放器->playing()) return;
	SoundNode& 播放器 = *_当前音轨->播放器;
	// Starts from the stored base volume, so repeated changes don't add up.
	double 目标 = 应用状态倍率(_当前音轨->基础分贝);
	_当前音轨->渐变.stop();
	if (_设置.状态音量过渡时间 <= 0)
		播放器.volume = 目标;
	else
		_当前音轨->渐变 = tween(播放器, real_time).to("volume", 目标, _设置.状态音量过渡时间);
}

// Call after the game was in the background, where the system may have stopped the music.
void 战斗音乐::恢复后台中断的音乐() {
	// `_当前标识` and `_当前音轨` are set and cleared together, so a set id means that the track isn't
	// null.
	if (!_处于战斗场景 || _当前标识.empty() || _当前音轨->播放器->playing() || _曲间等待计时器->running()) return;
	_当前音轨 = nullptr;
	播放(std::exchange(_当前标识, {}));
}

// --- The next piece

void 战斗音乐::曲终(int 轨) {
	// A track that is fading out for another piece must not start a wait when it ends.
	if (&_音轨[std::size_t(轨)] != _当前音轨) return;
	_当前音轨 = nullptr;
	_当前标识 = {};
	if (_处于战斗场景) 开始曲间等待();
}

void 战斗音乐::开始曲间等待() {
	_下一首已就绪 = false;
	if (_设置.曲间等待时间 > 0)
		_曲间等待计时器->start(_设置.曲间等待时间);
	else
		曲间等待结束();
}

void 战斗音乐::曲间等待结束() {
	_下一首已就绪 = true;
	请求播放阶段音乐();
}

void 战斗音乐::请求播放阶段音乐() {
	if (!_处于战斗场景 || _事件状态 != 事件状态::战斗 || tree()->paused()) return;
	if ((_当前音轨 && _当前音轨->播放器->playing()) || _曲间等待计时器->running()) return;
	// The first piece of a battle needs no wait before it; later ones need the mark from 曲间等待结束.
	if (!_上一首.empty() && !_下一首已就绪) return;
	_下一首已就绪 = false;
	播放下一首阶段音乐();
}

void 战斗音乐::播放下一首阶段音乐() {
	// Two pieces give four tries. Even if the queue is partly used at first, each piece is taken
	// at least once.
	for (std::size_t 次数 = 2 * 阶段背景音乐池[_当前阶段].曲目.size(); 次数 > 0; 次数--) {
		Id 标识 = 取下一首阶段音乐标识();
		if (标识 == _上一首 || !播放(标识)) continue;
		_上一首 = 标识;
		return;
	}
	// No piece can be played now, so try again after a wait. The wait is never 0, because the attempts would then
	// follow each other without end.
	_曲间等待计时器->start(std::max(_设置.曲间等待时间, 最短重试秒数));
}

// Returns the next piece of the stage. The pieces come in random order; when all have been played, they are shuffled
// again. No piece comes twice in a row.
Id 战斗音乐::取下一首阶段音乐标识() {
	auto& 队列 = _待播队列[_当前阶段];
	if (队列.empty()) {
		auto& 曲目 = 阶段背景音乐池[_当前阶段].曲目;
		队列.assign(曲目.begin(), 曲目.end());
		_目录.随机.shuffle(队列);
	}
	// If the new queue is A, B and A was played last, B is taken. A then moves into B's place and
	// the front is erased, which leaves A.
	auto 下一首 = std::ranges::find_if(队列, [this](Id 标识) { return 标识 != _上一首; });
	// Only the last piece is left. The caller skips it, and its next try fills the queue again.
	if (下一首 == 队列.end()) 下一首 = 队列.begin();
	Id 标识 = std::exchange(*下一首, 队列.front());
	队列.erase(队列.begin());
	return 标识;
}

// --- Following the run

void 战斗音乐::设置当前音乐阶段(Id 阶段) {
	if (阶段.empty()) return;
	auto 找到 = std::ranges::find(阶段背景音乐池, 阶段, &阶段曲目::阶段);
	if (找到 != 阶段背景音乐池.end())
		_当前阶段 = std::size_t(找到 - 阶段背景音乐池.begin());
	else
		log_warning("[SoundManager] 未登记的音乐阶段：%s；继续使用当前阶段。", 阶段.c_str());
}

void 战斗音乐::同步事件音乐状态(const EncounterEventResource& 事件) {
	_事件状态 = 事件.事件类型 == EventType::ENEMY ? 事件状态::战斗 : 事件状态::其他;
	刷新状态音量();
	请求播放阶段音乐();
}

void 战斗音乐::事件开始(const EncounterEventResource& 事件) {
	if (!_处于战斗场景) return;
	// The stage comes first, because the sync may already start a piece from it.
	if (auto 进程 = singleton<事件进程>(*this)) 设置当前音乐阶段(进程->获取当前编排阶段标识());
	同步事件音乐状态(事件);
}

void 战斗音乐::事件完成() {
	if (!_处于战斗场景) return;
	// In this state a playing piece goes on, but no stage piece starts until the next fight.
	_事件状态 = 事件状态::无;
	刷新状态音量();
}
