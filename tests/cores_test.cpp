/*
 * Checks the game's core data, then drives a controller through charging, triggering, saving and
 * restoring, and finally through the moves by which the hero strikes. A scripted effect stands in
 * for a real one: it shares a record with the fixture, where tests set its answers beforehand and
 * read the calls it received. Energy comes in through hits, reported facts or debug calls, and
 * simulated time moves the cycle on. For most tests a core has to be chosen and a fight begun
 * before anything triggers.
 */
#include "code/audio/sound_manager.h"
#include "code/技能系统/runtime/skill_context.h"
#include "code/技能系统/runtime/skill_release_node.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/技能系统/skill_charge_profile_data.h"
#include "code/技能系统/核心/core_controller.h"
#include "code/特效/核心特效.h"
#include "tests/partners.h"
#include "tests/skills.h"

// --- Definitions

TEST(Cores, levels_and_branches_are_found) {
	TestTree tree;
	// The source defaults to "c", the id of the core below, so a branch belongs to that core
	// unless another source is given.
	auto 分支 = [](const char* 标识, int 要求, int 结果, const char* 来源 = "c") {
		return D{{"来源核心标识", 来源}, {"分支标识", 标识}, {"要求等级", 要求}, {"结果等级配置", D{{"等级", 结果}}}};
	};
	// The levels are unsorted and level 1 occurs twice, so the lookups below can't rely on order
	// or uniqueness.
	auto 核心 = tree.define<CoreData>(
	    {{"标识", "c"},
	     {"可获得最高等级", 1},
	     {"等级配置", L{D{{"等级", 3}}, D{{"等级", 1}, {"标题", "first"}}, D{{"等级", 1}, {"标题", "second"}}}},
	     {"进阶选项", L{分支("a", 2, 3), 分支("a", 2, 2), 分支("a", 2, 2), 分支("b", 2, 2, "d"), 分支("e", 3, 3)}}});
	// The lookup takes the highest level not above the request, and the first entry among equals:
	// 2 finds level 1, 5 finds level 3. A request for 0 finds level 1 too, but there is no general
	// fall back to the lowest entry, since 2 finds nothing where only level 3 exists.
	EXPECT_EQ(核心->获取等级配置(0)->标题, "first");
	EXPECT_EQ(核心->获取等级配置(2)->标题, "first");
	EXPECT_EQ(核心->获取等级配置(5)->等级, 3);
	// Just the second option survives: the first requires 2 but results in 3, the third repeats
	// the id "a", the fourth comes from core "d", and the last is for level 3.
	EXPECT_EQ(核心->获取合法进阶选项(), std::vector{核心->进阶选项[1]});
	EXPECT_EQ(核心->获取进阶选项("a"), 核心->进阶选项[1]);
	EXPECT_FALSE(核心->获取进阶选项("e") || 核心->获取进阶选项(""));
	// Level 2 can be reached because there is a branch for it.
	EXPECT_TRUE(核心->是否可获得等级(1) && 核心->是否可获得等级(2));
	// Having a configuration for level 3 isn't enough: direct levels end at 1, and no valid branch
	// leads to 3.
	EXPECT_FALSE(核心->是否可获得等级(3));
	EXPECT_FALSE(tree.define<CoreData>({{"等级配置", L{D{{"等级", 3}}}}})->获取等级配置(2));

	// Three entries name the same core and one is null, so a single distinct core is left where
	// three candidates are required.
	auto 三个一样 = tree.define<CoreAltarProfileData>({{"候选数量", 3}}).edit();
	三个一样.候选核心列表 = {核心, 核心, nullptr, 核心};
	EXPECT_FALSE(三个一样.是否有效());
	EXPECT_EQ(三个一样.获取有效核心列表(), std::vector{核心});
}

// Checks the data of the game's cores. A core that fails here couldn't be restored from a checkpoint, or no hero would
// ever get it.
TEST(Cores, all_can_be_held_and_saved) {
	TestTree tree;
	std::set<Id> 标识;
	std::vector<Res<CoreData>> 全部;
	for (Id 路径 : tree.resources().paths_in("objects/技能/核心")) {
		SCOPED_TRACE(路径.str());
		auto 核心 = tree.resources().load<CoreData>(路径);
		ASSERT_TRUE(核心);
		全部.push_back(核心);
		// The insertion fails for an id that is already in the set, which catches two cores with
		// the same id.
		EXPECT_TRUE(!核心->标识.empty() && 标识.insert(核心->标识).second);
		EXPECT_EQ(核心->默认等级, 1);
		EXPECT_TRUE(核心->是否可获得等级(1) && 核心->充能标签 && 核心->图标);
		// The lists are equal only if the filter drops no option, so one badly configured branch
		// fails here.
		EXPECT_EQ(核心->获取合法进阶选项(), 核心->进阶选项);
	}
	// Without a fixed total, an empty folder would pass the loop unnoticed. It has to change when
	// a core is added or removed.
	EXPECT_EQ(全部.size(), 6u);
	std::vector<Res<CoreData>> 可得;
	for (Id 英雄 : {Id("objects/角色/warrior_1"), Id("objects/角色/ranger_1")}) {
		auto& 允许 = tree.add_scene(英雄).child<CoreController>("CoreController")->角色允许核心列表;
		可得.insert(可得.end(), 允许.begin(), 允许.end());
	}
	// A count of 0 means that neither hero can get the core, and 2 that it is listed twice.
	for (auto& 核心 : 全部) EXPECT_EQ(std::ranges::count(可得, 核心), 1) << 核心->显示名称;
}

// --- The controller

namespace {
// Controls the test effect below, and records its calls.
struct 记事 {
	// Tests set the fields down to 命中时 to steer the effect; the effect writes the remaining ones.
	// A 时长 of 0 makes the effect end as it begins.
	double 时长 = 0.5;
	bool 有目标 = true, 能触发 = true, 挡打断 = false;
	// Runs inside on_direct_hit, so that a test can change the state while a hit is still being
	// handled.
	std::function<void()> 命中时;
	std::vector<std::string> 经过;
	int 尝试 = 0;
	std::optional<核心触发> 触发;
};
// Lives inside 核心状态 while the effect runs. An empty state is what tells the controller that the
// effect is over.
struct 计时状态 {
	double 剩余 = 0;
};
class 测试核心效果 : public CoreEffectData {
public:
	// Shared, because the effect records its end even while the test is being destroyed.
	std::shared_ptr<记事> 事 = std::make_shared<记事>();
	// Counts the try before it answers, so refused tries are counted too. The mark it puts on 触发
	// is looked for in trigger, which shows that changes made here reach the next step.
	bool can_trigger(CoreController&, 核心触发& 触发, const 核心状态& 状态) const override {
		EXPECT_TRUE(状态.为空());
		事->尝试++;
		触发.core_branch_id = "handed on";
		return 事->有目标;
	}
	bool trigger(CoreController& 控制器, const 核心触发& 触发, 核心状态& 状态) const override {
		EXPECT_EQ(触发.core_branch_id, Id("handed on"));
		// A try from within a running trigger has to be refused, or the effect would start inside
		// itself.
		EXPECT_FALSE(控制器.尝试触发核心());
		事->触发.emplace(触发);
		// After a refusal or with no duration the state stays empty. The return value tells these
		// apart: true spends the energy, false keeps it.
		if (事->能触发 && 事->时长 > 0) 状态.开始<计时状态>().剩余 = 事->时长;
		return 事->能触发;
	}
	void process(CoreController& 控制器, double delta, 核心状态& 状态) const override {
		// Needs a state that holds 计时状态, so it relies on being called only between a successful
		// start and the end. Clearing the state ends the effect.
		if ((状态.取得<计时状态>()->剩余 -= delta) <= 0) 状态.清空();
	}
	void on_skill_fact(CoreController&, const 核心命中事实& 事实, 核心状态&) const override {
		记("fact " + 事实.source_skill_data.标识.str());
	}
	void on_skill_cast(CoreController&, const SkillData& 技能, const SkillContext&, 核心状态&) const override {
		记("cast " + 技能.标识.str());
	}
	void modify_outgoing_attack_data(CoreController&, 战斗者&, Record& 攻击数据, 核心状态&) const override {
		攻击数据.set(攻击键::基础伤害, 攻击数据.get(攻击键::基础伤害) * 2);
	}
	void on_direct_hit(CoreController&, 战斗者&, const Record&, const HitResult& 结果, 核心状态& 状态) const override {
		记("hit " + std::to_string(int(结果.最终伤害)));
		if (事->命中时) 事->命中时();
	}
	bool consume_hit_interrupt_guard(CoreController&, 核心状态&) const override { return 事->挡打断; }
	// Leaves a trace only if an effect was running. It doesn't clear the state itself; the tests
	// expect it to be empty afterwards, so that is up to the controller.
	void cancel(CoreController&, 核心状态& 状态) const override {
		if (!状态.为空()) 记("cancel");
	}
	FIELDS(测试核心效果, CoreEffectData)

private:
	void 记(std::string 什么) const { 事->经过.push_back(std::move(什么)); }
};
DEFINE_FIELDS(测试核心效果)

Record 攻击(战斗者& 谁, double 伤害) {
	// The attacker is 谁, not the one who is hit. Ignoring invulnerability lets several hits land
	// in the same moment, as the tests need.
	Record 数据;
	数据.set(攻击键::攻击者, 谁);
	数据.set(攻击键::攻击者属性, 谁.属性节点);
	数据.set(攻击键::基础伤害, 伤害);
	数据.set(攻击键::忽略无敌, true);
	数据.set(攻击键::攻击类型, "近战");
	return 数据;
}
}

// A hero whose core is full at 100 energy. A hit of his skill "a" adds 60.
class 核心战场 : public 效果战场 {
protected:
	核心战场() {
		tree.add_scene("SoundManager");
		tree.root().add(英雄.detach()); // the hero looks up the run when he enters the tree, so he has to enter again
		核心数据 = make_resource<CoreData>();
		auto& 数据 = 核心数据.edit();
		数据.标识 = "hunt_core";
		数据.充能标签 = 标签;
		数据.等级配置 = {CoreLevelData()};
		数据.运行时效果 = 效果;
		// Logs each state as it is entered, so even a state that lasts no time shows up in the
		// sequence. The name is read back from the controller, which must therefore have changed
		// its state before it sends the signal.
		核心.核心周期状态变化.connect(英雄,
		                              [this](核心周期状态 状态) { 状态们 += 核心.获取周期状态名称().str() + " "; });
	}
	void 开战() { 进程.事件开始(战斗); }
	void 结束战斗() { 进程.事件完成(战斗); }
	Res<SkillData> 技能(const char* 标识, L 规则 = {}) {
		auto 新的 = tree.define<SkillData>({{"标识", 标识}});
		auto 充能 = tree.define<SkillChargeProfileData>({{"充能规则", std::move(规则)}});
		// A rule charges a core only if both carry the same tag resource, so each rule gets the
		// tag of the fixture's core.
		for (auto& 一条 : 充能.edit().充能规则) 一条.标签 = 标签;
		新的.edit().核心充能配置 = 充能;
		return 新的;
	}
	static D 规则(double 能量, D 补充 = {}) {
		补充.set("能量值", 能量);
		// A rule answers to active hits unless the caller names another fact.
		if (!补充.has("事实标识")) 补充.set("事实标识", SkillFactIds::ACTIVE_VALID_HIT);
		return 补充;
	}
	// Hits the enemy with this skill, or with a normal attack if no skill is given.
	HitResult 打中(战斗者& 谁, double 伤害, const Res<SkillData>& 技能 = {}, int 施法编号 = 1) {
		Record 数据 = 攻击(英雄, 伤害);
		// The comma puts both settings under the condition. Hits with the same cast number count
		// as one cast, so tests that want to charge repeatedly pass different numbers.
		if (技能) 数据.set(攻击键::技能数据, 技能.get()), 数据.set(攻击键::施法编号, 施法编号);
		return 谁.受击框->受到武器伤害(数据);
	}
	void 充满() {
		// 100 is exactly the price of one trigger. Outside a fight the try that follows comes to
		// nothing, and the energy stays.
		核心.设置调试能量(100);
		核心.尝试触发核心();
	}

	交战进程& 进程 = tree.root().make_child<交战进程>("进程");
	EncounterEventResource 战斗;
	// Members are initialised in the order of their declaration: the tag has to come before the
	// skills a and b, which read it, and the effect before the reference to its record.
	Res<SkillTagData> 标签 = make_resource<SkillTagData>();
	Res<测试核心效果> 效果 = make_resource<测试核心效果>();
	记事& 事 = *效果->事;
	Res<CoreData> 核心数据;
	CoreController& 核心 = *英雄.child<CoreController>("CoreController");
	std::string 状态们;
	敌人& 靶子 = 放(60, 1e6);
	// b has no charge rules, so its hits are reported as facts but add no energy.
	Res<SkillData> a = 技能("a", {规则(60)}), b = 技能("b");
};

TEST_F(核心战场, skills_charge_it_by_their_rules) {
	// Reports facts about skills and checks how much energy each one adds. A cast counts only once. Passive skills
	// count again only after a wait.
	auto 主动 = [](int 编号, Id 来源 = {}, bool 禁止 = false) {
		return 技能事实{
		    .编号 = 编号, .事实标识 = SkillFactIds::ACTIVE_VALID_HIT, .source_system = 来源, .禁止核心充能 = 禁止};
	};
	技能事实 被动{.来自被动 = true, .编号 = 1, .事实标识 = SkillFactIds::PASSIVE_TRIGGER};
	// An active hit meets the first two rules: 10 once per cast, and 1 up to twice per cast under
	// its own key. The rule for 50 has a limit of 0, the one for 5 answers to passive facts with a
	// wait of 5 s, and the one for 3 is switched off.
	auto 一招 = 技能("s", {规则(10), 规则(1, {{"结算键", "other"}, {"单次施法上限", 2}}),
	                       规则(50, {{"单次施法上限", 0}, {"结算键", "never"}}),
	                       规则(5, {{"事实标识", SkillFactIds::PASSIVE_TRIGGER}, {"内部冷却", 5}}),
	                       规则(3, {{"启用", false}})});
	auto 结算 = [&](技能事实 事实) {
		事实.技能 = 一招.get();
		double 之前 = 核心.当前能量;
		bool 有 = 核心.尝试结算技能事实(事实);
		// The answer must agree with the energy: true exactly when something was added.
		EXPECT_EQ(有, 核心.当前能量 > 之前);
		return 核心.当前能量 - 之前;
	};
	开战();
	EXPECT_EQ(结算(主动(1)), 0); // no energy, because the hero has no core yet
	std::string 可选;
	auto 裂地斩 = tree.resources().load<SkillData>("objects/技能/战士/裂地斩");
	for (auto& 一个 : 核心.获取可选核心(std::span(&裂地斩, 1))) 可选 += 一个->标识.str() + " ";
	EXPECT_EQ(可选, "break_formation_core storm_core ");
	ASSERT_TRUE(核心.选择核心(核心数据));
	// A core that is already held blocks the next choice, so 重置核心 is called before another one is
	// chosen below.
	EXPECT_FALSE(核心.选择核心(核心数据));
	// The first hit gives 10 + 1; the second only the 1, as the first rule is used up; the third
	// nothing.
	for (double 期望 : {11, 1, 0}) EXPECT_EQ(结算(主动(1)), 期望);
	EXPECT_EQ(结算(主动(2)), 11);
	// Cast 3 is new, so only its source or its flag can be what stops the charge.
	EXPECT_EQ(结算(主动(3, 攻击来源::核心)) + 结算(主动(3, {}, true)), 0);
	EXPECT_EQ(结算(被动), 5);
	// The wait of 5 s has 2 s left after this. The 10 s between the fights don't count, so it
	// takes the 2.1 s in the next fight to finish it.
	tree.step(3);
	EXPECT_EQ(结算(被动), 0);
	结束战斗();
	EXPECT_EQ(结算(主动(9)), 0);
	tree.step(10); // between fights, the wait of passive skills is paused
	开战();
	EXPECT_EQ(结算(被动), 0);
	EXPECT_EQ(结算(主动(1)), 11); // cast 1 counts again, since this is a new fight
	tree.step(2.1);
	EXPECT_EQ(结算(被动), 5);

	核心.重置核心();
	// The fight is on and cast 20 is new; the rules fail solely because their tag isn't the one of
	// this core.
	auto 别的 = copy_of(核心数据);
	别的.edit().充能标签 = make_resource<SkillTagData>();
	核心.选择核心(别的);
	EXPECT_EQ(结算(主动(20)), 0);
}

TEST_F(核心战场, when_it_is_full_it_acts_and_fills_again) {
	std::vector<double> 变化;
	核心.核心能量变化.connect(英雄, [&](double, double, double 多少, Id, Id) { 变化.push_back(多少); });
	// Starts at -1 so that a missing signal can't be mistaken for an overflow of 0.
	double 溢出 = -1;
	核心.核心已触发.connect(英雄, [&](auto&, int, double 多少) { 溢出 = 多少; });
	核心.选择核心(核心数据);
	开战();
	打中(靶子, 5, a, 1);
	EXPECT_EQ(核心.当前面板显示能量, 60);
	// 60 + 60 makes 120: the trigger costs 100, and the remaining 20 are reported as overflow and
	// kept for the next cycle.
	打中(靶子, 5, a, 2);
	EXPECT_EQ(tree.heard("SFX_CORE_HUNT_READY"), 1);
	EXPECT_EQ(事.尝试, 0); // the effect isn't tried yet, because the panel first shows the full core
	tree.step(0.1);
	ASSERT_TRUE(事.触发);
	EXPECT_EQ(事.触发->target, &靶子);
	EXPECT_EQ(事.触发->hit_position, 靶子.world_position());
	EXPECT_EQ(事.触发->first_hit_skill_id, Id("a"));
	EXPECT_EQ(溢出, 20);
	EXPECT_EQ(核心.当前面板显示能量, 100);
	for (int 施法 : {3, 4, 5}) 打中(靶子, 5, a, 施法);
	EXPECT_EQ(核心.获取后台累计能量(), 150); // the core can't store more than this
	// The first 0 comes from choosing the core. The last three hits lead from 20 to 80, 140 and
	// then 150, yet the signal reports the full 60 even for the hit of which only 10 fit.
	EXPECT_EQ(变化, (std::vector<double>{0, 60, 60, -100, 60, 60, 60}));
	// Roughly the rest of the effect, a second of settling and half of the rise on the panel. The
	// tolerance of 15 absorbs the exact frame in which each stage begins.
	tree.step(0.5 + 1 + 0.3);
	EXPECT_NEAR(核心.当前面板显示能量, 50, 15); // the number on the panel is still rising to 100
	tree.step(0.3);
	// Hits have meanwhile filled the core again, so the next cycle begins by itself.
	EXPECT_EQ(状态们, "充能中 准备完成 效果生效中 结算缓冲 展示新能量 充能中 准备完成 效果生效中 ");
	// The new cycle has taken its 100 from the stored 150.
	EXPECT_EQ(核心.当前能量, 50);
}

TEST_F(核心战场, without_somebody_to_strike_it_tries_again_and_keeps_its_energy) {
	核心.选择核心(核心数据);
	事.有目标 = false;
	充满();
	tree.step(3);
	EXPECT_EQ(事.尝试, 0); // the effect is tried only during fights
	开战();
	// The start of a fight makes a try by itself, without waiting for a step.
	EXPECT_EQ(事.尝试, 1);
	tree.step(2.5);
	EXPECT_EQ(事.尝试, 4); // three more tries: one immediately, then one every second
	打中(靶子, 5, b);
	EXPECT_EQ(事.尝试, 5); // a hit causes another try without the usual wait
	结束战斗();
	开战();
	EXPECT_EQ(事.尝试, 6);
	事.有目标 = true;
	// Now the effect finds a target but refuses in trigger. That must cost nothing and leave the
	// core ready, so that it can try again a second later.
	事.能触发 = false;
	tree.step(1);
	EXPECT_EQ(核心.当前能量, 100);
	EXPECT_EQ(核心.当前周期状态, 核心周期状态::准备完成);
	事.能触发 = true;
	事.时长 = 0; // the effect ends in the same moment in which it begins
	tree.step(1);
	// The energy is spent although the effect never needed a process call, and the cycle has
	// already moved on to settling.
	EXPECT_EQ(核心.当前能量, 0);
	EXPECT_EQ(核心.当前周期状态, 核心周期状态::结算缓冲);
}

TEST_F(核心战场, the_running_effect_has_a_say_until_it_ends) {
	核心.选择核心(核心数据);
	开战();
	// Long enough that the effect can't run out by itself during this test.
	事.时长 = 10;
	EXPECT_EQ(打中(靶子, 10).最终伤害, 10);
	充满();
	tree.step(0.1);
	EXPECT_EQ(打中(靶子, 10).最终伤害, 20);
	// A hit with a skill is recorded twice, first as a direct hit and then as a fact. The normal
	// attack before it left just "hit 20", and the one made before the trigger left nothing.
	打中(靶子, 10, b);
	释放器.添加技能(a);
	释放器.cast_skill(0);
	EXPECT_EQ(事.经过, (std::vector<std::string>{"hit 20", "hit 20", "fact b", "cast a"}));

	事.挡打断 = true;
	打(英雄, 1);
	tree.step(0.1);
	EXPECT_NE(动画(英雄), "hurt");
	事.挡打断 = false;
	打(英雄, 1);
	tree.step(0.1);
	EXPECT_EQ(动画(英雄), "hurt");

	// The effect ends while a hit is still being handled.
	事.命中时 = [this] { 核心.核心效果状态.清空(); };
	打中(靶子, 10);
	EXPECT_EQ(核心.当前周期状态, 核心周期状态::结算缓冲);
	EXPECT_EQ(打中(靶子, 10).最终伤害, 10);
}

TEST_F(核心战场, the_end_of_the_fight_and_his_fall_end_the_effect_and_cost_no_energy) {
	核心.选择核心(核心数据);
	// The end of a fight leads on to settling, while a fall goes straight back to charging.
	struct {
		const char* 什么;
		std::function<void()> 做;
		const char* 状态;
	} const 各种[] = {
	    {"the fight is over", [this] { 结束战斗(); }, "结算缓冲"},
	    {"he waits for a revive", [this] { 英雄.进入等待休息站复活状态(); }, "充能中"},
	    {"he dies", [this] { 属性.设置致死保留(false), 属性.设置血量(0); }, "充能中"},
	};
	for (auto& 一例 : 各种) {
		SCOPED_TRACE(一例.什么);
		事.经过.clear();
		开战();
		// 140 leaves 40 after the trigger. Finding 40 again after the cancellation shows that it
		// neither takes more nor gives anything back.
		核心.设置调试能量(140);
		核心.尝试触发核心();
		tree.step(0.1);
		ASSERT_EQ(核心.当前周期状态, 核心周期状态::效果生效中);
		一例.做();
		EXPECT_EQ(事.经过, std::vector<std::string>{"cancel"});
		EXPECT_TRUE(核心.核心效果状态.为空());
		EXPECT_EQ(核心.获取周期状态名称(), Id(std::string_view(一例.状态)));
		EXPECT_EQ(核心.当前能量, 40);
		// The core of a fallen hero does nothing, even if it is full.
		if (英雄.已死亡()) {
			int 之前 = 事.尝试;
			核心.设置调试能量(100);
			开战();
			tree.step(1);
			EXPECT_EQ(事.尝试, 之前);
		}
		// The revival has to be tried first, because it decides whether he is still dead. The 2 s
		// let the cycle move on before the next case uses the same hero.
		if (英雄.尝试休息站复活() || !英雄.已死亡()) tree.step(2);
	}
}

TEST_F(核心战场, no_fight_is_his_while_he_is_not_there) {
	核心.选择核心(核心数据);
	充满();
	// Away from the tree he misses the start of the fight, and coming back doesn't make up for it.
	// The core keeps its energy, so the next start brings a try at once.
	auto 他 = 英雄.detach();
	开战();
	EXPECT_FALSE(核心.是否处于敌人遭遇);
	tree.root().add(std::move(他));
	开战();
	EXPECT_EQ(事.尝试, 1);
}

TEST_F(核心战场, a_branch_takes_the_place_of_the_first_level) {
	auto 选项 = [&](const char* 标识, double 数值) {
		return tree.define<CoreEvolutionOptionData>({{"来源核心标识", "hunt_core"},
		                                             {"分支标识", 标识},
		                                             {"结果等级配置", D{{"等级", 2}, {"参数", D{{"x", 数值}}}}}});
	};
	// A copy, so that 核心数据 itself stays without branches for the last check of this test.
	auto 数据 = copy_of(核心数据);
	auto 左 = 选项("left", 2), 右 = 选项("right", 3);
	数据.edit().等级配置[0].参数 = {{"x", 1}};
	数据.edit().进阶选项 = {左, 右};
	auto 原因 = [&](const Res<CoreEvolutionOptionData>& 一个) { return 核心.尝试应用核心进阶(一个).reason; };
	EXPECT_EQ(原因(左), Id("no_core"));
	// A parameter that isn't found gives the caller's default, here 7, both without a core and for
	// an unknown name.
	EXPECT_EQ(核心.参数("x", 7), 7);
	数据.edit().等级配置[0].可获得 = false;
	EXPECT_FALSE(核心.选择核心(数据));
	数据.edit().等级配置[0].可获得 = true;
	EXPECT_TRUE(核心.选择核心(数据));
	EXPECT_EQ(核心.参数("x", 7), 1);
	EXPECT_EQ(核心.参数("y", 7), 7);
	EXPECT_EQ(原因(nullptr), Id("invalid_option"));
	// This option has the same content as 左 but is another object. A branch is recognised by being
	// in the core's own list, not by its values.
	EXPECT_EQ(原因(选项("left", 2)), Id("foreign_option"));
	// The controller holds this same resource, so the edit takes effect although the core was
	// chosen before.
	数据.edit().可获得最高等级 = 1;
	EXPECT_EQ(原因(左), Id("level_locked"));
	数据.edit().可获得最高等级 = 2;
	EXPECT_TRUE(核心.尝试应用核心进阶(右));
	EXPECT_EQ(核心.参数("x", 7), 3);
	// He is at level 2 by now, and the other branch would lead to 2 again.
	EXPECT_EQ(原因(左), Id("invalid_level"));

	EXPECT_TRUE(核心.调试配置核心(数据, 2, 30));
	// No branch was named, so the first one that leads to level 2 is taken.
	EXPECT_EQ(核心.当前核心分支ID, Id("left"));
	EXPECT_TRUE(核心.调试验证重显周期());
	tree.step(1.7);
	EXPECT_EQ(核心.当前面板显示能量, 40);
	EXPECT_FALSE(核心.调试配置核心(核心数据, 2)); // refused: level 2 needs a branch, and this core has none
	// A refused debug setup still drops the core that was held before.
	EXPECT_FALSE(核心.当前核心);
}

TEST_F(核心战场, is_saved_with_the_run) {
	auto 载入 = [&](const char* 名称) {
		return tree.resources().load<CoreData>(Id("objects/技能/核心/" + std::string(名称)));
	};
	for (auto 标识 : {"甲", "乙"}) 核心.通知有效命中(*tree.define<SkillData>({{"标识", 标识}}), 英雄, {}, 1);
	const Value 没有核心 = 核心.导出本局存档();
	EXPECT_TRUE(核心.导入本局存档(没有核心));
	EXPECT_EQ(核心.导出本局存档(), 没有核心);
	EXPECT_TRUE(核心.导入本局存档({})); // a save from before there were cores
	ASSERT_TRUE(核心.调试配置核心(载入("风暴核心"), 2, 120, "long_storm"));
	// No time passes between start and end, so the full core isn't spent and the save must say
	// that it is still ready.
	开战();
	结束战斗();
	Value 快照 = 核心.导出本局存档();
	EXPECT_EQ(快照, Value(Value::Dict{{"current_energy", 120.0},
	                                  {"core_id", "storm_core"},
	                                  {"core_level", 2},
	                                  {"core_branch_id", "long_storm"},
	                                  {"ready_pending", true},
	                                  {"different_skill_triggered", false},
	                                  {"first_hit_skill_id", ""}}));

	核心.重置核心();
	状态们.clear();
	int 就绪 = 0;
	核心.核心准备完成.connect(英雄, [&](auto&) { 就绪++; });
	EXPECT_TRUE(核心.导入本局存档(快照));
	EXPECT_EQ(核心.导出本局存档(), 快照);
	// The duration isn't part of the save. It comes back because the core and its branch are
	// loaded again by their ids.
	EXPECT_EQ(核心.参数("storm_duration", 0), 4);
	EXPECT_EQ(状态们, "准备完成 ");
	// A restored core goes into the ready state, but it doesn't announce again that it has become
	// ready.
	EXPECT_EQ(就绪, 0);

	// Each row spoils one key of a good save. Among them are wrong types and a NaN, which is a
	// proper double and so passes a mere check of the type.
	struct {
		const char* 键;
		Value 值;
		Id 原因;
	} const 各种[] = {
	    {"core_id", "no_core", "missing_core_resource"},
	    {"core_id", 5, "missing_core_resource"},
	    {"core_level", 3, "invalid_core_level"},
	    {"core_level", "2", "invalid_core_level"},
	    {"core_level", 1, "invalid_core_branch"}, // a branch needs level 2
	    {"core_branch_id", "blood_rage", "invalid_core_branch"},
	    {"core_branch_id", L{}, "invalid_core_branch"},
	    {"current_energy", "much", "core_import_failed"},
	    {"current_energy", std::nan(""), "core_import_failed"},
	    {"ready_pending", 1, "core_import_failed"},
	};
	for (auto& 一例 : 各种) {
		SCOPED_TRACE(一例.键);
		Value 坏的 = 快照;
		坏的.as_dict()->set(一例.键, 一例.值);
		EXPECT_EQ(核心.验证本局存档(坏的).reason, 一例.原因);
		EXPECT_EQ(核心.导入本局存档(坏的).reason, 一例.原因);
		// A refused import must change nothing, so everything has to be checked before the first
		// value is taken over.
		EXPECT_EQ(核心.导出本局存档(), 快照);
	}
	// An empty dictionary is refused, unlike the empty value above, which counts as an old save.
	EXPECT_EQ(核心.导入本局存档(D()).reason, Id("empty_core_save"));
	EXPECT_EQ(核心.导入本局存档("storm").reason, Id("empty_core_save"));
	// Energy above the limit is cut to the limit.
	快照.as_dict()->set("current_energy", 1e9);
	EXPECT_TRUE(核心.导入本局存档(快照));
	EXPECT_EQ(核心.当前能量, 150);
}

// --- What all effects can do

namespace {
class 试用效果 : public CoreEffectData {
public:
	using CoreEffectData::播放核心表现, CoreEffectData::清理持续核心表现, CoreEffectData::核心攻击数据,
	    CoreEffectData::晕眩;
};
class 持续的 : public Node2D, public 核心特效 {
public:
	// Only counts and doesn't free itself, so the test can see that the cleanup leaves the end of
	// such a node to the node.
	void 结束核心特效() override { 结束次数++; }
	int 结束次数 = 0;
};
struct 记下位置 : Node, 特效生成器 {
	Node2D* spawn_vfx(const SkillVfxData&, const SkillContext& context) override {
		位置 = context.hit_position, 方向 = context.direction;
		return nullptr;
	}
	Vec2 位置, 方向;
};
}

TEST_F(核心战场, effects_are_seen_and_strike_without_charging) {
	// Removes the fixture's own generator so that the recorder takes its place.
	特效.free_now();
	auto& 生成器 = tree.root().add(std::make_unique<记下位置>());
	auto 表现 = make_resource<SkillVfxData>();
	试用效果::播放核心表现(表现, 英雄, nullptr, {0, -100});
	EXPECT_EQ(生成器.位置, Vec2(0, -100));
	// A target's position is used when there is one; without target and position the effect
	// appears at the hero.
	试用效果::播放核心表现(表现, 英雄, &靶子, {});
	EXPECT_EQ(生成器.位置, 靶子.world_position());
	试用效果::播放核心表现(表现, 英雄);
	EXPECT_EQ(生成器.位置, 英雄.world_position());
	EXPECT_EQ(生成器.方向, Vec2(1, 0));

	auto& 持续 = tree.root().add(std::make_unique<持续的>());
	auto& 普通 = tree.root().make_child<Node2D>("普通");
	// The list needs one common type, hence the casts. The null entry checks that cleaning up
	// nothing is accepted.
	for (Node2D* 一个 : {static_cast<Node2D*>(&持续), &普通, static_cast<Node2D*>(nullptr)})
		试用效果::清理持续核心表现(一个);
	EXPECT_EQ(持续.结束次数, 1);
	EXPECT_TRUE(普通.freeing() && !持续.freeing());

	核心.选择核心(核心数据);
	开战();
	int 事实数 = 0;
	释放器.核心充能事实.connect(英雄, [&](auto&) { 事实数++; });
	Record 数据 = 试用效果::核心攻击数据(英雄, 30);
	// Skill a would add 60 for an ordinary hit, so the zero below is owed to the marks in the
	// core's attack data.
	数据.set(攻击键::技能数据, a.get());
	EXPECT_EQ(靶子.受击框->受到武器伤害(数据).最终伤害, 30);
	EXPECT_EQ(事实数 + 核心.当前能量, 0);
	试用效果::晕眩(靶子, 0, 英雄);
	EXPECT_FALSE(靶子.是否处于控制状态());
	试用效果::晕眩(靶子, 1, 英雄);
	EXPECT_TRUE(靶子.是否处于控制状态());
}

// --- Moves of the hero

class 核心动作 : public 核心战场 {
protected:
	核心动作() {
		// "strike" calls its blow at 0.2 s of 0.6 s; "silent" has no such call. The times in the
		// tests below depend on these numbers.
		播放器.set_clip("strike", tree.define<AnimationClip>(
		                              {{"length", 0.6}, {"calls", L{Value(L{0.2, "技能释放节点:take_effect"})}}}));
		播放器.set_clip("silent", tree.define<AnimationClip>({{"length", 0.4}}));
		核心.选择核心(核心数据);
		释放器.添加技能(b);
		释放器.skill_cast.connect(英雄, [this](auto&, auto&) { 经过 += "cast "; });
	}
	bool 请求(Id 名称 = "strike") {
		// Both callbacks and the casts write to the same string, so it shows their order as well
		// as their number.
		return 核心.请求播放核心动作(
		    名称, [this] { 经过 += "strikes "; }, [this] { 经过 += "cancelled "; });
	}
	AnimationPlayer& 播放器 = *英雄.child<AnimationPlayer>("通用近战技能动画");
	std::string 经过;
};

TEST_F(核心动作, strikes_once_whatever_becomes_of_it) {
	// Exactly one of the two callbacks may run. 0.1 s lies before the blow and 0.3 s after it, so
	// stopping the clip cancels the strike in one case and comes too late in the other.
	struct {
		const char* 什么;
		Id 片段;
		double 时刻;
		std::function<void()> 做;
		const char* 结果;
	} const 各种[] = {
	    {"nothing", "strike", 0.1, [] {}, "strikes "},
	    {"a clip without a blow", "silent", 0.1, [] {}, "strikes "},
	    {"no such clip", "missing", 0.1, [] {}, "strikes "},
	    {"a hit", "strike", 0.1, [this] { 打(英雄, 5); }, "strikes "},
	    {"a stun", "strike", 0.1,
	     [this] {
		     // The stun lasts from 0.1 to 0.3 s and so covers the moment of the blow, which must
		     // neither be lost nor come twice.
		     英雄.设置控制状态来源("x", true);
		     tree.step(0.2);
		     英雄.设置控制状态来源("x", false);
	     },
	     "strikes "},
	    {"a tap on a skill, which comes later", "strike", 0.1, [this] { 释放器.cast_skill(0, true); }, "strikes cast "},
	    {"somebody stops it before its blow", "strike", 0.1, [this] { 播放器.stop(); }, "cancelled "},
	    {"somebody stops it later", "strike", 0.3, [this] { 播放器.stop(); }, "strikes "},
	    {"the hero falls", "strike", 0.1, [this] { 英雄.进入等待休息站复活状态(); }, "cancelled "},
	};
	for (auto& 一例 : 各种) {
		SCOPED_TRACE(一例.什么);
		经过.clear();
		EXPECT_TRUE(请求(一例.片段));
		tree.step(一例.时刻);
		一例.做();
		// Outlasts the longest clip and a skill that waits behind it, so a second strike would
		// still be caught.
		tree.step(2);
		EXPECT_EQ(经过, 一例.结果);
		EXPECT_FALSE(播放器.playing());
		EXPECT_EQ(核心.获取待执行核心动作名称(), Id());
		英雄.尝试休息站复活();
	}
}

TEST_F(核心动作, waits_until_he_is_free) {
	// Without a callback for the blow there is nothing to carry out, so the request is refused.
	EXPECT_FALSE(核心.请求播放核心动作("strike", {}));
	释放器.设置施法锁定来源("x", true);
	EXPECT_TRUE(请求());
	EXPECT_FALSE(请求()); // only one move can wait
	tree.step(1);
	EXPECT_EQ(经过, "");
	EXPECT_TRUE(核心.取消待执行核心动作());
	// The first call has already reported the cancellation, and a second one must not report it
	// again.
	EXPECT_FALSE(核心.取消待执行核心动作());
	EXPECT_EQ(经过, "cancelled ");

	释放器.设置施法锁定来源("x", false);
	播放器.play("silent"); // as if a skill were being cast
	EXPECT_TRUE(请求());
	tree.step(0.3);
	EXPECT_EQ(播放器.current(), Id("silent"));
	// "silent" lasts 0.4 s, so at 0.5 s the waiting move has begun. From then on it can't be
	// withdrawn by this call.
	tree.step(0.2);
	EXPECT_EQ(播放器.current(), Id("strike"));
	EXPECT_FALSE(核心.取消待执行核心动作());
	EXPECT_TRUE(请求("silent")); // accepted, because the first move has already begun
	// Despite its name, this gives the move that is running before the one that waits behind it.
	EXPECT_EQ(核心.获取待执行核心动作名称(), Id("strike"));
	tree.step(2);
	EXPECT_EQ(经过, "cancelled strikes strikes ");
}
