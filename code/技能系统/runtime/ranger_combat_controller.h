#pragma once
#include "code/技能系统/runtime/skill_context.h"
#include "engine/tree/node.h"

class PackedScene;
class SkillCaster;
class 基础远程武器节点;

// What only the ranger has in fights: the prey that she has marked, the bow that shoots her skills' arrows, and nodes
// that are freed when an encounter ends. Her SkillCaster calls this class.
class RangerCombatController : public Node {
public:
	// An arrow has reached its target, even if he dodged it: cast id, arrow number, target, result.
	Signal<int, int, 战斗者*, const HitResult&> 箭段命中;

	static RangerCombatController* 查找(const 战斗者& 角色); // null if 角色 is no ranger
	战斗者* 主人() const { return _主人.alive(); }

	// --- The marked prey: one enemy at a time, for 标记持续时间 seconds
	战斗者* 获取有效标记目标() const; // null if no living enemy is marked
	void 施加猎物标记(战斗者& 目标);

	// --- The ranger's hits. Passives can register a damage factor for these hits, each under its own id.
	using 职业倍率 = std::function<double(战斗者& 目标, const Record& 攻击数据)>;
	void 注册职业倍率提供者(Id 来源标识, 职业倍率 回调);
	void 注销职业倍率提供者(Id 来源标识);
	void 处理直接伤害前(战斗者& 目标, Record& 攻击数据);
	void 通知有效命中(战斗者& 目标, const Record& 攻击数据, const HitResult& 结果);

	// --- Arrows of skills
	基础远程武器节点* 获取弓控制器() const; // null without a bow
	// The bow's numbers at this moment, shared by all arrows of a cast; null without a bow.
	std::shared_ptr<const 弓技能快照> 创建弓技能快照(const SkillData* 技能 = nullptr) const;
	void 记录箭段(int 施法编号, int 段号, 战斗者* 目标, const HitResult& 结果);
	void 取消未发射箭() { _取消序号++; }
	// Counts the calls of 取消未发射箭. A waiting arrow remembers this number. If the number has changed when the arrow
	// should be shot, the arrow is dropped.
	int 获取取消序号() const { return _取消序号; }
	void 登记临时节点(Node& 节点); // freed when the encounter ends
	void 清理遭遇();

	// --- How often the passive 节用 has restored energy in this encounter
	int 获取节用已用次数() const { return int(_节用施法.size()); }
	void 登记节用消耗(int 施法编号) { _节用施法.push_back(施法编号); }
	bool 是否节用施法已消耗(int 施法编号) const { return std::ranges::count(_节用施法, 施法编号); }

	// --- For developers: her current target, the marked prey, and, if 输出调试日志 is on, the latest arrow of a skill
	std::string 获取调试文本() const;
	bool 输出调试日志 = false;

	Res<PackedScene> 标记场景;
	int 连续命中要求 = 3; // an enemy is marked after this many hits in a row by normal attacks
	double 标记持续时间 = 6, 标记直接伤害倍率 = 1.15;
	Vec2 标记世界偏移{0, -110};
	double 标记显示倍率 = 3;

	void enter() override;
	void exit() override { 清理遭遇(); }
	void fixed(double delta) override;
	FIELDS(RangerCombatController, Node, 输出调试日志, 标记场景, 连续命中要求, 标记持续时间, 标记直接伤害倍率,
	       标记世界偏移, 标记显示倍率)

private:
	bool 是否计入连击(战斗者& 目标, const Record& 攻击数据, const HitResult& 结果);
	void 移除标记();
	void 清理死亡();
	SkillCaster* 释放器() const;

	Ref<战斗者> _主人;
	Ref<战斗者> _计数目标, _标记目标;
	int _连续次数 = 0;
	std::vector<std::int64_t> _已计普攻; // ids of the latest normal attacks that were counted; none counts twice
	double _标记剩余时间 = 0;
	Ref<Node2D> _标记图形;
	std::vector<std::pair<Id, 职业倍率>> _倍率提供者;

	int _取消序号 = 0;
	std::vector<Ref<Node>> _临时节点;
	std::vector<int> _节用施法; // ids of the casts for which the passive 节用 has restored energy
	std::string _最近箭段 = "—";
};
