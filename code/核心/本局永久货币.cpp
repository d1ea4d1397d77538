/*
 * Rolls for the permanent currency an enemy drops, counts what is picked up, and pays the totals
 * to the player. The drop methods read the settings of the current event's difficulty and only
 * return a result; the amounts grow when a pick-up is recorded. Everything works on the run data
 * handed over at construction, so a failed payment can be repeated with the same amounts.
 */
#include "code/核心/本局永久货币.h"
#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/save_system/长期档案.h"
#include "code/事件系统/事件进程.h"
#include "code/战斗/永久货币敌人.h"
#include "code/玩家数据/永久货币.h"
#include "engine/system/random.h"
#include "engine/tree/tree.h"

namespace {
永久货币敌人类型枚举 货币类型(const Node& 敌人) {
	auto 货币敌人 = dynamic_cast<const 永久货币敌人*>(&敌人);
	return 货币敌人 ? 货币敌人->获取永久货币敌人类型() : 永久货币敌人类型枚举::普通敌人;
}
}

// --- Drops

Res<EventDifficultyProfileData> 本局永久货币::掉落配置(const Node& 敌人) const {
	auto 货币敌人 = dynamic_cast<const 永久货币敌人*>(&敌人);
	auto 进程 = singleton<事件进程>(_节点);
	// An enemy without the currency interface isn't excluded here; it counts as an ordinary one.
	if (!_本局.进行中 || (货币敌人 && !货币敌人->可掉落永久货币())) return nullptr;
	return 进程 && 进程->当前事件允许永久货币掉落() ? 进程->获取当前难度事件配置() : nullptr;
}

// With a limit of 10, 8 coins recorded and a drop of 5, the result is 2; with 10 recorded it is 0.
int 本局永久货币::判定渡鸦铜币掉落数量(const Node& 敌人) {
	auto 配置 = 掉落配置(敌人);
	auto 类型 = 货币类型(敌人);
	// This test and the one for bosses rely on the order of the enum: bosses come after elite
	// enemies.
	if (!配置 || 类型 > 永久货币敌人类型枚举::精英敌人) return 0;
	bool 精英 = 类型 == 永久货币敌人类型枚举::精英敌人;
	int 数量 = 精英 ? 配置->精英敌人渡鸦铜币数量 : 配置->普通敌人渡鸦铜币数量;
	double 概率 = 精英 ? 配置->精英敌人渡鸦铜币掉落概率 : 配置->普通敌人渡鸦铜币掉落概率;
	if (数量 <= 0 || !_节点.tree()->random().chance(概率)) return 0;
	// The limit counts only copper that was picked up, not what still lies on the ground.
	if (int 上限 = 配置->单局渡鸦铜币上限; 上限 > 0)
		数量 = int(std::clamp<std::int64_t>(上限 - _本局.渡鸦铜币, 0, 数量));
	return 数量;
}

bool 本局永久货币::尝试判定Boss奇迹晶石掉落(const Node& 敌人) {
	auto 配置 = 掉落配置(敌人);
	auto 类型 = 货币类型(敌人);
	if (!配置 || 类型 < 永久货币敌人类型枚举::中期Boss) return false;
	bool 后期 = 类型 == 永久货币敌人类型枚举::后期Boss;
	return _节点.tree()->random().chance(后期 ? 配置->后期Boss奇迹晶石掉落概率 : 配置->中期Boss奇迹晶石掉落概率);
}

// --- What is picked up

货币记录结果 本局永久货币::尝试记录渡鸦铜币拾取(std::int64_t 数量) {
	auto 进程 = singleton<事件进程>(_节点);
	auto 配置 = 进程 ? 进程->获取当前难度事件配置() : nullptr;
	return 记录拾取(&本局数据::渡鸦铜币, 数量, 配置 ? 配置->单局渡鸦铜币上限 : 0, "raven_copper_recorded");
}

货币记录结果 本局永久货币::尝试记录奇迹晶石拾取(std::int64_t 数量) {
	return 记录拾取(&本局数据::奇迹晶石, 数量, 0, "miracle_crystal_recorded");
}

货币记录结果 本局永久货币::记录拾取(std::int64_t 本局数据::*货币, std::int64_t 数量, std::int64_t 上限, Id 成功原因) {
	if (数量 <= 0) return 失败<货币记录结果>("invalid_amount");
	if (!_本局.进行中) return 失败<货币记录结果>("run_not_active");
	// Tested by subtraction, because the sum itself would already overflow.
	if (数量 > std::numeric_limits<std::int64_t>::max() - _本局.*货币) return 失败<货币记录结果>("currency_overflow");
	// A pick-up that would pass the limit is refused whole, not cut down.
	if (上限 > 0 && _本局.*货币 + 数量 > 上限) return 失败<货币记录结果>("run_raven_copper_limit_reached");
	_本局.*货币 += 数量;
	本局永久货币变化(_本局.渡鸦铜币, _本局.奇迹晶石);
	return {{true, 成功原因}, _本局.渡鸦铜币, _本局.奇迹晶石};
}

本局永久货币快照 本局永久货币::获取本局永久货币快照() const {
	return {_本局.渡鸦铜币, _本局.奇迹晶石, _本局.货币结算成功, _本局.货币结算失败原因};
}

// --- Payment

操作结果 本局永久货币::重试本局永久货币结算() { return _本局.已结算 ? 结算本局永久货币() : 失败("run_not_finalized"); }

// After a failure the amounts are kept. A later attempt pays them under the id of the same run.
操作结果 本局永久货币::结算本局永久货币() {
	if (_本局.货币结算成功) return {true, "already_settled"};
	auto 玩家 = singleton<永久货币>(_节点);
	auto 档案 = singleton<长期档案>(_节点);
	auto 结果 = 玩家 ? 玩家->发放本局永久货币(档案 ? 档案->获取当前对局标识() : "", _本局.渡鸦铜币, _本局.奇迹晶石)
	                 : 失败<本局货币结果>("missing_player_data");
	_本局.货币结算成功 = 结果.success;
	_本局.货币结算失败原因 = 结果 ? Id() : 结果.reason;
	if (!结果) return 失败(结果.reason);
	// This run had been paid before, so the signal below reports 0 for both currencies.
	if (结果.already_settled) _本局.渡鸦铜币 = _本局.奇迹晶石 = 0;
	本局永久货币结算完成(_本局.渡鸦铜币, _本局.奇迹晶石);
	return {true, "settled"};
}
