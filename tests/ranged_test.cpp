/*
 * Checks how a ranged weapon chooses its target, when it lets go and what settings it gives to the
 * projectile. Most tests replace the projectile by one that only records its settings, so they can
 * compare aim, speed and gravity without any flight. Automatic attacks are off, so a shot starts
 * only when a test calls for it. One test uses the real arrow and its pool to show that the
 * computed path really meets the target.
 */
#include "code/audio/sound_manager.h"
#include "code/武器/基础远程武器节点.h"
#include "code/武器/投射物池.h"
#include "code/武器/武器.h"
#include "tests/fighters.h"

namespace {
// A projectile that doesn't fly, but only records its settings.
class 测试投射物 : public Node2D, public 投射物 {
public:
	void 初始化投射物(const 投射物配置& 新的) override { 配置 = 新的; }
	投射物配置 配置;
	FIELDS(测试投射物, Node2D)
};
DEFINE_FIELDS(测试投射物)

Res<PackedScene> 测试投射物场景() {
	// The scene is built in memory from a class name alone, so the recording projectile needs no
	// scene file.
	auto 场景 = make_resource<PackedScene>();
	fields_detail::ValueOnly 读者;
	场景.edit().read(Value::Dict{{"类", "测试投射物"}}, 读者);
	return 场景;
}
}

class 远程武器 : public 战场 {
protected:
	// Adds a ranger who stands still and shoots only when the test tells her to.
	基础远程武器节点& 放上游侠(double x) {
		auto& 游侠 = tree.add_scene<主角色>("objects/角色/ranger_1");
		游侠.set_world_position({x, 0});
		游侠.set_scale({3, 3});
		游侠.child("StateMachine")->set_fixed_enabled(false);
		游侠.移动节点->set_fixed_enabled(false);
		return 准备(游侠);
	}
	基础远程武器节点& 放上敌方射手(double x, Id 武器场景) {
		auto 武器 = tree.resources().load<PackedScene>(武器场景)->make();
		return 准备(放上敌人<敌人>(x, [&](敌人& 射手) {
			// The old weapon must go before the new one is added, because 准备 takes the first
			// ranged component it finds below the shooter.
			射手.child("graphics")->child("武器")->free_now();
			射手.child("graphics")->add(std::move(武器));
		}));
	}
	敌人& 放上靶子(double x, AutoRole 职业 = AutoRole::WARRIOR) {
		return 放上敌人<敌人>(x, [&](敌人& 靶子) {
			靶子.join_group("敌人");
			auto& 移动 = *靶子.child<BasicMoveNode>("Basic_move_node");
			移动.自动职业类型 = 职业;
			移动.set_fixed_enabled(false);
		});
	}
	// The tests take the last entry for the newest shot. Recorded projectiles stay in the tree, so
	// the list grows with every shot.
	std::vector<测试投射物*> 射出的() {
		std::vector<测试投射物*> 全部;
		tree.root().each([&](Node& 节点) {
			if (auto 一支 = dynamic_cast<测试投射物*>(&节点)) 全部.push_back(一支);
		});
		return 全部;
	}

private:
	static 基础远程武器节点& 准备(战斗者& 射手) {
		auto& 组件 = *射手.first<基础远程武器节点>();
		组件.设置自动攻击启用(false);
		射手.first<::武器>()->投射物场景 = 测试投射物场景();
		return 组件;
	}
};

TEST_F(远程武器, chooses_archers_and_mages_then_the_party_s_target_then_the_nearest) {
	auto& 弓 = 放上游侠(0);
	struct : Node, 优先目标提供者 {
		Node2D* 获取优先攻击目标() override { return 目标.get(); }
		Ref<Node2D> 目标;
	} 队伍;
	auto 选中 = [&] {
		// The step lets the tree take in newly placed enemies before the choice is made.
		tree.step(0.05);
		auto 目标 = 弓._pick_attack_target();
		return 目标 ? 目标->位置节点.get() : nullptr;
	};
	EXPECT_EQ(选中(), nullptr);
	auto &近的 = 放上靶子(80), &远的 = 放上靶子(160), &射程外 = 放上靶子(600);
	EXPECT_EQ(选中(), &近的);
	队伍.目标 = &射程外;
	弓.设置优先目标提供者(&队伍);
	// The party's target wins over nearer enemies even at 600 px, where the ranger would not
	// choose it by herself.
	EXPECT_EQ(选中(), &射程外);
	auto &法师 = 放上靶子(210, AutoRole::MAGE), &射手 = 放上靶子(190, AutoRole::ARCHER);
	// The archer at 190 px beats the mage at 210 px, and both beat the party's target and the
	// enemy at 80 px.
	EXPECT_EQ(选中(), &射手);

	// The ranger doesn't aim at dead enemies.
	射手.属性节点->血量 = 0;
	EXPECT_EQ(选中(), &法师);
	// The provider still names the enemy at 600 px. As he is dead, the choice falls through to the
	// nearest living one.
	法师.属性节点->血量 = 射程外.属性节点->血量 = 近的.属性节点->血量 = 0;
	EXPECT_EQ(选中(), &远的);
}

TEST_F(远程武器, without_a_range_shoots_at_whom_its_holder_s_ray_meets) {
	auto& 弓 = 放上敌方射手(0, "objects/weapon/木制弓");
	auto& 战士 = 放上英雄("warrior_1", -200);
	EXPECT_FALSE(弓.是否有可攻击目标());
	战士.set_world_position({-50, 0});
	ASSERT_TRUE(弓.是否有可攻击目标());
	auto 目标 = *弓._pick_attack_target();
	EXPECT_EQ(目标.受击区域, 战士.受击框);
	// The arrow is aimed between the target's middle and his chest.
	EXPECT_NEAR(目标.位置.x, -50, 10);
	EXPECT_NEAR(目标.位置.y, -50, 10);
}

TEST_F(远程武器, lets_go_at_half_of_the_clip_and_then_waits) {
	auto& 弓 = 放上游侠(0);
	auto& 靶子 = 放上靶子(200);
	tree.step(0.05);
	ASSERT_TRUE(弓.手动开始攻击());
	EXPECT_FALSE(弓.手动开始攻击());
	弓.设置技能动作锁定(true); // this lock doesn't stop an attack that has already begun
	// The clip lasts 0.5 s, so the arrow leaves at 0.25 s: not yet at 0.23 s, but by 0.28 s.
	tree.step(0.23);
	EXPECT_EQ(射出的().size(), 0);
	tree.step(0.05);
	ASSERT_EQ(射出的().size(), 1);

	auto& 配置 = 射出的()[0]->配置;
	EXPECT_EQ(配置.目标节点, &靶子);
	EXPECT_EQ(配置.攻击遮罩, layers::EnemyHurtBoxes);
	EXPECT_EQ(配置.攻击数据.get(攻击键::基础伤害), 12);
	EXPECT_EQ(配置.攻击数据.get(攻击键::攻击类型), Id("远程"));
	EXPECT_EQ(配置.攻击数据.get(攻击键::来源系统), Id("normal_attack"));
	EXPECT_GT(配置.攻击数据.get(攻击键::普通攻击编号), 0);
	EXPECT_EQ(配置.攻击数据.get(攻击键::攻击者), 弓.ancestor<主角色>());

	// The clip ends after 0.5 s, the bow's own delay 0.1 s later. A hit can make this delay longer.
	靶子.属性节点->血量 = 100;
	tree.step(0.26);
	// The lock has to go first, so that the refusal below can come only from the bow's delay. The
	// attack is now 0.54 s old, and the delay would end at 0.6 s.
	弓.设置技能动作锁定(false);
	EXPECT_FALSE(弓.是否正在攻击());
	EXPECT_FALSE(弓.手动开始攻击());
	// The pause moves the end of the delay from 0.6 s to 0.8 s. The bow therefore still refuses at
	// 0.74 s and is ready at 0.86 s.
	弓.攻击者属性->触发受击攻击冷却暂停(0.2);
	tree.step(0.2);
	EXPECT_FALSE(弓.手动开始攻击());
	tree.step(0.12);
	EXPECT_TRUE(弓.手动开始攻击());

	// An attack that is stopped early enough shoots no arrow. The next attack may then begin immediately.
	tree.step(0.2);
	弓.停止攻击并重置();
	// Together with the 0.2 s before the stop, this goes past the moment of release at 0.25 s, so
	// a leftover shot would show up here.
	tree.step(0.2);
	EXPECT_EQ(射出的().size(), 1);
	EXPECT_TRUE(弓.手动开始攻击());
	弓.停止攻击并重置();
	弓.设置技能动作锁定(true);
	EXPECT_FALSE(弓.手动开始攻击());
}

TEST_F(远程武器, a_ranger_saves_her_arrow_when_the_target_dies_and_others_shoot_where_it_was) {
	auto& 弓 = 放上游侠(0);
	auto& 靶子 = 放上靶子(200);
	auto& 敌弓 = 放上敌方射手(1000, "objects/weapon/木制弓");
	auto& 战士 = 放上英雄("warrior_1", 950);
	tree.step(0.05);
	ASSERT_TRUE(弓.手动开始攻击());
	ASSERT_TRUE(敌弓.手动开始攻击());
	// Both targets vanish after the attacks have begun but before the arrows leave. The enemy's
	// bow must keep the position, since the node itself is gone.
	靶子.属性节点->血量 = 0;
	战士.free_now();
	tree.step(0.3);
	ASSERT_EQ(射出的().size(), 1);
	EXPECT_EQ(射出的()[0]->配置.发射者, 敌弓.ancestor<敌人>());
	EXPECT_NEAR(射出的()[0]->配置.目标位置->x, 950, 10);
	EXPECT_EQ(射出的()[0]->配置.目标节点, nullptr);
}

TEST_F(远程武器, arrows_fly_in_an_arc_from_some_distance_on) {
	auto& 弓 = 放上游侠(0);
	// Flight time is distance / 520, kept between 0.12 and 0.75 s. For 300 px it is 0.5769 s, and
	// the upward speed is half of gravity times time: 876.82 × 0.5769 / 2 = 252.93. For 50 px the
	// lower limit applies, so the speed is 50 / 0.12 = 416.67; for 500 px the upper one gives 500
	// / 0.75 = 666.67.
	struct {
		Vec2 路;
		double 时间, 重力;
		Vec2 速度;
		double 坠落重力;
	} 情况[] = {
	    {{50, 0}, 0.12, 0, {416.67, 0}, 1200},
	    {{300, 0}, 0.5769, 876.82, {520, -252.93}, 1200},
	    {{-300, 0}, 0.5769, 876.82, {-520, -252.93}, 1200},
	    {{390, 0}, 0.75, 723.63, {520, -271.36}, 1200},
	    {{500, 0}, 0.75, 768, {666.67, -288}, 1200},
	    // Straight up: the flight time depends on the whole distance, not only on its horizontal part.
	    {{0, -260}, 0.5, 0, {0, -520}, 1200},
	    {{160, 20}, 0.3077, 1189.76, {520, -118.04}, 1200},
	};
	for (auto& 一次 : 情况) {
		// The start is read anew for each case, and the target is set relative to it, so the
		// results don't depend on where the bow is held.
		Vec2 起点 = 弓.获取技能箭发射位置();
		弓.当前攻击目标设定({.位置 = 起点 + 一次.路});
		弓._fire_projectile(true);
		auto& 配置 = 射出的().back()->配置;
		EXPECT_EQ(*配置.目标位置, 起点 + 一次.路);
		EXPECT_NEAR(*配置.最大飞行时间, 一次.时间, 1e-4);
		EXPECT_NEAR(*配置.飞行重力, 一次.重力, 0.01);
		EXPECT_NEAR(配置.初始速度->x, 一次.速度.x, 0.01);
		EXPECT_NEAR(配置.初始速度->y, 一次.速度.y, 0.01);
		EXPECT_NEAR(*配置.坠落重力, 一次.坠落重力, 0.01);
	}
}

// Uses the game's real arrow, which must come down where the bow aims.
TEST_F(远程武器, arrows_meet_whom_they_are_aimed_at) {
	tree.root().make_child<投射物池>("投射物池");
	auto& 弓 = 放上游侠(0);
	弓.ancestor<::武器>()->投射物场景 = tree.resources().load<PackedScene>("objects/weapon_add_item/箭矢");
	for (double x : {40, 90, 140, 190, -180})
		for (double y : {0, -60, -120}) {
			auto& 靶子 = 放上靶子(x);
			靶子.set_world_position({x, -20 + y});
			tree.step(0.05);
			ASSERT_TRUE(弓.手动开始攻击()) << x << ", " << y;
			// This covers the release at 0.25 s and a flight of 0.75 s. It also outlasts the 0.6 s
			// after which the bow can attack again for the next position.
			tree.step(1.2);
			EXPECT_LT(靶子.属性节点->血量, 靶子.属性节点->最大血量) << x << ", " << y;
			靶子.free_now();
		}
}

TEST_F(远程武器, bows_and_staffs_sound_and_carry_what_is_theirs) {
	tree.root().make_child<SoundManager>("SoundManager");
	// The lambda keeps its own index between calls, so each call returns only the sounds played
	// since the last one. The prefix that is cut off has 11 characters.
	auto 听到 = [&, 已听 = std::size_t(0)]() mutable {
		std::vector<std::string> 新的;
		for (; 已听 < tree.sounds().size(); 已听++) {
			auto 名称 = tree.sounds()[已听].sound->name();
			if (名称.starts_with("SFX_WEAPON_")) 新的.emplace_back(名称.substr(11));
		}
		return 新的;
	};
	using 声音列表 = std::vector<std::string>;
	auto& 弓 = 放上游侠(0);
	弓.当前攻击目标设定({.位置 = {200, -20}});
	弓._fire_projectile(true);
	EXPECT_EQ(听到(), 声音列表{"BOW_RELEASE"});
	tree.step(0.35);
	EXPECT_EQ(听到(), 声音列表{});
	// The sound of drawing belongs to the next arrow: it comes more than 0.35 s after the release,
	// but within 1.35 s.
	tree.step(1);
	EXPECT_EQ(听到(), 声音列表{"BOW_DRAW"});
	EXPECT_EQ(弓.获取弓技能基础快照().get(攻击键::基础伤害), 12);

	auto& 杖 = 放上敌方射手(1000, "objects/weapon/法杖");
	放上英雄("warrior_1", 950);
	ASSERT_TRUE(杖.手动开始攻击());
	EXPECT_EQ(听到(), 声音列表{"STAFF_CAST"});
	tree.step(0.3);
	EXPECT_EQ(射出的().back()->配置.额外飞行速度, 260);
	// A staff sets no initial speed, so its projectile gets only the extra speed and no ready-made
	// path.
	EXPECT_FALSE(射出的().back()->配置.初始速度);
	EXPECT_TRUE(杖.获取弓技能基础快照().empty());
}
