/*
 * Tests how a battle looks: the drawing order of fighters, the mask that fades them behind the
 * foreground, the cut distant layers, the window for a hero outside the screen, filters and
 * flames. The tests build a small tree or load a scene, change positions, groups or settings, and
 * compare the state of the nodes, often after a step. The two fixtures based on OnScreen compare
 * drawn pixels instead. Fixture members are initialised in the order of declaration, so the tree
 * stands before the nodes found in it.
 */
#include "code/战场/人物绘制顺序.h"
#include "code/战场/前景遮挡管理器.h"
#include "code/战场/后排视野镜.h"
#include "code/战场/屏幕滤镜.h"
#include "code/战场/篝火火焰粒子.h"
#include "code/战斗/主角色.h"
#include "code/核心/game.h"
#include "code/武器/arrow_projectile.h"
#include "engine/draw/camera.h"
#include "engine/draw/material.h"
#include "engine/draw/shapes.h"
#include "engine/draw/sprite.h"
#include "engine/ui/picture_box.h"
#include "tests/kit.h"
#include "tests/on_screen.h"

namespace {

// --- The order in which fighters are drawn

class 绘制顺序测试 : public testing::Test {
protected:
	// The name is the whole part of the starting x, so the expected strings read as positions.
	MovingBody& 放上(Id 组, double x) {
		auto& 身体 = 世界.make_child<MovingBody>(Id(std::to_string(int(x))));
		身体.set_position({x, 0});
		身体.join_group(组);
		return 身体;
	}
	std::string 顺序() const {
		std::string 名字;
		for (Node* 节点 : 世界.children()) 名字 += (名字.empty() ? "" : " ") + 节点->name().str();
		return 名字;
	}
	Tree tree;
	Node2D& 世界 = tree.root().make_child<Node2D>("世界");
	人物绘制顺序 绘制顺序;
};

// With heroes at 0 and 100, the enemies from 300 to 90 in the expected string are 200, 100, 100,
// 50 and 10 away. Equal ones stay in the order they were added. 箭 is in neither group and goes
// below everybody.
TEST_F(绘制顺序测试, nearest_to_a_living_hero_is_on_top) {
	auto& 甲 = 放上("主角色", 0);
	放上("敌人", 90);
	放上("敌人", 300);
	auto& 乙 = 放上("主角色", 100);
	放上("敌人", 50);
	放上("敌人", 200);
	放上("敌人", -100); // as far from the nearest hero as the enemy at 200
	世界.make_child<Node2D>("箭");
	绘制顺序.更新(世界);
	EXPECT_EQ(顺序(), "箭 300 200 -100 50 90 0 100");

	// This is an index among the siblings, not a position. The distances are unchanged, so the
	// update must restore the old order.
	世界.child("90")->move_to(0);
	绘制顺序.更新(世界);
	EXPECT_EQ(顺序(), "箭 300 200 -100 50 90 0 100") << "somebody else has moved one of them";

	世界.child("200")->join_group("站在同伴前");
	绘制顺序.更新(世界);
	EXPECT_EQ(顺序(), "箭 300 -100 50 90 200 0 100") << "a boss is seen among his fellows";
	世界.child("200")->leave_group("站在同伴前");
	绘制顺序.更新(世界);

	甲.leave_group("主角色"), 乙.leave_group("主角色");
	世界.child("300")->move_to(-1);
	绘制顺序.更新(世界);
	EXPECT_EQ(顺序(), "箭 200 -100 50 90 0 100 300") << "without a hero it stays as it is";
}

// Distances to the hero count as equal if they differ very little. Here each enemy is equal to the next one in the row,
// but the first isn't equal to the last.
TEST_F(绘制顺序测试, nearly_equal_distances_are_put_in_some_order) {
	放上("主角色", 0);
	// 37 and 100 have no common factor, so i * 37 % 100 takes each value from 0 to 99 once, in
	// mixed order. Neighbours differ by 0.000007, the first and last by 0.000693. Such an equality
	// isn't transitive, so the test only asks that nobody is lost and the hero is on top.
	for (int i = 0; i < 100; i++) 放上("敌人", 1).set_position({1 + i * 37 % 100 * 0.7e-5, 0});
	绘制顺序.更新(世界);
	EXPECT_EQ(世界.children().size(), 101u);
	EXPECT_EQ(世界.children().back()->name(), Id("0"));
}

// --- Fighters behind the foreground

class 前景遮挡测试 : public testing::Test {
protected:
	static Res<Material> 材质(Node& 角色, const char* 部分) { return 角色.find<CanvasNode>(部分)->material; }
	TestTree tree;
	Node& 场景 = tree.add_scene("试验/战场/前景遮挡");
	Node &战士 = *场景.find("人物/战士"), &木桩 = *场景.find("人物/丙"), &飞行者 = *场景.find("人物/丁");
	Node& 前景 = *场景.find("前景层");
	Node& 镜像根 = *场景.find("人物/前景遮挡管理器/遮罩镜像");
};

TEST_F(前景遮挡测试, is_worn_by_all_who_walk_on_the_ground) {
	const auto 遮挡 = 材质(战士, "graphics/身体");
	ASSERT_TRUE(遮挡);
	EXPECT_EQ(材质(战士, "graphics/披风"), 遮挡);
	EXPECT_EQ(材质(木桩, "graphics/身"), 遮挡);
	EXPECT_FALSE(材质(飞行者, "graphics/身"));
	EXPECT_FALSE(战士.first("刃") && static_cast<CanvasNode*>(战士.first("刃"))->material) << "a weapon wears none";

	Node& 头盔节点 = *战士.find("graphics/头盔节点");
	auto& 头盔 = 头盔节点.make_child<Node2D>("头盔");
	// There is no step between adding and checking: the material has to be put on as the sprite is
	// added.
	EXPECT_EQ(头盔.make_child<Sprite>("图").material, 遮挡) << "put on in a fight";
	LogCapture 日志;
	auto 发光 = std::make_unique<Sprite>();
	const auto 自带材质 = 发光->material = make_resource<Material>();
	EXPECT_EQ(头盔节点.add(std::move(发光)).material, 自带材质);
	EXPECT_TRUE(日志.has(LogLevel::Warning, "人物可视节点已有材质"));

	auto 后来 = tree.resources().load<PackedScene>("试验/战斗/木桩")->make();
	// He enters without his graphics and a step passes before they follow, yet they must still get
	// the material.
	auto 图形 = 后来->child("graphics")->detach();
	Node& 迟到 = 场景.child("人物")->add(std::move(后来));
	tree.step(0.05);
	迟到.add(std::move(图形));
	tree.step(0.05);
	EXPECT_EQ(材质(迟到, "graphics/身"), 遮挡);
}

TEST_F(前景遮挡测试, each_foreground_sprite_has_a_copy_in_the_mask) {
	ASSERT_EQ(镜像根.children().size(), 2u);
	auto& 叶 = 前景.make_child<Sprite>("新叶");
	ASSERT_EQ(镜像根.children().size(), 3u);
	auto& 镜像 = *镜像根.child<Sprite>("遮罩_新叶");
	叶.set_position({30, 40});
	叶.frame_index = 2;
	tree.step(0.02);
	EXPECT_EQ(镜像.world_position(), (Vec2{30, 40}));
	EXPECT_EQ(镜像.frame_index, 2);
	EXPECT_EQ(镜像.visibility_bits, 1u << 19);
	EXPECT_EQ(叶.visibility_bits, 1u << 19 | 1u);
	static_cast<Node2D&>(前景).set_visible(false);
	EXPECT_FALSE(镜像.visible());
	镜像.free_now();
	static_cast<Node2D&>(前景).set_visible(true);
	tree.step(0.05);
	EXPECT_TRUE(镜像根.child("遮罩_新叶")) << "somebody else has freed it";
	// Held in a variable, the leaf lives on outside the tree. Leaving is enough to remove its
	// copy.
	auto 拿走 = 叶.detach();
	tree.step(0.05);
	EXPECT_EQ(镜像根.children().size(), 2u);
}

TEST_F(前景遮挡测试, the_mask_is_only_drawn_where_somebody_may_be_hidden) {
	auto& 遮罩 = *场景.first<View>();
	tree.step(0.05);
	EXPECT_EQ(遮罩.refresh, Refresh::Always);
	// With the leaves far away nobody can be hidden. The mask is then no longer redrawn, and the
	// material gives up its shader so that the outdated mask has no effect.
	for (Node* 叶 : 前景.children()) static_cast<Node2D*>(叶)->set_position({1000, 700});
	tree.step(0.05);
	EXPECT_EQ(遮罩.refresh, Refresh::Never);
	EXPECT_FALSE(材质(战士, "graphics/身体")->shader) << "an old mask hides nobody";
	tree.set_view_size({400.5, 1});
	EXPECT_EQ(遮罩.size(), (Vec2{400, 2}));
}

// A red fighter, far from where the camera began. A blue leaf in the foreground covers his left half.
class 前景遮挡画面 : public OnScreen {};

TEST_F(前景遮挡画面, fighters_fade_exactly_where_decor_covers_them) {
	Resources 数据(DataFile::of_program());
	Node& 根 = tree->root();
	auto& 镜头 = 根.make_child<Camera>("镜头");
	镜头.set_position({1000, 0});
	// Bits 0 to 18. Copies in the mask have only bit 19, so this camera doesn't show them on the
	// screen.
	镜头.sees = (1 << 19) - 1;
	auto 方块 = [](Node& 父节点, Color 颜色) -> Polygon& {
		auto& 新的 = 父节点.make_child<Polygon>("块");
		新的.points = {{-20, -20}, {20, -20}, {20, 20}, {-20, 20}};
		新的.color = 颜色;
		return 新的;
	};
	auto& 前景 = 根.make_child<Parallax>("前景");
	前景.scroll = {1.5, 1};
	// With a scroll of 1.5 and the camera at 1000, the layer is shifted by -500 and 1480 appears
	// at 980. The leaf covers 960 to 1000, and a fighter reaches from 980 to 1020.
	方块(前景, Color::hex(0x0000ff)).set_position({1480, 0});
	auto& 叶 = 前景.make_child<Sprite>("叶"); // the mask contains a copy of this leaf
	叶.picture = make_resource<Picture>(make_resource<Texture>(Image(40, 40, {0, 0, 255, 255})));
	叶.set_position({1480, 100});
	auto& 世界 = 根.make_child<Node2D>("世界");
	for (double y : {0, 100}) {
		auto& 人物 = 世界.make_child<MovingBody>("人物");
		人物.join_group("主角色");
		人物.set_position({1000, y});
		方块(人物.make_child<Node2D>("graphics"), Color::hex(0xff0000));
	}
	auto 管理器 = std::make_unique<前景遮挡管理器>();
	管理器->前景层 = 前景;
	管理器->世界节点 = 世界;
	管理器->遮罩视口 = 管理器->make_child<View>("遮罩视口");
	管理器->遮罩镜像根节点 = 管理器->make_child<Node2D>("镜像");
	管理器->人物遮挡材质 = make_resource<Material>(数据.load<Shader>("着色/前景遮挡"));
	根.add(std::move(管理器));
	draw();
	draw();
	// World x 1000 is column 180, and world y 0 is row 390. A fighter fills columns 160 to 200 and
	// a leaf 140 to 180, so 178 is just covered and 181 just free. Row 390 tests the polygon, row
	// 490 the sprite.
	for (int y : {390, 490}) {
		EXPECT_GT(at(190, y).r, 250);
		EXPECT_GT(at(181, y).r, 250);
		EXPECT_LT(at(178, y).r, 100);
		EXPECT_GT(at(178, y).b, 150);
		EXPECT_EQ(at(155, y).b, 255) << "the leaf beside him";
	}
}

// Distant layers are cut off where nearer ones hide them. This must never be visible, wherever the camera is.
class 远景画面 : public OnScreen {};

TEST_F(远景画面, nothing_is_cut_off_that_could_be_seen) {
	Resources 数据(DataFile::of_program());
	ASSERT_TRUE(add_pictures(数据));
	auto& 镜头 = tree->root().make_child<Camera>("镜头");
	镜头.zoom = {2 / 3.0, 2 / 3.0};
	for (Id 名称 : {Id("白天"), Id("傍晚")}) {
		auto& 世界 = tree->root().make_child<Node2D>("世界");
		Node& 远景 = 世界.add(数据.load<PackedScene>(Id("objects/战场/远景/" + 名称.str()))->make());
		世界.add(数据.load<PackedScene>("objects/战场/背景板")->make());
		std::vector<Image> 画面;
		auto 走一遍 = [&] {
			for (double x : {100, 370, 810}) {
				镜头.set_position({x, 309});
				draw();
				画面.push_back(picture);
			}
		};
		走一遍();
		// Without a region the sprites are drawn whole. Pictures 3 to 5 repeat the camera
		// positions of 0 to 2 uncut, and must match them.
		远景.each([](Node& 节点) {
			if (auto 精灵 = dynamic_cast<Sprite*>(&节点)) 精灵->region.reset();
		});
		走一遍();
		for (std::size_t i = 0; i < 3; i++) EXPECT_TRUE(画面[i] == 画面[i + 3]) << 名称.str() << i;
		世界.free_now();
	}
}

// --- The window that shows a hero outside the screen

class 后排视野镜测试 : public testing::Test {
protected:
	后排视野镜测试() {
		for (Node* 角色 : tree.group("主角色")) 角色->set_branch_enabled(false);
		镜头.zoom = {1, 1};
		站到(100);
		tree.step(0.3);
	}
	// Places the ranger so that the left edge of her box, which is 60 px wide, is this far from the left edge of the
	// screen.
	void 站到(double 左缘) {
		// Half the screen is 180 px and half the box 30. For -9 the centre is 159 px left of the
		// camera, so the box begins at 189, which is 9 px outside.
		游侠.set_position({镜头.position().x - 180 + 左缘 + 30, 444});
		tree.step(Tree::fixed_step);
	}
	int 镜像数(const char* 根) const { return int(视野镜.find("镜框/观察视口/" + std::string(根))->children().size()); }

	TestTree tree;
	Game& 游戏 = tree.root().make_child<Game>("Game");
	Node& 场景 = tree.add_scene("试验/战场/后排视野镜");
	后排视野镜& 视野镜 = *场景.first<后排视野镜>();
	Camera& 镜头 = *视野镜.主相机;
	主角色& 游侠 = *场景.find<主角色>("人物/游侠");
	Control& 镜框 = *视野镜.镜框;
};

TEST_F(后排视野镜测试, opens_when_she_leaves_the_screen_and_closes_when_she_is_well_inside) {
	// Opening and closing have different limits, so -8 occurs with both results: more than 8 px
	// must be outside to open the window, and at least 8 px inside to close it. At 340 the box
	// ends at 400 on a screen 360 px wide, so she leaves on the right.
	for (auto [左缘, 打开] : std::initializer_list<std::pair<double, bool>>{
	         {0, false}, {-8, false}, {-9, true}, {-8, true}, {7, true}, {8, false}, {-8, false}, {340, true}}) {
		站到(左缘);
		tree.step(0.3);
		EXPECT_EQ(镜框.visible(), 打开) << 左缘;
		EXPECT_EQ(视野镜.观察视口->refresh, 打开 ? Refresh::Always : Refresh::Never) << 左缘;
	}
}

TEST_F(后排视野镜测试, panels_can_hide_her_too) {
	auto& 面板 = 场景.make_child<Layer>("界面").make_child<Control>("面板");
	面板.set_rect({{0, (镜头.world_to_screen() * Vec2{0, 444 - 60}).y}, {100, 20}});
	视野镜.主视野遮挡区域 = {面板};
	// The panel ends at 100, where the box begins, so they only touch. At 99 an overlap of 1 px is
	// enough, without the 8 px allowed at the screen's edge.
	站到(100);
	EXPECT_FALSE(镜框.visible());
	站到(99);
	EXPECT_TRUE(镜框.visible());
	面板.set_visible(false);
	tree.step(0.3);
	EXPECT_FALSE(镜框.visible());
}

TEST_F(后排视野镜测试, moves_in_real_time_and_in_a_pause) {
	站到(-100);
	tree.step(0.3);
	for (bool 暂停 : {false, true}) {
		tree.set_speed(1.5);
		tree.pause(暂停);
		站到(100);
		// At speed 1.5 this would be 0.27 s of game time, and the window would be closed already,
		// as it is after 0.23 s of real time.
		tree.step(0.18);
		EXPECT_TRUE(镜框.visible());
		tree.step(0.05);
		EXPECT_FALSE(镜框.visible());
		站到(-100);
		tree.step(0.3);
		EXPECT_EQ(镜框.scale(), (Vec2{1, 1}));
	}
}

TEST_F(后排视野镜测试, shows_her_and_arrows_as_they_are) {
	auto& 身体 = *游侠.find<Sprite>("graphics/身体");
	身体.material = make_resource<Material>(视野镜.主视野遮挡着色器);
	身体.tint = {1, 0.5, 1, 1};
	游侠.tint.a = 0.5;
	auto 箭 = std::make_unique<ArrowProjectile>();
	箭->make_child<Node2D>("graphics").make_child<Sprite>("杆");
	auto& 飞箭 = 场景.child("人物")->add(std::move(箭));
	EXPECT_EQ(镜像数("箭矢镜像"), 0) << "copies would pile up while it is closed";
	站到(-100);
	飞箭.set_position(游侠.position() + Vec2{50, -54});
	tree.step(0.02);

	auto& 镜像 = *视野镜.find<Sprite>("镜框/观察视口/人物镜像/动作镜像_身体");
	EXPECT_EQ(镜像.picture, 身体.picture);
	EXPECT_FALSE(镜像.material) << "that belongs to the screen";
	// The copy isn't a child of the ranger, so her transparency of 0.5 has to be multiplied into
	// its tint.
	EXPECT_EQ(镜像.tint, (Color{1, 0.5, 1, 0.5}));
	EXPECT_EQ(镜像.scale(), 身体.scale() * 3);
	EXPECT_EQ(镜像数("箭矢镜像"), 1);
	const Vec2 箭位置 = 视野镜.find<Sprite>("镜框/观察视口/箭矢镜像/动作镜像_杆")->position();
	EXPECT_NEAR(箭位置.x, 50 - 2 * 3, 1e-6);
	EXPECT_NEAR(箭位置.y, 0, 1e-6);

	// The arrow is kept, but outside the tree. Its copy must go, and come back as soon as the
	// arrow is added again, without a step.
	auto 池中 = 飞箭.detach();
	tree.step(0.05);
	EXPECT_EQ(镜像数("箭矢镜像"), 0);
	场景.child("人物")->add(std::move(池中));
	EXPECT_EQ(镜像数("箭矢镜像"), 1);

	游戏.设置后排视野镜启用(false);
	EXPECT_FALSE(镜框.visible());
	tree.step(0.05);
	for (auto 根 : {"人物镜像", "箭矢镜像", "背景镜像", "视差镜像"}) EXPECT_EQ(镜像数(根), 0) << 根;
	游戏.设置后排视野镜启用(true);
	tree.step(0.02);
	EXPECT_TRUE(镜框.visible());
	EXPECT_EQ(镜像数("箭矢镜像"), 1);
	游侠.free_later();
	tree.step(0.02);
	EXPECT_FALSE(镜框.visible());
}

// --- Filters and flames

TEST(屏幕滤镜, follows_the_players_setting) {
	TestTree tree;
	auto& 游戏 = tree.root().make_child<Game>("Game");
	Node& 场景 = tree.add_scene("objects/组件/轻量crt滤镜");
	auto& 滤镜 = *场景.first<轻量crt滤镜>();
	auto& 拷贝 = *场景.first<ScreenCopy>();
	for (bool 启用 : {false, true, false}) {
		游戏.设置轻量crt效果启用(启用);
		tree.step(0.02);
		EXPECT_EQ(滤镜.visible(), 启用);
		EXPECT_EQ(拷贝.on, 启用);
	}
	// This comes from a second filter made from the same scene. Its number must stay 0.5 when the
	// first filter gets 0.25.
	auto 场景材质 = tree.add_scene("objects/组件/轻量crt滤镜").first<轻量crt滤镜>()->material;
	set_field(滤镜, "暗角强度", 0.25);
	EXPECT_EQ(滤镜.material->number("vignette_amount"), 0.25);
	EXPECT_EQ(场景材质->number("vignette_amount"), 0.5) << "each has its own";
}

TEST(屏幕滤镜, hands_all_settings_to_the_shader) {
	TestTree tree;
	auto& 滤镜 = *tree.add_scene("objects/组件/crt滤镜").first<crt滤镜>();
	auto& 着色器 = *滤镜.material->shader;
	for (auto& [名称, 默认值] : 着色器.numbers) {
		// A number that the filter never hands over fails here. One whose initial value differs
		// from the shader's default fails on the next line.
		ASSERT_TRUE(滤镜.material->numbers.contains(名称)) << 名称.c_str();
		EXPECT_DOUBLE_EQ(滤镜.material->number(名称), 默认值) << 名称.c_str();
	}
	滤镜.设置整体色调({1, 0, 0, 1});
	EXPECT_EQ(滤镜.material->colors.at("tint_color"), (Color{1, 0, 0, 1}));
	// The setters must also work without a material, and hiding the filter must still succeed.
	滤镜.material = nullptr;
	滤镜.设置整体色调({});
	滤镜.设置效果启用(false);
	EXPECT_FALSE(滤镜.visible());
}

TEST(篝火火焰, burns_as_its_settings_say) {
	struct 例 {
		double 速率, 寿命, 预热, 湍流, 得寿命, 得预热, 最小速度;
	};
	// Life is 粒子寿命 / 燃烧速率, but at least 0.08: 0.78 / 2 = 0.39, while 0.1 / 4 = 0.025 becomes 0.08.
	// The time run in advance is cut to that life, so 0.8 becomes 0.39. The least speed follows
	// 粒子寿命 itself, not the resulting life: 25.84 / 0.78 = 33.128 and 25.84 / 0.1 = 258.4.
	for (auto& 例 : {例{1, 0.78, 0.8, 4, 0.78, 0.78, 33.128}, 例{2, 0.78, 0.8, 0, 0.39, 0.39, 33.128},
	                 例{4, 0.1, 0.02, 4, 0.08, 0.02, 258.4}}) {
		TestTree tree;
		auto 新的 = std::make_unique<篝火火焰粒子>();
		新的->燃烧速率 = 例.速率, 新的->粒子寿命 = 例.寿命, 新的->预热秒数 = 例.预热, 新的->湍流强度 = 例.湍流;
		auto& 火焰 = tree.root().add(std::move(新的));
		EXPECT_NEAR(火焰.life, 例.得寿命, 1e-9);
		EXPECT_NEAR(火焰.pre_run, 例.得预热, 1e-9);
		EXPECT_NEAR(火焰.flight->speed.from, 例.最小速度, 0.001);
		EXPECT_EQ(火焰.flight->turbulence > 0, 例.湍流 > 0);
		tree.step(0.1);
		EXPECT_GT(火焰.alive(), 0);
		火焰.设置自动播放(false);
		// No particle here lives longer than 0.78 s, so one second without new ones leaves none.
		tree.step(1);
		EXPECT_EQ(火焰.alive(), 0);
	}
}
}
