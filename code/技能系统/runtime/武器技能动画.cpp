#include "code/技能系统/runtime/武器技能动画.h"
#include "code/技能系统/runtime/rush_invincibility_keeper.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_release_node.h"
#include "code/技能系统/runtime/技能运行状态.h"
#include "code/技能系统/runtime/施法流程.h"
#include "code/技能系统/runtime/防守反击窗口.h"
#include "code/技能系统/target_rule_data.h"
#include "code/武器/武器组件.h"
#include "engine/time/animation_player.h"

namespace {
constexpr double 宽限时间 = 0.5, 最短等待 = 1;
// The sound of 旋风斩 starts this many seconds before the blow.
constexpr double 旋风起手提前 = 0.2;
constexpr int 追加所需等级 = 3;

Id 选择动画(const AnimationPlayer& 播放器, const SkillData& 技能) {
	for (Id 名称 : {技能.动画匹配名, Id(技能.技能名称), 技能.标识})
		if (!名称.empty() && 播放器.has(名称)) return 名称;
	for (Id 名称 : 播放器.names())
		if (名称 != 战斗者::静止动画) return 名称;
	return {};
}
}

// --- The clip

AnimationPlayer* 武器技能动画::选择播放器(const SkillData& 技能) const {
	auto 职业 = _释放器.职业技能动画播放器.alive();
	if (职业 && 职业->has(技能.动画匹配名)) return 职业;
	return dynamic_cast<AnimationPlayer*>(_释放器.主人()->first(_释放器.通用近战技能动画节点名));
}

bool 武器技能动画::开始(int cast_uid, bool 是否追加释放) {
	auto 主人 = _释放器.主人();
	if (_等待.cast_uid || !主人) return false;
	auto& 技能 = *_释放器.获取施法记录(cast_uid)->skill_data;
	if (!_释放器.优先使用武器技能动画 || 技能.禁用武器技能动画) return false;
	auto 播放器 = 选择播放器(技能);
	auto 释放节点 = 播放器 && 播放器 == _释放器.职业技能动画播放器
	                    ? _释放器.职业技能释放节点.alive()
	                    : dynamic_cast<SkillReleaseNode*>(主人->first(_释放器.技能释放节点名));
	Id 动画名 = 播放器 ? 选择动画(*播放器, 技能) : Id();
	if (!释放节点 || 动画名.empty()) return false;

	// A dash protects the hero only if it has a target. A dash without a target is refunded, so the player could repeat
	// it for ever and stay invulnerable for free.
	if (技能.名称含有("断首突进") && 技能.目标规则 && 技能.目标规则->find_target(*主人))
		RushInvincibilityKeeper::施加突进免伤(*主人);
	if (auto 武器 = 主人->武器控制节点.get()) {
		武器->停止攻击并重置();
		武器->设置技能动作锁定(true);
	}
	释放节点->准备释放技能(_释放器, cast_uid, 是否追加释放);
	播放器->finished.connect(_释放器, [this](Id 名称) { 动画结束(名称); });
	double 速度 = std::max(std::abs(播放器->speed), 0.01);
	_等待 = {播放器, 释放节点, 动画名, cast_uid, 0, std::max(播放器->length(动画名) / 速度 + 宽限时间, 最短等待)};
	播放器->play(动画名);
	if (技能.名称含有("旋风斩")) {
		double 生效 = 播放器->time_of_call(动画名, "take_effect").value_or(0);
		double 延迟 = 生效 > 0 ? std::max(生效 / 速度 - 旋风起手提前, 0.02) : 旋风起手提前;
		_释放器.施法->播放音效(cast_uid, "SFX_SKILL_XUANFENG_START", 延迟);
	}
	return true;
}

void 武器技能动画::动画结束(Id 动画名) {
	// The signal may come from the AnimationPlayer of an earlier cast.
	if (!_等待.cast_uid || (_等待.播放器 && _等待.播放器->playing())) return;
	int uid = _等待.cast_uid;
	bool 正常结束 = 动画名 == _等待.动画名;
	if (正常结束) _释放器.防守->完成(uid);
	结束等待(正常结束);
	if (正常结束) _释放器.defer([this, uid] { 开始追加(uid); });
}

// A waiting follow-up starts only if the clip has played to its end; else it is dropped.
void 武器技能动画::结束等待(bool 正常结束) {
	auto 这次 = std::exchange(_等待, {});
	if (!这次.cast_uid) return;
	if (!正常结束) {
		_释放器.防守->取消();
		if (auto 播放器 = 这次.播放器.alive(); 播放器 && 播放器->current() == 这次.动画名) 播放器->stop();
	}
	auto 主人 = _释放器.主人();
	if (主人 && 主人->武器控制节点) 主人->武器控制节点->设置技能动作锁定(false);
	if (这次.释放节点) 这次.释放节点->取消待释放技能();
	auto 记录 = _释放器.状态->获取记录(这次.cast_uid);
	if (!正常结束) _待追加.erase(这次.cast_uid);
	_释放器.武器技能动画结束(记录 ? 记录->skill_data.get() : nullptr, 这次.cast_uid, 正常结束);
}

void 武器技能动画::检查(double delta) {
	if (!_等待.cast_uid) return;
	_等待.已过 += delta;
	auto 播放器 = _等待.播放器.alive();
	bool 被打断 = 播放器 && 播放器->in_tree() && (!播放器->playing() || 播放器->current() != _等待.动画名);
	if (被打断) 安排重试();
	if (被打断 || !播放器 || !播放器->in_tree() || _等待.已过 > _等待.最长) return 结束等待(false);
	// Lock the weapon in every step, since the hero may have got another one.
	if (auto 武器 = _释放器.主人()->武器控制节点.alive()) 武器->设置技能动作锁定(true);
}

void 武器技能动画::中断() {
	结束等待(false);
	_重试施法 = 0;
	_待追加.clear();
}

void 武器技能动画::放弃(const SkillInstance& 实例) {
	auto 属于它 = [&](int uid) {
		auto 记录 = _释放器.获取施法记录(uid);
		return 记录 && 记录->skill_instance.get() == &实例;
	};
	std::erase_if(_待追加, 属于它);
	if (属于它(_重试施法)) _释放器.施法->退还(std::exchange(_重试施法, 0));
	if (!属于它(_等待.cast_uid)) return;
	_释放器.施法->退还(_等待.cast_uid);
	结束等待(false);
}

void 武器技能动画::立即生效() {
	重试(); // first, because a blow that finds nobody drops the retry
	if (_等待.释放节点) _等待.释放节点->take_effect();
}

void 武器技能动画::退还未生效() {
	_释放器.施法->退还(_重试施法);
	_释放器.施法->退还(_等待.cast_uid);
}

void 武器技能动画::取消职业技能动作() {
	if (_等待.cast_uid && _等待.播放器 == _释放器.职业技能动画播放器) {
		_释放器.施法->退还(_等待.cast_uid);
		结束等待(false);
	}
	_重试施法 = 0;
}

// --- The retry. If a clip is broken off before the effects have begun, they are applied a little later without a clip.
// The ranger's bow skills get no retry.

bool 武器技能动画::可以重试(int cast_uid) const {
	auto 记录 = _释放器.获取施法记录(cast_uid);
	auto 主人 = _释放器.主人();
	return 记录 && !记录->submitted && 主人 && !主人->已死亡() && !_释放器.技能运行是否暂停() &&
	       !_释放器.是否施法锁定();
}

void 武器技能动画::安排重试() {
	if (_等待.播放器 == _释放器.职业技能动画播放器 || !可以重试(_等待.cast_uid)) return;
	_重试施法 = _等待.cast_uid;
	_重试剩余 = _释放器.技能释放重试延迟;
}

void 武器技能动画::计时(double delta) {
	检查(delta);
	if (_重试施法 && (_重试剩余 -= delta) <= 0) 重试();
}

void 武器技能动画::重试() {
	int uid = std::exchange(_重试施法, 0);
	if (可以重试(uid)) _释放器.提交技能效果(uid);
}

// --- Follow-ups

bool 武器技能动画::请求追加(const SkillContext& context, int 最大追加次数) {
	int uid = context.effect_data.cast_uid;
	auto 记录 = _释放器.状态->获取记录(uid);
	if (!记录 || context.skill_level < 追加所需等级) return false;
	if (最大追加次数 >= 0 && 记录->followup_count >= 最大追加次数) return false;
	_待追加.insert(uid);
	if (_等待.cast_uid != uid) _释放器.defer([this, uid] { 开始追加(uid); });
	return true;
}

void 武器技能动画::开始追加(int cast_uid) {
	auto 记录 = _释放器.状态->获取记录(cast_uid);
	if (!_待追加.erase(cast_uid) || !记录) return;
	auto 主人 = _释放器.主人();
	if (!主人 || _等待.cast_uid || _释放器.技能运行是否暂停() || _释放器.是否施法锁定()) return;
	auto& 规则 = 记录->skill_data->目标规则;
	auto 目标 = 规则 ? 规则->find_target(*主人) : nullptr;
	if (!目标) return;
	_释放器.施法->面向(*目标);
	记录->followup_count++;
	开始(cast_uid, true);
}
