#pragma once
#include "code/战斗/分组.h"
#include "code/核心/本局数据.h"
#include "engine/time/signal.h"

class Node;
class Stats;

// Decides what happens when a hero's health would run out. His Stats keep 1 health and send 致命一击被保留. Then the
// first of these applies: a miracle item saves him, he goes down while another hero fights on, the player is offered a
// revive, or he dies. Once the run's last fight is won, he simply keeps the 1 health. When no hero is left alive, the
// run ends. A part of Global_stats.
class 主角色倒下 {
public:
	Signal<Stats&> 请求显示复活面板;
	Signal<> 角色组全灭;

	bool 是否还有复活机会() const { return 获取免费复活剩余次数() > 0 || 获取广告复活剩余次数() > 0; }
	int 获取免费复活剩余次数() const { return std::max(每局免费复活次数, 0) - _本局.免费复活已使用次数; }
	int 获取广告复活剩余次数() const; // 0 if no advertisement can be shown
	void 消耗免费复活();
	void 消耗广告复活();

	Id 主角色组名 = 分组::主角色;
	double 全灭后结局延迟 = 2; // seconds of real time
	int 每局免费复活次数 = 1, 每局广告复活次数 = 1;

protected:
	主角色倒下(Node& 节点, 本局数据& 本局) : _节点(节点), _本局(本局) {}
	void 监听主角色();
	void 推进全灭结局();

private:
	void on致命一击被保留(Stats& 属性);
	void 决定生死(Stats& 属性);
	bool 胜局已定() const;
	bool 在最后一战() const;
	void on主角色死亡();
	void 检查全灭();

	Node& _节点;
	本局数据& _本局;
};
