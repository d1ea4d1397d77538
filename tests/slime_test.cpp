#include "code/事件系统/event_system.h"
#include "engine/draw/particles.h"
#include "objects/character/史莱姆王.h"
#include "tests/tricks.h"

namespace {
using State = 史莱姆::State;

class Slimes : public 招式场 {
protected:
	template <class T = 史莱姆>
	T& 放上史莱姆(Id 种类, double x, const std::function<void(std::type_identity_t<T>&)>& 设置 = {}) {
		return 放上种类<T>(种类, x, 设置);
	}
	static int 状态(const 史莱姆& 谁) { return 谁.状态机->current_state(); }
	std::vector<史莱姆*> 召唤物() {
		std::vector<史莱姆*> 全部;
		for (Node* 节点 : tree.group("敌人"))
			if (auto 一只 = dynamic_cast<史莱姆*>(节点); 一只 && !dynamic_cast<史莱姆王*>(节点)) 全部.push_back(一只);
		return 全部;
	}
};
}

// --- Slimes

TEST_F(Slimes, every_kind_walks_up_to_a_hero_and_bumps_into_him_again_and_again) {
	for (Id 种类 :
	     {Id("史莱姆"), Id("史莱姆1"), Id("史莱姆_迷你"), Id("史莱姆_精英"), Id("史莱姆王"), Id("史莱姆王_强化")}) {
		for (double 距离 : {200, 49}) { // starting far away, and right beside the hero
			SCOPED_TRACE(种类.str() + " " + std::to_string(距离));
			命中时间.clear();
			auto& 英雄 = 放上靶子(0);
			auto& 它 = 放上史莱姆(种类, 距离);
			double 伤害 = 英雄.属性节点->血量;
			tree.step(9);
			伤害 -= 英雄.属性节点->血量;
			ASSERT_GE(命中时间.size(), 3);
			EXPECT_LE(命中时间.size(), 6);
			EXPECT_GE(伤害, double(命中时间.size()));
			for (std::size_t i = 1; i < 命中时间.size(); i++) EXPECT_GT(命中时间[i] - 命中时间[i - 1], 它.撞击攻击间隔);
			它.free_now();
			英雄.free_now();
		}
	}
}

TEST_F(Slimes, the_first_slam_waits_unless_the_hero_strikes_first) {
	放上靶子(0);
	auto& 它 = 放上史莱姆("史莱姆", 100);
	double 等待 = 它.属性节点->获取敏捷起手等待时间();
	EXPECT_NEAR(直到([&] { return 状态(它) == State::撞击; }), 等待, 0.05);

	auto& 另一只 = 放上史莱姆("史莱姆", 100);
	它.free_now();
	tree.step(0.1);
	auto 属性 = static_cast<主角色*>(tree.first_in_group("主角色"))->属性节点;
	打(另一只, 1, [&](Record& 攻击) { 攻击.set(攻击键::攻击者属性, 属性); });
	// The slam begins as soon as the slime has recovered from the hit.
	EXPECT_LT(直到([&] { return 状态(另一只) == State::撞击; }), 0.5);
	// If a hit interrupts the slam, the slime may slam again without a pause.
	打(另一只, 1);
	tree.step(Tree::fixed_step);
	EXPECT_EQ(状态(另一只), State::受伤);
	EXPECT_LT(直到([&] { return 状态(另一只) == State::撞击; }), 0.5);
}

TEST_F(Slimes, one_that_is_too_fast_to_be_seen_hits_all_the_same) {
	放上靶子(0);
	auto& 它 = 放上史莱姆("史莱姆", 100, [](史莱姆& 它) {
		它.set_mask(layers::World); // the slime collides only with the ground, so nobody stops it
		它.前冲水平速度 = 3000;     // so fast that the slime moves 50 px in one step
		它.前冲弹起速度 = -1000;
		它.撞击命中半径 = 1;
	});
	直到([&] { return 状态(它) == State::撞击; });
	tree.step(0.2);
	EXPECT_EQ(命中时间.size(), 1);
}

TEST_F(Slimes, a_dying_slime_bursts_once_and_is_gone_in_the_end) {
	Ref<史莱姆> 它 = 放上史莱姆("史莱姆", 100);
	打(*它, 1);
	tree.step(Tree::fixed_step);
	EXPECT_EQ(动画(*它), "hurt");
	打(*它, 1000);
	EXPECT_FALSE(它->已死亡()); // the slime dies only in its next step
	tree.step(Tree::fixed_step);
	EXPECT_TRUE(它->已死亡());
	EXPECT_EQ(动画(*它), "die");
	EXPECT_EQ(它->layer(), 0);
	打(*它, 1);
	tree.step(1);
	EXPECT_EQ(状态(*它), State::死亡);
	EXPECT_LT(直到([&] { return !它; }), 5);
}

TEST_F(Slimes, a_stunned_or_held_slime_does_nothing_and_goes_on_afterwards) {
	放上靶子(0);
	auto& 它 = 放上史莱姆("史莱姆", 100);
	直到([&] { return 状态(它) == State::撞击; });
	晕眩(它, 1);
	tree.step(0.9);
	EXPECT_EQ(状态(它), State::受伤);
	EXPECT_TRUE(命中时间.empty());
	EXPECT_LT(直到([&] { return !命中时间.empty(); }), 1.5);
	// While an event forbids leaps, the slime doesn't try to leap again in every step.
	直到([&] { return 状态(它) == State::前进; });
	它.移动节点->设置事件锁定(true);
	tree.step(5);
	EXPECT_EQ(命中时间.size(), 1);
	它.移动节点->设置事件锁定(false);
	EXPECT_LT(直到([&] { return 命中时间.size() > 1; }), 3);
}

// --- The king

TEST_F(Slimes, the_king_leaps_onto_the_nearest_hero_while_all_stand_still) {
	auto& 战士 = 放上靶子(0);
	auto& 游侠 = 放上靶子(-200, "ranger_1");
	auto& 王 = 放上史莱姆<史莱姆王>("史莱姆王", 500, [](史莱姆王& 王) {
		王.跳击冷却 = 3, 王.child<BasicMoveNode>("Basic_move_node")->移动速度 = 0;
	});
	auto 遮罩 = 王.mask();
	EXPECT_NEAR(直到([&] { return 状态(王) == 史莱姆王::跳击状态; }), 3, 0.05);
	EXPECT_TRUE(战士.是否处于失去目标状态() && 游侠.是否处于失去目标状态());
	EXPECT_EQ(王.mask(), 遮罩 & ~layers::HeroBodies);
	// Hits do not stop the king's leap.
	tree.step(0.2);
	打(王, 1);
	EXPECT_EQ(状态(王), 史莱姆王::跳击状态);
	EXPECT_TRUE(命中时间.empty());

	double 血量 = 战士.属性节点->血量;
	EXPECT_NEAR(直到([&] { return 状态(王) != 史莱姆王::跳击状态; }), 0.8, 0.05);
	EXPECT_NEAR(王.world_position().x, 0, 15);
	EXPECT_EQ(命中时间.size(), 1);
	EXPECT_GT(血量 - 战士.属性节点->血量, 王.撞击基础伤害);
	EXPECT_FALSE(战士.是否处于失去目标状态() || 游侠.是否处于失去目标状态());
	// Once the king and the heroes are apart, collisions between them are switched on again.
	王.set_position({500, -0.05});
	tree.step(0.1);
	EXPECT_EQ(王.mask(), 遮罩);
	EXPECT_FALSE(战士.excepts(王));
}

TEST_F(Slimes, a_king_who_is_stunned_by_whom_he_hits_in_the_air_has_not_landed) {
	auto& 英雄 = 放上靶子(0);
	auto& 王 = 放上史莱姆<史莱姆王>("史莱姆王", 300, [](史莱姆王& 王) { 王.跳击冷却 = 0.1; });
	王.跳击冷却 = 100;
	bool 在空中 = false;
	英雄.受到命中.connect(王, [&] {
		在空中 = !王.on_floor();
		晕眩(王, 1);
	});
	直到([&] { return !命中时间.empty(); });
	EXPECT_TRUE(在空中);
	EXPECT_FALSE(王.落地特效->emitting());
}

TEST_F(Slimes, a_king_who_leaps_from_behind_lands_before_he_comes_again_from_the_right) {
	auto& 事件 = tree.root().make_child<Event_system>("Event_system");
	事件.状态.当前事件 = make_resource<EncounterEventResource>();
	放上靶子(0);
	auto& 王 = 放上史莱姆<史莱姆王>("史莱姆王", -300, [](史莱姆王& 王) { 王.跳击冷却 = 0.9; });
	事件.注册当前事件召唤敌人(王);
	王.跳击冷却 = 100;
	tree.step(1.3); // the king has been behind the party long enough, so he leaps
	EXPECT_EQ(状态(王), 史莱姆王::跳击状态);
	EXPECT_LT(王.world_position().x, 0);
	EXPECT_TRUE(命中时间.empty());
}

TEST_F(Slimes, at_half_his_health_the_king_splits_once_and_goes_on_summoning) {
	auto& 事件 = tree.root().make_child<Event_system>("Event_system");
	事件.状态.当前事件 = make_resource<EncounterEventResource>();
	auto& 王 = 放上史莱姆<史莱姆王>("史莱姆王", 0);
	auto& 属性 = *王.属性节点;
	属性.设置血量(属性.最大血量 / 2 + 1);
	tree.step(0.1);
	EXPECT_EQ(状态(王), State::前进);
	属性.设置血量(属性.最大血量 / 2);
	tree.step(Tree::fixed_step);
	EXPECT_EQ(状态(王), 史莱姆王::分裂状态);
	tree.step(0.3);
	EXPECT_EQ(召唤物().size(), 0);
	tree.step(0.1);
	ASSERT_EQ(召唤物().size(), 5);
	EXPECT_EQ(事件.状态.当前事件敌人.size(), 5);
	int 迷你 = 0;
	for (auto 一只 : 召唤物()) {
		迷你 += 一只->种类 == Id("objects/character/史莱姆_迷你");
		EXPECT_FALSE(一只->是否提供击杀收益 || 一只->是否广播击败事件);
		EXPECT_TRUE(一只->移动节点->是否正在跳击());
	}
	EXPECT_EQ(迷你, 2);
	tree.step(0.4);
	EXPECT_EQ(状态(王), State::前进);
	tree.step(王.周期召唤冷却 - 0.2);
	EXPECT_EQ(召唤物().size(), 5);
	tree.step(0.4);
	EXPECT_GE(召唤物().size(), 6);
	EXPECT_LE(召唤物().size(), 7);

	// Some slimes may land on others. After a while they have moved apart, and all stand on the ground.
	王.free_now();
	tree.step(3);
	for (auto 一只 : 召唤物()) EXPECT_NEAR(一只->world_position().y, 0, 0.1);
}

TEST_F(Slimes, a_split_that_was_broken_off_comes_again_unless_he_has_split_or_died) {
	struct 情形 {
		double 时间;
		bool 杀死;
		std::size_t 当时, 后来;
	};
	for (auto& 一种 : {情形{0.2, false, 0, 5}, 情形{0.5, false, 5, 5}, 情形{0.2, true, 0, 0}, 情形{0.5, true, 5, 5}}) {
		SCOPED_TRACE(std::to_string(一种.时间) + (一种.杀死 ? " killed" : " stunned"));
		Ref<史莱姆王> 王 = 放上史莱姆<史莱姆王>("史莱姆王", 0, [](史莱姆王& 王) { 王.周期召唤冷却 = 30; });
		王->属性节点->设置血量(100);
		直到([&] { return 状态(*王) == 史莱姆王::分裂状态; });
		tree.step(一种.时间);
		一种.杀死 ? void(打(*王, 1000)) : 晕眩(*王, 1);
		tree.step(0.9);
		EXPECT_EQ(召唤物().size(), 一种.当时);
		EXPECT_FALSE(王->移动节点->是否事件锁定());
		tree.step(2);
		EXPECT_EQ(召唤物().size(), 一种.后来);
		for (auto 一只 : 召唤物()) 一只->free_now();
		if (王) 王->free_now();
	}
}

TEST_F(Slimes, the_king_bounces_back_with_his_face_to_the_hero_and_a_steady_bar) {
	放上靶子(0);
	auto& 王 = 放上史莱姆<史莱姆王>("史莱姆王", 150, [](史莱姆王& 王) { 王.跳击冷却 = 100; });
	auto& 条 = *王.child<CanvasNode>("血条");
	double 高度 = 条.world_position().y, 最高 = 0;
	直到([&] {
		最高 = std::min(最高, 王.world_position().y);
		EXPECT_LT(王.图形节点->scale().x, 0);
		EXPECT_NEAR(条.world_position().y, 高度, 0.1);
		return 命中时间.size() == 2 || HasFailure();
	});
	EXPECT_LT(最高, -10) << "he does leave the ground";
	王.set_position({150, -200});
	EXPECT_NEAR(条.world_position().y, 高度 - 200, 0.1) << "it is not left behind in a leap";
}

TEST_F(Slimes, nothing_makes_a_special_attack_of_the_king_last_for_ever) {
	for (int 特殊状态 : {史莱姆王::跳击状态, 史莱姆王::分裂状态}) {
		招式<史莱姆王> 一招{"史莱姆王", 300};
		一招.设置 = [=](史莱姆王& 王) {
			王.跳击冷却 = 特殊状态 == 史莱姆王::跳击状态 ? 0.1 : 100;
			王.周期召唤冷却 = 100;
			王.defer([&王] { 王.跳击冷却 = 100; }); // only one leap
			if (特殊状态 == 史莱姆王::分裂状态) 王.child<Stats>("Stats")->血量 = 1000;
		};
		一招.进行中 = [=](const 史莱姆王& 王) { return 状态(王) == 特殊状态; };
		一招.事后 = [this](史莱姆王& 王) { 又会碰撞(王); };
		逐一打断(一招, {0, 0.36, 0.8});
	}
}

// Opponents who push each other out of reach must walk up to each other again.
TEST_F(Slimes, a_warrior_and_four_slimes_fight_to_the_end) {
	tree.add_scene("试验/战斗/史莱姆");
	EXPECT_LT(直到([&] { return 召唤物().empty(); }, 90), 90);
}
