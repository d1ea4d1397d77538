/*
 * Runs a core's clips on the hero's melee player, with at most one playing and one waiting. 请求
 * only stores a clip; 计时 must be called regularly to start it and to check that it still plays. A
 * playing clip leaves through 动画结束, 检查 or 全部取消, and each of these ends in 结束, which releases the
 * weapon and the postponed casts.
 */
#include "code/技能系统/核心/核心动作队列.h"
#include "code/战斗/战斗者.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_release_node.h"
#include "code/技能系统/核心/core_controller.h"
#include "code/武器/武器组件.h"
#include "engine/time/animation_player.h"

bool 核心动作队列::请求(Id 动画名, std::function<void()> 提交回调, std::function<void()> 取消回调) {
	if (动画名.empty() || !提交回调 || _待执行.令牌) return false;
	// 0 means no clip, so the counter wraps from 最大令牌 to 1.
	_令牌计数 = _令牌计数 == 最大令牌 ? 1 : _令牌计数 + 1;
	_待执行 = {_令牌计数, 动画名, std::move(提交回调), std::move(取消回调)};
	return true;
}

bool 核心动作队列::取消待执行() {
	if (!_待执行.令牌 || _当前.令牌) return false;
	std::exchange(_待执行, {}).取消();
	return true;
}

void 核心动作队列::提交(int 动作令牌) {
	// A late blow of an earlier clip carries an old token and is ignored.
	if (动作令牌 > 0 && _当前.令牌 == 动作令牌) _当前.提交();
}

Id 核心动作队列::名称() const { return 进行中() ? _当前.动画名 : _待执行.动画名; }

// Clear both callbacks before the call, since the callback may request the next clip.
void 核心动作队列::动作::提交() {
	取消回调 = {};
	if (auto 回调 = std::exchange(提交回调, {})) 回调();
}
void 核心动作队列::动作::取消() {
	提交回调 = {};
	if (auto 回调 = std::exchange(取消回调, {})) 回调();
}

void 核心动作队列::计时() {
	if (进行中())
		检查();
	else if (_待执行.令牌)
		尝试开始();
}

void 核心动作队列::尝试开始() {
	auto 主人 = _控制器._get_character_node();
	auto 释放器 = _控制器.获取技能释放器();
	if (!主人 || !释放器) return 全部取消();
	auto 武器 = 主人->武器控制节点.alive();
	if (释放器->是否施法锁定() || 释放器->是否处于断首突进连斩中() || (武器 && 武器->是否正在攻击())) return;
	auto 播放器 = dynamic_cast<AnimationPlayer*>(主人->first(释放器->通用近战技能动画节点名));
	auto 释放节点 = dynamic_cast<SkillReleaseNode*>(主人->first(释放器->技能释放节点名));
	// With no way to show the clip, the effect strikes at once instead of being lost.
	if (!播放器 || !释放节点 || !播放器->has(_待执行.动画名)) return std::exchange(_待执行, {}).提交();
	if (!播放器->playing()) 开始(*播放器, *释放节点);
}

void 核心动作队列::开始(AnimationPlayer& 播放器, SkillReleaseNode& 释放节点) {
	_当前 = std::exchange(_待执行, {});
	_播放器 = 播放器;
	_释放节点 = 释放节点;
	锁定武器(true);
	_控制器.获取技能释放器()->设置手动施法延后条件(_控制器, [this] { return 进行中(); });
	释放节点.准备释放核心动作(_控制器, _当前.令牌);
	播放器.finished.connect(_控制器, [this] { 动画结束(); });
	播放器.play(_当前.动画名);
}

void 核心动作队列::检查() {
	// Lock the weapon in every step, since the hero may have got another one.
	if (_播放器 && _播放器->playing() && _播放器->current() == _当前.动画名) return 锁定武器(true);
	_当前.取消();
	结束();
}

void 核心动作队列::动画结束() {
	if (!进行中() || (_播放器 && _播放器->playing())) return; // the signal was about another clip
	// If no blow was reported during the clip, the effect strikes now; otherwise the callback is
	// already empty.
	_当前.提交();
	结束();
}

void 核心动作队列::全部取消() {
	std::exchange(_待执行, {}).取消();
	if (!进行中()) return;
	_当前.取消();
	if (_播放器 && _播放器->current() == _当前.动画名) _播放器->stop();
	结束();
}

void 核心动作队列::结束() {
	// Clearing _当前 first makes a second call return here.
	if (!std::exchange(_当前, {}).令牌) return;
	锁定武器(false);
	if (_释放节点) _释放节点->取消待释放技能();
	_控制器.defer([this] {
		auto 释放器 = _控制器.获取技能释放器();
		// A new clip may have started before this deferred call; casts must then stay postponed.
		if (!释放器 || 进行中()) return;
		释放器->排空延后手动施法();
		释放器->清除手动施法延后条件(_控制器);
	});
}

void 核心动作队列::锁定武器(bool 是否锁定) {
	auto 主人 = _控制器._get_character_node();
	if (auto 武器 = 主人 ? 主人->武器控制节点.alive() : nullptr) 武器->设置技能动作锁定(是否锁定);
}
