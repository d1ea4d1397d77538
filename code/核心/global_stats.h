#pragma once
#include "code/save_system/本局存档参与者.h"
#include "code/核心/game.h"
#include "code/核心/主角色倒下.h"
#include "code/核心/本局永久货币.h"

// The statistics of one run from its first frame to its settlement, its permanent currencies, and what happens when a
// hero falls. A run begins automatically when a battle scene becomes the current one. This node also runs in a pause.
// It comes after Game in the tree.
class Global_stats : public Node, public 本局存档参与者, public 本局计时, public 本局永久货币, public 主角色倒下 {
public:
	Global_stats();

	// Sent once at the beginning of each run; for a saved run, after everything was restored. Only for displays. Nodes
	// that keep data of the run override 本局存档参与者::重置本局 instead.
	Signal<> 本局开始;
	Signal<int> 杀敌数量变化;

	// Runs in every frame: begins or ends a run if the current scene has changed. Code that starts or restores a run
	// must call it first, so that the run has begun.
	void _sync_scene_context();

	// --- The highest damage within an interval. After an interval has ended, the next hit begins a new one
	void 上报我方伤害跳出(int 伤害值);
	void 结算当前伤害区间();
	std::int64_t 获取本局最高区间伤害() const { return _本局.最高区间伤害; }
	void 重置本局伤害区间();

	bool 拓展包圣遗物本局是否已被获取(Id 物品标识) const;
	void 标记拓展包圣遗物本局已被获取(Id 物品标识);

	void 重置本局() override { _本局 = {}; }
	Value 导出本局存档() const override;
	void 写入复活次数(Value& 段) const; // `段` is the section that 导出本局存档 wrote earlier
	操作结果 验证本局存档(const Value& 快照) const override;
	操作结果 导入本局存档(const Value& 快照) override;

	Id 战斗场景路径 = "objects/screen/battle_screen";
	double 伤害区间时长秒数 = 1;

	void enter() override;
	void frame(double delta) override;
	FIELDS(Global_stats, Node, 战斗场景路径, 主角色组名, 全灭后结局延迟, 每局免费复活次数, 每局广告复活次数,
	       伤害区间时长秒数)

private:
	void 开始本局();
	void on敌人被击败(Node& 敌人);
	void on请求进入结局(结局状态 状态);

	本局数据 _本局;
	Ref<Node> _当前场景;
};
