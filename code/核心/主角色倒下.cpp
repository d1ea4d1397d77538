/*
 * Handles heroes whose health runs out, from the held lethal hit to the end of the run. 监听主角色
 * connects each hero's Stats; a held hit leads to a rescue, a wait for the rest station, the
 * revive panel or 决定生死. A real death leads to 检查全灭, which sets a deadline that 推进全灭结局 acts on.
 */
#include "code/核心/主角色倒下.h"
#include "code/事件系统/encounter_event_resource.h"
#include "code/事件系统/事件进程.h"
#include "code/奇迹系统/奇迹结算.h"
#include "code/平台服务/激励广告.h"
#include "code/战斗/stats.h"
#include "code/战斗/在场.h"
#include "code/战斗/角色显示名.h"
#include "code/核心/game.h"
#include "engine/system/clock.h"

void 主角色倒下::监听主角色() {
	for (Node2D& 角色 : 全队<Node2D>(*_节点.tree(), 主角色组名)) {
		auto 属性 = 角色.child<Stats>("Stats");
		// This runs again and again, so the id list keeps a hero from being connected twice.
		if (!属性 || std::ranges::find(_本局.已监听角色, 角色.object_id()) != _本局.已监听角色.end()) continue;
		_本局.已监听角色.push_back(角色.object_id());
		属性->死亡.connect(_节点, [this] { on主角色死亡(); });
		属性->致命一击被保留.connect(_节点, [this](Stats& 属性) { on致命一击被保留(属性); });
	}
}

// --- Revives

int 主角色倒下::获取广告复活剩余次数() const {
	auto 广告 = singleton<激励广告>(_节点);
	if (!广告 || !广告->是否可用()) return 0;
	return std::max(每局广告复活次数, 0) - _本局.广告复活已使用次数;
}

void 主角色倒下::消耗免费复活() {
	// The cap keeps the remaining number from falling below 0: with 1 allowed, a second call
	// leaves the count at 1.
	_本局.免费复活已使用次数 = std::min(_本局.免费复活已使用次数 + 1, std::max(每局免费复活次数, 0));
}

void 主角色倒下::消耗广告复活() {
	_本局.广告复活已使用次数 = std::min(_本局.广告复活已使用次数 + 1, std::max(每局广告复活次数, 0));
}

// --- A hero

bool 主角色倒下::胜局已定() const {
	auto 进程 = singleton<事件进程>(_节点);
	return 进程 && 进程->是否胜局已定();
}

bool 主角色倒下::在最后一战() const {
	auto 进程 = singleton<事件进程>(_节点);
	auto 事件 = 进程 ? 进程->获取当前事件资源() : nullptr;
	return 事件 && 事件->是否通关事件;
}

void 主角色倒下::on致命一击被保留(Stats& 属性) {
	if (!_本局.进行中 || 属性.是否等待休息站复活() || 胜局已定()) return;
	if (auto 奇迹 = singleton<奇迹结算>(_节点); 奇迹 && 奇迹->尝试拦截复活面板(属性)) return;
	if (在场英雄<Node2D>(*_节点.tree(), 主角色组名).除了(属性.parent()).第一个()) {
		属性.设置等待休息站复活(true);
		auto game = singleton<Game>(_节点);
		if (game && 属性.parent()) game->消息提醒(角色显示名(属性.parent()->name()) + " 倒下了，等待休息站复活");
		return;
	}
	// In the last fight even a party with revives left goes through the deferred decision, so no
	// panel appears if this hit's step also wins.
	if (是否还有复活机会() && !在最后一战()) return 请求显示复活面板(属性);
	// Decide the hero's fate only after this hit. If the last fight is won in the same step, he survives.
	_节点.defer([this, 属性 = Ref(属性)] {
		if (属性) 决定生死(*属性);
	});
}

void 主角色倒下::决定生死(Stats& 属性) {
	if (!属性.是否存活() || 胜局已定()) return;
	if (是否还有复活机会()) return 请求显示复活面板(属性);
	// The hold has to go first, so that the health can reach 0.
	属性.设置致死保留(false);
	属性.设置血量(0);
}

// --- The party

void 主角色倒下::on主角色死亡() {
	if (!_本局.进行中) return;
	if (auto game = singleton<Game>(_节点)) game->触发主角色死亡震动();
	_节点.defer([this] { 检查全灭(); });
}

void 主角色倒下::检查全灭() {
	// A deadline that is already set means 角色组全灭 was sent, so several deaths announce it once.
	if (!_本局.进行中 || _本局.全灭结局截止毫秒) return;
	auto& 树 = *_节点.tree();
	// An empty group is not a defeat, since the heroes may not be there yet.
	if (树.group_size(主角色组名) == 0 || 在场英雄<Node2D>(树, 主角色组名).第一个()) return;
	角色组全灭();
	_本局.全灭结局截止毫秒 = _节点.tree()->clock().milliseconds() + round_to_int(std::max(全灭后结局延迟, 0.0) * 1000);
}

void 主角色倒下::推进全灭结局() {
	if (!_本局.全灭结局截止毫秒 || _节点.tree()->clock().milliseconds() < *_本局.全灭结局截止毫秒) return;
	_本局.全灭结局截止毫秒.reset();
	if (auto game = singleton<Game>(_节点)) game->尝试请求进入结局(结局状态::死亡);
}
