/*
 * Tests the effects that accompany the skill cores: how large they are, where they stand, how they
 * fade and when they are freed. Most tests spawn an effect for a hero at x = 0 and an enemy at x =
 * 300, step time and measure it. Some effects come from the game's data, others are built from a
 * class name and a few settings. An effect told to end fades for a set time, and being told again
 * must not start that time anew. The last test draws a shape and examines the pixels themselves.
 */
#include "code/技能系统/core_data.h"
#include "code/特效/vfx_spawner.h"
#include "code/特效/像素画笔.h"
#include "code/特效/剪影.h"
#include "code/特效/核心特效.h"
#include "engine/draw/camera.h"
#include "engine/draw/particles.h"
#include "engine/draw/renderer.h"
#include "engine/draw/sprite.h"
#include "tests/on_screen.h"
#include "tests/skills.h"

// A hero at x = 0 and an enemy in front of him, in a view that shows both.
class 核心特效测试 : public 效果战场 {
protected:
	核心特效测试() {
		tree.set_view_size({2000, 1000});
		tree.root().make_child<Camera>("镜头");
	}
	Node2D* 放出(const SkillVfxData& 表现, const SkillContext& context) { return 生成器.spawn_vfx(表现, context); }
	Node2D* 放出(const char* 表现, const SkillContext& context) {
		return 放出(*tree.resources().load<SkillVfxData>(Id(std::string("objects/技能/表现/") + 表现)), context);
	}
	// Makes an effect of this class with the class's default values.
	Node2D* 放出类(const char* 类, D 表现, const SkillContext& context, D 设置 = {}) {
		设置.set("类", 类);
		表现.set("特效场景", 设置);
		if (!表现.find("生命周期")) 表现.set("生命周期", 0);
		表现.set("旋转跟随朝向", false);
		return 放出(*tree.define<SkillVfxData>(std::move(表现)), context);
	}
	// Joins the areas drawn by this node itself; what its children draw isn't counted. If it drew
	// nothing, the result is empty.
	Rect 画出的范围(const Node2D& 特效) {
		std::optional<Rect> 范围;
		for (auto& 画出的 : tree.renderer().drawn())
			if (画出的.node == &特效) 范围 = 范围 ? 范围->merged(画出的.area) : 画出的.area;
		return 范围.value_or(Rect{});
	}
	// Returns the seconds until the effect is freed, exact to one frame.
	double 余生(Ref<Node2D> 它) {
		// The limit of 1000 frames turns an effect that never ends into a failed comparison
		// instead of an endless loop.
		int 帧 = 0;
		for (; 它.alive() && 帧 < 1000; 帧++) tree.step(Tree::fixed_step);
		return 帧 * Tree::fixed_step;
	}
	static constexpr double 两帧 = Tree::fixed_step * 2.01;

	敌人& 敌方 = 放(300);
	VfxSpawner 生成器;
};

TEST_F(核心特效测试, what_hurts_all_around_looks_as_wide_as_it_hurts) {
	const struct {
		const char *表现, *核心, *参数;
		double 参考半径; // the radius at which the effect has its normal size; a core with a larger radius enlarges it
	} 情形[]{{"风暴风眼", "风暴核心", "storm_radius", 78},
	         {"风暴脉冲", "风暴核心", "storm_radius", 78},
	         {"风暴爆发", "风暴核心", "storm_radius", 78},
	         {"不屈震荡", "不屈核心", "shockwave_radius", 72}};
	for (auto& [名称, 核心, 参数, 参考半径] : 情形) {
		SCOPED_TRACE(名称);
		auto 数据 = tree.resources().load<CoreData>(Id(std::string("objects/技能/核心/") + 核心));
		const double 半径 = 数据->获取等级配置(1)->参数.at(Id(std::string_view(参数)));
		Ref<Node2D> 特效 = 放出(名称, 瞄准({&敌方}));
		// The effect is drawn for the reference radius, so a core with radius 117 would enlarge
		// one made for 78 by 1.5.
		特效->set_scale(特效->scale() * (半径 / 参考半径));
		EXPECT_LT(特效->index(), 英雄.index()) << "fighters stand on it";
		Rect 最大;
		for (int i = 0; i < 30 && 特效; i++) {
			tree.step(Tree::fixed_step);
			// The effect may be freed during the step, so it is checked again. Frames in which it
			// is almost transparent don't count towards its visible size.
			const Rect 范围 = 特效 && 特效->tint.a > 0.1f ? 画出的范围(*特效) : Rect{};
			if (!范围.empty()) 最大 = 最大.empty() ? 范围 : 最大.merged(范围);
		}
		EXPECT_NEAR(最大.size.x, 2 * 半径, 20);
		// The effect lies flat on the ground: as wide as the whole circle, but less than half as
		// high.
		EXPECT_LT(最大.size.y, 半径);
		if (特效) 特效->free_now();
	}
}

TEST_F(核心特效测试, a_stage_plays_what_its_name_says) {
	const struct {
		const char* 阶段;
		Vec2 起始, 最终;
	} 情形[]{{"短促战吼", {3, 2}, {3, 2}},
	         {"触发追击", {3, 2}, {3, 2}},
	         {"印记转移", {0.25, 0.25}, {1, 1}},
	         {"脉冲", {0.2, 0.2}, {1, 1}},
	         {"破盾", {0.35, 0.35}, {1.25, 1.25}},
	         {"抗打断", {0.55, 0.55}, {1, 1}},
	         {"自然结束", {1.2, 1.2}, {0.25, 0.25}},
	         {"没有的阶段", {0.55, 0.55}, {1, 1}},
	         {"持续印记", {0.55, 0.55}, {0.55, 0.55}},
	         {"持续风眼", {3, 2}, {3, 2}},
	         {"持续屏障", {0.75, 1.05}, {0.75, 1.05}}};
	for (auto& [阶段, 起始, 最终] : 情形) {
		SCOPED_TRACE(阶段);
		// A copy of the generator. If the effect took any random number from the tree, the two
		// would give different bits at the end.
		Random 之前 = tree.random();
		Ref<Node2D> 特效 = 放出类("核心阶段特效", {{"阶段标识", 阶段}, {"缩放", L{3, 2}}}, 瞄准({&敌方}));
		EXPECT_EQ(特效->scale(), 起始);
		特效->set_scale(特效->scale() * 2); // as some cores do after they have created the effect
		tree.step(0.1);
		EXPECT_FALSE(画出的范围(*特效).empty());
		tree.step(0.35);
		const bool 持续 = std::string_view(阶段).starts_with("持续");
		EXPECT_EQ(特效->tint.a, 持续 ? 1 : 0);
		// A stage that keeps its size keeps the doubling as well: 持续屏障 ends at (1.5, 2.1). A stage
		// that changes its size ends at its own fixed scale, so 脉冲 still ends at 1.
		EXPECT_LT(特效->scale().distance_to(起始 == 最终 ? 最终 * 2 : 最终), 1e-6);

		auto& 核心的 = dynamic_cast<核心特效&>(*特效);
		核心的.结束核心特效();
		tree.step(0.1);
		核心的.结束核心特效();
		// The fade takes 0.16 s in all. 0.1 s have passed since the first call, and the second
		// must not add to the 0.06 s that are left.
		EXPECT_NEAR(余生(特效), 0.06, 两帧);
		EXPECT_EQ(tree.random().bits(), 之前.bits()) << "a fight goes the same without it";
	}
}

TEST_F(核心特效测试, the_mark_hangs_over_the_head_of_the_prey) {
	auto 标记 = [&](const SkillContext& context) {
		return 放出类("猎杀核心头顶标记", {{"生成位置", "目标"}, {"跟随目标", true}}, context);
	};
	EXPECT_TRUE(标记(瞄准())->freeing()) << "nobody is marked";

	敌方.set_scale({2, 2});
	auto 无图的 = 标记(瞄准({&敌方}));
	EXPECT_EQ(无图的->parent(), &敌方);
	// Without a picture the fighter counts as 24 high, and the mark hangs 17 above that.
	EXPECT_EQ(无图的->position(), Vec2(0, -24 - 17));
	EXPECT_EQ(无图的->scale(), Vec2(1, 1)) << "as large on everybody";

	auto 穿上 = [&](Vec2 大小, double y) {
		auto& 精灵 = 敌方.图形节点->make_child<Sprite>("身");
		精灵.picture = make_resource<Picture>(make_resource<Texture>(Image(int(大小.x), int(大小.y), Pixel{})));
		精灵.set_scale({0.5, 0.5});
		精灵.set_position({0, y});
	};
	穿上({64, 64}, -16);
	穿上({20, 20}, -60); // a small part, like a feather on a hat, doesn't count for the fighter's height
	Ref<Node2D> 有图的 = 标记(瞄准({&敌方}));
	// The large picture is 64 high at half scale, so 32, and centred at -16; its top is at -32.
	// The small one would reach up to -65 if it counted.
	EXPECT_EQ(有图的->position(), Vec2(0, -32 - 17));
	dynamic_cast<核心特效&>(*有图的).结束核心特效();
	EXPECT_NEAR(余生(有图的), 0.16, 两帧);
	Ref<Node2D> 还在 = 标记(瞄准({&敌方}));
	敌方.free_now();
	// The mark is a child of the enemy and is freed with him.
	EXPECT_FALSE(还在);
}

TEST_F(核心特效测试, a_hunt_leaves_its_hunter_behind_all_along_the_way) {
	auto context = 瞄准({&敌方});
	auto 残影 = [&](const SkillContext& context) {
		return dynamic_cast<剪影*>(放出类("猎杀核心残影特效", {}, context));
	};
	auto 照原路 = 残影(context);
	ASSERT_EQ(照原路->残影列表.size(), 12);
	EXPECT_EQ(照原路->残影列表.back().位置.x, 300) << "without a record from the cast to the hit";

	// With a record of the rush, the images run from its start to its end, here from 20 to 120,
	// and no longer to the enemy at 300.
	context.effect_data.hunt_core_rush = {.start_position = {20, 0}, .end_position = {120, 0}, .direction = {1, 0}};
	auto 特效 = 残影(context);
	auto &头 = 特效->残影列表.front(), &尾 = 特效->残影列表.back();
	EXPECT_EQ(特效->to_world(头.位置), Vec2(20, 0));
	EXPECT_EQ(特效->to_world(尾.位置), Vec2(120, 0));
	EXPECT_LT(头.颜色.r, 尾.颜色.r);
	EXPECT_LT(头.颜色.a, 尾.颜色.a);
	// The last image begins to vanish after 0.198 s, and the whole effect is gone 0.4 s later.
	EXPECT_NEAR(尾.消散.开始, 0.198, 1e-9);
	EXPECT_NEAR(余生(*特效), 0.598, 两帧);

	// A rush of a single unit is too short to leave a trail.
	context.effect_data.hunt_core_rush->end_position = {21, 0};
	EXPECT_TRUE(残影(context)->freeing());
}

TEST_F(核心特效测试, a_shield_is_seen_until_it_ends) {
	auto 屏障 = 放出类("不屈核心屏障特效", {}, 瞄准(), {{"光点数量", 3}});
	auto 容器 = 屏障->child<Node2D>("环绕容器");
	ASSERT_EQ(容器->children().size(), 3);
	tree.step(1);
	auto 光点 = [&](int i) { return 容器->child<Particles>(Id("光点" + std::to_string(i))); };
	EXPECT_GT(光点(0)->alive(), 0);
	// Three lights on a circle of radius 46 are 120 degrees apart, which puts neighbours 46 times
	// the root of 3 from each other, about 79.7.
	EXPECT_NEAR((光点(1)->position() - 光点(0)->position()).length(), 46 * std::sqrt(3), 1e-6);
	auto& 核心的 = dynamic_cast<核心特效&>(*屏障);
	核心的.结束核心特效();
	EXPECT_FALSE(光点(0)->emitting());
	tree.step(0.3);
	核心的.结束核心特效();
	EXPECT_NEAR(余生(*屏障), 0.35, 两帧);
}

TEST_F(核心特效测试, power_gathers_until_it_strikes) {
	auto 发射的 = [&](Node2D& 特效) {
		std::string 名称;
		// The cast relies on these effects having only particle nodes as children.
		for (Node* 节点 : 特效.children())
			if (static_cast<Particles*>(节点)->visible()) 名称 += 节点->name().str() + " ";
		return 名称;
	};
	auto 放 = [&](const char* 阶段) {
		return 放出类("破阵核心风暴特效", {{"阶段标识", 阶段}, {"缩放", L{1.5, 1.5}}}, 瞄准({&敌方}));
	};
	auto 蓄势 = 放("持续屏障"), 首震 = 放("震荡"), 终爆 = 放("最终爆发");
	EXPECT_EQ(发射的(*蓄势), "环绕风暴 风暴核心 ");
	EXPECT_EQ(发射的(*首震), "风暴核心 爆发颗粒 ");
	EXPECT_EQ(发射的(*终爆), "风暴核心 爆发颗粒 碎石颗粒 ");
	tree.step(0.3);
	// Both began at 1.5. The first shock grows by 15 percent to 1.725, the final burst by 35
	// percent to 2.025.
	EXPECT_NEAR(首震->scale().x, 1.725, 1e-6);
	EXPECT_NEAR(终爆->scale().x, 2.025, 1e-6);
	EXPECT_NEAR(终爆->rotation(), 0.12, 1e-6);
	EXPECT_EQ(蓄势->tint.a, 1);
	dynamic_cast<核心特效&>(*蓄势).结束核心特效();
	EXPECT_NEAR(余生(*蓄势), 0.36, 两帧);
	EXPECT_TRUE(首震->in_tree()) << "its lifetime frees it";
}

// --- Whole pixels

namespace {
class 画笔试验 : public Node2D {
public:
	void draw(Canvas& canvas) override {
		像素画笔 笔(canvas, *this, 0.5);
		const Vec2 环[]{{-20, -20}, {20, -20}, {20, 20}, {-20, 20}, {-20, -20}};
		// Half-transparent on purpose: where the line overlapped itself, a second coat would be
		// brighter and so be noticed.
		笔.线(环, {.颜色 = {1, 1, 1, 0.5f}, .宽度 = 8});
		// Shrinks the square from 40 units to 0.4, less than one cell of the grid, yet it must
		// still fill a cell.
		笔.面(环, Transform::from({}, 0, {0.01, 0.01}), {1, 0, 0, 1});
	}
};
}

TEST_F(OnScreen, a_turned_and_stretched_shape_still_consists_of_whole_pixels) {
	auto& 试验 = tree->root().make_child<画笔试验>("试验");
	试验.set_position({180, 390});
	试验.set_scale({2.3, 1.9});
	试验.set_rotation(0.4);
	draw();
	const Pixel 地 = at(0, 0), 角 = at(180, 390);
	int 画了 = 0;
	// Walks over cells of 3 by 3 screen pixels. The inner loop compares the other eight pixels
	// with the first: i % 3 is the column and i / 3 the row.
	for (int y = 300; y < 480; y += 3)
		for (int x = 90; x < 270; x += 3) {
			const Pixel 这格 = at(x, y);
			for (int i = 1; i < 9; i++) EXPECT_EQ(at(x + i % 3, y + i / 3), 这格);
			if (这格 == 地) continue;
			画了++;
			// One coat of half-transparent white lies midway between the ground and 255. On black
			// that is about 128, while two coats would give about 191. The red cell in the middle
			// is left out.
			if (!(这格 == 角)) EXPECT_NEAR(这格.r, (255 + 地.r) / 2, 1) << "none is painted twice";
		}
	EXPECT_EQ(角.r, 255) << "the smallest shape is a pixel";
	// Makes sure that the loop has met painted cells at all, since an empty picture would pass the
	// checks inside it.
	EXPECT_GT(画了, 100);
}
