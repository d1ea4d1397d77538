/*
 * Tests what is special about single kinds of enemies: shooters who keep their distance, the bat's
 * retreat, the knight's holy ground and the elder's second orb. Each kind is loaded from its real
 * scene and set against a passive hero, whose list of hit times shows the rhythm of the attacks.
 * The fixture describes the special moves as a kind, a distance, a preparation and a condition
 * that tells whether the move is in progress, so that the same checks can run on each of them. The
 * last tests go through many kinds for thorns, missing parts and death sounds.
 */
#include "code/武器/基础远程武器节点.h"
#include "code/物品/equipment_resource.h"
#include "code/特效/敌人特效.h"
#include "engine/time/timer.h"
#include "objects/character/哥布林长老.h"
#include "objects/character/蝙蝠.h"
#include "objects/character/骑士守卫.h"
#include "tests/tricks.h"

namespace {
class EnemyKinds : public 招式场 {
protected:
	static void 已受伤(敌人& 它) { // deferred until the enemy has entered the tree
		// 40 % lies below both limits that matter here: half for the knight and 80 % for the elite
		// elder.
		它.defer([&它] { 它.属性节点->设置血量(它.属性节点->最大血量 * 0.4); });
	}
	const 招式<蝙蝠> 反飞{"蝙蝠", 60, {}, [](const 蝙蝠& 它) { return 它.状态机->current_state() == 蝙蝠::反飞; }};
	const 招式<骑士守卫> 圣域{"骑士守卫", 60,
	                          [](骑士守卫& 它) {
		                          已受伤(它);
		                          它.圣域恢复间隔 = 0.5;
	                          },
	                          [](const 骑士守卫& 它) { return 它.是否正在圣域(); }};
	const 招式<哥布林长老> 双发{"哥布林长老_精英", 200, 已受伤,
	                            [](const 哥布林长老& 它) { return 它.第二发计时器->running(); }};
	int 射出 = 0; // how many orbs the last elder has shot
	哥布林长老& 放上长老(Id 种类, double x, double 血量比例) {
		auto& 它 = 放上种类<哥布林长老>(种类, x);
		它.属性节点->设置血量(它.属性节点->最大血量 * 血量比例);
		// The counter is shared by all elders, so it starts again with each new one.
		射出 = 0;
		它.first<基础远程武器节点>()->投射物已发射.connect(它, [this] { 射出++; });
		return 它;
	}
};
}

// --- Enemies that shoot

TEST_F(EnemyKinds, whoever_shoots_does_so_from_inside_the_picture_and_keeps_his_place) {
	for (Id 种类 : {Id("哥布林_弓箭手"), Id("死灵法师"), Id("哥布林长老"), Id("哥布林长老_精英")}) {
		SCOPED_TRACE(种类.str());
		命中时间.clear();
		auto& 英雄 = 放上靶子(0);
		auto& 它 = 放上种类(种类, 500);
		直到([&] { return !命中时间.empty(); });
		for (int 次 = 0; 次 < 2; 次++) {
			double 距离 = 它.world_position().x - 英雄.world_position().x;
			EXPECT_GT(距离, 200);
			EXPECT_LT(距离, 345 - 24);
			// After each hit the hero can't be hit for a moment; the shooter must not come nearer because of that.
			tree.step(20);
		}
		EXPECT_GE(命中时间.size(), 10);
		它.free_now();
		英雄.free_now();
	}
}

TEST_F(EnemyKinds, several_who_shoot_can_be_told_apart) {
	auto& 英雄 = 放上靶子(0);
	std::vector<敌人*> 全部;
	for (int i = 0; i < 4; i++) 全部.push_back(&放上种类(i % 2 ? Id("哥布林长老") : Id("死灵法师"), 300 + 60 * i));
	for (int 次 = 0; 次 < 3; 次++) {
		tree.step(4);
		英雄.set_position(英雄.position() - Vec2{15, 0}); // now he is too far away, so the shooters have to follow him
		// They may overtake each other while they follow, so neighbours are found anew by position
		// before the gaps are measured.
		std::ranges::sort(全部, {}, [](敌人* 一个) { return 一个->world_position().x; });
		for (int i = 1; i < 4; i++) EXPECT_GT(全部[i]->world_position().x - 全部[i - 1]->world_position().x, 8);
	}
}

// --- The bat

TEST_F(EnemyKinds, a_bat_bites_whom_it_touches_and_flies_away_before_it_comes_again) {
	auto& 英雄 = 放上靶子(0);
	auto& 它 = 放上种类<蝙蝠>("蝙蝠", 300);
	// A wait that runs out returns 1000, so this check also fails if the bat never arrives.
	EXPECT_LT(直到([&] { return 它.world_position().x < 50; }), 2) << "it doesn't stop before him";
	EXPECT_NEAR(直到([&] { return !命中时间.empty(); }), 它.属性节点->获取敏捷起手等待时间(), 0.1);
	for (int 次 = 1; 次 < 6; 次++) {
		tree.step(它.反飞最短时间);
		EXPECT_EQ(命中时间.size(), 次);
		EXPECT_GT(它.world_position().x, 150);
		直到([&] { return int(命中时间.size()) > 次; });
	}
	for (std::size_t i = 1; i < 命中时间.size(); i++) {
		// The bat flies away and comes back, so two bites are at least two of the shortest flights
		// apart and at most two of the longest, plus 0.5 s for the bite itself.
		EXPECT_GT(命中时间[i] - 命中时间[i - 1], 2 * 它.反飞最短时间);
		EXPECT_LT(命中时间[i] - 命中时间[i - 1], 2 * 它.反飞最长时间 + 0.5);
	}

	// A bat that was hit by a hero bites him without the usual wait. This bat's limits for its flight time are swapped,
	// which must not matter.
	它.free_now();
	auto& 另一只 = 放上种类<蝙蝠>("蝙蝠", 150, [](蝙蝠& 它) { std::swap(它.反飞最短时间, 它.反飞最长时间); });
	打(另一只, 1, [&](Record& 攻击) { 攻击.set(攻击键::攻击者属性, 英雄.属性节点); });
	命中时间.clear();
	EXPECT_LT(直到([&] { return !命中时间.empty(); }), 1.5);
	tree.step(1);
	EXPECT_GT(另一只.world_position().x, 150);
}

TEST_F(EnemyKinds, only_what_hurts_a_bat_turns_it_round_in_its_retreat) {
	放上靶子(0);
	auto& 它 = 放上种类<蝙蝠>("蝙蝠", 60);
	auto 咬过 = [&] {
		// Older bites must be forgotten first, or the wait would end at once and the bat might not
		// be in its retreat.
		命中时间.clear();
		直到([&] { return !命中时间.empty(); });
		tree.step(0.2);
		EXPECT_EQ(它.状态机->current_state(), 蝙蝠::反飞);
	};
	咬过();
	打(它, 0);
	tree.step(0.1);
	EXPECT_EQ(它.状态机->current_state(), 蝙蝠::反飞);
	打(它, 1);
	tree.step(0.1);
	EXPECT_EQ(它.状态机->current_state(), 蝙蝠::受伤);
	EXPECT_LT(直到([&] { return 它.velocity.x < 0; }), 1);
	咬过();
	晕眩(它, 1);
	tree.step(0.9);
	EXPECT_EQ(它.状态机->current_state(), 蝙蝠::受伤);
	EXPECT_EQ(它.velocity.x, 0);
	咬过();
}

// --- The knight

TEST_F(EnemyKinds, a_knight_below_half_of_his_health_is_healed_four_times_and_never_again) {
	auto& 它 = 放上种类<骑士守卫>("骑士守卫", 0);
	Stats& 属性 = *它.属性节点;
	const double 一次 = 属性.最大血量 * 它.圣域单次恢复比例;
	属性.设置血量(属性.最大血量 / 2);
	EXPECT_FALSE(它.是否已释放圣域());
	属性.设置血量(10);
	EXPECT_TRUE(它.是否正在圣域());
	auto 特效 = 它.first<圣域特效>();
	ASSERT_TRUE(特效 && 特效->是否正在圣域());
	for (int 次 = 1; 次 <= 4; 次++) {
		// The first healing comes together with the start, before any step. Each round looks just
		// before the next one is due and then steps past it. After the fourth the holy ground is
		// already over at that moment.
		EXPECT_NEAR(属性.血量, 10 + 次 * 一次, 0.01);
		tree.step(它.圣域恢复间隔 - 0.1);
		EXPECT_NEAR(属性.血量, 10 + 次 * 一次, 0.01);
		EXPECT_EQ(它.是否正在圣域(), 次 < 4);
		tree.step(0.1 + Tree::fixed_step);
	}
	EXPECT_EQ(它.first<圣域特效>(), nullptr);
	属性.设置血量(10);
	tree.step(4);
	EXPECT_EQ(属性.血量, 10);
}

TEST_F(EnemyKinds, a_dead_knight_is_not_healed_any_more) {
	auto& 它 = 放上种类<骑士守卫>("骑士守卫", 0);
	Stats& 属性 = *它.属性节点;
	// Health falls from full to zero in one go. It passes the half on the way, but a dead knight
	// must not begin.
	属性.设置血量(0);
	tree.step(1);
	EXPECT_FALSE(它.是否已释放圣域()) << "he had no time for it";

	auto& 另一个 = 放上种类<骑士守卫>("骑士守卫", 0, [](骑士守卫& 它) { 它.圣域恢复间隔 = 1; });
	另一个.属性节点->设置血量(10);
	tree.step(0.5);
	打(另一个, 1000);
	tree.step(0.3);
	EXPECT_EQ(另一个.first<圣域特效>(), nullptr);
	tree.step(1);
	EXPECT_EQ(另一个.获取圣域已恢复次数(), 1);
	EXPECT_EQ(另一个.属性节点->血量, 0);
}

// --- The elder

TEST_F(EnemyKinds, only_an_elite_elder_who_is_hurt_shoots_a_second_orb) {
	struct 情形 {
		Id 种类;
		double 血量比例;
		int 法球;
	};
	for (auto& 一种 : {情形{"哥布林长老", 0.5, 1}, 情形{"哥布林长老_精英", 0.8, 1}, 情形{"哥布林长老_精英", 0.79, 2}}) {
		SCOPED_TRACE(一种.种类.str() + " " + std::to_string(一种.血量比例));
		auto& 英雄 = 放上靶子(0);
		auto& 它 = 放上长老(一种.种类, 200, 一种.血量比例);
		命中时间.clear();
		直到([&] { return 射出 == 1; });
		// If no second orb comes, this returns 1000 after half a second, so the interval is
		// compared only where two orbs are expected.
		auto 间隔 = 直到([&] { return 射出 == 2; }, 0.5);
		EXPECT_EQ(射出, 一种.法球);
		if (一种.法球 == 2) EXPECT_NEAR(间隔, 它.双发间隔, 0.03);
		tree.step(1.5);
		EXPECT_EQ(命中时间.size(), 一种.法球);
		它.free_now();
		英雄.free_now();
	}
}

TEST_F(EnemyKinds, the_second_orb_is_lost_when_the_elder_is_hurt_and_goes_to_another_one_when_his_target_is_gone) {
	struct 情形 {
		const char* 什么;
		std::function<void(敌人&, 主角色&)> 做;
		// Counts only the second orb, 1 if it is still shot and 0 if it is lost; the first one has
		// already left.
		int 法球;
	};
	const 情形 全部[] = {
	    {"a hit that does nothing", [](敌人& 它, 主角色&) { 打(它, 0); }, 1},
	    {"hurt", [](敌人& 它, 主角色&) { 打(它, 1); }, 0},
	    {"pushed", [](敌人& 它, 主角色&) { 打(它, 0, [](Record& 攻击) { 攻击.set(攻击键::强制击退反馈, true); }); }, 0},
	    {"stunned", [this](敌人& 它, 主角色&) { 晕眩(它, 1); }, 0},
	    {"his hero killed", [](敌人&, 主角色& 英雄) { 打死(英雄); }, 1},
	    {"his hero freed", [](敌人&, 主角色& 英雄) { 英雄.free_later(); }, 1},
	};
	for (auto& 一种 : 全部) {
		SCOPED_TRACE(一种.什么);
		auto& 另一人 = 放上靶子(-30, "ranger_1");
		// Held by reference because one case frees this hero, and the cleanup below must notice
		// that.
		Ref<主角色> 英雄 = 放上靶子(0);
		auto& 它 = 放上长老("哥布林长老_精英", 200, 0.5);
		直到([&] { return 射出 == 1; });
		EXPECT_EQ(它.连发特效挂点->children().size(), 1);
		tree.step(0.1);
		一种.做(它, *英雄);
		tree.step(它.双发间隔);
		EXPECT_EQ(射出, 1 + 一种.法球);
		命中时间.clear();
		tree.step(1.5);
		// The first orb may still land in this time, so there can be more hits than second orbs.
		EXPECT_GE(int(命中时间.size()), 一种.法球);
		它.free_now();
		if (英雄) 英雄->free_now();
		另一人.free_now();
	}
}

// --- All kinds of enemies

TEST_F(EnemyKinds, nothing_makes_a_trick_last_for_ever) {
	招式<蝙蝠> 碰上{"蝙蝠", 60};
	// Without its movement node the bat counts as not being in this move.
	碰上.进行中 = [](const 蝙蝠& 它) { return 它.移动节点 && !它.contacts().empty() && 它.world_position().x < 50; };
	逐一打断(碰上, {0, 0.25});
	逐一打断(反飞, {0, 0.25});
	逐一打断(圣域, {0, 0.25});
	逐一打断(双发, {0, 0.25});
}

TEST_F(EnemyKinds, tricks_come_in_the_same_steps_at_every_game_speed) {
	对照速度(反飞, 20);
	对照速度(圣域, 20);
	对照速度(双发, 20);
}

TEST_F(EnemyKinds, thorns_make_nobody_strike_more_often) {
	constexpr Id 无刺 = "护甲";
	auto 挨打 = [&](Id 种类, Id 槽位, Id 装备) {
		// The same seed for each run keeps chance out of the comparison between plain armour and
		// thorns.
		tree.random().seed(1);
		命中时间.clear();
		auto& 英雄 = 放上靶子(0);
		英雄.child<EquipNode>("Equip_node")->设置装备资源(槽位, tree.resources().load<EquipmentResource>(装备));
		auto& 它 = 放上种类(种类, 150);
		// Enough health that the thorns can't kill the enemy and so lower the number of his
		// strikes.
		它.属性节点->最大血量 = 它.属性节点->血量 = 1e6;
		tree.step(20);
		// Shows that the thorns really hurt; otherwise the comparison below would mean nothing.
		EXPECT_EQ(失血(它) > 0, 槽位 != 无刺);
		它.free_now();
		英雄.free_now();
		return 命中时间.size();
	};
	for (Id 种类 : {Id("史莱姆"), Id("史莱姆_精英"), Id("史莱姆王"), Id("蝙蝠"), Id("哥布林"), Id("紫菱龙")}) {
		SCOPED_TRACE(种类.str());
		const auto 平时 = 挨打(种类, 无刺, "objects/装备/item/护甲/铁护甲_equip_item");
		EXPECT_GE(平时, 4);
		EXPECT_LE(挨打(种类, "头盔", "objects/装备/item/头盔/荆棘木盔_equip_item"), 平时 + 1);
		// This relic not only hurts enemies, but also pushes them away.
		EXPECT_LE(挨打(种类, "圣遗物", "objects/装备/item/圣遗物/荆棘护手_equip_item"), 平时 + 1);
	}
}

TEST_F(EnemyKinds, a_trick_without_its_timer_weapon_or_effect_is_left_out) {
	放上靶子(0);
	for (Id 种类 : {Id("骑士守卫"), Id("哥布林长老_精英"), Id("蝙蝠")})
		for (Id 缺少 : {Id("武器"), Id("圣域计时器"), Id("第二发计时器"), Id("敌人检测线"), Id("远程攻击范围"),
		                Id("Basic_move_node"), Id("StateMachine"), Id("Stats")}) {
			auto& 它 = 放上种类(种类, 100, [&](敌人& 它) {
				// Not every kind has each of these parts, and then nothing is removed. The word
				// `class` is needed because the fixture has a function of the same name.
				if (Node* 子 = 缺少 == "武器" ? 它.first<class 武器>() : 它.child(缺少)) 子->free_now();
				if (auto 长老 = dynamic_cast<哥布林长老*>(&它)) 长老->连发特效场景 = {};
				if (auto 骑士 = dynamic_cast<骑士守卫*>(&它)) 骑士->圣域特效场景 = {};
			});
			// The health node may be the very part that was removed.
			if (它.属性节点) 它.属性节点->设置血量(它.属性节点->最大血量 * 0.4);
			tree.step(4);
			它.free_now();
		}
}

// --- Death

TEST_F(EnemyKinds, everybody_is_heard_when_he_dies_and_a_crowd_like_a_few) {
	tree.add_scene("SoundManager");
	const std::map<std::string, std::string> own{{"史莱姆王", "SFX_BOSS_SLIMEKING_DEATH"},
	                                             {"史莱姆", "SFX_ENEMY_SLIME_DEATH"},
	                                             {"紫菱龙", "SFX_BOSS_DRAGON_DEATH"}};
	std::size_t told = 0;
	auto deaths = [&] { // returns the death sounds heard since the last call
		static constexpr std::string_view sign = "_DEATH";
		std::vector<std::string> found;
		// `told` keeps its place between calls, so each sound is reported once, to the first call
		// after it.
		for (; told < tree.sounds().size(); told++)
			if (auto name = tree.sounds()[told].sound->name(); name.ends_with(sign)) found.emplace_back(name);
		return found;
	};
	for (Id path : tree.resources().paths_in("objects/character")) {
		auto& it = 放上种类(Id(path.text().substr(path.text().rfind('/') + 1)), 0);
		// The table is searched by class and not by scene, so variants that share a class share
		// its sound.
		const auto kind = own.find(it.class_info().name.str());
		打(it, 1e9);
		tree.step(1);
		EXPECT_EQ(deaths(), std::vector{kind == own.end() ? "SFX_ENEMY_DEATH" : kind->second}) << path.text();
		it.free_now();
	}
	std::vector<敌人*> crowd;
	for (int i = 0; i < 40; i++) crowd.push_back(&放上种类("骷髅", i * 10));
	// The deaths are one fixed step apart. 667 ms hold 8 full gaps of 80 ms, so with the first
	// sound at most 9 are heard.
	for (auto it : crowd) 打(*it, 1e9), tree.step(Tree::fixed_step);
	EXPECT_LE(deaths().size(), 9u); // one sound in 80 ms at most, and these deaths took 667 ms
}
