#pragma once
#include "code/技能系统/runtime/skill_context.h"
#include "engine/tree/node.h"

class PackedScene;
class 基础远程武器节点;

// The ranger's own part in fights: the prey that she has marked, the bow from which her skills shoot, and what must end
// with an encounter. Her SkillCaster asks it.
class RangerCombatController : public Node {
public:
	Signal<int, int, 战斗者*, const HitResult&> 箭段命中; // 施法编号, 段号, 目标, 结果

	// --- The marked prey
	战斗者* 获取有效标记目标() const { return nullptr; }
	void 施加猎物标记(战斗者& 目标) {}

	// --- Hits of hers. Others may have a factor for them, each under its id.
	using 职业倍率 = std::function<double(战斗者& 目标, const Record& 攻击数据)>;
	void 注册职业倍率提供者(Id 来源标识, 职业倍率 回调) {}
	void 注销职业倍率提供者(Id 来源标识) {}
	void 处理直接伤害前(战斗者& 目标, Record& 攻击数据) {}
	void 通知有效命中(战斗者& 目标, const Record& 攻击数据, const HitResult& 结果) {}

	// --- Arrows of skills
	基础远程武器节点* 获取弓控制器() const { return nullptr; } // null without a bow
	std::shared_ptr<const 弓技能快照> 创建弓技能快照(const SkillData* 技能 = nullptr) const { return nullptr; }
	void 记录箭段(int 施法编号, int 段号, 战斗者* 目标, const HitResult& 结果) {}
	void 取消未发射箭() {}
	int 获取取消序号() const { return 0; } // arrows of an older one are not shot any more
	void 登记临时节点(Node& 节点) {}       // goes with the encounter
	void 清理遭遇() {}

	// --- How often 节用 has given energy back in this encounter
	int 获取节用已用次数() const { return 0; }
	void 登记节用消耗(int 施法编号) {}
	bool 是否节用施法已消耗(int 施法编号) const { return false; }

	Res<PackedScene> 标记场景;
	int 连续命中要求 = 3; // normal attacks in a row on one target mark it
	double 标记持续时间 = 6, 标记直接伤害倍率 = 1.15;
	Vec2 标记世界偏移{0, -110};
	double 标记显示倍率 = 3;

	FIELDS(RangerCombatController, Node, 标记场景, 连续命中要求, 标记持续时间, 标记直接伤害倍率, 标记世界偏移,
	       标记显示倍率)
};
