/*
 * Checks the enemies' visual effects without looking at pixels: where they stand, how many grains,
 * shadows or particles they hold, and when they free themselves. Effects are either attached to a
 * fighter, and then share his transform, or released into the world at a given place. Most tests
 * advance the tree to chosen moments and then let the fixture count the frames until the effect is
 * gone, so the expected rest is the whole life minus the time already stepped.
 */
#include "code/特效/剪影.h"
#include "code/特效/喷火粒子库.h"
#include "code/特效/敌人特效.h"
#include "engine/draw/particles.h"
#include "tests/fighters.h"

class 敌人特效测试 : public 战场 {
protected:
	// An effect with only the default values of its class, without those of a scene.
	Res<PackedScene> 只有类(std::string_view 类) { return tree.define<PackedScene>({{"类", 类}}); }
	Res<PackedScene> 场景(Id 名称) { return tree.resources().load<PackedScene>(Id("objects/特效/" + 名称.str())); }
	template <class T> T& 放出(const Res<PackedScene>& 特效) { return *放出特效<T>(特效, &tree.root(), {}); }
	// Returns the seconds until the effect is freed, exact to one frame.
	template <class T> double 余生(T& 特效) {
		// The reference doesn't keep the effect alive; it only tells when the effect has been
		// freed. One that never ends stops the count at 1000 frames.
		Ref<T> 它 = 特效;
		int 帧 = 0;
		for (; 它.alive() && 帧 < 1000; 帧++) tree.step(Tree::fixed_step);
		return 帧 * Tree::fixed_step;
	}
	static constexpr double 一帧 = Tree::fixed_step * 1.01;
};

TEST_F(敌人特效测试, stands_where_it_is_asked_to) {
	auto& 大的 = tree.root().make_child<Node2D>("大的");
	大的.set_position({100, 50});
	大的.set_scale({3, 3});
	const auto 血怒 = 场景("哥布林战士血怒");
	auto 在身上 = 附上特效(血怒, &大的, {0, -10}), 在世界 = 放出特效(血怒, &大的, {7, 8}, {2, 2});
	// The offset is scaled with its parent: 50 - 10 * 3 = 20. The released effect gets its place
	// and scale in world terms, although its parent is three times as large.
	EXPECT_EQ(在身上->world_position(), Vec2(100, 20));
	EXPECT_EQ(在身上->world_transform().scale(), Vec2(3, 3));
	EXPECT_NEAR(在世界->world_position().distance_to({7, 8}), 0, 1e-9);
	EXPECT_NEAR(在世界->world_transform().scale().distance_to({2, 2}), 0, 1e-9);

	const int 孩子 = int(大的.children().size());
	EXPECT_FALSE(附上特效({}, &大的));
	EXPECT_FALSE(附上特效(血怒, nullptr));
	EXPECT_FALSE(附上特效<喷火特效>(血怒, &大的)) << "it breathes no fire";
	// A failed attempt must leave nothing behind, not even the scene made for the effect of the
	// wrong type.
	EXPECT_EQ(大的.children().size(), 孩子);
}

TEST_F(敌人特效测试, fire_runs_from_the_mouth_to_its_end) {
	tree.root().make_child<喷火粒子库>("喷火粒子库");
	auto 喷 = [&](const 喷火特效::火焰& 火焰) -> Node2D& {
		auto& 火 = 放出<喷火特效>(只有类("紫菱龙喷火特效"));
		火.setup_dragon_fire(火焰);
		return dynamic_cast<Node2D&>(火);
	};
	auto 段 = [](Node2D& 火, int 第几段) { return dynamic_cast<Particles*>(火.children()[std::size_t(第几段)]); };

	// Only the sign of the direction's x matters, and zero means right. The flame has nine
	// segments, each placed by its middle, so the last one is at 118 * 8.5 / 9, about 111.4.
	Node2D &向左 = 喷({.方向 = {-3, 5}}), &向右 = 喷({.方向 = {0, 0}}), &长的 = 喷({.长度 = 260});
	EXPECT_NEAR(段(向左, 8)->world_position().x, -118 * 8.5 / 9, 0.01);
	EXPECT_NEAR(段(向右, 8)->world_position().x, 118 * 8.5 / 9, 0.01);
	EXPECT_EQ(段(向左, 4)->flight, 段(向右, 4)->flight) << "what looks the same is shared";
	EXPECT_NE(段(向左, 4)->flight, 段(长的, 4)->flight);
	EXPECT_NEAR(段(向右, 4)->flight->box.y, 22 * 0.9523, 0.01);

	// The segments are held by reference because the near one is freed while the flame still
	// burns.
	Ref<Particles> 近 = 段(向右, 0), 远 = 段(向右, 8);
	tree.step(0.1);
	EXPECT_GT(近->alive(), 0);
	EXPECT_EQ(远->alive(), 0);
	tree.step(0.2);
	EXPECT_GT(远->alive(), 0);
	tree.step(0.35);
	EXPECT_FALSE(近.alive());
	EXPECT_TRUE(远.alive());
	EXPECT_NEAR(余生(向右), 0.94 - 0.65, 2 * 一帧);
}

TEST_F(敌人特效测试, dust_follows_a_charge_until_it_ends) {
	auto& 龙 = 放上敌人(0);
	auto 跟随 = [&](Node2D* 目标) -> 方块特效& {
		auto& 尾迹 = 放出<撞击尾迹特效>(只有类("紫菱龙撞击尾迹"));
		尾迹.setup_dragon_charge_follow_trail({.目标 = 目标, .持续时间 = 0.5});
		return dynamic_cast<方块特效&>(尾迹);
	};
	auto 颗粒数 = [](方块特效& 尾迹) { return 尾迹.方块列表.size(); };

	auto &整段 = 跟随(&龙), &停下 = 跟随(&龙), &无目标 = 跟随(nullptr);
	EXPECT_TRUE(无目标.freeing());
	EXPECT_EQ(颗粒数(整段), 5);
	tree.step(0.25);
	dynamic_cast<撞击尾迹特效&>(停下).stop_following();
	const auto 停下时 = 颗粒数(停下);
	// Five grains appear at once and then five with each burst: about 12 bursts by 0.25 s and 22
	// over the full 0.5 s. The tolerance allows for one burst more or less.
	EXPECT_NEAR(停下时, 5 * 12, 5);
	龙.set_position({300, 0});
	tree.step(0.1);
	EXPECT_NEAR(整段.方块列表.back().起点.x, 300 - 24 - 10, 11) << "behind him, where he is now";
	tree.step(0.3);
	EXPECT_NEAR(颗粒数(整段), 5 * 22, 5);
	EXPECT_EQ(颗粒数(停下), 停下时);
	EXPECT_NEAR(余生(整段), 1.02 - 0.65, 2 * 一帧);

	auto& 失去目标 = 跟随(&龙);
	龙.free_now();
	tree.step(0.2);
	EXPECT_EQ(颗粒数(失去目标), 5);
}

TEST_F(敌人特效测试, rage_begins_once_and_ends_once) {
	auto& 龙 = 放上敌人(0);
	auto 光环 = [&] { return 附上特效<狂暴特效>(场景("紫菱龙精英半血"), &龙, {0, -42}); };
	auto 狂暴 = 光环();
	EXPECT_FALSE(狂暴->是否正在持续发射());
	狂暴->开始狂暴();
	EXPECT_TRUE(狂暴->是否正在持续发射());

	// The light follows the dragon to the side. If the dragon rises, the light stays on the ground.
	auto 光 = dynamic_cast<Node*>(狂暴)->child<Node2D>("持续光环");
	const Vec2 原处 = 光->world_position();
	龙.set_position(龙.position() + Vec2{80, -30});
	龙.reset_interpolation();
	// A frame of no length lets the light take its new place while the effect grows no older.
	tree.frame(0);
	EXPECT_NEAR(光->world_position().distance_to(原处 + Vec2{80, 0}), 0, 1e-6);

	狂暴->停止狂暴();
	// A rage that was stopped can't start again; the effect only fades out and frees itself.
	狂暴->开始狂暴();
	EXPECT_FALSE(狂暴->是否正在持续发射());
	EXPECT_NEAR(余生(*狂暴), 0.24, 2 * 一帧);

	auto 从未开始 = 光环();
	从未开始->停止狂暴();
	EXPECT_NEAR(余生(*从未开始), 0.24, 2 * 一帧);
}

TEST_F(敌人特效测试, holy_ground_lasts_as_long_as_it_heals) {
	auto& 骑士 = 放上敌人(0);
	auto 圣域 = [&] { return 附上特效<圣域特效>(场景("骑士守卫圣域"), &骑士, {0, -18}); };
	auto 脉冲光 = [](圣域特效* 它) { return dynamic_cast<Node*>(它)->find<Node2D>("圣域贴图层/治疗脉冲光"); };

	auto 限时 = 圣域(), 不限时 = 圣域();
	限时->播放治疗脉冲();
	EXPECT_FALSE(脉冲光(限时)->visible()) << "not yet";
	限时->开始圣域(2);
	不限时->开始圣域(0);
	EXPECT_EQ(限时->获取活动加号数量(), 1);
	限时->播放治疗脉冲();
	EXPECT_TRUE(脉冲光(限时)->visible());
	// The limit was 2 s, but the ground outlasts it and ends by itself between 2.9 and 3.1 s. A
	// limit of 0 means that it stays until somebody ends it.
	tree.step(2.9);
	EXPECT_TRUE(限时->是否正在圣域());
	EXPECT_NEAR(限时->获取活动加号数量(), 1.6 / 0.14, 1);
	tree.step(0.2);
	EXPECT_FALSE(限时->是否正在圣域()) << "nobody has ended it, so it ends by itself";
	EXPECT_NEAR(余生(*限时), 0.4, 2 * 一帧);

	tree.step(10);
	EXPECT_TRUE(不限时->是否正在圣域());
	不限时->结束圣域(true);
	EXPECT_NEAR(余生(*不限时), 0.12, 2 * 一帧);

	auto 十字 = 附上特效<十字治疗特效>(场景("骑士守卫十字治疗"), &骑士);
	十字->播放十字粒子();
	十字->播放十字粒子();
	EXPECT_EQ(dynamic_cast<方块特效*>(十字)->方块列表.size(), 6);
	EXPECT_NEAR(余生(*十字), 1.15, 2 * 一帧);
}

TEST_F(敌人特效测试, a_dash_leaves_shadows_behind) {
	auto 突击 = [&](战斗者& 谁) -> 剪影& {
		auto& 特效 = 放出<暗影突击特效>(场景("暗影刺客突击"));
		特效.开始暗影突击(谁, 0.1, 1);
		return dynamic_cast<剪影&>(特效);
	};
	auto& 刺客 = static_cast<战斗者&>(tree.add_scene("试验/战斗/木桩"));
	auto& 影 = 突击(刺客);
	EXPECT_EQ(影.残影列表.size(), 1);
	刺客.set_position({200, 0});
	tree.step(0.15);
	EXPECT_EQ(影.残影列表.size(), 5);
	EXPECT_NEAR(影.残影列表.back().位置.x, 200, 0.01);
	// The life is the dash of 0.1 s plus 0.38 s after it; 0.15 s of that have passed, so 0.33 s
	// remain.
	EXPECT_NEAR(余生(影), 0.1 + 0.38 - 0.15, 2 * 一帧);

	// This enemy has no picture to copy, so the dash leaves no shadows.
	auto& 无形的 = 放上敌人(0);
	auto& 只有粒子 = 突击(无形的);
	无形的.free_now();
	tree.step(0.1);
	EXPECT_EQ(只有粒子.残影列表.size(), 0);
	EXPECT_LT(余生(只有粒子), 0.4) << "it ends with him";
}
