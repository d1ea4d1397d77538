/*
 * Pauses the game when a hero can be revived and carries out the player's choice. A free revive
 * and a video both use up their count, then run 执行复活, 关闭 and 保存进度 in this order, so the save comes
 * after all changes. Giving up closes the panel and asks for the ending. _待复活属性 names the hero who
 * waits; 关闭 clears it, which also makes a late reward invalid.
 */
#include "objects/组件/战斗/复活面板.h"
#include "code/audio/sound_manager.h"
#include "code/save_system/battle_save_bridge.h"
#include "code/平台服务/激励广告.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/战斗/攻击键.h"
#include "code/战斗/角色显示名.h"
#include "code/核心/global_stats.h"
#include "engine/system/log.h"
#include "engine/time/animation_player.h"
#include "engine/tree/packed_scene.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "objects/组件/战斗/复活特效.h"
#include "objects/组件/通用/动效.h"

DEFINE_FIELDS(复活面板, field_range("复活冲击伤害", 0, 999999), field_range("复活音效附加音量分贝", -60, 12),
              field_range("复活音效随机音高范围", 0, 0.95), field_range("复活音效最小间隔毫秒", 0, 5000))

复活面板::复活面板() {
	set_anchor(Anchor::Full);
	set_pause_mode(PauseMode::AlwaysRuns);
	pointer_mode = PointerMode::Stop;
	set_visible(false);
}

void 复活面板::ready() {
	join_group(组名);
	if (免费复活按钮) 免费复活按钮->pressed.connect(*this, &复活面板::免费复活);
	if (广告复活按钮) 广告复活按钮->pressed.connect(*this, &复活面板::广告复活);
	if (放弃按钮) 放弃按钮->pressed.connect(*this, &复活面板::放弃);
	if (auto 统计 = singleton<Global_stats>(*this)) {
		统计->请求显示复活面板.connect(*this, &复活面板::请求显示复活面板);
		统计->本局开始.connect(*this, &复活面板::本局开始);
	}
}

void 复活面板::应用打开状态(bool 打开, bool 立即完成) {
	动效::开合(*this, 复活面板动画.get(), 打开 ? 打开复活面板动画名 : 关闭复活面板动画名, 打开, 立即完成);
}

// --- Opening and closing

void 复活面板::请求显示复活面板(Stats& 属性) {
	// While the panel is open, a further request is dropped and the first hero stays the one to be
	// revived.
	if (_复活面板打开) return;
	_复活面板打开 = true;
	_待复活属性 = 属性;
	播放音效(*this, "SFX_HERO_FALL");
	auto 统计 = singleton<Global_stats>(*this);
	// The video is offered only when no free revive is left: with 1 free revive and 2 videos, only
	// the free button appears.
	bool 免费 = 统计 && 统计->获取免费复活剩余次数() > 0;
	if (免费复活按钮) 免费复活按钮->set_visible(免费);
	if (广告复活按钮) {
		// The button is still disabled if the last revive was paid for with a video.
		广告复活按钮->set_disabled(false);
		广告复活按钮->set_visible(!免费 && 统计 && 统计->获取广告复活剩余次数() > 0);
	}
	for (auto& 按钮 : {免费复活按钮, 广告复活按钮, 放弃按钮})
		if (按钮) 动效::浮现(*按钮);
	tree()->hold_pause(*this);
	// Let the hero fall only after the current hit has been handled: his reaction to the hit would replace the
	// animation of the fall.
	defer([this] {
		// Checked when the deferred call runs, because the panel may have been closed by then,
		// which clears the reference.
		auto 英雄 = _待复活属性 ? dynamic_cast<主角色*>(_待复活属性->parent()) : nullptr;
		if (英雄) 英雄->倒在路上();
	});
	复活状态变化(true);
	应用打开状态(true);
}

void 复活面板::关闭(bool 立即完成) {
	_待复活属性 = nullptr;
	_等广告.reset();
	_复活面板打开 = false;
	tree()->release_pause(*this);
	复活状态变化(false);
	应用打开状态(false, 立即完成);
}

void 复活面板::本局开始() {
	// A new run closes a leftover panel at once, without the animation and without asking for an
	// ending.
	if (_复活面板打开) 关闭(true);
}

// --- The player's choice. The checks are needed because the buttons still react while the panel closes

void 复活面板::免费复活() {
	auto 统计 = singleton<Global_stats>(*this);
	if (!_复活面板打开 || !统计 || 统计->获取免费复活剩余次数() <= 0) return;
	统计->消耗免费复活();
	// Must come before 关闭, which clears _待复活属性.
	if (_待复活属性) 执行复活(*_待复活属性);
	关闭();
	保存进度();
}

void 复活面板::广告复活() {
	if (!_复活面板打开 || !_待复活属性) return;
	// Disabled before the request, so that a second press can't ask for another video. A refusal
	// enables it again here, a later failure does so in 广告失败.
	广告复活按钮->set_disabled(true);
	if (!尝试广告复活(*_待复活属性)) 广告复活按钮->set_disabled(false);
}

操作结果 复活面板::尝试广告复活(Stats& 属性) {
	auto 广告 = singleton<激励广告>(*this);
	if (!广告) {
		提醒玩家(*this, "广告复活功能尚未接入");
		return 失败("not_implemented");
	}
	// Closing the panel doesn't stop a video that has begun, so its reward can arrive late. The
	// callback therefore checks that the panel still exists, and 广告奖励 checks that the same hero is
	// still waiting.
	const bool 已接受 = 广告->请求播放激励广告(
	    _等广告.emplace(), [这里 = Ref(*this), 属性 = Ref(属性)] { return 这里 && 这里->广告奖励(属性); },
	    [this] { 广告失败(); });
	return 已接受 ? 操作结果() : 失败("ad_unavailable");
}

bool 复活面板::广告奖励(Ref<Stats> 属性) {
	if (!属性 || 属性 != _待复活属性) return false; // the player has given up meanwhile
	if (auto 统计 = singleton<Global_stats>(*this)) 统计->消耗广告复活();
	执行复活(*属性);
	关闭();
	保存进度();
	return true;
}

void 复活面板::广告失败() {
	auto 统计 = singleton<Global_stats>(*this);
	if (广告复活按钮 && 统计 && 统计->获取广告复活剩余次数() > 0) 广告复活按钮->set_disabled(false);
}

void 复活面板::放弃() {
	if (!_复活面板打开) return;
	// Comes first, so that this panel's hold on the pause is released before the ending is
	// requested.
	关闭();
	if (auto game = singleton<Game>(*this)) game->尝试请求进入结局(结局状态::死亡);
}

// --- A revive

void 复活面板::执行复活(Stats& 属性) {
	属性.设置血量(属性.最大血量);
	属性.设置精力(属性.最大精力);
	auto 角色 = dynamic_cast<Node2D*>(属性.parent());
	// A parent that isn't a 主角色 skips getting up and moving, but still receives the effect and the
	// sound.
	if (auto 英雄 = dynamic_cast<主角色*>(角色)) {
		英雄->起身();
		英雄->应用复活落位();
	}
	复活等待休息站的队友(); // must come after 应用复活落位: the companions join the hero at his new place
	对在场敌人施加复活冲击();
	if (!角色) return;
	播放复活特效(*角色);
	播放复活音效(*角色);
}

void 复活面板::复活等待休息站的队友() const {
	for (主角色& 英雄 : 全队(*tree()))
		if (英雄.尝试休息站复活()) 提醒玩家(*this, 角色显示名(英雄.name()) + " 已复活");
}

void 复活面板::对在场敌人施加复活冲击() const {
	Record 冲击;
	// Base damage and fixed final damage get the same value, 20 by default, and the switches below
	// turn off what could change it or react to it, such as defence, dodging, critical hits and
	// equipment effects.
	冲击.set(攻击键::基础伤害, 复活冲击伤害);
	冲击.set(攻击键::固定最终伤害, 复活冲击伤害);
	冲击.set(攻击键::攻击类型, "复活冲击");
	for (auto 开关 :
	     {攻击键::是否真实伤害, 攻击键::忽略防御, 攻击键::忽略护甲, 攻击键::忽略闪避, 攻击键::忽略无敌,
	      攻击键::忽略伤害承受倍率, 攻击键::忽略完全免伤, 攻击键::禁止暴击, 攻击键::不触发无敌帧,
	      攻击键::跳过攻击前修改, 攻击键::跳过承伤装备特效, 攻击键::跳过攻击者命中通知, 攻击键::跳过攻击冷却暂停})
		冲击.set(开关, true);
	在场敌人(*tree()).全部受击(冲击);
}

void 复活面板::播放复活特效(Node2D& 角色) const {
	auto 特效 = 复活特效场景 ? 复活特效场景->make<复活特效>() : nullptr;
	if (特效) 角色.add(std::move(特效)).开始播放();
}

void 复活面板::播放复活音效(const Node2D& 角色) const {
	if (!复活音效标识.empty())
		播放音效(*this, 复活音效标识, 角色.world_position(), 复活音效附加音量分贝, 复活音效随机音高范围,
		         复活音效最小间隔毫秒);
}

// Writes to the saved run that a revive was used. Otherwise a player who quits now could use it again.
void 复活面板::保存进度() const {
	auto 场景 = tree()->current_scene();
	auto 存档 = 场景 ? 场景->first<BattleSaveBridge>(Order::BreadthFirst, true) : nullptr;
	if (!存档) return;
	auto 结果 = 存档->保存复活();
	// A failed save doesn't undo the revive; the player is only asked to stay in the game.
	if (结果) return;
	log_warning("[复活面板] 复活后的进度没有保存：%s", 结果.reason.c_str());
	提醒玩家(*this, "进度没存上，先别退出游戏");
}
