/*
 * Works out the chance of a forced red item from what the run has obtained and from the event's
 * place in its stage. Two flags in _系统.状态 record red relics and red miracle items. The code here
 * sets them but doesn't clear them, and they are brought up to date from the backpack, the miracle
 * items and the heroes' equipment before the chance is computed. The chance stays 0 outside a
 * regular plan or once both flags are set.
 */
#include "code/事件系统/红色保底.h"
#include "code/事件系统/event_system.h"
#include "code/事件系统/本局编排.h"
#include "code/奇迹系统/奇迹遭遇.h"
#include "code/物品/relic_resource.h"
#include "code/物品/背包.h"
#include "code/物品/装备组件.h"

namespace {
constexpr Id 史莱姆王踪迹难度标识 = "slime_king_trace";

double 红色概率(Id 难度标识, int 阶段数量, const 红色品质保底配置& 处) {
	if (难度标识 == 史莱姆王踪迹难度标识) {
		// Covers the last two events of the stage: with 6 events, the indexes 4 and 5.
		if (处.stage_index == 1) return 处.stage_event_index >= 处.stage_event_count - 2 ? 0.5 : 0;
		return 处.stage_index == 2 ? lerp(0.5, 0.8, 处.stage_progress) : 0;
	}
	if (阶段数量 != 4) return 0;
	// Zero in the first half, then rising from 0.5 to 0.8: a progress of 0.75 gives 0.65.
	if (处.stage_index == 2) return 处.stage_progress < 0.5 ? 0 : lerp(0.5, 0.8, 处.stage_progress * 2 - 1);
	return 处.stage_index == 3 ? 0.9 : 0;
}
}

void 红色保底::记录本局实际获得物品(const 物品定义& 物品) {
	if (物品.稀有度等级 != 稀有度::红色) return;
	if (dynamic_cast<const RelicResource*>(&物品)) _系统.状态.本局曾获得红色圣遗物 = true;
	if (物品.是否为奇迹物) _系统.状态.本局曾获得红色奇迹物 = true;
}

void 红色保底::同步本局红色物品持有状态() {
	if (_系统.状态.本局曾获得红色圣遗物 && _系统.状态.本局曾获得红色奇迹物) return;
	auto 记录 = [&](const std::vector<Res<物品定义>>& 列表) {
		for (auto& 物品 : 列表) 记录本局实际获得物品(*物品);
	};
	if (auto 包 = 背包::查找(*_系统.tree())) 记录(包->获取全部背包物品列表());
	if (auto 奇迹 = singleton<奇迹遭遇>(_系统)) 记录(奇迹->获取已装备奇迹物列表());
	_系统.tree()->each_in_group(_系统.主角色组名, [&](Node& 角色) {
		if (auto 装备 = 角色.child<装备组件>("Equip_node")) 记录(装备->获取已装备资源列表());
	});
}

红色品质保底配置 红色保底::获取红色品质保底配置(std::optional<事件运行上下文> 事件上下文) {
	同步本局红色物品持有状态();
	红色品质保底配置 结果;
	结果.missing_relic = !_系统.状态.本局曾获得红色圣遗物;
	结果.missing_miracle = !_系统.状态.本局曾获得红色奇迹物;
	auto 上下文 = 事件上下文 ? std::move(事件上下文) : _系统.状态.上下文;
	if (!上下文) return 结果;
	结果.stage_id = 上下文->stage_id;
	结果.stage_index = 上下文->stage_index;
	结果.stage_event_index = 上下文->stage_event_index;
	结果.stage_event_count = 上下文->stage_event_count;

	Id 难度标识 = _系统.编排->获取当前难度标识();
	bool 在编排内 = !上下文->is_debug && 上下文->global_index >= 0 && 结果.stage_event_index >= 0 &&
	                结果.stage_event_count > 0 && !难度标识.empty() && 难度标识 != 本局编排::兜底难度标识;
	if (!在编排内 || !(结果.missing_relic || 结果.missing_miracle)) return 结果;
	// A stage with one event counts as at its end, which avoids a division by zero. With 5 events,
	// index 2 gives 2 / 4 = 0.5. This must be set before the call of 红色概率, which reads it.
	结果.stage_progress =
	    结果.stage_event_count == 1 ? 1 : std::min(结果.stage_event_index / double(结果.stage_event_count - 1), 1.0);
	结果.probability = 红色概率(难度标识, _系统.编排->获取有效阶段数量(), 结果);
	return 结果;
}

bool 红色保底::是否难度排除物品(Id 物品标识) const {
	if (物品标识.empty() || !_系统.当前难度事件配置) return false;
	auto& 列表 = _系统.当前难度事件配置->排除物品标识;
	return std::ranges::find(列表, 物品标识) != 列表.end();
}
