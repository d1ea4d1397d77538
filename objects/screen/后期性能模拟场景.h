#pragma once
#include "engine/core/resource.h"
#include "engine/tree/node.h"

class CoreData;
class EncounterEventResource;
class Label;
class MiracleItemResource;
class RelicResource;
class SkillData;
class TestScreen;
class 主角色;
class 前景遮挡管理器;
class 性能采样;

// Measures the late game: both heroes with all that they can have, against a legion that can't die. A child node does
// the measuring: 后期基准测试 or, with the argument --multi-round, 连续清场测试. The measurement starts by itself, but
// only if this node is in the current scene.
class 后期性能模拟场景 : public Node {
public:
	后期性能模拟场景() { set_pause_mode(PauseMode::AlwaysRuns); }

	// --- Phase and report
	void 设置阶段(std::string 阶段); // shown in the monitor's text
	性能采样& 采样() { return *_采样; }
	// Writes the report into the player's folder, then quits the game if `完成后自动退出` is on.
	void 完成(const char* 文件名, const char* 标记前缀, const Value& 报告, const Value& 摘要);

	// --- Heroes and enemies
	bool 配置有效() const;
	void 取消冷却上限(); // lifts the test scene's limit of 1 second
	void 生成并配置游侠();
	void 配置战士满配();
	void 配置游侠满配();
	void 应用满槽奇迹物();
	void 保持敌人存活();

	Ref<TestScreen> 测试场景根;
	Ref<主角色> 战士;
	Ref<前景遮挡管理器> 前景遮挡;
	Ref<Label> 监控文本;

	Res<EncounterEventResource> 后期怪物军团;
	std::vector<Res<SkillData>> 战士满级技能, 游侠满级技能;
	std::vector<Res<RelicResource>> 满级圣遗物;       // three relics; both heroes wear the same three
	std::vector<Res<MiracleItemResource>> 满槽奇迹物; // five miracle items
	Res<CoreData> 战士核心, 游侠核心;

	double 预热秒数 = 3, 采样秒数 = 10; // seconds, for each phase
	// The same times for phases with all skills. They are longer, so that the skills can cool down and be cast again.
	double 满配预热秒数 = 5, 满配采样秒数 = 15;
	int 清场轮数 = 20;
	bool 完成后自动退出 = true;

	void ready() override;
	void frame(double delta) override;
	FIELDS(后期性能模拟场景, Node, 测试场景根, 战士, 前景遮挡, 监控文本, 后期怪物军团, 战士满级技能, 游侠满级技能,
	       满级圣遗物, 满槽奇迹物, 战士核心, 游侠核心, 预热秒数, 采样秒数, 满配预热秒数, 满配采样秒数, 清场轮数,
	       完成后自动退出)

private:
	void 开始();
	void 刷新监控文本();
	void 配置角色满配(主角色& 角色, std::span<const Res<SkillData>> 技能, const Res<CoreData>& 核心);

	Ref<性能采样> _采样;
	std::string _当前阶段 = "等待初始化";
	double _计时 = 0;
};
