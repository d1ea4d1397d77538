#include "code/事件系统/后期经济.h"
#include "code/event_planning/派生种子.h"
#include "code/事件系统/event_system.h"
#include "code/事件系统/本局编排.h"
#include "code/核心/global_data.h"
#include "code/物品/物品目录.h"
#include "code/物品/背包.h"
#include "engine/data/resources.h"
#include "engine/system/random.h"

namespace {
constexpr Id 后期阶段标识 = "late";
constexpr int 后期阶段索引 = 3, 后期经济阶段数量 = 4;
constexpr double 后期经济事件概率下调 = 0.2;

std::int64_t 获取当前金币数量(const Event_system& 系统) {
	auto 经济 = singleton<GlobalData>(系统);
	return 经济 ? 经济->coin() : 0;
}

std::int64_t 获取当前锻砂数量(const Event_system& 系统) {
	auto 目录 = singleton<物品目录>(系统);
	auto 锻砂 = 目录 ? 目录->获取物品("魔法锻砂") : nullptr;
	auto 包 = 背包::查找(*系统.tree());
	return 锻砂 && 包 ? 包->获取物品总数量(*锻砂) : 0;
}

// The chance of an extra event for a party that owns at least the amount 至少: of gold for the shop, of magic sand for
// the forge. 后期经济事件概率下调 is subtracted from this chance.
struct 概率档 {
	std::int64_t 至少;
	double 概率;
};

struct 后期设施 {
	Id 类型;
	EventType 事件类型;
	Id 事件路径;
	后期经济辅助 事件运行状态::*辅助;
	std::int64_t (*获取持有数量)(const Event_system&);
	// The chances depend on whether the scanned part of the late stage has a planned facility of the same kind.
	// 没有设施: it has none. 已有设施: it has one.
	std::array<概率档, 2> 没有设施, 已有设施;
};
constexpr 后期设施 设施表[] = {
    {"shop",
     EventType::SHOP,
     "objects/event/事件资源/商店/商店事件_商铺1_后期",
     &事件运行状态::后期商店,
     获取当前金币数量,
     {{{300, 1}, {200, 0.5}}},
     {{{300, 0.8}, {200, 0.3}}}},
    {"forge",
     EventType::MAGIC_FORGE,
     "objects/event/事件资源/魔法熔炉/魔法熔炉事件_后期",
     &事件运行状态::后期熔炉,
     获取当前锻砂数量,
     {{{13, 1}, {7, 0.5}}},
     {{{15, 0.8}, {9, 0.5}}}},
};

const 后期设施* 查找设施(Id 类型) {
	auto 找到 = std::ranges::find(设施表, 类型, &后期设施::类型);
	return 找到 == std::end(设施表) ? nullptr : 找到;
}

// Returns the index, within the late stage, of the first planned facility of this kind. Only some events of the stage
// are scanned; −1 if they have no such facility.
int 查找首个原有设施(const Event_system& 系统, EventType 事件类型) {
	auto& 状态 = 系统.状态;
	const int 起 = 系统.后期经济扫描起始项 - 1, 止 = 起 + 系统.后期经济扫描事件数量;
	for (int i = 0, 位置 = 0; i < int(状态.本局事件编排条目.size()) && 位置 < 止; i++) {
		if (状态.本局事件编排条目[i].stage_id != 后期阶段标识) continue;
		if (位置 >= 起 && 状态.本局事件序列[i]->事件类型 == 事件类型) return 位置;
		位置++;
	}
	return -1;
}

int 派生后期经济事件种子(const Event_system& 系统, Id 类型, int 索引, std::string_view 用途) {
	return 派生种子(系统.状态.本局事件编排条目[索引].event_seed, std::int64_t(索引) * 104729, {类型.text(), "|", 用途});
}

// Decides whether the extra shop or forge comes before the event 索引. Empty if no decision is due before this event.
std::optional<bool> 判定(Event_system& 系统, const 后期设施& 设施, int 索引, int 位置) {
	auto& 辅助 = 系统.状态.*设施.辅助;
	if (辅助.已关闭 || 辅助.最后判定索引 == 索引) return {};
	const int 原有 = 查找首个原有设施(系统, 设施.事件类型);
	const int 起 = 原有 < 0 ? 系统.后期经济扫描起始项 - 1 : 原有 + 1;
	const int 数量 = 原有 < 0 ? 系统.后期经济扫描事件数量 : 系统.已有设施后继续判定事件数;
	if (位置 < 起 || 位置 >= 起 + 数量) return {};

	辅助.最后判定索引 = 索引;
	// The plan has such a facility right here, so no extra one is needed
	if (系统.状态.本局事件序列[索引]->事件类型 == 设施.事件类型) {
		辅助.已关闭 = true;
		return false;
	}
	const auto 持有 = 设施.获取持有数量(系统);
	for (auto& 档 : 原有 < 0 ? 设施.没有设施 : 设施.已有设施)
		if (持有 >= 档.至少)
			return Random(派生后期经济事件种子(系统, 设施.类型, 索引, "roll")).chance(档.概率 - 后期经济事件概率下调);
	return false;
}
}

bool 后期经济::准备后期经济额外事件(int 下一事件索引) {
	auto& 状态 = _系统.状态;
	if (!状态.待执行后期经济事件类型.empty() || 下一事件索引 >= int(状态.本局事件编排条目.size())) return false;
	auto& 条目 = 状态.本局事件编排条目[下一事件索引];
	if (条目.stage_id != 后期阶段标识 || 条目.stage_index != 后期阶段索引 ||
	    _系统.编排->获取有效阶段数量() != 后期经济阶段数量)
		return false;

	bool 有变化 = false;
	// Shop and forge each have their own random draw. If both succeed, only the first one comes.
	const 后期设施* 命中 = nullptr;
	for (auto& 设施 : 设施表) {
		auto 判定结果 = 判定(_系统, 设施, 下一事件索引, _系统.编排->获取阶段内事件位置(下一事件索引).index);
		有变化 |= 判定结果.has_value();
		if (判定结果.value_or(false) && !命中) 命中 = &设施;
	}
	if (!命中) return 有变化;
	状态.待执行后期经济事件类型 = 命中->类型;
	状态.待执行后期经济事件目标索引 = 下一事件索引;
	状态.待执行后期经济事件种子 = 派生后期经济事件种子(_系统, 命中->类型, 下一事件索引, "event");
	(状态.*命中->辅助).已安插 = (状态.*命中->辅助).已关闭 = true;
	return true;
}

Res<EncounterEventResource> 后期经济::加载待执行后期经济事件资源() const {
	auto 设施 = 查找设施(_系统.状态.待执行后期经济事件类型);
	return 设施 ? _系统.tree()->resources().load<EncounterEventResource>(设施->事件路径) : nullptr;
}

事件运行上下文 后期经济::创建后期经济额外事件上下文(int 目标索引) const {
	auto 上下文 = _系统.创建事件运行上下文(目标索引);
	Id 类型 = _系统.状态.待执行后期经济事件类型;
	上下文.event_instance_id = 上下文.run_id + ":late_economy:" + 类型.str() + ":" + std::to_string(目标索引);
	上下文.event_seed = _系统.状态.待执行后期经济事件种子;
	上下文.extra_event_type = 类型;
	return 上下文;
}

void 后期经济::清除待执行后期经济事件() {
	auto& 状态 = _系统.状态;
	状态.待执行后期经济事件类型 = {};
	状态.待执行后期经济事件目标索引 = -1;
	状态.待执行后期经济事件种子 = 0;
}

void 后期经济::关闭并清除待执行后期经济事件() {
	if (auto 设施 = 查找设施(_系统.状态.待执行后期经济事件类型)) (_系统.状态.*设施->辅助).已关闭 = true;
	清除待执行后期经济事件();
}

void 后期经济::重置后期经济事件状态() {
	清除待执行后期经济事件();
	_系统.状态.后期商店 = _系统.状态.后期熔炉 = {};
}
