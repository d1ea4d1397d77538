#pragma once
#include "code/战斗/分组.h"
#include "code/核心/本局数据.h"
#include "engine/time/signal.h"

class Node;
class Stats;

// What happens when a hero's health would run out. His Stats keep 1 point and tell of it: then a miracle item saves
// him, he goes down while another one fights on, the player is offered a revive, or he dies. Once the run's last fight
// is won, he keeps that point. A party without a living hero ends the run. A part of Global_stats.
class 主角色倒下 {
public:
	Signal<Stats&> 请求显示复活面板;
	Signal<> 角色组全灭;

	bool 是否还有复活机会() const { return 获取免费复活剩余次数() > 0 || 获取广告复活剩余次数() > 0; }
	int 获取免费复活剩余次数() const { return std::max(每局免费复活次数, 0) - _本局.免费复活已使用次数; }
	int 获取广告复活剩余次数() const; // as if used up where there can be no advertisement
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
