#include "code/玩家数据/每日任务进度.h"
#include "code/事件系统/当前事件.h"
#include "code/战斗/永久货币敌人.h"
#include "code/核心/玩家提醒.h"
#include "engine/tree/tree.h"

每日任务状态 每日任务进度::获取每日任务状态() const {
	每日任务状态 状态{获取今日任务数据()};
	for (std::size_t i = 0; i < 每日任务数据::任务数量; i++)
		状态.has_claimable |= 状态.进度[i] >= 每日任务数据::目标次数[i] && !状态.已领取[i];
	return 状态;
}

每日任务数据 每日任务进度::获取今日任务数据() const {
	auto& 记录 = _待保存 ? *_待保存 : 数据().每日任务;
	return 记录.日期 == 今日() ? 记录 : 每日任务数据::创建(今日());
}

每日任务奖励结果 每日任务进度::尝试领取每日任务奖励(Id 任务标识) {
	auto i = std::size_t(std::ranges::find(每日任务数据::任务标识, 任务标识) - 每日任务数据::任务标识.begin());
	if (i == 每日任务数据::任务数量) return {拒绝("invalid_task")};
	auto 候选 = 获取今日任务数据();
	if (候选.已领取[i]) return {拒绝("already_claimed")};
	if (候选.进度[i] < 每日任务数据::目标次数[i]) return {拒绝("not_completed")};

	候选.已领取[i] = true;
	长期玩家数据改动 改动;
	改动.每日任务 = 候选;
	货币数量 奖励{每日任务数据::铜币奖励[i], 每日任务(i) == 每日任务::通关 ? 1 : 0};
	// Clear `_待保存` before the write. The write sends the signals of the currencies, and their listeners must already
	// see the task as claimed.
	auto 待保存 = std::exchange(_待保存, std::nullopt);
	auto 结果 = 保存({}, std::move(改动), 奖励);
	if (!结果) {
		_待保存 = std::move(待保存);
		return {结果};
	}
	每日任务状态变化(获取每日任务状态());
	return {结果, 奖励.渡鸦铜币, 奖励.奇迹晶石};
}

bool 每日任务进度::重试每日任务保存() {
	// Unsaved progress of an earlier day is worth nothing any more.
	if (_待保存 && _待保存->日期 != 今日()) _待保存.reset();
	if (!_待保存) return true;
	长期玩家数据改动 改动;
	改动.每日任务 = _待保存;
	if (!保存({}, std::move(改动))) return false;
	_待保存.reset();
	每日任务状态变化(获取每日任务状态());
	return true;
}

// --- Counting

void 每日任务进度::记录每日任务挑战() {
	if (是否正式本局()) 记录每日任务进度(每日任务::挑战);
}

void 每日任务进度::记录每日任务通关() {
	if (是否正式每日任务事件()) 记录每日任务进度(每日任务::通关);
}

void 每日任务进度::on每日任务敌人被击败(Node& 敌人) {
	auto 货币敌人 = dynamic_cast<永久货币敌人*>(&敌人);
	Id Boss标识 = 敌人.stored(每日任务Boss键);
	if (!货币敌人 || !货币敌人->是Boss() || Boss标识.empty()) return;
	if (是否正式每日任务事件()) 记录每日任务进度(每日任务::击败Boss, Boss标识);
}

bool 每日任务进度::是否正式本局() const {
	auto 档案 = singleton<长期档案>(节点());
	return 档案 && 档案->获取本次进入模式() == 进入模式::进行中 && !档案->获取当前对局标识().empty();
}

bool 每日任务进度::是否正式每日任务事件() const {
	auto 事件 = singleton<当前事件>(节点());
	auto 上下文 = 事件 ? 事件->获取当前事件运行上下文() : std::nullopt;
	return 上下文 && !上下文->is_debug && 是否正式本局() &&
	       上下文->run_id == singleton<长期档案>(节点())->获取当前对局标识();
}

void 每日任务进度::记录每日任务进度(每日任务 任务, Id Boss标识) {
	auto 候选 = 获取今日任务数据();
	auto& 次数 = 候选.进度[std::size_t(任务)];
	if (次数 >= 每日任务数据::目标次数[std::size_t(任务)]) return;
	if (!Boss标识.empty()) {
		if (std::ranges::find(候选.Boss键, Boss标识.text()) != 候选.Boss键.end()) return;
		候选.Boss键.push_back(Boss标识.str());
	}
	次数++;
	_待保存 = std::move(候选);
	if (重试每日任务保存()) return;
	提醒玩家(节点(), "每日任务进度保存失败，请检查存储空间后重试");
}
