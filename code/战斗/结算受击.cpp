/*
 * Takes a hit through a fixed sequence: invincibility, dodge and parry, then critical hit,
 * defence, multipliers and the fighter's own verdict, and finally armour and health. Each step
 * records its outcome in the shared HitResult, which is also handed to the later steps and to some
 * listeners. The chances that these steps draw are at the end.
 */
#include "code/audio/sound_manager.h"
#include "code/奇迹系统/奇迹结算.h"
#include "code/战斗/stats.h"
#include "code/战斗/分组.h"
#include "code/战斗/战斗者.h"
#include "code/状态系统/状态管理器.h"
#include "engine/system/log.h"
#include "engine/system/random.h"
#include "engine/tree/tree.h"

// How a hit changes health. Each step reads the fighter's numbers anew, since listeners of earlier steps may have
// changed them.

HitResult Stats::结算受击(double 基础物理伤害, const Stats* 攻击者属性, double 暴击伤害倍率, const 结算选项& 选项) {
	// The result is filled in before the first return, so that a hit on a dead fighter or a
	// blocked hit still reports health and defence.
	HitResult 结果;
	结果.是否真实伤害 = 选项.是否真实伤害;
	结果.基础物理伤害 = 结果.暴击后伤害 = 基础物理伤害;
	结果.伤害承受倍率 = 获取伤害承受倍率();
	结果.有效防御 = 结果.参与结算防御 = 获取有效防御();
	结果.剩余血量 = 血量;
	结果.是否死亡 = !是否存活();
	if (结果.是否死亡) return 结果;

	// Full immunity doesn't end the calculation here: the damage is still worked out, so that the
	// interception can report how much was stopped.
	bool 完全免伤中 = 是否完全免伤() && !选项.忽略完全免伤;
	if (是否被挡下(选项, 完全免伤中, 结果)) return 结果;

	double 伤害 = 结算暴击(基础物理伤害, 攻击者属性, 暴击伤害倍率, 选项, 结果);
	// A fixed damage of 0 or more replaces the results of critical hit and defence, but the
	// multipliers and the verdict below still apply to it. A negative value means that none is
	// set.
	if (选项.固定最终伤害 >= 0)
		伤害 = 选项.固定最终伤害;
	else if (选项.忽略防御 || 选项.是否真实伤害)
		伤害 = std::max(伤害, 0.0);
	else
		伤害 = 结算防御(伤害, 攻击者属性, 选项, 结果);
	if (!选项.忽略伤害承受倍率) 伤害 *= 获取伤害承受倍率();
	if (攻击者属性 && !选项.忽略最终伤害倍率) 伤害 *= 攻击者属性->获取最终伤害倍率();
	伤害 = 结算承伤裁决(伤害, 选项, 结果);
	// Damage is rounded, but any damage above 0 counts as at least 1.
	结果.最终伤害 = 伤害 > 0 ? std::max(std::round(伤害), 1.0) : 0;

	if (完全免伤中) {
		结果.是否被完全拦截 = true;
		结果.拦截前最终伤害 = std::exchange(结果.最终伤害, 0);
		结果.完全免伤来源 = 获取完全免伤来源列表();
		结果.剩余血量 = 血量;
		结果.是否死亡 = !是否存活();
		完全免伤拦截(结果.完全免伤来源, 结果.拦截前最终伤害, 结果);
		return 结果;
	}
	if (结果.最终伤害 > 0) 承受(结果.最终伤害, 选项, 结果);
	结果.剩余血量 = 血量;
	结果.是否死亡 = 结果.是否本次致死 = !是否存活();
	return 结果;
}

bool Stats::是否被挡下(const 结算选项& 选项, bool 完全免伤中, HitResult& 结果) {
	// During full immunity the invincible frames are passed over, so that the hit can reach the
	// interception in 结算受击. True damage skips dodge and parry, but not the invincible frames.
	if (是否处于无敌帧() && !选项.忽略无敌 && !完全免伤中) return 结果.是否无敌 = true;
	if (选项.是否真实伤害) return false;
	if (!选项.忽略闪避 && 是否闪避成功()) {
		log_info("已闪避");
		结果.是否闪避 = true;
		闪避成功();
		return true;
	}
	if (!选项.忽略招架 && 是否招架成功()) {
		log_info("已招架");
		return 结果.是否招架 = true;
	}
	return false;
}

double Stats::结算暴击(double 伤害, const Stats* 攻击者属性, double 暴击伤害倍率, const 结算选项& 选项,
                       HitResult& 结果) {
	if (!选项.禁止暴击 && !选项.是否真实伤害)
		结果.是否暴击 = 选项.强制暴击 || (攻击者属性 && 攻击者属性->是否暴击成功(选项.暴击率加成));
	if (结果.是否暴击) 伤害 *= std::max(暴击伤害倍率, 1.0);
	return 结果.暴击后伤害 = 伤害;
}

// The lower limit keeps defence from cancelling a hit entirely. With damage 100, a reduction of
// 0.95, a 最低伤害比例 of 0.1 and a 最低普通伤害 of 1, defence leaves 5, but the limit raises it to 10 and
// 是否被防御抵消 becomes true.
double Stats::结算防御(double 伤害, const Stats* 攻击者属性, const 结算选项& 选项, HitResult& 结果) {
	double 防御值 = 获取有效防御();
	double 破甲率加成 = std::clamp(选项.破甲率加成, 0.0, 1.0);
	if (攻击者属性 && 攻击者属性->可尝试触发破甲(破甲率加成) && 攻击者属性->是否触发破甲成功(破甲率加成)) {
		结果.是否触发破甲 = true;
		防御值 *= 攻击者属性->获取破甲防御倍率();
	}
	double 减伤率 = 获取指定防御减伤率(防御值);
	double 减伤后 = std::max(伤害 * (1 - 减伤率), 0.0);
	double 保底 = 伤害 > 0 ? std::max(伤害 * 最低伤害比例, 最低普通伤害) : 0;
	结果.参与结算防御 = 防御值;
	结果.防御是否参与结算 = 防御值 > 0;
	结果.防御减伤率 = 减伤率;
	结果.防御减免伤害 = std::max(伤害 - 减伤后, 0.0);
	结果.是否被防御抵消 = 减伤后 <= 保底 && 防御值 > 0;
	return std::max(减伤后, 保底);
}

// Lets a fighter with a verdict of his own change the damage just before rounding. A negative
// answer counts as 0, and the hit is marked as intercepted only if there was damage to refuse.
double Stats::结算承伤裁决(double 伤害, const 结算选项& 选项, HitResult& 结果) {
	战斗者* 角色 = 获取伙伴().本人.get();
	if (!角色 || !角色->有承伤裁决()) return 伤害;
	static const Record 无攻击数据;
	double 接受 = std::max(角色->裁决最终承伤(选项.攻击数据 ? *选项.攻击数据 : 无攻击数据, 结果, 伤害), 0.0);
	结果.是否被承伤裁决拦截 = 伤害 > 0 && 接受 <= 0;
	return 接受;
}

// Returns what is left for health: damage 30 against armour 20 absorbs 20 and returns 10. The
// shatter sound and signal come only when armour that was above 0 is used up.
double Stats::结算护甲(double 伤害) {
	double 之前 = 护甲值;
	if (之前 <= 0) return 伤害;
	double 吸收量 = std::min(伤害, 之前);
	消耗来源型护甲(吸收量);
	设置护甲值(之前 - 吸收量);
	护甲吸收伤害(吸收量, 护甲值, 最大护甲值);
	if (护甲值 <= 0) {
		播放音效("SFX_STATUS_BARRIER_SHATTER", 0, 80);
		护甲被伤害击破(之前);
	}
	return 伤害 - 吸收量;
}

void Stats::承受(double 伤害, const 结算选项& 选项, HitResult& 结果) {
	if (!选项.忽略护甲) 伤害 = 结算护甲(伤害);
	if (Node* 角色 = parent(); 角色 && 角色->in_group(分组::主角色))
		if (auto 奇迹 = singleton<奇迹结算>(*this))
			结果.最终伤害 = 伤害 = std::max(奇迹->修改承受伤害(*角色, 伤害, 结果), 0.0);
	if (伤害 > 0) 设置血量(血量 - 伤害);
	// Invincible frames start even if armour absorbed everything, but not for a fighter whom this
	// hit has killed.
	if (是否存活() && !选项.不触发无敌帧) 开始无敌帧();
}

// --- Chances

bool Stats::是否闪避成功() {
	auto 状态 = 获取状态管理器();
	if (状态 && 状态->拥有状态(晕眩状态标识)) return false;
	return 抽中(闪避值 + 获取闪避值加成());
}

bool Stats::是否招架成功() { return 抽中(计算招架概率()); }

bool Stats::是否暴击成功(double 额外暴击率) const { return 抽中(获取有效暴击率() + std::max(额外暴击率, 0.0)); }

// 破甲率 is a share of 1, whereas 抽中 expects percent; hence the factor 100 in 是否触发破甲成功.
bool Stats::可尝试触发破甲(double 额外破甲率) const { return 是否启用破甲 && 破甲率 + std::max(额外破甲率, 0.0) > 0; }

bool Stats::是否触发破甲成功(double 额外破甲率) const { return 抽中((破甲率 + std::max(额外破甲率, 0.0)) * 100); }

// Without a tree there is no random source, and the draw fails.
bool Stats::抽中(double 百分比) const { return tree() && tree()->random().real() * 100 < 百分比; }

// A table says how the chance to parry grows with the defence. Each point of defence above the table's highest
// threshold adds 招架超出增量.
double Stats::计算招架概率() const {
	double 防御值 = 获取有效防御();
	if (防御值 <= 0 || 招架防御阈值.empty() || 招架概率表.empty()) return 0;
	double 概率 = 0;
	// With thresholds {10, 20}, chances {5, 12} and an increment of 0.5, a defence of 25 gives 12
	// + 5 * 0.5 = 14.5. A defence equal to a threshold hasn't passed it yet. If the chance table
	// is shorter, its last entry serves for the remaining thresholds.
	for (std::size_t i = 0; i < 招架防御阈值.size() && 防御值 > 招架防御阈值[i]; i++)
		概率 = 招架概率表[std::min(i, 招架概率表.size() - 1)];
	if (防御值 > 招架防御阈值.back()) 概率 += (防御值 - 招架防御阈值.back()) * std::max(招架超出增量, 0.0);
	return std::clamp(概率, 0.0, std::clamp(招架概率上限, 0.0, 100.0));
}
