/*
 * Lays rewards out on cards and lets the player take, discard or redraw them, as the mode allows.
 * 打开 fills _牌, a press on a card sets _选中, and 领取 or 放弃 hands the decision to the candidates, the
 * chest controller or the reward itself. A null reward marks a card that has been dealt with. Once
 * no reward is left, or a final choice is made, 关闭 plays the closing animation and 结束 releases the
 * pause and calls back whoever opened the panel.
 */
#include "objects/组件/战斗/宝箱开启界面.h"
#include "code/audio/sound_manager.h"
#include "code/核心/玩家提醒.h"
#include "code/物品/item_dic.h"
#include "code/站点/chest_reward_data.h"
#include "code/站点/候选结算.h"
#include "code/站点/宝箱奖励控制器.h"
#include "engine/system/log.h"
#include "engine/time/animation_player.h"
#include "engine/time/routines.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "objects/组件/战斗/刷新栏.h"
#include "objects/组件/通用/动效.h"
#include "objects/组件/通用/卡牌容器.h"
#include "objects/组件/通用/箭头.h"

DEFINE_FIELDS(宝箱开启界面, field_range("卡牌弹起动画时长", 0.05, 0.5), field_range("卡牌隐藏动画时长", 0.05, 0.6),
              field_range("主容器反馈动画时长", 0.05, 0.5), field_range("默认随机物品数量", 1, 6))

namespace {
constexpr Vec2 原大小{1, 1}, 压扁{0.985, 1.02};
constexpr double 弹起 = 1.06, 弹起透明度 = 0.92, 缩小 = 0.82;
// The cards are squeezed during this share of 主容器反馈动画时长, and return to their size in the rest of it.
constexpr double 压扁比例 = 0.45;
constexpr int 免费刷新次数 = 1;
constexpr Id 背包已满 = "inventory_full";

struct 模式文字 {
	const char *提醒, *获得, *丢弃;
};
// Indexed by 宝箱模式, so the rows must stay in the order of its values.
constexpr 模式文字 各模式文字[] = {
    {"", "获得", "丢弃"}, {"请选择一项：", "获得", "放弃"}, {"只能选择其中一项：", "就选它", ""}};

// Used when the forge no longer exists. The result is a success, so that the panel closes.
操作结果 熔炉已失效() {
	log_warning("装备三选一缺少有效的 MagicForgeController。");
	return {};
}
}

宝箱开启界面::宝箱开启界面() {
	set_pause_mode(PauseMode::AlwaysRuns);
	set_visible(false);
}

void 宝箱开启界面::ready() {
	for (auto& 容器 : {单列, 双列})
		for (Node* 节点 : 容器->children()) {
			// The cast isn't checked: each child of both containers must be a 卡牌容器.
			auto 卡牌 = static_cast<卡牌容器*>(节点);
			卡牌->card_selected.connect(*this, &宝箱开启界面::选中, 卡牌);
		}
	获得按钮->pressed.connect(*this, &宝箱开启界面::获得);
	丢弃按钮->pressed.connect(*this, &宝箱开启界面::丢弃);
	一键获取按钮->pressed.connect(*this, [this] { start(一键获取(), _步骤); });
	刷新->请求刷新.connect(*this, &宝箱开启界面::换一批);
}

void 宝箱开启界面::打开(const 奖励列表& 奖励, 宝箱模式 模式, const 宝箱结算上下文& 上下文) {
	_步骤.move_on();
	_模式 = 模式;
	_上下文 = 上下文;
	_忙碌 = _一键获取已收起 = false;
	// An empty list is replaced by random items only in the mode 全部领取; in the other modes it stays
	// empty and the panel closes below.
	摆上(奖励.empty() ? 抽取随机物品() : 奖励);
	if (_牌.empty()) { // without rewards: close at once
		set_visible(false);
		// Deferred, so that 打开 returns to its caller before close_callable runs.
		return defer([this] { 结束(); });
	}
	for (std::size_t i = 0; i < 来处.size(); i++) 来处[i]->set_visible(i == std::size_t(模式));
	auto& 文字 = 各模式文字[std::size_t(模式)];
	提醒标签->set_text(文字.提醒);
	获得按钮->set_text(文字.获得);
	const int 赔偿 = _上下文.候选 ? _上下文.候选->获取放弃费用() : 0;
	// A cost of 3 turns 放弃 into 放弃，赔3份砂; a cost of 0 adds nothing.
	丢弃按钮->set_text(文字.丢弃 + (赔偿 > 0 ? "，赔" + std::to_string(赔偿) + "份砂" : ""));
	刷新->重置(模式 == 宝箱模式::事件奖励三选一 ? 免费刷新次数 : 0);
	清除选择();
	动效::浮现(*按钮容器);
	播放音效(*this, "SFX_UI_CARD_APPEAR", -1, 0.03, 120);
}

// --- Cards

宝箱开启界面::奖励列表 宝箱开启界面::抽取随机物品() const {
	auto 目录 = singleton<ItemDic>(*this);
	if (!目录 || _模式 != 宝箱模式::全部领取) return {};
	return 作为奖励(目录->获取随机宝箱物品列表(默认随机物品数量, _上下文.事件 ? _上下文.事件->event_seed : -1));
}

void 宝箱开启界面::摆上(const 奖励列表& 奖励) {
	// A departure ends by clearing its card. If it ran on, it would empty a card that has just
	// been filled again.
	for (auto& 牌 : _牌) 牌.离场.stop();
	_牌.clear();
	// The pointer leads into _牌, whose elements are gone now.
	_选中 = nullptr;
	// The single row is preferred while it has enough places: if it holds 3 cards, 3 rewards use
	// it and 4 use the other container.
	const bool 用单列 = 奖励.size() <= 单列->children().size();
	单列->set_visible(用单列);
	双列->set_visible(!用单列);
	auto 下一个 = 奖励.begin();
	for (Node* 节点 : (用单列 ? 单列 : 双列)->children()) {
		auto& 卡牌 = static_cast<卡牌容器&>(*节点);
		const bool 有 = 下一个 != 奖励.end();
		卡牌.set_visible(有);
		if (!有) continue;
		// 送走 leaves a card small and transparent, so a card that is used again needs both values
		// reset.
		卡牌.tint.a = 1;
		卡牌.set_scale(原大小);
		卡牌.设置卡面简述模式(_上下文.候选 && _上下文.候选->候选用简述());
		卡牌.set_reward_data((*下一个)->物品资源, (*下一个)->数量);
		卡牌.标价(_上下文.候选 ? _上下文.候选->获取候选费用((*下一个)->物品资源) : 0);
		_牌.push_back({卡牌, *下一个++, {}});
	}
}

void 宝箱开启界面::选中(卡牌容器* 卡牌) {
	if (_忙碌) return;
	auto 牌 = std::ranges::find(_牌, 卡牌, [](auto& 这张) { return 这张.卡牌.get(); });
	// A card can still be pressed while it fades out. Its reward is already null, so the press
	// only clears the selection.
	if (牌 == _牌.end() || !牌->奖励) return 清除选择();
	_选中 = &*牌;
	// After the first chosen card, the button that takes everything stays away until the next 打开.
	_一键获取已收起 = true;
	更新按钮();
	箭头->show_under_card(卡牌);
	播放音效(*this, "SFX_UI_CARD_SELECT", -2, 0.025, 80);
}

void 宝箱开启界面::清除选择() {
	_选中 = nullptr;
	更新按钮();
	箭头->hide_arrow();
}

// Derives the visible controls from _选中, _忙碌, _一键获取已收起 and the mode, so it must run after a change
// to any of them.
void 宝箱开启界面::更新按钮() {
	for (auto& 牌 : _牌) 牌.卡牌->set_selected(&牌 == _选中);
	获得按钮->set_visible(_选中);
	丢弃按钮->set_visible(_选中 && _模式 != 宝箱模式::事件奖励三选一);
	一键获取按钮->set_visible(!_忙碌 && !_一键获取已收起 && _模式 == 宝箱模式::全部领取);
	继续提示->set_visible(!_忙碌 && !_选中 && _一键获取已收起 && _模式 == 宝箱模式::全部领取 && !已空());
	全文提示->set_visible(!_忙碌 && !_选中 && 双列->visible());
	刷新->set_visible(!_忙碌 && (_模式 == 宝箱模式::事件奖励三选一 || (_上下文.候选 && _上下文.候选->候选可刷新())));
}

// Lets the card disappear. The other cards don't move into its place.
const Tween& 宝箱开启界面::送走(奖励牌& 牌) {
	// Cleared at once, not after the animation, so that the reward can't be taken twice and 已空
	// already counts it as gone.
	牌.奖励 = nullptr;
	牌.离场 = tween(*牌.卡牌, real_time)
	              .to("scale", 原大小 * 弹起, 卡牌弹起动画时长)
	              .ease(Ease::BackOut)
	              .to("tint.a", 弹起透明度, 卡牌弹起动画时长)
	              .ease(Ease::QuadOut)
	              .then()
	              .to("scale", 原大小 * 缩小, 卡牌隐藏动画时长)
	              .ease(Ease::CubicIn)
	              .to("tint.a", 0, 卡牌隐藏动画时长)
	              .ease(Ease::QuadIn)
	              .then()
	              .call([&卡牌 = *牌.卡牌] { 卡牌.clear_item_resource(); });
	return 牌.离场;
}

void 宝箱开启界面::挤压() {
	for (auto& 容器 : {单列, 双列})
		tween(*容器, real_time)
		    .ease(Ease::SineOut)
		    .to("scale", 压扁, 主容器反馈动画时长 * 压扁比例)
		    .from(原大小)
		    .then()
		    .to("scale", 原大小, 主容器反馈动画时长 * (1 - 压扁比例));
}

// --- The player's actions

void 宝箱开启界面::获得() {
	// _选中 is used without a check: 更新按钮 shows this button only while a card is chosen.
	if (auto 结果 = 领取(_选中->奖励); !结果) return 说明拒绝(结果);
	播放音效(*this, "SFX_UI_CHEST_CARD_RESOLVE", 0, 0.02, 80);
	start(收走选中的(), _步骤);
}

void 宝箱开启界面::丢弃() {
	if (auto 结果 = 放弃(_选中->奖励); !结果) return 说明拒绝(结果);
	播放音效(*this, _模式 == 宝箱模式::物品三选一 ? Id("SFX_UI_CANCEL") : Id("SFX_UI_CHEST_CARD_RESOLVE"), -2, 0.02,
	         80);
	start(收走选中的(), _步骤);
}

操作结果 宝箱开启界面::领取(const Res<ChestRewardData>& 奖励) {
	if (_模式 == 宝箱模式::物品三选一) return _上下文.候选 ? _上下文.候选->尝试确认候选(奖励->物品资源) : 熔炉已失效();
	auto 控制器 = _上下文.chest_controller.alive();
	// Without a living controller the reward is handed out directly, and in 放弃 a discard then
	// simply succeeds.
	return 控制器 ? 控制器->尝试领取奖励(奖励) : 奖励->发放(*this);
}

操作结果 宝箱开启界面::放弃(const Res<ChestRewardData>& 奖励) {
	if (_模式 == 宝箱模式::物品三选一) return _上下文.候选 ? _上下文.候选->尝试放弃候选() : 熔炉已失效();
	auto 控制器 = _上下文.chest_controller.alive();
	return 控制器 ? 控制器->放弃奖励(奖励) : 操作结果();
}

void 宝箱开启界面::说明拒绝(const 操作结果& 结果) {
	if (结果.message.empty()) return log_warning("宝箱奖励无法处理：%s", 结果.reason.c_str());
	const bool 必选 = _模式 == 宝箱模式::事件奖励三选一 && 结果.reason == 背包已满;
	提醒玩家(*this, 必选 ? "背包或奇迹物栏已满，无法获得当前物品" : 结果.message);
}

// In a chest the other cards can still be taken; in all other modes the choice is final and the panel closes.
Task<> 宝箱开启界面::收走选中的() {
	// Keeps hold of the card, since 清除选择 sets _选中 to null before the wait.
	auto& 牌 = *_选中;
	const bool 已选定 = _模式 != 宝箱模式::全部领取;
	// Stays false in a chest, so the player can choose the next card while this one is still
	// fading.
	_忙碌 = 已选定;
	auto& 离场 = 送走(牌);
	清除选择();
	(void)co_await wait_for(离场);
	挤压();
	// If the last two cards are taken in quick succession, two of these routines overlap. The
	// first to find the panel empty sets _忙碌 in 关闭, and the second then doesn't close it again.
	if (已选定 || (!_忙碌 && 已空())) co_await 关闭();
}

Task<> 宝箱开启界面::一键获取() {
	_忙碌 = _一键获取已收起 = true;
	更新按钮();
	for (auto& 牌 : _牌) {
		// The button for this is gone once a card has been chosen, so each card still has its
		// reward here. The first refusal ends the loop; the remaining cards can then be pressed
		// one by one.
		if (!领取(牌.奖励)) {
			提醒玩家(*this, "背包已满，剩余物品需点击卡牌领取");
			break;
		}
		播放音效(*this, "SFX_UI_CHEST_CARD_RESOLVE", 0, 0.02, 80);
		(void)co_await wait_for(送走(牌));
		挤压();
	}
	_忙碌 = false;
	更新按钮();
	if (已空()) co_await 关闭();
}

void 宝箱开启界面::换一批() {
	auto 新的 = 重新抽取();
	// Without new rewards the old cards stay, and the refresh is given back.
	if (新的.empty()) return 刷新->退还();
	摆上(新的);
	清除选择();
	挤压();
	播放音效(*this, "SFX_UI_CARD_APPEAR", -1, 0.03, 120);
}

宝箱开启界面::奖励列表 宝箱开启界面::重新抽取() {
	if (_上下文.候选) {
		if (auto 结果 = _上下文.候选->尝试刷新候选(); !结果) return 说明拒绝(结果), 奖励列表();
		return 作为奖励(_上下文.候选->获取待选候选());
	}
	auto 控制器 = _上下文.chest_controller.alive();
	auto 新的 = 控制器 ? 控制器->重新生成奖励() : 奖励列表();
	if (新的.empty()) 提醒玩家(*this, "暂时没有可刷新的奖励");
	return 新的;
}

// --- Closing

bool 宝箱开启界面::已空() const {
	return std::ranges::none_of(_牌, [](auto& 牌) { return bool(牌.奖励); });
}

Task<> 宝箱开启界面::关闭() {
	// Set before 清除选择, so that its call of 更新按钮 already hides the controls that depend on it.
	_忙碌 = true;
	清除选择();
	动效::开合(*this, 动画播放器.get(), 关闭动画名, false);
	(void)co_await wait_until_over(*动画播放器);
	结束();
}

void 宝箱开启界面::结束() {
	set_visible(false);
	// Emptied before the callback, which may open this panel again and so set a new context that
	// must not be overwritten.
	const auto 上下文 = std::exchange(_上下文, {});
	if (auto 宿主 = ancestor<事件界面宿主>())
		上下文.source == "general_event" ? 宿主->结束通用事件宝箱暂停() : 宿主->结束宝箱事件暂停();
	if (上下文.close_callable) 上下文.close_callable();
}
