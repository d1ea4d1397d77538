/*
 * Moves one bounty from agreement to reward through two slots in _系统.状态. An agreed bounty waits in
 * 下一场战斗悬赏 until a fight starts and takes it into 当前战斗悬赏, which the spawn count, the changes to
 * enemies and the reward all read. If the fight can't take place, the bounty goes back to the
 * first slot. The reward must be settled before the current slot is cleared, since it finds its
 * type and settings there.
 */
#include "code/事件系统/战斗悬赏.h"
#include "code/事件系统/event_system.h"
#include "code/事件系统/事件提示.h"
#include "code/事件系统/宝箱执行.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/敌人.h"
#include "code/物品/物品目录.h"
#include "code/物品/背包.h"
#include "code/站点/chest_reward_data.h"
#include "code/站点/chest_reward_profile_data.h"
#include "code/站点/monster_bounty_event_data.h"
#include "engine/system/log.h"
#include "engine/time/routines.h"

// --- Agreeing to a bounty

操作结果 战斗悬赏::设置下一场战斗悬赏(Id 类型, Res<MonsterBountyEventData> 配置) {
	if (!配置) return 失败("missing_config", "悬赏配置无效");
	if (!是悬赏类型(类型)) return 失败("invalid_bounty", "悬赏类型无效");
	_系统.状态.下一场战斗悬赏 = {类型, std::move(配置)};
	return {true, "bounty_armed", "下一场敌人遭遇将应用悬赏"};
}

void 战斗悬赏::清除下一场战斗悬赏() { _系统.状态.下一场战斗悬赏 = {}; }

void 战斗悬赏::清除全部战斗悬赏状态() {
	清除下一场战斗悬赏();
	清除当前战斗悬赏();
}

// --- A fight

void 战斗悬赏::开始当前战斗悬赏() {
	// The exchange empties the waiting slot, so one agreement counts for one fight. With nothing
	// agreed, it also wipes a bounty left from an earlier fight.
	auto& 悬赏 = _系统.状态.当前战斗悬赏 = std::exchange(_系统.状态.下一场战斗悬赏, {});
	if (悬赏) _系统.调试日志("本场战斗应用悬赏: %s", 悬赏.类型.c_str());
}

void 战斗悬赏::清除当前战斗悬赏() { _系统.状态.当前战斗悬赏 = {}; }

void 战斗悬赏::恢复当前悬赏到下一场战斗() {
	auto& 状态 = _系统.状态;
	if (!状态.当前战斗悬赏) return;
	// A bounty agreed to in the meantime wins; the current one is then dropped.
	if (!状态.下一场战斗悬赏) 状态.下一场战斗悬赏 = 状态.当前战斗悬赏;
	清除当前战斗悬赏();
}

int 战斗悬赏::获取当前悬赏敌人生成次数() const {
	auto& 悬赏 = _系统.状态.当前战斗悬赏;
	return 悬赏 && 悬赏.类型 == 怪物巢穴 ? 悬赏.配置->巢穴敌人数量倍率 : 1;
}

void 战斗悬赏::应用当前战斗悬赏到敌人(Node2D& 目标) {
	auto& 悬赏 = _系统.状态.当前战斗悬赏;
	if (!悬赏) return;
	auto 属性 = 目标.child<Stats>("Stats");
	if (悬赏.类型 == 迅捷兽群) {
		if (auto 移动 = 目标.child<BasicMoveNode>("Basic_move_node"))
			移动->设置移动速度倍率来源("monster_bounty_swift_move", 悬赏.配置->迅捷移动速度倍率);
		// The setting is a tempo, but an interval is scaled here, hence the inverse: a tempo of
		// 1.25 gives 0.8 times the interval.
		if (属性) 属性->设置攻击间隔倍率来源("monster_bounty_swift_attack", 1 / 悬赏.配置->迅捷攻击节奏倍率);
		// This adds up, so a second call for the same enemy would add the gold twice.
		if (auto 掉落 = dynamic_cast<敌人掉落字段*>(&目标)) 掉落->额外金币 += 悬赏.配置->每只额外金币;
	} else if (悬赏.类型 == 铁甲怪物 && 属性 && 属性->是否存活())
		属性->缩放血量上限(悬赏.配置->铁甲最大生命倍率);
}

// --- The reward

Task<bool> 战斗悬赏::结算当前战斗悬赏(std::uint64_t 场景令牌) {
	// A copy, because the state can change while this routine waits.
	const auto 悬赏 = _系统.状态.当前战斗悬赏;
	if (悬赏 && 悬赏.类型 == 铁甲怪物)
		co_return co_await 发放锻砂(悬赏.配置->锻砂物品标识, 悬赏.配置->清场奖励锻砂数量, 场景令牌);
	if (悬赏 && 悬赏.类型 == 怪物巢穴 && 悬赏.配置->巢穴胜利奖励金宝箱)
		co_return co_await _系统.等待(2, 场景令牌) && co_await 打开金宝箱(悬赏.配置, 场景令牌);
	co_return true;
}

// Gives the player magic sand. If the backpack is full, waits until it has room, so that the reward is never lost.
Task<bool> 战斗悬赏::发放锻砂(Id 物品标识, int 数量, std::uint64_t 场景令牌) {
	if (数量 <= 0) co_return true;
	auto 目录 = singleton<物品目录>(_系统);
	const Res<物品定义> 锻砂 = 目录 ? 目录->获取物品(物品标识) : nullptr;
	for (bool 已提醒 = false;;) {
		// Looked up in each round, as the backpack may be gone after a wait.
		auto 接收者 = 背包::查找(*_系统.tree());
		if (!锻砂 || !接收者) {
			if (已提醒) _系统.提示->立即隐藏();
			log_warning("[EventSystem] 悬赏奖励无法发放：找不到%s。", 锻砂 ? "背包" : 物品标识.c_str());
			co_return true;
		}
		if (接收者->尝试添加物品(锻砂, 数量)) break;
		if (!std::exchange(已提醒, true)) _系统.提示->持续显示("背包空间不足，整理后自动领取悬赏锻砂");
		if (!co_await _系统.等待(0.25, 场景令牌)) co_return false;
	}
	_系统.提示->显示("悬赏完成：获得" + std::to_string(数量) + "锻砂");
	co_return true;
}

Task<bool> 战斗悬赏::打开金宝箱(Res<MonsterBountyEventData> 配置, std::uint64_t 场景令牌) {
	auto 奖励配置 = 配置->获取阶段奖励宝箱配置(_系统.状态.当前编排阶段标识);
	const std::string 提示 = "悬赏完成：获得" + (奖励配置 ? 奖励配置->显示名称 : "金宝箱");
	auto 结果 = 宝箱开启结果::没有奖励;
	if (奖励配置)
		结果 = co_await _系统.宝箱->打开界面(
		    {.来源 = "monster_bounty", .上下文 = _系统.状态.上下文, .奖励配置 = 奖励配置, .提示 = 提示}, 场景令牌);
	// If 奖励配置 is missing or gives nothing, open the panel without it. The panel then chooses the rewards itself.
	if (结果 == 宝箱开启结果::没有奖励)
		结果 = co_await _系统.宝箱->打开界面({.来源 = "monster_bounty", .提示 = 提示}, 场景令牌);
	// Depends on the order of the values in 宝箱开启结果: those before 奖励未处理 give false.
	co_return 结果 >= 宝箱开启结果::奖励未处理;
}
