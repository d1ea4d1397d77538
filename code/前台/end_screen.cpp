#include "code/前台/end_screen.h"
#include "code/audio/sound_manager.h"
#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/事件系统/事件进程.h"
#include "code/前台/end_typewriter_label.h"
#include "code/战斗/角色标识.h"
#include "code/核心/本局永久货币.h"
#include "code/核心/玩家提醒.h"
#include "code/物品/item_dic.h"
#include "engine/system/random.h"
#include "engine/system/text.h"
#include "engine/time/routines.h"
#include "engine/time/tween.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"
#include "engine/ui/control.h"
#include "engine/ui/input_event.h"

DEFINE_FIELDS(EndScreen)

namespace {
constexpr double 胜利余韵时间 = 2; // seconds from the victory to the dark screen; meanwhile the last enemy falls
bool 是按下(const InputEvent& event) {
	return event.kind == InputEvent::Kind::Press || (event.kind == InputEvent::Kind::KeyDown && !event.repeat);
}
}

EndScreen::EndScreen() {
	layer = Ending;
	set_pause_mode(PauseMode::AlwaysRuns);
}

void EndScreen::ready() {
	if (auto 本局 = singleton<本局永久货币>(*this)) 本局->本局统计已结算.connect(*this, &EndScreen::on本局统计已结算);
	重置();
}

struct EndScreen::下一幕 {
	展示阶段 可继续, 播放中;
	Task<> (EndScreen::*幕)();
};
const EndScreen::下一幕 EndScreen::幕间[] = {
    {展示阶段::第一幕可继续, 展示阶段::统计幕播放中, &EndScreen::统计幕},
    {展示阶段::统计幕可继续, 展示阶段::正在返回标题, &EndScreen::返回标题},
    {展示阶段::序章第一幕可继续, 展示阶段::序章第二幕播放中, &EndScreen::序章第二幕},
    {展示阶段::序章第二幕可继续, 展示阶段::正在进入序章战斗, &EndScreen::进入序章战斗},
};

void EndScreen::进入阶段(展示阶段 阶段) {
	_当前阶段 = 阶段;
	const bool 返回 = 阶段 == 展示阶段::统计幕可继续;
	返回提示->set_visible(返回);
	继续提示->set_visible(!返回 && std::ranges::find(幕间, 阶段, &下一幕::可继续) != std::end(幕间));
}

void EndScreen::重置() {
	进入阶段(展示阶段::隐藏);
	set_visible(false);
	覆盖层->pointer_mode = PointerMode::Ignore;
	战绩板->set_visible(false);
	for (auto& 打字机 : {序章打字机, 结局打字机, 战绩打字机}) 打字机->取消播放并清空();
	for (Node* 画 : 图景->children()) 画->free_later();
}

// A press begins the next act, but only when the text is complete. The act begins after all other nodes have received
// the press.
void EndScreen::input(InputEvent& event) {
	if (!是按下(event)) return;
	auto 下一个 = std::ranges::find(幕间, _当前阶段, &下一幕::可继续);
	if (下一个 == std::end(幕间)) return;
	进入阶段(下一个->播放中);
	defer([this, 幕 = 下一个->幕] { start((this->*幕)()); });
	event.handle();
	播放按钮音效(*this);
}

// --- The acts, one after the other

void EndScreen::on本局统计已结算(int 状态, double 游玩秒数, int 杀敌数量) {
	if (_当前阶段 != 展示阶段::隐藏) return;
	auto 货币 = singleton<本局永久货币>(*this)->获取本局永久货币快照();
	_成绩 = {结局状态(状态),         游玩秒数, 杀敌数量, 货币.run_raven_copper, 货币.run_miracle_crystal,
	         货币.settlement_success};
	进入阶段(展示阶段::第一幕播放中);
	// After a defeat the fight stops immediately. After a victory the player sees the last enemy
	// fall, and then `结局幕` pauses the game.
	if (_成绩.状态 != 结局状态::胜利) tree()->hold_pause(*this);
	defer([this] { start(结局幕()); });
}

Task<> EndScreen::结局幕() {
	盖住画面();
	if (_成绩.状态 == 结局状态::胜利 && !co_await wait_seconds(胜利余韵时间, real_time)) co_return;
	tree()->hold_pause(*this);
	if (auto 声音 = singleton<SoundManager>(*this)) {
		声音->退出战斗场景();
		声音->play_sfx(_成绩.状态 == 结局状态::胜利 ? Id("SFX_VICTORY") : Id("SFX_DEFEAT"));
	}
	布置图景();
	if (co_await 拉上黑幕()) co_await 讲述(结局打字机, 选择结局文本(), 展示阶段::第一幕可继续);
}

void EndScreen::布置图景() {
	auto& 画 = 图景->add((_成绩.状态 == 结局状态::胜利 ? 胜利图景 : 死亡图景)->make());
	auto 目录 = singleton<ItemDic>(*this);
	const auto 队伍 = 目录 ? 目录->获取本局出战角色() : std::vector<Id>();
	for (Id 标识 : 角色标识::全部)
		if (auto 角色 = 画.child<CanvasNode>(标识)) 角色->set_visible(std::ranges::find(队伍, 标识) != 队伍.end());
}

Task<> EndScreen::统计幕() {
	if (!co_await 擦去(结局打字机)) co_return;
	战绩板->set_visible(true);
	战绩打字机->播放打字机(统计文本(), 统计幕每字时间);
	if (!co_await wait_for(战绩打字机->打字完成)) co_return;
	co_await 等待点击(统计幕点击等待, 展示阶段::统计幕可继续);
}

Task<> EndScreen::返回标题() {
	if (!确保永久货币已结算()) co_return 进入阶段(展示阶段::统计幕可继续);
	if (!co_await 渐变(内容, 0, 返回文本淡出时间, Ease::SineInOut)) co_return;
	if (!切换到返回场景()) {
		提醒玩家(*this, "无法返回主界面，请再次点击重试");
		内容->tint.a = 1;
		co_return 进入阶段(展示阶段::统计幕可继续);
	}
	if (!co_await next_frame()) co_return;
	tree()->release_pause(*this);
	tree()->set_speed(1);
	if (!co_await 渐变(黑幕, 0, 返回黑幕揭示时间, Ease::QuadInOut)) co_return;
	重置();
}

// --- What the acts consist of

void EndScreen::盖住画面() {
	tree()->set_speed(1);
	set_visible(true);
	覆盖层->pointer_mode = PointerMode::Stop;
	黑幕->tint.a = 内容->tint.a = 0;
}

Task<bool> EndScreen::拉上黑幕() {
	盖住画面();
	co_return co_await 渐变(黑幕, 1, 黑幕淡入时间, Ease::QuadInOut) &&
	    co_await 渐变(内容, 1, 文本淡入时间, Ease::SineInOut);
}

Task<> EndScreen::讲述(Ref<EndTypewriterLabel> 打字机, std::string 文本, 展示阶段 阶段) {
	打字机->播放打字机(std::move(文本), 第一幕每字时间, true, 第一幕跳动等待);
	if (co_await wait_for(打字机->打字完成)) co_await 等待点击(第一幕点击等待, 阶段);
}

Task<bool> EndScreen::擦去(Ref<EndTypewriterLabel> 打字机) {
	打字机->播放倒序收尾(收尾每字时间);
	co_return co_await wait_for(打字机->收尾完成);
}

Task<> EndScreen::等待点击(double 秒数, 展示阶段 阶段) {
	if (co_await wait_seconds(秒数, real_time)) 进入阶段(阶段);
}

Task<bool> EndScreen::渐变(Ref<CanvasNode> 节点, double 不透明度, double 秒数, Ease 曲线) {
	co_return co_await wait_for(tween(*节点, real_time).to("tint.a", 不透明度, std::max(秒数, 0.01)).ease(曲线));
}

bool EndScreen::切换到返回场景() {
	return tree()->change_scene(返回场景路径) == SceneError::None ||
	       tree()->change_scene(DEFAULT_MAIN_SCENE_PATH) == SceneError::None;
}

// --- Texts

// A text written for this difficulty is preferred to those for all difficulties.
std::string EndScreen::选择结局文本() const {
	auto 事件 = singleton<事件进程>(*this);
	auto 难度 = 事件 ? 事件->获取当前难度事件配置() : Res<EventDifficultyProfileData>();
	std::vector<const EndTextEntry*> 专用, 通用;
	for (auto& 条目 : 结局文本列表)
		if (条目->是否匹配结局(_成绩.状态, 难度 ? 难度->难度标识 : Id()))
			(条目->适用难度标识.empty() ? 通用 : 专用).push_back(条目.get());
	auto& 候选 = 专用.empty() ? 通用 : 专用;
	if (!候选.empty()) return tree()->random().one_of(候选)->文本;
	return _成绩.状态 == 结局状态::胜利 ? "你终于击败了恶龙，但这一切真的就结束了吗？"
	                                    : "很遗憾，恶龙在你面前跳起了舞。。";
}

std::string EndScreen::统计文本() const {
	return "本关游玩时长：" + 时长文本(_成绩.游玩秒数) + "\n本关杀敌数量：" + std::to_string(_成绩.杀敌数量) +
	       "\n本局获得渡鸦铜币：" + std::to_string(_成绩.渡鸦铜币) + "\n本局获得奇迹晶石：" +
	       std::to_string(_成绩.奇迹晶石) + (_成绩.已结算 ? "" : "\n奖励存档失败，点击屏幕重试");
}

std::string EndScreen::时长文本(double 秒数) {
	auto 总秒 = std::int64_t(std::max(秒数, 0.0));
	return (总秒 >= 3600 ? formatted("%02d:", int(总秒 / 3600)) : "") +
	       formatted("%02d:%02d", int(总秒 / 60 % 60), int(总秒 % 60));
}

// --- Permanent currencies

// The player can't leave before the currencies are paid. If a payment has failed, each press repeats it.
bool EndScreen::确保永久货币已结算() {
	auto 本局 = singleton<本局永久货币>(*this);
	if (!本局) return 提醒玩家(*this, "奖励存档失败，无法返回主界面"), false;
	if (本局->本局永久货币是否已结算成功() || 本局->重试本局永久货币结算()) return true;
	return 提醒玩家(*this, "奖励存档仍然失败，请再次点击重试"), false;
}
