/*
 * Tests a melee weapon in the hands of a fighter: whom a swing hits, what data the hit carries,
 * which clip is played and when the weapon swings by itself. The fixture equips a swordsman with a
 * real weapon scene and turns automatic attacks off, so that swings come only when a test asks for
 * them. Targets are fighters who record each hit they take. The last tests load whole scenes and
 * check rules that their rays, attack shapes and clips must keep.
 */
#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "code/战斗/战斗者.h"
#include "code/战斗/攻击键.h"
#include "code/武器/基础近战武器节点.h"
#include "code/武器/武器.h"
#include "engine/physics/ray.h"
#include "engine/time/animation_player.h"
#include "tests/kit.h"

namespace {
class 测试战斗者 : public 战斗者 {
public:
	void 记录最近受击数据(const Record& 攻击数据) override {
		// The base class must still get the hit, since the way the sword flies after a death
		// depends on the last one.
		战斗者::记录最近受击数据(攻击数据);
		挨打.push_back(攻击数据);
	}
	// Lets a test choose the combo data that the weapon copies into its hits.
	Record 获取当前普通攻击连击快照() const override { return 快照; }
	std::vector<Record> 挨打;
	Record 快照;
};

// A fighter with an iron sword at (0, 0), who looks to the right.
class Melee : public testing::Test {
protected:
	// Each of these members is found through the one before it, so their order can't be changed.
	TestTree tree;
	测试战斗者& 剑客 = 加入("剑客", {0, 0});
	武器& 剑 =
	    dynamic_cast<武器&>(剑客.图形节点->add(tree.resources().load<PackedScene>("objects/weapon/铁剑")->make()));
	基础近战武器节点& 组件 = *剑.first<基础近战武器节点>();
	AnimationPlayer& 动画 = *组件.动画播放器;

	Melee() { 组件.设置自动攻击启用(false); }

	测试战斗者& 加入(Id 名称, Vec2 位置) {
		auto 身体 = std::make_unique<测试战斗者>();
		身体->set_name(名称);
		身体->set_position(位置);
		身体->make_child<Node2D>("graphics");
		// Without invulnerability no hit is swallowed, and with a million health nobody dies by
		// accident.
		身体->make_child<Stats>("Stats").无敌帧时间 = 0;
		身体->child<Stats>("Stats")->最大血量 = 身体->child<Stats>("Stats")->血量 = 1e6;
		auto& 射线 = 身体->make_child<Ray>("敌人检测线");
		// The ray ends 32 to the right. A target at 25 has a hurt box from 17 to 33 and is seen,
		// one at 45 starts at 37 and is not, though a swing can still reach it.
		射线.set_position({0, -8});
		射线.target = {32, 0};
		射线.mask = layers::EnemyHurtBoxes;
		射线.meets_areas = true;
		auto& 受击框 = 身体->make_child<HurtBox>("HurtBox");
		// The swordsman's own hurt box is on this layer too, so the weapon itself has to leave him
		// out.
		受击框.set_layer(layers::EnemyHurtBoxes);
		auto& 形 = 受击框.make_child<Shape>("形");
		形.set_size({16, 28});
		形.set_position({0, -14});
		return tree.root().add(std::move(身体));
	}
	static std::int64_t 编号(const Record& 一击) { return 一击.get(攻击键::普通攻击编号); }
};

TEST_F(Melee, everybody_in_front_is_hit_once_a_swing) {
	auto &近 = 加入("近", {25, 0}), &远 = 加入("远", {45, 0}), &背后 = 加入("背后", {-40, 0});
	ASSERT_TRUE(组件.手动开始攻击());
	EXPECT_FALSE(组件.手动开始攻击()) << "one at a time";
	while (近.挨打.empty() && 动画.playing()) tree.step(Tree::fixed_step);
	// Coming back into the attack box within one swing must not count as a second hit.
	近.set_position({300, 0}); // the enemy leaves the weapon's reach, and comes back before the swing ends
	tree.step(Tree::fixed_step);
	近.set_position({25, 0});
	tree.step(1);
	ASSERT_EQ(近.挨打.size(), 1u);
	ASSERT_EQ(远.挨打.size(), 1u);
	EXPECT_TRUE(背后.挨打.empty());
	EXPECT_TRUE(剑客.挨打.empty()) << "he stands in it himself";
	// All targets of one swing share its number, and the next swing gets a new one.
	EXPECT_EQ(编号(近.挨打[0]), 1);
	EXPECT_EQ(编号(远.挨打[0]), 1);

	ASSERT_TRUE(组件.手动开始攻击());
	tree.step(1);
	ASSERT_EQ(近.挨打.size(), 2u);
	EXPECT_EQ(编号(近.挨打[1]), 2);
}

TEST_F(Melee, a_combo_hits_harder) {
	auto& 对手 = 加入("对手", {25, 0});
	剑.基础伤害 = 10;
	剑客.属性节点->设置武器伤害加成来源("戒指", 3);
	剑客.快照.set(攻击键::本轮连击序号, 3);
	组件.手动开始攻击();
	tree.step(1);
	组件.手动开始连招攻击();
	tree.step(1);
	ASSERT_EQ(对手.挨打.size(), 2u);
	struct 预期 {
		double 伤害, 击退, 弹起, 破甲;
		bool 连招;
	} 全部[] = {{13, 120, 1, 0, false}, {13, 144, 2, 0.2, true}};
	for (int i = 0; i < 2; i++) {
		auto& 一击 = 对手.挨打[std::size_t(i)];
		EXPECT_EQ(一击.get(攻击键::基础伤害), 全部[i].伤害);
		EXPECT_EQ(一击.get(攻击键::击退值), 全部[i].击退);
		// The default of 1 stands for an ordinary bounce, in case a normal hit carries no factor.
		EXPECT_EQ(一击.get(攻击键::击退弹起倍率, 1), 全部[i].弹起);
		EXPECT_EQ(一击.get(攻击键::破甲率加成), 全部[i].破甲);
		EXPECT_EQ(一击.get(攻击键::是否连招攻击), 全部[i].连招);
		EXPECT_EQ(一击.get(攻击键::击退方向), 1);
		EXPECT_EQ(一击.get(攻击键::攻击类型), Id("近战"));
		EXPECT_EQ(一击.get(攻击键::本轮连击序号), 3);
	}
}

TEST_F(Melee, clips_are_chosen_by_weight_among_those_that_exist) {
	auto 挥出 = [&](std::vector<NormalAttackAnimationEntry> 条目, double 抽到) {
		剑.普通攻击动画配置 = std::move(条目);
		// Fixes the next random number, which picks the clip.
		tree.random().script({抽到});
		std::string 动画名 = 组件.手动开始攻击() ? 动画.current().str() : "";
		tree.step(1);
		return 动画名;
	};
	// The weights 1 and 3 add up to 4, so the first clip owns the draws below 0.25: 0.2 falls
	// within it and 0.3 beyond.
	EXPECT_EQ(挥出({{"挥砍", 1}, {"突刺", 3}}, 0.2), "挥砍");
	EXPECT_EQ(挥出({{"挥砍", 1}, {"突刺", 3}}, 0.3), "突刺");
	// A draw of 0 would pick the first entry, but weight 0 and clips that don't exist are left out
	// beforehand.
	EXPECT_EQ(挥出({{"挥砍", 0}, {"不存在", 9}, {"突刺", 0.1}}, 0.0), "突刺");
	EXPECT_NE(挥出({}, 0.5), "") << "any clip is better than none";
}

TEST_F(Melee, by_its_own_clock_it_waits_for_its_interval) {
	auto& 对手 = 加入("对手", {25, 0});
	剑.攻击频率 = 1.5;
	组件.设置自动攻击启用(true);
	tree.step(4);
	EXPECT_EQ(对手.挨打.size(), 3u); // the swings come at 0, 1.5 and 3 s
	// The next swing is due at 4.5 s, but this pause holds it back, so none comes until the check
	// at 7 s.
	剑客.属性节点->触发受击攻击冷却暂停(10);
	tree.step(3);
	EXPECT_EQ(对手.挨打.size(), 3u);
	组件.设置自动攻击启用(false);
	组件.设置自动攻击启用(true);
	tree.step(0.3);
	EXPECT_EQ(对手.挨打.size(), 4u) << "switched on anew it need not wait";
	对手.set_position({300, 0});
	tree.step(12);
	EXPECT_EQ(对手.挨打.size(), 4u);
	EXPECT_FALSE(动画.playing()) << "nobody is there";
}

TEST_F(Melee, by_its_own_clock_it_rests_while_its_holder_is_stunned) {
	auto& 对手 = 加入("对手", {25, 0});
	组件.设置自动攻击启用(true);
	剑客.武器控制节点 = &组件;
	剑客.设置控制状态来源("stun", true);
	tree.step(2);
	EXPECT_TRUE(对手.挨打.empty());
	EXPECT_FALSE(组件.手动开始攻击());
	剑客.设置控制状态来源("stun", false);
	tree.step(1);
	EXPECT_FALSE(对手.挨打.empty());
}

TEST_F(Melee, skills_can_stop_and_hold_it) {
	auto& 对手 = 加入("对手", {25, 0});
	组件.手动开始攻击();
	// Long enough to start the swing, too short for it to hit.
	tree.step(0.05);
	组件.停止攻击并重置();
	组件.停止攻击并重置();
	组件.设置技能动作锁定(true);
	tree.step(0.5);
	EXPECT_TRUE(对手.挨打.empty());
	EXPECT_FALSE(动画.playing());
	// While a skill holds the lock the weapon counts as attacking although no clip plays, which is
	// why both kinds of attack are refused.
	EXPECT_TRUE(组件.是否正在攻击());
	EXPECT_FALSE(组件.手动开始攻击());
	EXPECT_FALSE(组件.手动开始连招攻击());
	组件.设置技能动作锁定(false);
	EXPECT_TRUE(组件.手动开始攻击());
}

TEST_F(Melee, turns_with_its_holder_but_does_not_sway) {
	Vec2 右 = 剑.world_position();
	剑客.图形节点->set_rotation(0.2);
	tree.step(Tree::fixed_step);
	// The fighter's body leans, yet the weapon's own axis must stay level.
	EXPECT_NEAR(剑.world_transform().x.y, 0, 1e-9);
	剑客.图形节点->set_rotation(0);
	剑客.图形节点->set_scale({-1, 1});
	tree.step(Tree::fixed_step);
	EXPECT_NEAR(剑.world_position().x, -右.x, 1e-9);
	auto& 背后 = 加入("背后", {-25, 0});
	组件.手动开始攻击();
	tree.step(1);
	ASSERT_EQ(背后.挨打.size(), 1u);
	EXPECT_EQ(背后.挨打[0].get(攻击键::击退方向), -1);
}

TEST_F(Melee, flies_away_when_its_holder_dies) {
	// This reference becomes null when the sword is freed, which is how the loop below notices the
	// end of the flight.
	Ref<武器> 飞剑 = &剑;
	Record 致命;
	致命.set(攻击键::击退方向, -1);
	// The last hit pushes to the left, so the sword must fly that way; the distance below is
	// negative.
	剑客.记录最近受击数据(致命);
	Vec2 起点 = 剑.world_position();
	组件.手动开始攻击();
	tree.step(0.2);
	剑客.属性节点->设置血量(0);
	EXPECT_TRUE(组件.尝试开始死亡抛飞({})) << "already under way";
	// The throw is already accepted at the moment of death but begins only with the next step.
	EXPECT_FALSE(组件.正在死亡抛飞());
	tree.step(Tree::fixed_step);
	EXPECT_TRUE(组件.正在死亡抛飞());
	EXPECT_FALSE(组件.手动开始攻击());
	for (auto 光 : {"graphics/斩光", "graphics/刺光"}) EXPECT_FALSE(剑.find<CanvasNode>(光)->visible()) << 光;
	// The flying sword must outlive its holder, so it can't be his child any more.
	剑客.free_now();
	double 最高 = 0, 时间 = 0, 距离 = 0;
	while (飞剑 && 时间 < 3) {
		// Measured before the step, because the sword may no longer exist after it. Upward is
		// negative y, hence the start minus the current height.
		距离 = 剑.world_position().x - 起点.x;
		最高 = std::max(最高, 起点.y - 剑.world_position().y);
		tree.step(Tree::fixed_step);
		时间 += Tree::fixed_step;
	}
	EXPECT_NEAR(时间, 1.42, 0.05);
	EXPECT_NEAR(距离, -790, 20);
	EXPECT_NEAR(最高, 165, 8);
}

TEST(MeleeScenes, the_warrior_kills_who_stands_before_him) {
	TestTree tree;
	auto& 场景 = tree.add_scene("试验/战斗/挥砍");
	auto& 属性 = *场景.find<Stats>("木桩/Stats");
	属性.最大血量 = 属性.血量 = 60;
	for (int 秒 = 0; 秒 < 20 && 属性.是否存活(); 秒++) tree.step(1);
	EXPECT_FALSE(属性.是否存活());
}

// Rules for every scene with a melee weapon. If its ray were longer than the weapon's reach, the fighter would stop too
// far away. If its clip looped or left the attack box on, he would never swing again.
TEST(MeleeScenes, reach_and_clips_are_sound) {
	TestTree tree;
	int 武器数 = 0;
	for (Id 路径 : tree.resources().paths_in("")) {
		if (!tree.resources().load<PackedScene>(路径)) continue;
		Node& 场景 = tree.add_scene(路径);
		auto 检查 = [&](Node& 节点) {
			auto 组件 = dynamic_cast<基础近战武器节点*>(&节点);
			if (!组件) return;
			武器数++;
			SCOPED_TRACE(路径.str());
			auto& 形 = *组件->parent()->find<Shape>("graphics/攻击框/形");
			if (auto 射线 = 组件->敌人检测射线.get()) {
				Vec2 终点 = 射线->to_world(射线->target);
				EXPECT_TRUE(形.world_bounds().contains(终点)) << 终点.x << " " << 形.world_bounds().end().x;
			}
			auto& 动画 = *组件->parent()->find<AnimationPlayer>("动画");
			// The rest pose may take at most one frame at 60 per second.
			EXPECT_LE(动画.length("RESET"), 1.0 / 60);
			for (Id 动画名 : 动画.names()) {
				EXPECT_FALSE(动画.clip(动画名)->loop) << 动画名.text();
				// The clip's first pose is applied at once, so the attack box can be checked at
				// both ends: it may be on only in between.
				动画.play_posed(动画名);
				EXPECT_FALSE(形.enabled()) << 动画名.text();
				动画.jump_to_end();
				EXPECT_FALSE(形.enabled()) << 动画名.text();
			}
		};
		场景.each(检查, true);
		场景.free_now();
	}
	// Guards against a search that finds no weapons and so checks nothing.
	EXPECT_GT(武器数, 0);
}
}
