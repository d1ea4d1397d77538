/*
 * Runs timed statuses on fighters and checks what they do to stats, health and control, how a
 * chain spreads, what a checkpoint brings back, and how flames and the status board show it. Most
 * tests put fighters into a TestTree through 一人, add statuses that 造状态 builds in memory or that
 * are loaded as resources, and then move time on with step. Time passes only in those steps, so
 * the steps of a test add up and their order matters. The results are read from the controller,
 * from Stats and from what 测试者 has recorded.
 */
#include "code/战斗/basic_move_node.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "code/战斗/战斗者.h"
#include "code/战斗/攻击键.h"
#include "code/技能系统/runtime/skill_context.h"
#include "code/状态系统/burn_vfx_pool.h"
#include "code/状态系统/status_controller.h"
#include "code/状态系统/status_instance.h"
#include "code/状态系统/破甲连锁.h"
#include "engine/draw/particles.h"
#include "engine/ui/label.h"
#include "objects/组件/战斗/status_board.h"
#include "tests/kit.h"

namespace {
using 规则 = 叠加规则枚举;

// Keeps the base damage of each hit in the order of arrival and counts the combo resets, so that a
// test can tell one effect from the same effect applied twice.
class 测试者 : public 战斗者 {
public:
	void 记录最近受击数据(const Record& 攻击) override { 受击.push_back(攻击.get(攻击键::基础伤害)); }
	void 重置眩晕后攻击连击() override { 重置次数++; }
	std::vector<double> 受击;
	int 重置次数 = 0;
};

// Holds only references into the tree, which owns the fighter. None of them may be used once the
// fighter is freed or the tree is gone, and a copy would mean the same fighter.
struct 一人 {
	测试者& 角色;
	Stats& 属性;
	StatusController& 状态;

	// Members are initialised in the order of their declaration, so 角色 has to stay declared before
	// the two that are made as its children. The fighter gets its children, group and position
	// before it joins the tree.
	一人(Tree& tree, Vec2 位置 = {}, Id 组 = "敌人")
	    : 角色(*new 测试者), 属性(角色.make_child<Stats>("Stats")),
	      状态(角色.make_child<StatusController>("StatusController")) {
		角色.make_child<HurtBox>("HurtBox");
		角色.join_group(组);
		角色.set_position(位置);
		// Here the root takes over the fighter that was made with a bare new above.
		tree.root().add(std::unique_ptr<Node>(&角色));
	}
	double 剩余(Id 标识) const {
		auto 实例 = 状态.获取状态实例(标识);
		return 实例 ? 实例->剩余时间 : 0;
	}
};

// No duration is set, so a status that is added without one runs for the default of StatusData,
// which the tests below expect to be 5 s.
Res<StatusData> 造状态(Id 标识, 规则 叠加 = 规则::刷新时间) {
	auto 数据 = make_resource<StatusData>();
	数据.edit().状态标识 = 标识;
	数据.edit().叠加规则 = 叠加;
	数据.edit().最大层数 = 3;
	return 数据;
}

// Makes a status whose only effect has the class `效果类`.
Res<StatusData> 造状态(TestTree& tree, Id 标识, Id 效果类, Value::Dict 字段 = {}, 规则 叠加 = 规则::刷新时间) {
	// The dictionary is a parameter by value, so this entry doesn't reach the caller's fields, and
	// define can take the whole of it by move.
	字段.set("类", 效果类);
	auto 数据 = 造状态(标识, 叠加);
	数据.edit().效果列表 = {tree.define<StatusEffectData>(std::move(字段))};
	return 数据;
}
}

TEST(Statuses, the_same_one_again_follows_its_rule) {
	struct 情况 {
		规则 叠加;
		// The duration of the second adding, then the remaining and the total time expected after
		// it. With 3 of 5 s left, extending by 4 gives 7 for both, ignoring leaves 3 of 5, and the
		// other rules start afresh with the new duration, even if that is shorter, as in the first
		// case with 1.
		double 再加, 剩余, 总计;
		int 层数;
	};
	// Each status first runs for 5 s. After 2 s it is added again.
	for (auto& 一次 : {情况{规则::刷新时间, 1, 1, 1, 1},
	                   {规则::延长时间, 4, 7, 7, 1},
	                   {规则::叠层并刷新, 4, 4, 4, 2},
	                   {规则::更强覆盖, 4, 4, 4, 1},
	                   {规则::来源独立, 4, 4, 4, 1},
	                   {规则::忽略重复, 4, 3, 5, 1}}) {
		TestTree tree;
		一人 甲(tree);
		auto 数据 = 造状态("s", 一次.叠加);
		EXPECT_TRUE(甲.状态.添加状态(数据).added);
		tree.step(2);
		auto 结果 = 甲.状态.添加状态(数据, 一次.再加);
		// An ignored repetition counts as a failure, yet its snapshot still describes the status
		// that goes on running, which is why the checks below hold for all rules.
		EXPECT_EQ(bool(结果), 一次.叠加 != 规则::忽略重复);
		EXPECT_NEAR(结果.snapshot.remaining, 一次.剩余, 1e-6) << int(一次.叠加);
		EXPECT_NEAR(结果.snapshot.duration, 一次.总计, 1e-6) << int(一次.叠加);
		EXPECT_EQ(结果.snapshot.stacks, 一次.层数) << int(一次.叠加);
		// A status ends in the very step in which its time is over.
		tree.step(一次.剩余 - Tree::fixed_step);
		EXPECT_TRUE(甲.状态.拥有状态("s"));
		tree.step(Tree::fixed_step);
		EXPECT_FALSE(甲.状态.拥有状态("s"));
		// With its last status gone, the controller must also have switched off its fixed update.
		EXPECT_FALSE(甲.状态.fixed_enabled());
	}
}

TEST(Statuses, what_cannot_run_is_refused) {
	TestTree tree;
	一人 甲(tree);
	EXPECT_EQ(甲.状态.添加状态(nullptr).reason, Id("invalid_status"));
	EXPECT_EQ(甲.状态.添加状态(造状态({})).reason, Id("invalid_status"));
	// A duration of 0 is refused, while the -1 below is accepted.
	EXPECT_EQ(甲.状态.添加状态(造状态("s"), 0).reason, Id("invalid_duration"));
	// The last argument of the calls below is the strength. After 2, a strength of 1 is refused,
	// but another 2 is accepted, so equal strength is enough.
	auto 强 = 造状态("s", 规则::更强覆盖);
	EXPECT_TRUE(甲.状态.添加状态(强, -1, nullptr, {}, 2));
	EXPECT_EQ(甲.状态.添加状态(强, -1, nullptr, {}, 1).reason, Id("weaker"));
	EXPECT_TRUE(甲.状态.添加状态(强, -1, nullptr, {}, 2));
}

TEST(Statuses, each_takes_back_just_what_it_gave) {
	TestTree tree;
	一人 甲(tree), 乙(tree), 丙(tree);
	甲.属性.最大血量 = 200;
	auto 数据 = 造状态(tree, "s", "StatusStatModifierEffectData",
	                   {{"伤害承受倍率", 1.2}, {"临时防御加成", 5}, {"护甲百分比", 10}}, 规则::来源独立);
	// The skill's multiplier is meant for the first status only; the second one is added without a
	// skill.
	SkillContext 技能;
	技能.effect_data.skill_effect_multiplier = 1.5;
	甲.状态.添加状态(数据, 1, &乙.角色, &技能);
	甲.状态.添加状态(数据, 2, &丙.角色);
	// Two sources give two separate instances, and their factors multiply: 1.2 × 1.2. The skill's
	// 1.5 doesn't touch this factor.
	EXPECT_DOUBLE_EQ(甲.属性.获取伤害承受倍率(), 1.44);
	// Ten per cent of 200 maximum health is 20. The first status gives 20 × 1.5 = 30, the second
	// 20. After 1.5 s the first has ended and must take back its 30, not 20.
	EXPECT_DOUBLE_EQ(甲.属性.护甲值, 50);
	tree.step(1.5);
	EXPECT_DOUBLE_EQ(甲.属性.获取伤害承受倍率(), 1.2);
	EXPECT_DOUBLE_EQ(甲.属性.护甲值, 20);
	EXPECT_TRUE(甲.状态.移除状态("s"));
	// Nothing is left to remove, and the return value says so.
	EXPECT_FALSE(甲.状态.移除状态("s"));
	EXPECT_DOUBLE_EQ(甲.属性.获取临时防御加成(), 0);
	EXPECT_DOUBLE_EQ(甲.属性.护甲值, 0);

	// The factors of up to three stacks are multiplied (1.2 × 1.2 × 1.2). Another definition with the same id replaces
	// the status.
	auto 叠层 = 造状态(tree, "t", "StatusStatModifierEffectData", {{"伤害承受倍率", 1.2}}, 规则::叠层并刷新);
	// The fourth adding finds the stacks already at the limit of three.
	for (int i = 0; i < 4; i++) 甲.状态.添加状态(叠层);
	EXPECT_NEAR(甲.属性.获取伤害承受倍率(), 1.728, 1e-9);
	甲.状态.添加状态(造状态(tree, "t", "StatusDefenseMultiplierEffectData"), 1, nullptr, {}, 0.5);
	EXPECT_DOUBLE_EQ(甲.属性.获取伤害承受倍率(), 1);
	// The new definition keeps the three stacks the old one had reached, so its 0.5 counts three
	// times: 0.5 × 0.5 × 0.5.
	EXPECT_DOUBLE_EQ(甲.属性.获取防御倍率(), 0.125);
}

TEST(Statuses, one_that_comes_again_just_as_it_ends_runs_anew) {
	TestTree tree;
	一人 甲(tree);
	auto 减防 = 造状态(tree, "s", "StatusDefenseMultiplierEffectData");
	甲.状态.添加状态(减防, 1, nullptr, {}, 0.5);
	// Connected after the first adding, so the first signal is the one sent when the ending status
	// gives the defence back. The handler then adds the status while its removal is still under
	// way. The counter stops it from doing so again when the second run changes the defence.
	甲.属性.防御变化.connect(甲.角色, [&, 次数 = 0](double, double) mutable {
		if (次数++ == 0) 甲.状态.添加状态(减防, 1, nullptr, {}, 0.5);
	});
	// The first run ends at 1 s and the second lasts until 2 s, so it is active at 1.5 s and over
	// at 2.5 s.
	tree.step(1.5);
	EXPECT_TRUE(甲.状态.拥有状态("s"));
	EXPECT_DOUBLE_EQ(甲.属性.获取防御倍率(), 0.5);
	tree.step(1);
	EXPECT_FALSE(甲.状态.拥有状态("s"));
	EXPECT_DOUBLE_EQ(甲.属性.获取防御倍率(), 1);
}

TEST(Statuses, the_stunned_are_held_until_the_last_one_ends) {
	TestTree tree;
	一人 甲(tree);
	auto 晕眩 = tree.resources().load<StatusData>("objects/状态/晕眩");
	auto 束缚 = 造状态(tree, "held", "StatusControlLockEffectData");
	// This status is added through Stats and the next one straight through the controller; both
	// have to hold the same fighter.
	甲.属性.添加状态(晕眩, 1);
	甲.状态.添加状态(束缚, 2);
	tree.step(1.5);
	EXPECT_TRUE(甲.角色.是否处于控制状态());
	// The combo is reset once, when the control begins. Neither the second lock nor the end of the
	// first may reset it again.
	EXPECT_EQ(甲.角色.重置次数, 1);
	tree.step(1);
	EXPECT_FALSE(甲.角色.是否处于控制状态());
	EXPECT_EQ(甲.角色.重置次数, 1);
}

TEST(Statuses, are_listed_by_priority_and_told_ten_times_a_second) {
	TestTree tree;
	一人 甲(tree);
	int 次数 = 0;
	std::string 顺序;
	甲.状态.状态列表变化.connect(甲.角色, [&](const std::vector<状态快照>& 列表) {
		次数++;
		顺序.clear();
		for (auto& 快照 : 列表) 顺序 += 快照.runtime_id.str();
	});
	// Lower priorities come first and equal ones are sorted by id, so c and b change places
	// although c was added first.
	for (auto [标识, 优先级] : {std::pair<Id, int>{"z", 5}, {"c", 0}, {"b", 0}, {"a", -1}}) {
		auto 数据 = 造状态(标识);
		数据.edit().显示优先级 = 优先级;
		甲.状态.添加状态(数据);
	}
	EXPECT_EQ(顺序, "abcz");
	// One message for each adding. The exchange also clears the count, so that the next check sees
	// only the messages of the following second.
	EXPECT_EQ(std::exchange(次数, 0), 4);
	tree.step(1);
	EXPECT_EQ(次数, 10);
}

TEST(Statuses, potions_restore_what_all_of_them_leave) {
	TestTree tree;
	一人 甲(tree);
	EXPECT_EQ(甲.状态.获取消耗品恢复倍率("health"), 1);
	for (auto [标识, 倍率] : {std::pair<Id, double>{"a", 0.5}, {"b", 0.8}})
		甲.状态.添加状态(造状态(tree, 标识, "StatusConsumableRecoveryEffectData", {{"生命药剂恢复倍率", 倍率}}));
	// The factors multiply, 0.5 × 0.8, and apply to health potions only.
	EXPECT_DOUBLE_EQ(甲.状态.获取消耗品恢复倍率("health"), 0.4);
	EXPECT_EQ(甲.状态.获取消耗品恢复倍率("energy"), 1);
}

TEST(Burning, hurts_once_a_second_of_its_time) {
	TestTree tree;
	一人 甲(tree);
	甲.属性.防御 = 100; // with this defence he parries nearly all hits, but never fire
	auto 火 = 造状态(tree, "burning", "BurnStatusEffectData");
	甲.状态.添加状态(火, 4);
	tree.step(5);
	// One hit at each full second, the last of them in the moment the fire ends.
	EXPECT_EQ(甲.角色.受击, (std::vector<double>{4, 4, 4, 4}));
	EXPECT_DOUBLE_EQ(甲.属性.血量, 84);

	// If the fire is renewed, the time since its last damage still counts.
	甲.状态.添加状态(火, 4);
	tree.step(1.4);
	甲.状态.添加状态(火, 4);
	// The fire has now burnt for 1.95 s and has hit once, at 1 s. The next hit comes at 2 s; if
	// the renewal restarted the count, it would come at 2.4 s.
	tree.step(0.55);
	EXPECT_EQ(甲.角色.受击.size(), 5u);
	tree.step(0.1);
	EXPECT_EQ(甲.角色.受击.size(), 6u);
}

TEST(Burning, that_kills_ends_with_everything_else_that_death_ends) {
	TestTree tree;
	一人 甲(tree);
	auto 长存 = 造状态("lasting");
	长存.edit().死亡时清除 = false;
	std::vector<std::string> 移除;
	甲.状态.状态移除.connect(甲.角色, [&](Id 标识, Id 原因) { 移除.push_back(标识.str() + " " + 原因.str()); });
	甲.状态.添加状态(造状态(tree, "burning", "BurnStatusEffectData", {{"每跳固定伤害", 60}}), 2);
	甲.状态.添加状态(造状态("weak"), 2);
	甲.状态.添加状态(长存, 9);
	// The second hit of 60 kills at 2 s, just when both short statuses run out as well. Death must
	// be the reason that is reported for them.
	tree.step(3);
	EXPECT_EQ(甲.角色.受击.size(), 2u);
	EXPECT_EQ(移除, (std::vector<std::string>{"burning death", "weak death"}));
	// What death cleared can still be asked for afterwards. The lasting status isn't among it,
	// because it was never removed.
	EXPECT_TRUE(甲.状态.死亡时持有状态("weak"));
	EXPECT_FALSE(甲.状态.死亡时持有状态("lasting"));
	EXPECT_TRUE(甲.状态.拥有状态("lasting"));
}

TEST(ArmorBreakChain, bursts_at_its_end_and_reaches_everybody_once) {
	TestTree tree;
	一人 主角(tree, {}, "主角色"), 甲(tree, {100, 0}), 乙(tree, {140, 0}), 远处(tree, {300, 0});
	auto 状态 = 造状态(tree, "armor_break_chain", "ArmorBreakChainStatusEffectData", {}, 规则::忽略重复);
	// All links of one chain share this object, which remembers who was reached, so nobody is
	// reached twice.
	auto 连锁 = std::make_shared<破甲连锁>();
	连锁->伤害 = 10;
	// 甲 stands 20 from the centre and is reached at once. 乙, 60 away, is reached only when the
	// status on 甲 ends after 0.5 s, 40 from him.
	传染范围内敌人({80, 0}, 50, 连锁, &主角.角色, 状态, 0.5);
	EXPECT_TRUE(甲.状态.拥有状态("armor_break_chain"));
	EXPECT_FALSE(乙.状态.拥有状态("armor_break_chain"));
	tree.step(0.75);
	EXPECT_TRUE(乙.状态.拥有状态("armor_break_chain"));
	tree.step(1);
	for (auto* 谁 : {&甲, &乙}) EXPECT_EQ(谁->角色.受击, (std::vector<double>{10}));
	EXPECT_TRUE(远处.角色.受击.empty() && 主角.角色.受击.empty());

	// If the status is removed before its time is over, it deals no damage.
	auto 另一次 = std::make_shared<破甲连锁>(*连锁);
	// The copy also took over the list of those already reached, and with it 甲 would be passed
	// over.
	另一次->已传染.clear();
	传染范围内敌人({100, 0}, 10, 另一次, &主角.角色, 状态, 0.5);
	甲.状态.清除全部状态();
	tree.step(1);
	EXPECT_EQ(甲.角色.受击.size(), 1u);
}

TEST(Statuses, come_back_from_a_checkpoint_as_strong_as_they_were) {
	TestTree tree;
	// The definition is registered under its path, because a checkpoint refers to definitions by
	// path and the import has to find it again.
	auto 登记 = [&](Id 路径, 规则 叠加) {
		auto 数据 = 造状态(tree, 路径, "StatusStatModifierEffectData", {{"造成伤害倍率", 2}}, 叠加);
		数据.edit().存档策略 = 存档策略枚举::保存运行实例;
		数据.edit().set_path(路径);
		tree.resources().add(路径, 数据);
		return 数据;
	};
	auto 叠层 = 登记("测试/叠层", 规则::叠层并刷新), 独立 = 登记("测试/独立", 规则::来源独立);
	一人 甲(tree), 乙(tree);
	for (int i = 0; i < 3; i++) 甲.状态.添加状态(叠层, 4);
	甲.状态.添加状态(独立, 4, &甲.角色);
	甲.状态.添加状态(独立, 3, &乙.角色);
	甲.状态.添加状态(造状态("unsaved"));
	tree.step(1);
	// Three stacks give 2 × 2 × 2 = 8, and the two independent sources 2 × 2 = 4, together 32.
	EXPECT_DOUBLE_EQ(甲.属性.获取造成伤害倍率(), 32);

	Value 存档 = 甲.状态.导出本局存档();
	乙.状态.添加状态(造状态("earlier"));
	EXPECT_TRUE(乙.状态.导入本局存档(存档));
	EXPECT_DOUBLE_EQ(乙.属性.获取造成伤害倍率(), 32);
	// One stacked status and two independent ones. The import has replaced "earlier", and
	// "unsaved" was never exported, as its definition doesn't ask to be saved.
	EXPECT_EQ(乙.状态.获取状态列表().size(), 3u);
	auto 实例 = 乙.状态.获取状态实例("测试/叠层");
	EXPECT_NEAR(实例->剩余时间, 3, 1e-6);
	EXPECT_EQ(实例->总持续时间, 4);
	EXPECT_EQ(实例->当前层数, 3);
	乙.状态.清除全部状态();
	EXPECT_DOUBLE_EQ(乙.属性.获取造成伤害倍率(), 1);
}

TEST(Statuses, damaged_checkpoints_lose_only_their_bad_entries) {
	TestTree tree;
	一人 甲(tree);
	甲.状态.添加状态(造状态("earlier"));
	// If the list itself is unusable, the import fails before it clears anything.
	EXPECT_EQ(甲.状态.导入本局存档(Value::Dict{{"statuses", 5}}).reason, Id("invalid_status_list"));
	EXPECT_TRUE(甲.状态.拥有状态("earlier"));
	LogCapture log;
	// A number and two paths that don't lead to a status. Each is logged and skipped, while the
	// import as a whole succeeds and still replaces what was there.
	Value 坏 =
	    Value::List{7, Value::Dict{{"resource_path", "../../etc/passwd"}}, Value::Dict{{"resource_path", "主题/文字"}}};
	EXPECT_TRUE(甲.状态.导入本局存档(Value::Dict{{"statuses", 坏}}));
	EXPECT_EQ(log.lines().size(), 3u);
	EXPECT_TRUE(甲.状态.获取状态列表().empty());
}

TEST(BurnVfxPool, lends_one_flame_to_each_fighter) {
	TestTree tree;
	auto& 池 = tree.add_scene<BurnVfxPool>("objects/特效/BurnVfxPool");
	// One less than the number of fighters, so the last one burns without a flame.
	池.最大池大小 = 21;
	std::vector<std::unique_ptr<一人>> 众人;
	for (int i = 0; i < 22; i++) 众人.push_back(std::make_unique<一人>(tree));
	auto 火 = tree.resources().load<StatusData>("objects/状态/灼烧");
	for (auto& 谁 : 众人) 谁->状态.添加状态(火, 1);
	EXPECT_EQ(池.获取对象池统计().active, 21);
	EXPECT_EQ(池.获取对象池统计().available, 0);

	auto& 第一人 = *众人.front();
	auto 特效 = 第一人.角色.first<Particles>();
	tree.step(1.2);
	EXPECT_EQ(池.获取对象池统计().fading, 21);
	float 变淡 = 特效->self_tint.a;
	EXPECT_LT(变淡, 1);
	// Lit again while its flame is fading: the fighter keeps the same flame, which brightens from
	// where it is instead of jumping to full.
	第一人.状态.添加状态(火, 1);
	EXPECT_EQ(第一人.角色.first<Particles>(), 特效);
	EXPECT_EQ(特效->self_tint.a, 变淡);
	tree.step(0.5);
	EXPECT_EQ(特效->self_tint.a, 1);
	EXPECT_EQ(池.获取对象池统计().available, 20);
	// A status board is freed together with its fighter. The pool then no longer counts it and may create a new one.
	第一人.角色.free_now();
	EXPECT_EQ(池.获取对象池统计().managed, 20);
}

TEST(StatusBoard, flashes_pales_and_fades) {
	TestTree tree;
	auto& 板 = tree.add_scene<StatusBoard>("objects/组件/状态板");
	EXPECT_FALSE(板.visible());
	auto 灼烧 = tree.resources().load<StatusData>("objects/状态/灼烧");
	状态快照 一半{灼烧, "burning", 1, 2, 4};
	板.更新状态(一半);
	EXPECT_FLOAT_EQ(板.tint.r, 1.3f);
	// Updating the board with the same status doesn't start the flash again, so it has died down
	// after 0.4 s in all.
	tree.step(0.1);
	板.更新状态(一半);
	EXPECT_GT(板.tint.r, 1);
	tree.step(0.3);
	板.更新状态(一半);
	EXPECT_FLOAT_EQ(板.tint.r, 1);
	// The board pales with the time left, here 2 of 4 s.
	EXPECT_FLOAT_EQ(板.tint.a, 0.675f);
	板.更新状态({});
	EXPECT_TRUE(板.visible());
	tree.step(0.1);
	// The board is used for the next status before it has faded out.
	板.更新状态(一半);
	// Longer than a whole fade, which takes at most 0.3 s, so a fade that hadn't been called off
	// would have hidden the board by now.
	tree.step(0.4);
	EXPECT_TRUE(板.visible());
	板.更新状态({});
	tree.step(0.3);
	EXPECT_FALSE(板.visible());
}

TEST(StatusBoard, tells_what_it_does_under_a_resting_finger) {
	TestTree tree;
	auto& 层 = tree.root().make_child<Layer>("层");
	auto& 板 = 层.add(tree.resources().load<PackedScene>("objects/组件/状态板")->make<StatusBoard>());
	// Close to the right edge of the 360 wide screen, so the hint has to be moved to fit in.
	板.set_position({340, 4});
	auto 数据 = make_resource<StatusData>();
	数据.edit().状态图标 = tree.resources().load<Picture>("图片/手绘/灼烧");
	数据.edit().状态描述 = " [b]很长的说明，比屏幕的四分之三还要宽，所以要换行，一行写不下那么多的字。 ";
	板.更新状态({数据, "s", 1, 2, 4});
	// Looked up anew each time, because the label doesn't exist before the first long press.
	auto 提示 = [&] { return 板.first<Label>(); };
	tree.tap({345, 10});
	EXPECT_FALSE(提示());
	tree.press({345, 10});
	tree.step(0.4);
	ASSERT_TRUE(提示() && 提示()->visible_in_tree());
	// The blanks around the description are trimmed, and its square brackets are shown as plain
	// text.
	EXPECT_TRUE(提示()->text().starts_with("[b]很长"));
	EXPECT_FALSE(提示()->markup());
	EXPECT_GT(提示()->layout().lines().size(), 1u);
	Rect 框 = 提示()->screen_rect();
	EXPECT_GE(框.position.y, 0);
	EXPECT_LE(框.end().x, 360);
	EXPECT_LE(框.size.x, 270);
	tree.move({345, 40});
	EXPECT_FALSE(提示()->visible_in_tree());
}
