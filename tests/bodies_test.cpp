/*
 * Puts heroes and enemies into a node tree, advances it by hand and checks what hits, stuns,
 * deaths and revivals make of their state, animation, motion and health. A test places a fighter,
 * changes it through a hit or a call, steps the tree and then reads the result, so the lengths of
 * the steps are part of what is checked. Two small recorders stand in for the owner of a state
 * machine and for a fighter's skills or core, so that the calls they get can be compared. The
 * tests on the difficulty of enemies and on the price of skills read their results without any
 * step.
 */
#include "code/audio/sound_manager.h"
#include "code/战斗/受击抗打断.h"
#include "code/战斗/敌人难度.h"
#include "code/核心/game.h"
#include "tests/fighters.h"
#include "tests/partners.h"

namespace {
using State = 主角色::State;

// 击退 fits the last parameter of 打: it adds a push of 100 in direction 1 to the record of the
// attack. A push of 100 starts as a speed of 100, as the tests on flying bodies show.
class Bodies : public 战场 {
protected:
	static State 状态(主角色& 英雄) { return State(英雄.first<StateMachine>()->current_state()); }
	static void 击退(Record& 攻击) {
		攻击.set(攻击键::击退方向, 1);
		攻击.set(攻击键::击退值, 100);
	}
};

// Records each call from its state machine.
struct 测试主人 : Node, 状态主人 {
	// Without a function in 下一个 the answer is the state that was passed in, which the machine
	// takes as "no change".
	int get_next_state(int state) override {
		写下 += "?";
		return 下一个 ? 下一个(state) : state;
	}
	void transition_state(int from, int to) override { 写下 += std::to_string(from) + ">" + std::to_string(to) + " "; }
	void tick_physics(int state, double) override { 写下 += "t" + std::to_string(state) + " "; }
	std::string 写下;
	std::function<int(int)> 下一个;
};

// Records which locks and pauses a hero sets on his skills.
struct 测试技能 : Node, 安静技能, 受击抗打断 {
	// The sources are kept in a set, so the test can compare exactly who still holds a lock, and a
	// source that locks twice counts once.
	void 设置施法锁定来源(Id 来源标识, bool 是否锁定) override {
		是否锁定 ? void(锁.insert(来源标识)) : void(锁.erase(来源标识));
	}
	void 设置事件暂停(bool 是否暂停) override { 暂停 = 是否暂停; }
	bool 尝试消费受击抗打断() override { return 抗打断; }
	std::set<Id> 锁;
	bool 暂停 = false, 抗打断 = false;
};
}

// --- State machine

TEST_F(Bodies, a_state_machine_asks_until_nothing_changes_and_then_ticks_once) {
	auto& 主人 = tree.root().make_child<测试主人>("主人");
	auto& 机器 = 主人.make_child<StateMachine>("StateMachine");
	EXPECT_EQ(机器.current_state(), -1);
	tree.step(Tree::fixed_step);
	// The machine starts at -1, which means no state yet. Its first step enters 0, asks once, gets
	// 0 back and ticks 0.
	EXPECT_EQ(std::exchange(主人.写下, ""), "-1>0 ?t0 ");
	// From 0 the answers are 1, 2 and 2 again. The third answer equals the current state, so the
	// asking ends and state 2 ticks once, all within one step.
	主人.下一个 = [](int state) { return std::min(state + 1, 2); };
	tree.step(Tree::fixed_step);
	EXPECT_EQ(std::exchange(主人.写下, ""), "?0>1 ?1>2 ?t2 ");
	tree.step(0.5);
	EXPECT_NEAR(机器.state_time(), 0.5, 0.02);
	主人.写下.clear();
	// Setting the state that is already current still counts as a transition: the owner is told
	// "2>2" and the time in the state starts again at 0.
	机器.set_current_state(2);
	EXPECT_EQ(主人.写下, "2>2 ");
	EXPECT_EQ(机器.state_time(), 0);

	LogCapture log;
	// These answers never settle: 2 leads to 1, 1 to 0 and 0 to 1 again. The machine gives up
	// after 16 transitions and logs one warning. Since an even number of transitions from 2 ends
	// at 0, the warning names state 0.
	主人.下一个 = [](int state) { return 1 - state % 2; };
	主人.写下.clear();
	tree.step(Tree::fixed_step);
	EXPECT_EQ(std::ranges::count(主人.写下, '>'), 16);
	EXPECT_EQ(log.count(LogLevel::Warning), 1);
	EXPECT_TRUE(log.has(LogLevel::Warning, "节点: 主人, 当前状态: 0")) << log.lines().front().text;
}

// --- Enemies

TEST_F(Bodies, an_enemy_flinches_and_flies_from_hits_that_hurt) {
	auto& 挨打的 = 放上敌人(0);
	tree.step(0.1);
	EXPECT_EQ(动画(挨打的), "idle");
	// A hit without damage neither pushes nor changes the animation, but its record is stored as
	// the latest attack.
	打(挨打的, 0, 击退);
	EXPECT_FALSE(挨打的.移动节点->是否正在受击击退());
	EXPECT_EQ(挨打的.获取最近受击攻击数据().get(攻击键::击退值), 100) << "remembered all the same";
	打(挨打的, 10, 击退);
	EXPECT_TRUE(挨打的.移动节点->是否正在受击击退());
	EXPECT_EQ(动画(挨打的), "hurt");
	tree.step(0.2);
	// At the next check the first hit is 0.4 seconds old and the second 0.2. The last check shows
	// that "hurt" is over 0.4 seconds after a hit, so it can still play here because the second
	// hit restarted it.
	打(挨打的, 10);
	tree.step(0.2);
	EXPECT_EQ(动画(挨打的), "hurt") << "begun anew by the second hit";
	tree.step(0.2);
	EXPECT_EQ(动画(挨打的), "idle");
}

TEST_F(Bodies, who_is_held_stays_in_his_pose_until_the_last_source_lets_go) {
	auto& 受控的 = 放上敌人(0);
	auto& 技能 = 受控的.make_child<测试技能>("SkillCaster");
	受控的.设置控制状态来源("", true);
	EXPECT_FALSE(受控的.是否处于控制状态());
	受控的.设置控制状态来源("a", true);
	受控的.设置控制状态来源("b", true);
	// Two sources hold him, yet the weapon is stopped once, by the first of them. The skills, in
	// contrast, get a lock from both.
	EXPECT_EQ(武器(受控的).停止次数, 1);
	EXPECT_EQ(技能.锁, (std::set<Id>{"a", "b"}));
	tree.step(0.5);
	EXPECT_EQ(受控的.动画播放器->current().str(), "hurt");
	// The pose is frozen: "hurt" remains the current animation but doesn't play on, even after
	// half a second.
	EXPECT_FALSE(受控的.动画播放器->playing());
	// One source letting go isn't enough, because "b" still holds him. The lock on his movement
	// falls with the last source.
	受控的.设置控制状态来源("a", false);
	EXPECT_TRUE(受控的.移动节点->是否控制锁定());
	受控的.设置控制状态来源("b", false);
	EXPECT_FALSE(受控的.移动节点->是否控制锁定());
	EXPECT_EQ(动画(受控的), "idle");
}

TEST_F(Bodies, an_enemy_dies_once_falls_fades_and_leaves_when_it_has_paid) {
	auto& 游戏 = tree.root().make_child<Game>("Game");
	游戏.set_frame_enabled(false); // without frames `Game` pays no reward yet, so the dead enemy has to stay
	int 通知 = 0;
	游戏.敌人死亡.connect(游戏, [&](Node& 死者, const Record& 攻击) {
		通知++;
		EXPECT_EQ(攻击.get(攻击键::击退值), 100);
		打(static_cast<敌人&>(死者), 10, 击退); // the dead enemy must not die a second time
	});
	// The reference turns false once the node is gone, so the end of the test can check that the
	// enemy has left.
	Ref<敌人> 死者 = 放上敌人(0);
	打(*死者, 1000, 击退);
	打(*死者, 1000, 击退);
	EXPECT_EQ(通知, 1);
	EXPECT_TRUE(死者->已死亡());
	// On no layer, the dead body can't be found by others, but it still collides with the world
	// and so comes down on the ground.
	EXPECT_EQ(死者->layer(), 0);
	EXPECT_EQ(死者->mask(), layers::World);
	EXPECT_TRUE(武器(*死者).已抛飞);
	EXPECT_EQ(动画(*死者), "die");
	tree.step(0.2);
	// A push of 100 covers at most 100 * 0.2 = 20 in this time. Death triples it, so the body gets
	// further.
	EXPECT_GT(死者->position().x, 20) << "three times as far as the hit alone";
	tree.step(4);
	ASSERT_TRUE(死者);
	// Faded out completely, the enemy is still in the tree, because its reward hasn't been paid.
	// It leaves once `Game` gets its frames back.
	EXPECT_EQ(死者->tint.a, 0);
	游戏.set_frame_enabled(true);
	tree.step(0.1);
	EXPECT_FALSE(死者);
}

TEST_F(Bodies, a_skill_decides_how_far_somebody_flies_whom_it_has_killed) {
	Record 击退数据;
	击退数据.set(攻击键::击退值, 50);
	auto& 地上的 = 放上敌人(0);
	打(地上的, 1000);
	tree.step(0.1);
	// An empty record starts no push.
	地上的.注册致死后续击退({});
	EXPECT_FALSE(地上的.移动节点->是否正在受击击退());
	// He is dead already, so the skill's push of 50 is taken as it is, without the tripling for a
	// death. It takes effect with the next physics step, which is why the speed is still 0 right
	// after the call.
	地上的.注册致死后续击退(击退数据);
	EXPECT_NEAR(地上的.velocity.x, 0, 1);
	tree.step(Tree::fixed_step);
	EXPECT_NEAR(地上的.velocity.x, 50, 1);

	auto& 飞行的 = 放上敌人<敌人>(500, [](敌人& 新的) { 新的.受击移动类型 = 受击移动类型枚举::飞行; });
	// This one is still alive, so the push is merely remembered as his latest attack. It starts
	// when his health reaches 0, and then with the tripling for a death: 50 * 3 = 150.
	飞行的.注册致死后续击退(击退数据);
	EXPECT_FALSE(飞行的.移动节点->是否正在受击击退());
	EXPECT_TRUE(飞行的.获取最近受击攻击数据().get(攻击键::强制击退反馈));
	EXPECT_FALSE(飞行的.获取最近受击攻击数据().has(攻击键::死亡沿用技能击退));
	飞行的.属性节点->设置血量(0);
	tree.step(Tree::fixed_step);
	EXPECT_NEAR(飞行的.velocity.x, 150, 1);
	EXPECT_EQ(飞行的.z, 1);
}

TEST_F(Bodies, a_rolling_body_turns_by_its_whole_angle) {
	auto& 翻滚的 = 放上敌人<敌人>(0, [](敌人& 新的) {
		新的.启用死亡翻滚 = true;
		新的.死亡翻滚节点 = 新的.child<Node2D>("graphics");
	});
	// The direction -1 makes the body roll the other way, so the angles below are negative. It has
	// passed half a turn after 0.6 seconds and completes the whole turn by 1.3.
	打(翻滚的, 1000, [](Record& 攻击) { 攻击.set(攻击键::击退方向, -1); });
	tree.step(0.6);
	double 一半 = 翻滚的.死亡翻滚节点->rotation();
	EXPECT_LT(一半, -std::numbers::pi) << "fast at first";
	tree.step(0.7);
	EXPECT_NEAR(翻滚的.死亡翻滚节点->rotation(), -2 * std::numbers::pi, 0.1);
}

TEST_F(Bodies, enemies_are_as_strong_as_the_difficulty_or_they_themselves_say) {
	using 档位 = 敌人难度档位枚举;
	struct 一例 {
		const char* 难度标识;
		档位 配置档位;
		double 自定义倍率;
		档位 自身档位;
		double 血量覆盖, 伤害覆盖;
		// These two are the expected results, the values above them the input.
		double 血量, 伤害倍率;
	};
	// An enemy starts from 100 health and a damage factor of 1. In the third row 100 * 1.2 * 1.5 =
	// 180. In the last row the enemy's own level, worth a factor of 2, replaces the 1.35 of the
	// event, which gives 100 * 2 * 1 = 200 health and 2 * 2 = 4 for damage. A health override of 0
	// leaves the 100, whereas a damage override of 0 yields 0.
	const 一例 例子[] = {
	    {"slime_king_trace", 档位::跟随路由表, 0, 档位::跟随路由表, 1, 1, 70, 0.7},
	    {"goblin_settlement", 档位::跟随路由表, 0, 档位::跟随路由表, 1, 1, 100, 1},
	    {"monster_nest", 档位::跟随路由表, 0, 档位::跟随路由表, 1.5, 1, 180, 1.2},
	    {"monster_nest", 档位::地狱, 0, 档位::跟随路由表, 0, 0, 100, 0},
	    {"monster_nest", 档位::地狱, 1.35, 档位::跟随路由表, 1, 1, 135, 1.35},
	    {"monster_nest", 档位::地狱, 1.35, 档位::梦魇, 1, 2, 200, 4},
	};
	// Takes the place of the event system under its node name and hands out whatever profile the
	// current row has put into 配置.
	struct 进程节点 : Node, 安静进程 {
		Res<EventDifficultyProfileData> 配置;
		Res<EventDifficultyProfileData> 获取当前难度事件配置() const override { return 配置; }
	};
	auto& 进程 = tree.root().make_child<进程节点>("Event_system");
	for (auto& 例 : 例子) {
		// The profile has to be complete before the enemy is placed, since his values are read
		// right afterwards without a step.
		进程.配置 = make_resource<EventDifficultyProfileData>();
		进程.配置.edit().难度标识 = Id(std::string_view(例.难度标识));
		进程.配置.edit().敌人难度档位 = 例.配置档位;
		进程.配置.edit().敌人难度自定义倍率 = 例.自定义倍率;
		auto& 新的 = 放上敌人<敌人>(0, [&](敌人& 新的) {
			新的.难度标准覆盖 = 例.自身档位;
			新的.血量倍率覆盖 = 例.血量覆盖;
			新的.武器伤害倍率覆盖 = 例.伤害覆盖;
		});
		EXPECT_DOUBLE_EQ(新的.属性节点->血量, 例.血量) << &例 - 例子;
		EXPECT_DOUBLE_EQ(新的.属性节点->获取最终伤害倍率(), 例.伤害倍率) << &例 - 例子;
		新的.free_now();
	}
}

// --- Heroes

TEST_F(Bodies, a_hero_walks_until_an_enemy_stands_before_him_and_fights) {
	auto& 战士 = 放上英雄("warrior_1", 0);
	EXPECT_FALSE(武器(战士).自动攻击);
	tree.step(1);
	EXPECT_EQ(状态(战士), State::前进);
	EXPECT_EQ(动画(战士), "RESET");
	EXPECT_GT(战士.position().x, 180);
	int 接敌 = 0;
	战士.节奏.重新接敌.connect(战士, [&](Stats&) { 接敌++; });
	auto& 敌 = 放上敌人(战士.position().x + 120);
	// So much health keeps the enemy alive through the four seconds of fighting.
	敌.属性节点->最大血量 = 敌.属性节点->血量 = 1000000;
	tree.step(4);
	EXPECT_EQ(状态(战士), State::普通攻击);
	EXPECT_EQ(动画(战士), "idle");
	// Meeting an enemy is announced once, not again with each of the swings that follow.
	EXPECT_EQ(接敌, 1);
	EXPECT_GE(武器(战士).挥击.size(), 2);
	EXPECT_EQ(武器(战士).挥击[0].序号, 1);
	敌.free_now();
	tree.step(0.1);
	EXPECT_EQ(状态(战士), State::前进);
}

TEST_F(Bodies, hits_throw_a_hero_out_of_what_he_does_unless_his_core_keeps_him_going) {
	auto& 战士 = 放上英雄("warrior_1", 0);
	for (Id 真的 : {Id("SkillCaster"), Id("CoreController")})
		战士.child(真的)->free_now(); // a 测试技能 replaces the hero's real skills and core
	auto& 核心 = 战士.make_child<测试技能>("CoreController");
	int 命中 = 0;
	战士.受到命中.connect(战士, [&] { 命中++; });
	tree.step(0.1);
	战士.开始事件停留状态(0, true);
	tree.step(0.1);
	EXPECT_EQ(状态(战士), State::打开箱子);
	EXPECT_TRUE(核心.暂停);
	// With this protection the hit still pushes him back and counts as a hit, but he stays in his
	// state and the event goes on.
	核心.抗打断 = true;
	打(战士, 1, 击退);
	EXPECT_TRUE(战士.移动节点->是否正在受击击退());
	tree.step(0.1);
	EXPECT_EQ(状态(战士), State::打开箱子);
	// Without it the same kind of hit ends the event as a whole: the pause of the core and the
	// event lock on his movement are lifted too.
	核心.抗打断 = false;
	打(战士, 1);
	tree.step(0.1);
	EXPECT_EQ(状态(战士), State::受伤);
	EXPECT_FALSE(核心.暂停);
	EXPECT_FALSE(战士.移动节点->是否事件锁定());
	EXPECT_EQ(动画(战士), "hurt");
	tree.step(0.2);
	EXPECT_EQ(状态(战士), State::前进);
	EXPECT_EQ(命中, 2);

	// The hero stays in the state 受伤 as long as he is stunned.
	战士.设置控制状态来源("stun", true);
	tree.step(1);
	EXPECT_EQ(状态(战士), State::受伤);
	战士.设置控制状态来源("stun", false);
	tree.step(0.05);
	EXPECT_EQ(状态(战士), State::前进);
}

TEST_F(Bodies, events_and_lost_targets_hold_a_hero_for_a_time) {
	auto& 战士 = 放上英雄("warrior_1", 0);
	tree.step(0.1);
	战士.开始打开箱子状态(0.5);
	tree.step(0.4);
	EXPECT_EQ(状态(战士), State::打开箱子);
	EXPECT_TRUE(战士.移动节点->是否事件锁定());
	tree.step(0.2);
	EXPECT_EQ(状态(战士), State::前进);
	EXPECT_FALSE(战士.移动节点->是否事件锁定());

	// This limit of one second cuts the 30 seconds of "jump" short, and "short" with its 0 seconds
	// doesn't outlast it either. He is held at 0.9 seconds and free at 1.1.
	战士.失去目标最长持续时间 = 1;
	战士.设置失去目标状态来源("jump", true, 30);
	战士.设置失去目标状态来源("short", true, 0);
	tree.step(0.9);
	EXPECT_EQ(状态(战士), State::失去目标);
	EXPECT_TRUE(战士.移动节点->是否控制锁定());
	tree.step(0.2);
	EXPECT_EQ(状态(战士), State::前进);
	EXPECT_FALSE(战士.移动节点->是否控制锁定());
}

TEST_F(Bodies, one_answer_tells_who_holds_a_fighter_back_and_why) {
	// 发生 brings about the restraint. The three texts are the expected reasons why he can't move,
	// attack or cast, where "无" means that nothing holds him.
	struct 一例 {
		std::function<void(主角色&)> 发生;
		const char *移动, *攻击, *施法;
	};
	// Restraints differ in what they cover: a plain hit stops his attacks but neither his walking
	// nor his casting, and a dash or a lock on the movement node stops walking alone. In the last
	// row 致死保留 must be off before the health is set to 0, or he would survive with one point.
	const 一例 例子[] = {
	    {[](auto&) {}, "无", "无", "无"},
	    {[](auto& 谁) { 谁.设置控制状态来源("stun", true); }, "受控 stun", "受控 stun", "受控 stun"},
	    {[](auto& 谁) { 谁.开始事件停留状态(0, true); }, "事件", "事件", "事件"},
	    {[](auto& 谁) { 谁.设置失去目标状态来源("jump", true); }, "失去目标 jump", "失去目标 jump", "失去目标 jump"},
	    {[](auto& 谁) { 打(谁, 1); }, "无", "受伤", "无"},
	    {[](auto& 谁) { 打(谁, 0, [](Record& 攻击) { 击退(攻击), 攻击.set(攻击键::强制击退反馈, true); }); }, "击退",
	     "受伤", "无"},
	    {[](auto& 谁) {
		     谁.移动节点->开始特殊位移("dash", {500, 0}, 1);
	     },
	     "位移 dash", "无", "无"},
	    {[](auto& 谁) { 谁.移动节点->设置控制锁定来源("ritual", true); }, "受控 ritual", "无", "无"},
	    {[](auto& 谁) { 谁.属性节点->设置等待休息站复活(true); }, "等待复活", "等待复活", "等待复活"},
	    {[](auto& 谁) { 谁.属性节点->设置致死保留(false), 谁.属性节点->设置血量(0); }, "死亡", "死亡", "死亡"},
	};
	for (auto& 例 : 例子) {
		SCOPED_TRACE(&例 - 例子);
		auto& 战士 = 放上英雄("warrior_1", 0);
		tree.step(0.1);
		例.发生(战士);
		// What the hero can't do must be the same immediately and after his next step.
		for (int 步 = 0; 步 < 2; 步++, tree.step(Tree::fixed_step)) {
			EXPECT_EQ(战士.获取行动限制(行动枚举::移动).说明(), 例.移动);
			EXPECT_EQ(战士.获取行动限制(行动枚举::攻击).说明(), 例.攻击);
			EXPECT_EQ(战士.获取行动限制(行动枚举::施法).说明(), 例.施法);
		}
		战士.free_now();
	}
}

TEST_F(Bodies, a_hero_who_is_held_in_the_flash_of_a_hit_does_not_stay_white) {
	for (Id 标识 : {Id("warrior_1"), Id("ranger_1")}) {
		auto& 英雄 = 放上英雄(标识, 0);
		tree.step(0.1);
		打(英雄, 1);
		// Two steps are enough for the flash to begin, which shows as a red value above 1. Holding
		// him now interrupts it halfway, and his colour has to return to the default.
		tree.step(2 * Tree::fixed_step);
		EXPECT_GT(英雄.图形节点->tint.r, 1);
		英雄.设置失去目标状态来源("jump", true);
		tree.step(0.1);
		EXPECT_EQ(英雄.图形节点->tint, Color()) << 标识.str();
		英雄.free_now();
	}
}

TEST_F(Bodies, a_hero_who_is_down_comes_back_behind_the_ranger) {
	auto& 战士 = 放上英雄("warrior_1", 300);
	auto& 游侠 = 放上英雄("ranger_1", 200);
	// Locks the ranger in his place, so the position behind him is a fixed point to compare with.
	游侠.移动节点->设置事件锁定(true);
	tree.step(0.1);
	// A hero who isn't down can't be revived.
	EXPECT_FALSE(战士.尝试休息站复活());
	打(战士, 10000);
	EXPECT_EQ(战士.属性节点->血量, 1) << "the run's statistics decide what becomes of him";
	战士.属性节点->设置等待休息站复活(true);
	EXPECT_TRUE(战士.是否等待休息站复活());
	EXPECT_EQ(战士.layer(), 0);
	EXPECT_EQ(战士.mask(), layers::World);
	// He keeps his weapon because he is going to come back, unlike a hero who dies for good.
	EXPECT_FALSE(武器(战士).已抛飞);
	tree.step(3);
	EXPECT_EQ(状态(战士), State::死亡);
	EXPECT_EQ(战士.tint.a, 0);

	// Empty energy makes the refill below visible. With these arguments the revival fills the
	// energy but leaves the health at 1, while the call without arguments further down restores
	// all his health.
	战士.属性节点->设置精力(0);
	EXPECT_TRUE(战士.尝试休息站复活(false, true));
	EXPECT_EQ(战士.属性节点->血量, 1);
	EXPECT_EQ(战士.属性节点->精力, 战士.属性节点->最大精力);
	EXPECT_EQ(战士.tint.a, 1);
	EXPECT_EQ(战士.layer(), layers::HeroBodies);
	EXPECT_NEAR(战士.position().x, 游侠.position().x - 50, 0.1);
	EXPECT_EQ(战士.图形节点->rotation(), 0);
	tree.step(0.1);
	EXPECT_EQ(状态(战士), State::前进);

	// A hero who is revived while he still falls must not fade away afterwards.
	战士.进入等待休息站复活状态();
	// By now the fade has begun. The two seconds after the revival are long enough for a fade left
	// running to show in his alpha.
	tree.step(0.9);
	EXPECT_LT(战士.tint.a, 1);
	战士.尝试休息站复活();
	tree.step(2);
	EXPECT_EQ(战士.tint.a, 1);
	EXPECT_EQ(战士.属性节点->血量, 战士.属性节点->最大血量);
}

TEST_F(Bodies, a_hero_who_dies_for_good_throws_his_weapon_and_leaves) {
	Ref<主角色> 战士 = 放上英雄("warrior_1", 0);
	战士->设置控制状态来源("stun", true);
	战士->属性节点->设置致死保留(false);
	战士->属性节点->设置血量(0);
	战士->设置控制状态来源("stun", false);
	战士->设置控制状态来源("stun", true); // a dead hero falls even while he is stunned
	tree.step(0.1);
	EXPECT_EQ(动画(*战士), "die");
	EXPECT_TRUE(武器(*战士).已抛飞);
	// Waiting for a rest site is what makes a revival possible; after a real death it is refused.
	EXPECT_FALSE(战士->尝试休息站复活());
	tree.step(2);
	EXPECT_FALSE(战士);
}

TEST_F(Bodies, a_hero_never_pays_with_his_last_health) {
	auto& 战士 = 放上英雄("warrior_1", 0);
	Stats& 属性 = *战士.属性节点;
	属性.设置血量(20);
	属性.设置精力(5);
	// A price of 20 would take all his health, and 6 energy is more than the 5 he has. A refusal
	// takes nothing, not even the part that he could afford.
	EXPECT_FALSE(战士.尝试支付主动技能消耗(3, 20));
	EXPECT_FALSE(战士.尝试支付主动技能消耗(6, 10));
	EXPECT_EQ(属性.精力, 5);
	EXPECT_EQ(属性.血量, 20);
	auto 结果 = 战士.尝试支付主动技能消耗(3, 10);
	EXPECT_TRUE(结果);
	EXPECT_EQ(结果.实际精力消耗, 3);
	EXPECT_EQ(属性.精力, 2);
	EXPECT_EQ(属性.血量, 10);
}
