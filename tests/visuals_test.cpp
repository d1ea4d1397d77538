/*
 * Checks what a fight shows on the screen: a figure captured as a flat shape, the place and
 * lifetime of spawned effects, and the reach of the warrior's strikes. The silhouette test draws
 * and compares pixels. The others describe an effect with data, pass it to the spawner together
 * with a cast's context, and examine the node that comes back. The tests step the tree by hand, so
 * fades and removals happen at known moments.
 */
#include "code/技能系统/runtime/skill_context.h"
#include "code/特效/vfx_spawner.h"
#include "code/特效/剪影.h"
#include "code/特效/技能特效.h"
#include "engine/draw/camera.h"
#include "engine/draw/material.h"
#include "engine/draw/renderer.h"
#include "engine/draw/sprite.h"
#include "tests/fighters.h"
#include "tests/on_screen.h"

using D = Value::Dict;
using L = Value::List;

class 剪影画面 : public OnScreen {
protected:
	// 一半 is the ground under green of strength 0.5: red 18 / 2 = 9, green 15 / 2 + 128 = 135, blue
	// 36 / 2 = 18. Two sprites blended one after the other would give a stronger green where they
	// overlap.
	static constexpr Pixel 地{0x12, 0x0f, 0x24, 255}, 一半{0x12 / 2, 0x0f / 2 + 128, 0x24 / 2, 255};

	// Adds a sprite 20 px wide. In the test, the red and the blue sprite overlap by half.
	static void 穿上(Node& 谁, Pixel 颜色, double x, int z = 0) {
		auto& 衣服 = 谁.make_child<Sprite>("衣服");
		衣服.picture = make_resource<Picture>(make_resource<Texture>(Image(20, 40, 颜色)));
		衣服.set_position({x, -20});
		衣服.z = z;
	}
	Resources 数据{DataFile::of_program()};
};

TEST_F(剪影画面, a_whole_figure_is_one_flat_shape_that_stays_as_it_was) {
	auto& 人物 = tree->root().make_child<敌人>("人物");
	人物.set_position({100, 200});
	穿上(人物, {0, 0, 0, 255}, -40); // the fighter's shadow
	auto& 图形 = 人物.make_child<Node2D>("graphics");
	穿上(图形, {255, 0, 0, 255}, -5);
	穿上(图形.make_child<Node2D>("上身"), {0, 0, 255, 255}, 5);
	穿上(图形, {255, 255, 255, 255}, 40, 1); // the light of the fighter's blade
	人物.图形节点 = 图形;

	auto 影 = 数据.load<PackedScene>("objects/特效/剪影")->make<剪影>();
	auto& 特效 = tree->root().add(std::move(影));
	特效.set_position({100, 200});
	ASSERT_TRUE(特效.摄下(人物));
	// Both changes come after the capture, so the shapes drawn below must come from the stored
	// picture, not from the fighter's nodes.
	图形.set_rotation(1);
	人物.free_later();
	特效.残影列表 = {{.位置 = {100, 0}, .颜色 = {0, 1, 0, 0.5f}, .消散 = {0.5, 1}, .最终比例 = 2},
	                 {.位置 = {200, 0}, .颜色 = {0, 1, 0, 0.5f}, .消散 = {0, 0.1}}};
	draw();
	// The red sprite covers -15 to 5 and the blue one -5 to 15, so the shape around 200 reaches
	// from 185 to 215. The points 160 and 240 are where the shadow and the blade's light would be
	// if they had been captured.
	for (int x : {186, 200, 213}) EXPECT_EQ(at(x, 180), 一半) << x;
	for (int x : {184, 216, 160, 240}) EXPECT_EQ(at(x, 180), 地) << x;
	EXPECT_EQ(at(200, 158), 地);

	// After 1 s, the first image is halfway through its fade. At scale 1.5 it reaches from 200 up
	// to 140, and at strength 0.25 its green is about 75. The second image had only 0.1 s to fade.
	tree->step(1);
	draw();
	EXPECT_EQ(at(300, 180), 地) << "this one has gone";
	EXPECT_GT(at(200, 142).g, 64) << "grown by half, from the feet";
	EXPECT_LT(at(200, 180).g, 80) << "and half as strong";
	EXPECT_EQ(at(200, 202), 地);
}

// --- Where effects appear

// An effect that frees itself immediately if the test says so.
class 试放特效 : public 方块特效, public 技能特效 {
public:
	bool 无可显示 = false;
	void setup_skill_vfx(const SkillVfxData& 表现, const SkillContext&) override {
		// Keeps the position as it is during setup, so that a test can tell whether the effect was
		// placed before this call.
		设置时 = {表现.阶段标识, world_position()};
		if (无可显示) free_later();
	}
	std::pair<Id, Vec2> 设置时;
	FIELDS(试放特效, 方块特效, 无可显示)
};
DEFINE_FIELDS(试放特效)

// A hero and an enemy in a battle's scene.
class 特效战场 : public 战场 {
protected:
	// The members with initialisers, such as the two fighters, are ready before this body runs,
	// but 世界 is set only here.
	特效战场() {
		tree.set_view_size({2000, 1000});
		tree.root().make_child<Camera>("镜头").set_position({1000, 0});
		tree.change_to<Node2D>();
		世界 = &tree.current_scene()->make_child<Node2D>("中心点").make_child<Node2D>("物理中心点");
		英雄.reparent(*世界);
		敌方.reparent(*世界);
		英雄.移动节点->移动速度 = 0;
	}
	SkillContext 施法(Vec2 方向 = {}) {
		战斗者* 目标[]{&敌方};
		SkillContext context(&英雄, 目标, nullptr);
		context.hit_position = {500, 50};
		context.direction = 方向;
		return context;
	}
	Node2D* 生成(D 表现, const SkillContext& context) {
		表现.set("特效场景", D{{"类", "试放特效"}});
		return 生成器.spawn_vfx(*tree.define<SkillVfxData>(std::move(表现)), context);
	}

	VfxSpawner& 生成器 = tree.root().make_child<VfxSpawner>("VfxSpawner");
	主角色& 英雄 = 放上英雄("warrior_1", 1000);
	敌人& 敌方 = 放上敌人(1300);
	Node2D* 世界;
};

TEST_F(特效战场, an_effect_stands_where_its_data_want_it) {
	const Vec2 下{0, 1}, 施法者 = 英雄.world_position(), 目标 = 敌方.world_position(), 命中{500, 50};
	const L 偏移{20, 0};
	// Facing down turns an effect by 90 degrees and the offset {20, 0} into {0, 20}. The third and
	// fourth cases separate the two: while the effect itself isn't turned, its offset turns only
	// if 偏移跟随朝向 says so. Without a direction, nothing turns.
	struct {
		D 表现;
		Vec2 方向, 位置;
		double 角度;
	} 情形[]{
	    {{{"生成位置", "施法者"}}, 下, 施法者, std::numbers::pi / 2},
	    {{{"生成位置", "目标"}, {"偏移", 偏移}}, 下, 目标 + Vec2{0, 20}, std::numbers::pi / 2},
	    {{{"偏移", 偏移}, {"旋转跟随朝向", false}, {"偏移跟随朝向", true}}, 下, 命中 + Vec2{0, 20}, 0},
	    {{{"偏移", 偏移}, {"旋转跟随朝向", false}}, 下, 命中 + Vec2{20, 0}, 0},
	    {{{"偏移", 偏移}}, {}, 命中 + Vec2{20, 0}, 0},
	    {{{"跟随目标", true}}, {}, 命中, 0},
	};
	for (auto& [表现, 方向, 位置, 角度] : 情形) {
		auto 特效 = 生成(表现, 施法(方向));
		ASSERT_TRUE(特效);
		EXPECT_EQ(特效->parent(), 世界);
		EXPECT_LT(特效->world_position().distance_to(位置), 1e-6);
		EXPECT_NEAR(特效->rotation(), 角度, 1e-6);
		EXPECT_EQ(static_cast<试放特效*>(特效)->设置时.second, 特效->world_position());
	}

	// An effect that follows its target is always placed directly on the target, whatever the direction of the cast.
	const D 跟随{{"跟随目标", true}, {"生成位置", "目标"}, {"偏移", 偏移}, {"缩放", L{2, 1}}, {"阶段标识", "一"}};
	auto 特效 = static_cast<试放特效*>(生成(跟随, 施法(下)));
	EXPECT_EQ(特效->parent(), &敌方);
	EXPECT_EQ(特效->position(), (Vec2{20, 0}));
	EXPECT_EQ(特效->scale(), (Vec2{2, 1}));
	EXPECT_EQ(特效->设置时.first, Id("一"));
	// The context is made while the enemy still lives. Once he is gone, the effect falls back to
	// the hit position, {520, 50} with its offset, and to the common parent.
	auto context = 施法();
	敌方.free_now();
	特效 = static_cast<试放特效*>(生成(跟随, context));
	EXPECT_EQ(特效->parent(), 世界);
	EXPECT_EQ(特效->position(), 命中 + Vec2(20, 0));
}

TEST_F(特效战场, nothing_comes_of_what_is_missing) {
	auto context = 施法();
	const int 之前 = Node::count();
	EXPECT_FALSE(生成器.spawn_vfx(*tree.define<SkillVfxData>({}), context));
	EXPECT_FALSE(生成器.spawn_vfx(*tree.define<SkillVfxData>({{"特效场景", D{{"类", "Node"}}}}), context));
	EXPECT_FALSE(生成({}, SkillContext()));
	EXPECT_EQ(Node::count(), 之前);
	英雄.free_now();
	EXPECT_FALSE(生成({}, context));
}

TEST_F(特效战场, a_lifetime_fades_and_frees_it_unless_it_leaves_by_itself) {
	const D 一秒{{"生命周期", 1}};
	Ref<Node2D> 短的 = 生成(一秒, 施法()), 长的 = 生成({{"生命周期", 0}}, 施法());
	// With a lifetime of 1 s, the tint is still full at 0.6 s and about half at 0.825 s, and the
	// node is gone at 1.025 s. A lifetime of 0 sets no limit.
	tree.step(0.6);
	EXPECT_EQ(短的->tint.a, 1);
	tree.step(0.225);
	EXPECT_NEAR(短的->tint.a, 0.5, 0.05);
	tree.step(0.2);
	EXPECT_FALSE(短的);
	tree.step(30);
	EXPECT_TRUE(长的);

	auto 表现 = tree.define<SkillVfxData>({{"特效场景", D{{"类", "试放特效"}, {"无可显示", true}}}});
	Ref<Node2D> 没有的 = 生成器.spawn_vfx(*表现, 施法());
	EXPECT_TRUE(没有的);
	tree.frame(0);
	EXPECT_FALSE(没有的);
}

// --- The warrior's strikes

TEST_F(特效战场, strikes_reach_as_far_as_their_skills_on_the_side_where_he_looks) {
	struct {
		std::string 名称;
		double 从, 到; // expected range in front of the hero, in px
		bool 在人物之下;
	} 情形[]{{"断首突进", -45, 245, true},
	         {"旋风斩", -150, 150, true},
	         {"破甲重击", 72, 180, false},
	         {"裂地斩", 18, 468, true},
	         {"飓风横扫", 4, 310, false}};
	const Vec2 此处 = 英雄.world_position();
	for (double 朝向 : {1, -1})
		for (auto& [名称, 从, 到, 在人物之下] : 情形) {
			SCOPED_TRACE(名称 + (朝向 < 0 ? " to the left" : ""));
			英雄.移动节点->设置朝向符号(朝向);
			auto context = 施法({朝向, 0});
			context.hit_position = 此处 + Vec2{200 * 朝向, 0};
			Random 之前 = tree.random();
			Ref<Node2D> 特效 =
			    生成器.spawn_vfx(*tree.resources().load<SkillVfxData>(Id("objects/技能/表现/" + 名称)), context);
			ASSERT_TRUE(特效);
			// Both sides draw from copies, so the comparison itself doesn't advance the tree's
			// random numbers.
			EXPECT_EQ(之前.bits(), Random(tree.random()).bits()) << "a fight goes the same without it";
			EXPECT_EQ(特效->index() < 英雄.index(), 在人物之下);
			EXPECT_TRUE(在人物之下 ? 特效->z == 0 : 特效->z > 0 && 特效->z < 60);

			std::optional<Rect> 范围;
			for (int i = 0; i < 30; i++) {
				tree.step(1.0 / 60);
				for (auto& 画出的 : tree.renderer().drawn())
					if (画出的.node == 特效) 范围 = 范围 ? 范围->merged(画出的.area) : 画出的.area;
			}
			ASSERT_TRUE(范围);
			// Distances count forwards from the hero. When he looks left, the two ends change
			// places: with him at 1000, an area from 755 to 1045 gives 245 and -45, hence the min
			// and max below.
			const double 左 = (范围->position.x - 此处.x) * 朝向, 右 = (范围->end().x - 此处.x) * 朝向;
			EXPECT_NEAR(std::min(左, 右), 从, 20);
			EXPECT_NEAR(std::max(左, 右), 到, 20);
			tree.step(2);
			EXPECT_FALSE(特效) << "it leaves by itself";
		}
}

TEST_F(特效战场, a_rush_that_goes_nowhere_leaves_nothing_and_a_second_strike_tears_more_open) {
	auto 显示 = [&](Id 路径, const SkillContext& context) {
		Ref<Node2D> 特效 = 生成器.spawn_vfx(*tree.resources().load<SkillVfxData>(路径), context);
		tree.step(0.6);
		return 特效;
	};
	auto context = 施法();
	context.effect_data.rush_to_target = 位移轨迹{英雄.world_position(), 英雄.world_position() + Vec2{1, 0}, {1, 0}};
	EXPECT_FALSE(显示("objects/技能/表现/断首突进", context));

	// Averages the height of the effect's blocks. The effect must still exist after the 0.6 s that
	// 显示 lets pass.
	auto 宽度 = [&] {
		auto 特效 = 显示("objects/技能/表现/裂地斩", context);
		double 总和 = 0;
		for (auto& 块 : static_cast<方块特效&>(*特效).方块列表) 总和 += 块.大小.y;
		return 总和 / double(static_cast<方块特效&>(*特效).方块列表.size());
	};
	const double 第一击 = 宽度();
	context.effect_data.second_strike = true;
	EXPECT_GT(宽度(), 第一击 * 1.3);
}
