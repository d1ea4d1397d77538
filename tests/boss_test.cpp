/*
 * Lets two kinds of boss, a dragon and a giant, fight target heroes and checks the timing, reach
 * and damage of their attacks, their rage and their way out of interrupted actions. The fixture
 * places the bosses with settings that remove chance and waiting, then the tests step the tree
 * until a state or a hit appears. 命中时间 collects the times of the hits, so tests that fight several
 * rounds clear it in between. Damage is read as the hero's loss from a full health of 10000.
 */
#include "code/事件系统/event_system.h"
#include "code/武器/武器.h"
#include "code/状态系统/status_controller.h"
#include "code/状态系统/来源状态.h"
#include "objects/character/哥布林巨人.h"
#include "objects/character/紫菱龙.h"
#include "tests/tricks.h"

namespace {
using State = 紫菱龙::State;

class Bosses : public 招式场 {
protected:
	// A dragon that stands still and attacks without any wait.
	紫菱龙& 放上龙(double x, const std::function<void(紫菱龙&)>& 设置 = {}, Id 种类 = "紫菱龙") {
		// 设置 runs last, so a test can override the defaults made here, for example bring the wait
		// before an attack back. Without critical hits and walking, damage and distances are
		// exact.
		return 放上种类<紫菱龙>(种类, x, [&](紫菱龙& 龙) {
			龙.set_scale({1, 1});
			不用等待(龙);
			龙.child<Stats>("Stats")->暴击率 = 0;
			龙.child<BasicMoveNode>("Basic_move_node")->移动速度 = 0;
			if (设置) 设置(龙);
		});
	}
	哥布林巨人& 放上巨人(double x, const std::function<void(哥布林巨人&)>& 设置 = {}) {
		return 放上种类<哥布林巨人>("哥布林巨人", x, 设置);
	}
	static void 不用等待(紫菱龙& 龙) {
		auto& 属性 = *龙.child<Stats>("Stats");
		属性.敏捷起手等待最高时间 = 属性.敏捷起手等待最低时间 = 0;
	}
	// The leap as the shared checks for interruptions and speeds take it: who leaps, from what
	// distance, with which settings and how to tell that it is going on. The last function answers
	// false for a giant that has lost its movement node.
	const 招式<哥布林巨人> 跳击{"哥布林巨人", 300, [](哥布林巨人& 它) { 它.跳击冷却 = 2; },
	                            [](const 哥布林巨人& 它) { return 它.移动节点 && 它.移动节点->是否正在跳击(); }};
	static int 状态(const 紫菱龙& 龙) { return 龙.状态机->current_state(); }
	// Relies on the order of the enum: the actions must lie in one row from 喷火 to 普通攻击.
	static bool 动作中(const 紫菱龙& 龙) { return 状态(龙) >= State::喷火 && 状态(龙) <= State::普通攻击; }
	static bool 可被打(const 战斗者& 谁) { return 谁.受击框->shapes()[0]->enabled(); }
	static bool 有状态(const 战斗者& 谁, Id 标识) { return 谁.属性节点->获取状态管理器()->拥有状态(标识); }
	// Returns the health that the hero has lost since the last call, and heals him.
	double 伤害(主角色& 英雄) {
		// Assumes that the hero had 10000 health before the blow, which holds as long as the last
		// call or the placing left him with that much.
		double 损失 = 10000 - 英雄.属性节点->血量;
		英雄.属性节点->血量 = 10000;
		return 损失;
	}
	std::vector<敌人*> 召唤物() {
		std::vector<敌人*> 全部;
		// The dragon is in the group of enemies as well and must not be counted among its own
		// helpers.
		for (Node* 节点 : tree.group("敌人"))
			if (auto 谁 = dynamic_cast<敌人*>(节点); 谁 && !dynamic_cast<紫菱龙*>(节点)) 全部.push_back(谁);
		return 全部;
	}
	void 开始遭遇() {
		auto& 事件 = tree.root().make_child<Event_system>("Event_system");
		事件.状态.当前事件 = make_resource<EncounterEventResource>();
	}
};
}

// --- The dragon

TEST_F(Bosses, every_dragon_comes_up_to_a_hero_and_uses_fire_charge_and_teeth) {
	for (Id 种类 : {Id("紫菱龙"), Id("紫菱龙_精英"), Id("紫菱龙_强化")}) {
		SCOPED_TRACE(种类.str());
		auto& 英雄 = 放上靶子(0);
		英雄.移动节点->移动速度 = 60;
		auto& 龙 = 放上种类<紫菱龙>(种类, 500, [](紫菱龙& 龙) { 龙.set_scale({1, 1}), 龙.撞击冷却 = 4; });
		std::vector<int> 次数(6);
		// An action is counted when the dragon leaves its state, since the exchange returns the
		// state before the change. The states serve as indices, so they have to stay below 6.
		for (int 之前 = 0, 步 = 0; 步 < 60 * 20; 步++) {
			tree.step(Tree::fixed_step);
			if (状态(龙) != std::exchange(之前, 状态(龙))) 次数[std::size_t(之前)]++;
		}
		EXPECT_GE(次数[State::喷火], 1);
		EXPECT_GE(次数[State::撞击], 2);
		EXPECT_GE(次数[State::普通攻击], 2);
		EXPECT_GE(命中时间.size(), 5);
		EXPECT_GT(龙.world_position().x, 英雄.world_position().x);
		龙.free_now();
		英雄.free_now();
		命中时间.clear();
	}
}

TEST_F(Bosses, who_stands_close_to_a_dragon_is_neither_burnt_nor_struck_before_it_is_ready) {
	auto& 英雄 = 放上靶子(0);
	auto& 龙 = 放上龙(60, [](紫菱龙& 龙) {
		龙.child<Stats>("Stats")->敏捷起手等待最高时间 = 龙.child<Stats>("Stats")->敏捷起手等待最低时间 = 1;
	});
	// With the wait set to exactly one second, the dragon must still be in 前进 after 0.95 and
	// charge before 1.05.
	tree.step(0.95);
	EXPECT_EQ(状态(龙), State::前进);
	EXPECT_LT(直到([&] { return 状态(龙) == State::撞击; }), 0.1);
	直到([&] { return !命中时间.empty(); });
	// After a hit the hero's hurt box is off for a moment. The dragon must not conclude that he is out of its reach.
	英雄.属性节点->无敌帧时间 = 1;
	// The first charge is over, and this long cool-down keeps the next one away, so the dragon has
	// to go on with its teeth.
	龙.撞击冷却 = 100;
	直到([&] {
		EXPECT_NE(状态(龙), State::喷火);
		// Stops at the first failure too, or a dragon that breathes fire would report an error
		// with each step.
		return 命中时间.size() == 4 || HasFailure();
	});
}

TEST_F(Bosses, a_charge_ends_before_its_hero_and_hits_him_once) {
	struct 情形 {
		double 距离, 剩余;
	};
	// A charge covers at most 240 and stops 60 before the hero: from 230 it ends at 60, from 400
	// at 400 - 240 = 160. A dragon that stands at 60 or closer doesn't move at all, but its charge
	// hits all the same.
	for (auto& 一种 : {情形{230, 60}, 情形{60, 60}, 情形{20, 20}, 情形{400, 160}}) {
		SCOPED_TRACE(一种.距离);
		auto& 英雄 = 放上靶子(0);
		英雄.属性节点->暴击率 = 0;
		auto& 龙 = 放上龙(一种.距离, [&](紫菱龙& 龙) {
			// The longer ray lets the dragon notice the hero from 400 as well.
			龙.child<Ray>("撞击检测线")->target.x = 500;
			for (Body* 谁 : {(Body*)&龙, (Body*)&英雄}) // at a distance of 20 the two would push each other apart
				if (一种.距离 < 60) 谁->set_mask(layers::World);
		});
		ASSERT_LT(直到([&] { return 状态(龙) == State::撞击; }), 0.1);
		tree.step(0.1);
		// The dragon can't be hit while it charges. Its hurt box comes back after the hit.
		EXPECT_FALSE(可被打(龙));
		EXPECT_TRUE(命中时间.empty());
		ASSERT_NEAR(直到([&] { return !命中时间.empty(); }), 0.13, 0.03);
		EXPECT_NEAR(龙.world_position().x, 一种.剩余, 1);
		EXPECT_NEAR(伤害(英雄), 18, 0.01);
		// The charge ends with its hit; the next action hasn't begun yet.
		tree.step(0.1);
		EXPECT_TRUE(可被打(龙));
		EXPECT_EQ(命中时间.size(), 1);
		龙.free_now();
		英雄.free_now();
		命中时间.clear();
	}
}

TEST_F(Bosses, a_bite_right_after_a_charge_hits_as_well) {
	// Without these seconds of protection, and without a push that carries him out of reach, the
	// second hit isn't lost.
	放上靶子(0).属性节点->无敌帧时间 = 0;
	放上龙(60, [](紫菱龙& 龙) { 龙.撞击击退值 = 0; });
	直到([&] { return 命中时间.size() == 2; });
	EXPECT_NEAR(命中时间[1] - 命中时间[0], 0.13, 0.03);
}

TEST_F(Bosses, a_hit_breaks_off_what_a_dragon_is_at) {
	for (int 动作 : {State::撞击, State::普通攻击}) {
		auto& 英雄 = 放上靶子(0);
		auto& 龙 = 放上龙(动作 == State::撞击 ? 200 : 60, [&](紫菱龙& 龙) {
			// Takes the charge away in two ways, so that the dragon at 60 chooses to bite.
			if (动作 == State::普通攻击) 龙.child("撞击检测线")->free_now(), 龙.撞击冷却 = 60;
		});
		直到([&] { return 状态(龙) == 动作; });
		命中时间.clear();
		// Early enough that neither action has hit yet. The blow that follows must prevent that
		// hit.
		tree.step(0.05);
		const double 处 = 龙.world_position().x;
		打(龙, 1);
		tree.step(0.2);
		EXPECT_EQ(状态(龙), State::受伤);
		// An interrupted charge doesn't slide on, and the picture returns to its place on the
		// body.
		EXPECT_NEAR(龙.world_position().x, 处, 1);
		EXPECT_EQ(龙.图形节点->position(), Vec2{});
		EXPECT_TRUE(可被打(龙));
		EXPECT_TRUE(命中时间.empty());
		龙.free_now();
		英雄.free_now();
	}
}

TEST_F(Bosses, an_elite_dragon_hits_harder_and_hardest_below_half_its_health) {
	struct 情形 {
		Id 种类;
		// The dragon has this share of its health left. The other values are expected: the damage of its fire, the
		// seconds that the fire burns, and the damage of its charge.
		double 血量比例, 火, 燃烧时间, 撞击;
		bool 晕眩;
	};
	// Exactly half the health isn't below half: the elite dragon is still calm at 0.5 and enraged
	// at 0.49. An ordinary dragon has no rage, so 0.4 changes nothing for it.
	for (auto& 一种 : {情形{"紫菱龙", 0.4, 13, 3, 18, false}, 情形{"紫菱龙_精英", 0.5, 18, 3, 23, false},
	                   情形{"紫菱龙_精英", 0.49, 23, 5, 29, true}}) {
		SCOPED_TRACE(一种.种类.str() + " " + std::to_string(一种.血量比例));
		auto& 英雄 = 放上靶子(-70); // too far away for a charge
		int 治疗次数 = 0;
		// Connected during the setup, so that a heal while the dragon is being placed would be
		// noticed: the 200 extra health of the elite must not arrive as a heal.
		auto 数治疗 = [&](紫菱龙& 龙) {
			龙.child<Stats>("Stats")->血量恢复.connect(龙, [&](double, double, double) { 治疗次数++; });
		};
		auto& 龙 = 放上龙(200, 数治疗, 一种.种类);
		Stats& 属性 = *龙.属性节点;
		EXPECT_EQ(属性.最大血量, 1700 + (龙.精英 ? 200 : 0));
		EXPECT_EQ(属性.血量, 属性.最大血量);
		EXPECT_EQ(治疗次数, 0) << "nobody has healed it";
		属性.设置血量(属性.最大血量 * 一种.血量比例);
		直到([&] { return !命中时间.empty(); });
		EXPECT_NEAR(伤害(英雄), 一种.火, 0.01);
		auto& 状态管理 = *英雄.child<StatusController>("StatusController");
		ASSERT_TRUE(有状态(英雄, "burning"));
		EXPECT_EQ(状态管理.获取状态列表()[0].duration, 一种.燃烧时间);
		// Ends the burning, whose damage would otherwise be added to that of the charge.
		状态管理.移除状态("burning");

		tree.step(0.5);
		// Brings the hero from a distance of 270 to 200, which is within reach of a charge.
		英雄.set_position({0, -0.05});
		直到([&] { return 命中时间.size() == 2; });
		EXPECT_NEAR(伤害(英雄), 一种.撞击, 0.01);
		EXPECT_EQ(有状态(英雄, "stunned"), 一种.晕眩);
		龙.free_now();
		英雄.free_now();
		命中时间.clear();
	}
}

TEST_F(Bosses, the_rage_of_an_elite_dragon_shortens_cool_downs_that_have_begun) {
	放上靶子(-70);
	auto& 龙 = 放上龙(
	    200, [](紫菱龙& 龙) { 龙.喷火击退值 = 0; }, "紫菱龙_精英");
	直到([&] { return !命中时间.empty(); });
	// Two of the four seconds of the cool-down have passed. The rage shortens the other two to 2 *
	// 0.75 = 1.5, and the following cool-down is 4 * 0.75 = 3 in full. A second shortening would
	// give 1.125 instead.
	tree.step(2);
	命中时间.clear();
	龙.属性节点->设置血量(100);
	龙.属性节点->设置血量(1000); // the rage must not shorten the cool-downs a second time
	龙.属性节点->设置血量(100);
	EXPECT_NEAR(直到([&] { return 状态(龙) == State::喷火; }), 2 * 0.75, 0.05);
	// Long enough to leave the fire that has just begun, so the next wait finds a new one.
	tree.step(0.6);
	EXPECT_NEAR(直到([&] { return 状态(龙) == State::喷火; }), 4 * 0.75 - 0.6, 0.05);
}

TEST_F(Bosses, an_empowered_dragon_calls_helpers_and_heals_itself_below_half_its_health) {
	开始遭遇();
	放上靶子(0);
	// So far away the two don't fight, and the health changes through the heals and the test
	// alone.
	auto& 龙 = 放上龙(
	    900,
	    [](紫菱龙& 龙) {
		    龙.强化骷髅每批数量 = 4;
		    龙.强化回血次数上限 = 3;
	    },
	    "紫菱龙_强化");
	Stats& 属性 = *龙.属性节点;
	tree.step(0.1);
	EXPECT_TRUE(召唤物().empty());
	属性.设置血量(1000);
	tree.step(Tree::fixed_step);
	// These two come at once and don't belong to the skeletons, which arrive with the heals: 4
	// with the first and, because of the limit of six, 2 more later. That makes 2, then 6, then 8.
	EXPECT_EQ(召唤物().size(), 2);
	for (auto 谁 : 召唤物()) EXPECT_FALSE(谁->是否提供击杀收益 || 谁->是否广播击败事件);
	属性.设置血量(1600); // the dragon is too healthy to be healed, but the countdown to the next heal goes on
	tree.step(5.1);
	EXPECT_EQ(属性.血量, 1600);
	属性.设置血量(1000);
	// A heal is due every 5 seconds. The one at 5 was skipped, so at 9.1 nothing has happened yet,
	// and at 10.1 the dragon has gained 2800 * 0.03 = 84.
	tree.step(4);
	EXPECT_EQ(属性.血量, 1000);
	tree.step(1);
	EXPECT_EQ(属性.血量, 1000 + 2800 * 0.03);
	EXPECT_EQ(召唤物().size(), 6);
	tree.step(3);
	晕眩(龙, 1); // restarts the interval between heals
	// One second of stun and 4.9 of the new interval: the next heal is just short of being due.
	tree.step(5.9);
	EXPECT_EQ(属性.血量, 1000 + 2800 * 0.03);
	tree.step(30);
	// Three heals give 1252, still below half of 2800, so it is the limit of three that ends them
	// and not the health.
	EXPECT_EQ(属性.血量, 1000 + 3 * 2800 * 0.03);
	EXPECT_EQ(召唤物().size(), 8) << "six skeletons in all";
}

TEST_F(Bosses, a_dragon_needs_no_more_than_itself) {
	放上靶子(-50);
	// Builds the dragon without its scene: it gets merely a state machine and a ray, with both
	// kinds of strength switched on. It must fight like that, and still die properly after losing
	// its movement node and ray.
	auto& 龙 = 放上敌人<紫菱龙>(0, [](紫菱龙& 龙) {
		龙.精英 = 龙.强化 = true;
		龙.make_child<StateMachine>("StateMachine");
		龙.child<Ray>("敌人检测线")->target = {60, 0};
	});
	龙.属性节点->设置血量(100);
	tree.step(3);
	EXPECT_GE(命中时间.size(), 2);
	龙.移动节点->free_now();
	龙.敌人检测射线->free_now();
	tree.step(1);
	打(龙, 1e9);
	tree.step(1);
	EXPECT_TRUE(龙.已死亡());
}

TEST_F(Bosses, nothing_makes_an_action_of_a_dragon_last_for_ever) {
	// The distance decides which action the dragon begins with.
	for (auto [哪个, 距离] : {std::pair{State::喷火, 270}, {State::撞击, 200}, {State::普通攻击, 60}}) {
		招式<紫菱龙> 一招{"紫菱龙", double(距离)};
		一招.设置 = [=](紫菱龙& 龙) {
			龙.set_scale({1, 1});
			不用等待(龙);
		};
		一招.进行中 = [=](const 紫菱龙& 龙) { return 状态(龙) == 哪个; };
		// However the action was cut short, the dragon must be open to hits again and free to
		// move.
		一招.事后 = [](紫菱龙& 龙) {
			if (龙.已死亡() || 动作中(龙)) return; // the dragon has already begun its next action
			EXPECT_TRUE(可被打(龙));
			if (龙.移动节点) EXPECT_FALSE(龙.移动节点->是否事件锁定());
		};
		逐一打断(一招, {0, 0.1, 0.2});
	}
}

TEST_F(Bosses, a_dragon_fights_the_same_way_at_every_speed) {
	招式<紫菱龙> 一招{"紫菱龙_精英", 230, [](紫菱龙& 龙) { 龙.set_scale({1, 1}); }, 动作中};
	对照速度(一招, 12);
}

// --- The giant

TEST_F(Bosses, the_giant_leaps_onto_the_nearest_hero_and_bounces_back_from_him) {
	auto& 英雄 = 放上靶子(0);
	放上靶子(-200, "ranger_1");
	auto& 巨人 = 放上巨人(300, [](哥布林巨人& 巨人) {
		巨人.跳击冷却 = 1;
		巨人.child<BasicMoveNode>("Basic_move_node")->移动速度 = 0;
	});
	const auto 遮罩 = 巨人.mask();
	// The cool-down of one second from the setup is already running, so the giant leaps once, and
	// the next leap is out of the question for this test.
	巨人.跳击冷却 = 100;
	EXPECT_NEAR(直到([&] { return 巨人.移动节点->是否正在跳击(); }), 1, 0.05);
	// In the air he passes through heroes, so bodies don't stop his leap.
	EXPECT_EQ(巨人.mask(), 遮罩 & ~layers::HeroBodies);
	打(巨人, 1, [](Record& 攻击) { 攻击.set(攻击键::击退值, 500.0); });
	EXPECT_NE(动画(巨人), "hurt") << "nobody interrupts him";
	直到([&] { return !命中时间.empty(); });
	EXPECT_FALSE(巨人.on_floor());
	EXPECT_EQ(伤害(英雄), 16 * 1.5 * 2);
	EXPECT_EQ(英雄.获取最近受击攻击数据().get(攻击键::攻击类型), Id("goblin_giant_jump_slam"));
	const double 处 = 巨人.world_position().x;
	直到([&] { return !巨人.移动节点->是否正在跳击(); });
	tree.step(Tree::fixed_step);
	// He bounces away to the right but keeps facing the hero on his left, in his picture as well
	// as in his ray.
	EXPECT_GT(巨人.world_position().x, 处 + 10);
	EXPECT_LT(巨人.图形节点->scale().x, 0);
	EXPECT_LT(巨人.敌人检测射线->target.x, 0);
	EXPECT_EQ(命中时间.size(), 1);
	// Once the giant and the hero are apart, collisions between them are switched on again, and the giant strikes
	// normally.
	巨人.set_position({70, -0.05});
	英雄.set_position({0, -0.05});
	tree.step(0.1);
	EXPECT_EQ(巨人.mask(), 遮罩);
	EXPECT_FALSE(英雄.excepts(巨人));
	EXPECT_LT(直到([&] { return 命中时间.size() == 2; }), 3);
}

TEST_F(Bosses, who_dodges_the_giant_sees_him_land) {
	auto& 英雄 = 放上靶子(0);
	英雄.属性节点->闪避值 = 100;
	int 闪避次数 = 0;
	英雄.属性节点->闪避成功.connect(英雄, [&] { 闪避次数++; });
	auto& 巨人 = 放上巨人(300, [](哥布林巨人& 巨人) { 巨人.跳击冷却 = 0.5; });
	// Keeps ordinary strikes from adding to the count, so the one dodge belongs to the leap.
	巨人.启用攻击频率 = false;
	巨人.跳击冷却 = 100;
	直到([&] { return 巨人.移动节点->是否正在跳击(); });
	直到([&] { return !巨人.移动节点->是否正在跳击(); });
	EXPECT_EQ(闪避次数, 1);
	EXPECT_TRUE(巨人.on_floor());
	// A dodged leap has no bounce: he comes down on the floor close to the hero.
	EXPECT_LT(巨人.world_position().x, 30);
	tree.step(1);
	EXPECT_EQ(闪避次数, 1);
}

TEST_F(Bosses, in_his_rage_the_giant_strikes_faster_and_only_fire_and_broken_armour_hurt_him) {
	auto& 英雄 = 放上靶子(0);
	auto& 巨人 = 放上巨人(80, [](哥布林巨人& 巨人) {
		巨人.跳击冷却 = 2;
		// Without the loss of health that comes with the rage, the differences measured below come
		// from the blows alone.
		巨人.血怒每秒自损 = 0;
	});
	Stats& 属性 = *巨人.属性节点;
	属性.设置血量(499);
	auto 受伤 = [&](const std::function<void(Record&)>& 补充) {
		const double 之前 = 属性.血量;
		打(巨人, 50, 补充);
		return 之前 - 属性.血量;
	};
	// In his rage a normal blow of 50 does nothing. The same blow counts in full when it comes
	// from burning, and in part at least when it breaks his armour.
	EXPECT_EQ(受伤([](Record& 攻击) { 攻击.set(攻击键::击退值, 300.0); }), 0);
	EXPECT_NE(动画(巨人), "hurt");
	EXPECT_EQ(受伤([](Record& 攻击) { 攻击.set(攻击键::来源状态, "burning"); }), 50);
	EXPECT_GT(受伤([&](Record& 攻击) {
		          攻击.set(攻击键::攻击者属性, 英雄.属性节点);
		          攻击.set(攻击键::是否真实伤害, false);
		          攻击.set(攻击键::破甲率加成, 1.0);
	          }),
	          0);
	命中时间.clear();
	for (int i = 0; i < 60 * 15; i++) {
		tree.step(Tree::fixed_step);
		// He doesn't leap while enraged, although his cool-down of 2 seconds would have allowed it
		// several times.
		EXPECT_FALSE(巨人.移动节点->是否正在跳击());
	}
	ASSERT_GE(命中时间.size(), 5);
	// Three gaps lie between four hits. The rage cuts the usual 2.8 seconds to 0.6 of that, so
	// they take 3 * 1.68 = 5.04 seconds.
	EXPECT_NEAR(命中时间[3] - 命中时间[0], 3 * 2.8 * 0.6, 0.1) << "four swings in a cycle, and sooner";

	// The giant is healed when he kills a hero.
	属性.设置血量(400);
	英雄.属性节点->设置血量(1);
	英雄.属性节点->设置致死保留(false); // without this, the hero would survive with one health point
	直到([&] { return !英雄.属性节点->是否存活(); });
	EXPECT_EQ(属性.血量, 450);
}

TEST_F(Bosses, the_giant_bleeds_to_death_in_his_rage) {
	auto& 巨人 = 放上巨人(300, [](哥布林巨人& 巨人) { 巨人.child<Stats>("Stats")->血量 = 70; });
	tree.step(1.1);
	// The rage costs 25 health a second: 45 are left after the first, and the third loss kills
	// him.
	EXPECT_EQ(巨人.属性节点->血量, 45);
	tree.step(2);
	EXPECT_TRUE(巨人.已死亡());
	// The faster strikes of the rage end with his death.
	EXPECT_EQ(巨人.属性节点->获取攻击间隔倍率(), 1);
}

TEST_F(Bosses, a_giant_between_two_heroes_comes_again_from_the_right) {
	// Returns a pointer because the test replaces the first giant by a second one. Neither walks
	// nor leaps, so a change of place is his return from the right.
	auto 放上 = [&] {
		return &放上巨人(0, [](哥布林巨人& 巨人) {
			巨人.跳击冷却 = 100;
			巨人.child<BasicMoveNode>("Basic_move_node")->移动速度 = 0;
		});
	};
	auto& 战士 = 放上靶子(100);
	auto& 游侠 = 放上靶子(-100, "ranger_1");
	auto 巨人 = 放上();
	tree.step(5); // the giant waits in its place until the encounter begins
	EXPECT_NEAR(巨人->world_position().x, 0, 10);
	开始遭遇();
	tree.step(0.1);
	EXPECT_GT(巨人->world_position().x, 战士.world_position().x + 150);
	巨人->free_now();

	巨人 = 放上();
	// This isn't long enough between the heroes to make him go. With the ranger gone, the last
	// second must not complete the time.
	tree.step(3.5);
	游侠.free_now();
	tree.step(1);
	EXPECT_NEAR(巨人->world_position().x, 0, 10) << "one hero alone pinches nobody";
}

TEST_F(Bosses, nothing_makes_a_leap_of_the_giant_last_for_ever) {
	// A copy, because the shared leap is constant. Afterwards the giant must collide with heroes
	// again, whatever cut the leap short.
	auto 一招 = 跳击;
	一招.事后 = [this](哥布林巨人& 它) { 又会碰撞(它); };
	逐一打断(一招, {0, 0.2, 0.4, 0.5});
}

TEST_F(Bosses, a_leap_of_the_giant_goes_the_same_way_at_every_speed) { 对照速度(跳击, 12); }
