#include "code/战斗/普攻节奏.h"
#include "code/战斗/stats.h"
#include "code/战斗/战斗者.h"
#include "code/战斗/攻击键.h"
#include "code/武器/武器组件.h"

namespace {
constexpr int 连招前的次数 = 2;
constexpr double 默认起手等待 = 2; // seconds, for fighters without Stats

bool 还在(const Stats* 对手) { return 对手 && 对手->是否存活(); }
}

// --- In each fixed step

void 普攻节奏::冷却计时(double delta) {
	if (_身体.属性节点 && _身体.属性节点->是否暂停攻击冷却计时()) return;
	_攻击冷却剩余时间 = std::max(_攻击冷却剩余时间 - delta, 0.0);
	if (_攻击冷却剩余时间 == 0) _正在连击冷却 = false;
}

void 普攻节奏::tick_agility_engagement(double delta) {
	忘记失效对手();
	for (auto& 记录 : _接敌记录) 记录.剩余 = std::max(记录.剩余 - delta, 0.0);
	if (auto 当前 = 查找(_当前对手.get())) 设为当前(*当前);
}

bool 普攻节奏::update_agility_opening_wait_for_target(double delta, Stats* 目标) {
	忘记失效对手();
	if (!还在(目标)) return false;
	if (!查找(目标)) 敏捷接敌目标设定(目标);
	auto 记录 = 查找(目标);
	if (!记录) return false; // a listener of 重新接敌 has made the fighter forget his opponents
	记录->剩余 = std::max(记录->剩余 - delta, 0.0);
	设为当前(*记录);
	return 记录->剩余 == 0;
}

bool 普攻节奏::尝试出手() {
	武器组件* 武器 = _身体.武器控制节点.get();
	if (!武器) return false;
	bool 连招 = 轮到连招();
	int 上限 = 每轮上限();
	_快照 = {std::min(_当前连击次数 + 1, 上限), 上限, 连招};
	if (连招 ? 武器->手动开始连招攻击() : 武器->手动开始攻击()) return register_successful_attack(连招), true;
	_快照 = {};
	return false;
}

// --- Opponents

普攻节奏::接敌记录* 普攻节奏::查找(const Stats* 对手) {
	if (!对手) return nullptr;
	auto 找到 = std::ranges::find_if(_接敌记录, [&](auto& 记录) { return 记录.对手 == 对手; });
	return 找到 == _接敌记录.end() ? nullptr : &*找到;
}

void 普攻节奏::设为当前(const 接敌记录& 记录) {
	_当前对手 = 记录.对手;
	_敏捷起手等待剩余时间 = 记录.剩余;
}

void 普攻节奏::忘记失效对手() {
	if (_接敌记录.empty()) return;
	std::erase_if(_接敌记录, [](auto& 记录) { return !还在(记录.对手.get()); });
	if (还在(_当前对手.get())) return;
	if (!_接敌记录.empty()) return 设为当前(_接敌记录.front());
	_当前对手 = {};
	_敏捷起手等待剩余时间 = 0;
	清空普通攻击连击积累();
}

void 普攻节奏::敏捷接敌目标设定(Stats* 目标, bool 直接完成起手) {
	if (!还在(目标)) return;
	auto 记录 = 查找(目标);
	bool 是新的 = !记录;
	if (是新的) {
		double 等待 = _身体.属性节点 ? _身体.属性节点->获取敏捷起手等待时间() : 默认起手等待;
		记录 = &_接敌记录.emplace_back(接敌记录{目标, std::max(等待, 0.0)});
	}
	if (直接完成起手) 记录->剩余 = 0;
	设为当前(*记录);
	if (是新的) 重新接敌(*目标);
}

// --- Swings

int 普攻节奏::获取有效连击数() const { return std::max(_身体.连击数 + int(连击数加成来源.合计()), 1); }

double 普攻节奏::获取有效连击冷却() const { return std::max(_身体.连击冷却 - 连击冷却缩减来源.合计(), 0.0); }

double 普攻节奏::获取最终攻击频率() const {
	double 武器间隔 = _身体.武器控制节点 ? std::max(_身体.武器控制节点->获取武器攻击频率(), 0.0) : 0;
	double 倍率 = _身体.属性节点 ? std::max(_身体.属性节点->获取攻击间隔倍率(), 0.05) : 1;
	return std::max((_身体.攻击频率 + 武器间隔) * 倍率, 0.1);
}

bool 普攻节奏::支持武器连招() const {
	return _身体.启用武器连招 && 获取有效连击数() >= 2 && _身体.武器控制节点 && _身体.武器控制节点->是否支持连招攻击();
}

bool 普攻节奏::轮到连招() const { return _当前连击次数 == 连招前的次数 && !_本轮连招已触发 && 支持武器连招(); }

int 普攻节奏::每轮上限() const { return 获取有效连击数() + (支持武器连招() ? 1 : 0); }

void 普攻节奏::register_successful_attack(bool 本次使用连招) {
	_当前连击次数++;
	_本轮连招已触发 |= 本次使用连招;
	if (_当前连击次数 >= 每轮上限()) {
		_当前连击次数 = 0;
		_本轮连招已触发 = false;
		return 开始冷却(获取有效连击冷却(), true);
	}
	开始冷却(获取最终攻击频率() * (轮到连招() ? std::clamp(_身体.连招前攻击间隔倍率, 0.05, 1.0) : 1), false);
}

void 普攻节奏::开始冷却(double 时间, bool 是否连击冷却) {
	_攻击冷却剩余时间 = 时间;
	_正在连击冷却 = 是否连击冷却 && 时间 > 0;
}

Record 普攻节奏::获取当前普通攻击连击快照() const {
	Record 快照;
	if (_快照.序号 == 0) return 快照;
	快照.set(攻击键::本轮连击序号, _快照.序号);
	快照.set(攻击键::本轮连击上限, _快照.上限);
	快照.set(攻击键::是否连击末击, _快照.序号 >= _快照.上限);
	快照.set(攻击键::是否连招攻击, _快照.是否连招);
	return 快照;
}

// --- Breaking a cycle off

void 普攻节奏::打断连招() {
	_本轮连招已触发 = false;
	_快照 = {};
}

void 普攻节奏::清空普通攻击连击积累() {
	_当前连击次数 = 0;
	打断连招();
}

void 普攻节奏::重新开始连击冷却() {
	清空普通攻击连击积累();
	开始冷却(获取有效连击冷却(), true);
}

void 普攻节奏::立即开始下一轮普通攻击连击() {
	清空普通攻击连击积累();
	开始冷却(0, false);
}

void 普攻节奏::重置() {
	立即开始下一轮普通攻击连击();
	_接敌记录.clear();
	_当前对手 = {};
	_敏捷起手等待剩余时间 = 0;
}
