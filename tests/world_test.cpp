#include "code/save_system/save_manager.h"
#include "code/singletons.h"
#include "code/事件系统/event_system.h"
#include "code/战场/前景层.h"
#include "code/战场/循环场景.h"
#include "code/战场/移动相机.h"
#include "code/战场/草地基类.h"
#include "code/战场/草节点.h"
#include "code/核心/game.h"
#include "engine/draw/material.h"
#include "engine/draw/renderer.h"
#include "engine/draw/sprite.h"
#include "engine/physics/physics.h"
#include "engine/ui/picture_box.h"
#include "tests/fighters.h"

namespace {

// --- The camera

class 相机测试 : public testing::Test {
protected:
	移动相机& 放上相机(const std::function<void(移动相机&)>& 设置 = {}) {
		auto 新的 = std::make_unique<移动相机>();
		新的->follow_horizontal_offset = 新的->follow_vertical_offset = 0;
		if (设置) 设置(*新的);
		auto& 相机 = tree.root().make_child<Node2D>("中心点").add(std::move(新的));
		tree.step(1);
		return 相机;
	}
	void 滚轮(Vec2 位置, double 格数) {
		auto event = std::make_unique<InputEvent>();
		event->kind = InputEvent::Kind::Wheel;
		event->position = 位置;
		event->wheel = {0, 格数};
		tree.push_input(std::move(event));
	}

	static Vec2 所指(const 移动相机& 相机, Vec2 屏幕) {
		return 相机.to_view(相机.tree()->view_size()).inverse() * 屏幕;
	}

	TestTree tree;
	Node2D& 英雄 = [this]() -> Node2D& {
		auto& 新的 = tree.root().make_child<Node2D>("英雄");
		新的.join_group("主角色");
		return 新的;
	}();
};

TEST_F(相机测试, returns_to_the_hero_some_time_after_a_drag) {
	英雄.set_position({1000, 50});
	auto& 相机 = 放上相机([](auto& 相机) { 相机.follow_horizontal_offset = 30; });
	EXPECT_LT(相机.world_position().distance_to({1030, 50}), 0.1);

	tree.press({300, 300});
	tree.move({200, 300});
	tree.step(3);
	EXPECT_NEAR(相机.world_position().x, 1030 + 100, 0.1) << "for as long as the finger is down";
	tree.release();
	tree.step(1.9);
	EXPECT_GT(相机.world_position().x, 1030 + 99);
	tree.step(2);
	EXPECT_NEAR(相机.world_position().x, 1030, 1);
	英雄.set_position({2000, 50});
	tree.step(1.5);
	EXPECT_NEAR(相机.world_position().x, 2030, 0.1) << "it keeps up with him again";
}

TEST_F(相机测试, keeps_the_touched_place_beneath_the_finger_in_a_window_of_any_size) {
	auto& 相机 = 放上相机();
	Vec2 手指{300, 300};
	const Vec2 触到 = 所指(相机, 手指);
	auto 送出 = [&](InputEvent::Kind 种类, Vec2 移动) {
		constexpr double 窗口倍率 = 3;
		auto event = std::make_unique<InputEvent>();
		event->kind = 种类;
		event->touch = true;
		event->position = 手指 += 移动;
		event->motion = 移动;
		event->velocity = 移动 / Tree::fixed_step;
		event->window_position = event->position * 窗口倍率;
		event->window_motion = event->motion * 窗口倍率;
		event->window_velocity = event->velocity * 窗口倍率;
		tree.push_input(std::move(event));
		tree.step(Tree::fixed_step);
	};
	送出(InputEvent::Kind::Press, {});
	for (int 次 = 0; 次 < 10; 次++) {
		送出(InputEvent::Kind::Move, {-20, 6});
		EXPECT_LT(所指(相机, 手指).distance_to(触到), 0.01) << 次;
	}
}

TEST_F(相机测试, zooms_at_the_pointer_and_between_two_fingers) {
	auto& 相机 = 放上相机([](auto& 相机) { 相机.auto_follow_resume_delay = 5; });
	tree.drag({300, 700}, {280, 700}); // after a drag, the camera doesn't follow the hero for 5 s
	Vec2 以前 = 所指(相机, {90, 200});
	滚轮({90, 200}, 1);
	tree.step(1.5);
	EXPECT_NEAR(相机.zoom.x, 1.08, 0.001);
	EXPECT_LT(所指(相机, {90, 200}).distance_to(以前), 1);
	滚轮({90, 200}, 20);
	tree.step(1.5);
	EXPECT_NEAR(相机.zoom.x, 相机.max_zoom, 0.001);

	tree.press({100, 300}, 0);
	tree.press({300, 300}, 1);
	tree.press({200, 350}, 2); // a third finger changes nothing
	以前 = 所指(相机, {200, 300});
	tree.move({150, 340}, 0);
	tree.move({250, 340}, 1);
	EXPECT_NEAR(相机.zoom.x, 0.6, 0.001);
	EXPECT_LT(所指(相机, {200, 340}).distance_to(以前), 1) << "what was between the fingers still is";
}

TEST_F(相机测试, does_not_move_from_presses_on_the_interface) {
	auto& 场景 = tree.change_to<Node>();
	auto 放上 = [&](Id 名称, Rect 位置, PointerMode 方式) -> Control& {
		auto 控件 = std::make_unique<Control>();
		控件->set_name(名称);
		控件->set_place(位置);
		控件->pointer_mode = 方式;
		return 场景.make_child<Layer>("层").add(std::move(控件));
	};
	放上("技能面板节点", {{0, 600}, {100, 100}}, PointerMode::Ignore);
	放上("人物面板节点", {{0, 0}, {200, 100}}, PointerMode::Ignore);
	放上("人物头像框", {{200, 0}, {50, 50}}, PointerMode::Ignore);
	放上("装饰", {{0, 200}, {360, 100}}, PointerMode::Ignore);
	放上("可点", {{0, 300}, {100, 100}}, PointerMode::Pass);
	放上("看不见", {{0, 400}, {100, 100}}, PointerMode::Pass).set_visible(false);
	auto& 相机 = 放上相机();
	struct {
		Vec2 按下;
		bool 能滑;
	} 各处[]{{{350, 600}, false}, {{350, 599}, true}, {{10, 10}, false},  {{220, 10}, false},
	         {{220, 60}, true},   {{50, 250}, true},  {{50, 350}, false}, {{50, 450}, true}};
	for (auto& [按下, 能滑] : 各处) {
		tree.press(按下);
		tree.move(按下 + Vec2{20, 0});
		tree.step(0.5);
		EXPECT_EQ(std::abs(相机.world_position().x) > 5, 能滑) << 按下.x << ", " << 按下.y;
		tree.release();
		tree.step(5);
	}
}

TEST_F(相机测试, stays_inside_of_the_scenes_pictures_and_near_the_hero) {
	auto& 背景 = tree.root().make_child<Node2D>("背景");
	auto& 图 = 背景.make_child<PictureBox>("图");
	图.set_rect({{-300, -100}, {1000, 200}});
	auto& 相机 = 放上相机([](auto& 相机) { 相机.bounds_root_path = "../../背景"; });
	英雄.set_position({5000, 20});
	tree.step(2);
	EXPECT_NEAR(相机.world_position().x, 5000, 1) << "who is followed may lead it out";
	tree.press({180, 300});
	tree.move({180, 320});
	tree.step(2);
	EXPECT_LT(相机.world_position().distance_to({700 - 180, 0}), 1) << "pictures lower than the view: their middle";
	tree.release();

	图.set_visible(false);
	tree.set_view_size({360, 800}); // makes the camera measure the pictures again
	相机.max_follow_target_horizontal_distance = 400;
	tree.press({350, 300});
	for (int 次 = 0; 次 < 10; 次++) tree.move({次 % 2 ? 350.0 : 10.0, 300}), tree.release(), tree.press({350, 300});
	EXPECT_NEAR(相机.world_position().x, 5400, 1);
	tree.move({340, 300});
	英雄.set_position({7000, 20});
	tree.step(0.1);
	EXPECT_NEAR(相机.world_position().x, 6600, 1) << "he takes it along, though the finger rests";
	tree.release();
	英雄.set_position({8000, 20});
	tree.step(1);
	EXPECT_NEAR(相机.world_position().x, 7600, 1) << "and before it returns to him";
}

TEST_F(相机测试, shakes_when_the_game_says_so) {
	auto& 游戏 = tree.root().make_child<Game>("Game");
	auto& 相机 = 放上相机();
	游戏.相机震动(1.5);
	游戏.相机震动(-3);
	游戏.相机震动(1.2);
	tree.random().script({1.0, 0.0});
	tree.frame(Tree::fixed_step);
	EXPECT_EQ(相机.shake, Vec2(2, -2)) << "no more than that";
	tree.step(0.3);
	EXPECT_EQ(相机.shake, Vec2());
}

using 相机跟随 = 战场;
TEST_F(相机跟随, leaves_a_hero_who_is_down_for_one_who_is_up) {
	auto& 战士 = 放上英雄("warrior_1", 0);
	auto& 游侠 = 放上英雄("ranger_1", 600);
	auto& 相机 = tree.root().make_child<移动相机>("镜头");
	相机.follow_horizontal_offset = 0;
	auto 看着 = [&](const 主角色& 角色) {
		tree.step(1.5);
		return std::abs(相机.world_position().x - 角色.world_position().x) < 100;
	};
	EXPECT_TRUE(看着(战士));
	战士.first<Stats>()->设置等待休息站复活(true);
	EXPECT_TRUE(看着(游侠));
	战士.first<Stats>()->设置等待休息站复活(false);
	EXPECT_TRUE(看着(游侠)) << "it does not go to and fro";
	for (auto 角色 : {&战士, &游侠}) 角色->first<Stats>()->设置等待休息站复活(true);
	EXPECT_TRUE(看着(战士)) << "all are down";
}

// --- Strips

Res<Picture> 图片(double 宽) {
	auto 图 = make_resource<Picture>();
	图.edit().whole = {宽, 10};
	图.edit().pixel = 1;
	return 图;
}

Sprite& 放上精灵(Node& 父节点, Id 名称, double x, double 宽) {
	auto 新的 = std::make_unique<Sprite>();
	新的->set_name(名称);
	新的->set_position({x, 0});
	新的->picture = 图片(宽);
	return 父节点.add(std::move(新的));
}

// Returns the area that all tiles cover together, or nothing if there is a gap between them.
std::optional<Rect> 覆盖(const Node& 父节点) {
	std::vector<Rect> 各块;
	for (Node* 节点 : 父节点.children())
		if (auto 精灵 = dynamic_cast<Sprite*>(节点)) 各块.push_back(精灵->world_transform().bounds(精灵->rect()));
	std::ranges::sort(各块, {}, [](const Rect& 一块) { return 一块.position.x; });
	for (std::size_t i = 1; i < 各块.size(); i++)
		if (std::abs(各块[i].position.x - 各块[i - 1].end().x) > 1e-6) return {};
	return Rect{各块.front().position, 各块.back().end() - 各块.front().position};
}

TEST(循环条带测试, has_as_many_tiles_as_the_view_needs) {
	struct {
		double 块宽, 缩放;
		int 放好, 最少, 块数;
	} 各例[]{{300, 2, 1, 3, 3}, {128, 2, 1, 3, 5}, {128, 1, 1, 3, 7}, {300, 2, 1, 4, 5}, {300, 2, 2, 4, 6}};
	for (auto& 例 : 各例) {
		TestTree tree;
		auto& 中心 = tree.root().make_child<Node2D>("中心");
		auto& 相机 = 中心.make_child<Camera>("镜头");
		相机.zoom = {例.缩放, 例.缩放};
		auto 场景 = std::make_unique<循环场景>();
		auto& 背景 = 场景->make_child<Node2D>("背景层");
		场景->单节点最少循环块数 = 例.最少;
		for (int i = 0; i < 例.放好; i++) 放上精灵(背景, Id("背景板" + std::to_string(i)), i * 例.块宽, 例.块宽);
		放上精灵(背景, "别的", 0, 50);
		中心.make_child<Node2D>("世界").add(std::move(场景));
		EXPECT_EQ(背景.children().size() - 1, 例.块数) << 例.块宽 << " " << 例.缩放;
	}
}

TEST(循环条带测试, cover_the_view_wherever_the_camera_goes_and_after_a_resize) {
	TestTree tree;
	auto& 中心 = tree.root().make_child<Node2D>("中心");
	auto& 相机 = 中心.make_child<Camera>("镜头");
	auto 场景 = std::make_unique<循环场景>();
	auto& 背景 = 场景->make_child<Node2D>("背景层");
	auto& 前景 = 场景->make_child<Node2D>("前景层").make_child<Node2D>("草地节点");
	放上精灵(背景, "背景板1", 0, 200);
	放上精灵(背景, "背景板2", 200, 200);
	放上精灵(前景, "草地", 40, 130);
	中心.make_child<Node2D>("世界").add(std::move(场景));
	const auto 块数 = 背景.children().size();
	for (double x : {150.0, 390.0, 1'000'123.0, -1'000'000.0, -999'400.0}) {
		相机.set_position({x, 0});
		tree.step(0.1);
		for (Node* 层 : std::initializer_list<Node*>{&背景, &前景}) {
			auto 范围 = 覆盖(*层);
			ASSERT_TRUE(范围) << "gaps at " << x;
			EXPECT_LE(范围->position.x, x - 180);
			EXPECT_GE(范围->end().x, x + 180);
		}
		tree.set_view_size({360, tree.view_size().y + 10});
		tree.step(0.2);
		EXPECT_EQ(背景.children().size(), 块数);
		EXPECT_TRUE(覆盖(背景)) << "gaps after a resize at " << x;
	}
}

TEST(前置点缀测试, shows_another_picture_wherever_a_piece_comes_in_again) {
	TestTree tree;
	auto& 相机 = tree.root().make_child<Camera>("镜头");
	auto 层 = std::make_unique<前景层>();
	auto& 行 = 层->make_child<Node2D>("草地前置节点");
	for (int i = 0; i < 3; i++) 放上精灵(行, Id("前置点缀板" + std::to_string(i)), i * 100, 100);
	tree.root().make_child<Node2D>("世界").add(std::move(层));
	tree.step(0.1);
	ASSERT_EQ(行.children().size(), 15) << "three views and the margins, an odd number of times";
	std::map<Node*, std::pair<double, Res<Picture>>> 以前;
	int 换位 = 0;
	std::set<const Picture*> 见过;
	for (int 步 = 0; 步 < 400; 步++) {
		for (Node* 节点 : 行.children()) {
			auto& 槽位 = static_cast<Sprite&>(*节点);
			auto& [x, 图] = 以前[节点];
			if (步 > 0 && x != 槽位.position().x) {
				换位++;
				EXPECT_NE(图, 槽位.picture);
				见过.insert(槽位.picture.get());
			}
			x = 槽位.position().x, 图 = 槽位.picture;
		}
		相机.set_position({步 * 30.0, 0});
		tree.frame(Tree::fixed_step);
	}
	EXPECT_GT(换位, 100);
	EXPECT_EQ(见过.size(), 3);
	EXPECT_TRUE(覆盖(行));
}

// --- Grass

TEST(草地测试, bends_away_from_feet_and_rises_again) {
	TestTree tree;
	auto& 草体 = tree.add_scene<草地基类>("objects/战场/草/高");
	auto 偏转 = [&] { return 草体.草体精灵->material->number("contact_bend"); };
	auto& 行人 = tree.root().make_child<MovingBody>("行人");
	行人.make_child<Shape>("形").set_size({10, 20});
	行人.set_layer(layers::EnemyBodies);
	行人.set_mask(0);
	行人.set_position({100, 0});
	tree.step(0.1);
	EXPECT_FALSE(草体.fixed_enabled()) << "nobody is there";
	for (double 方向 : {-1, 1}) {
		行人.velocity = {方向 * 120, 0};
		double 最弯 = 0;
		for (int 步 = 0; 步 < 90; 步++) {
			行人.slide();
			tree.step(Tree::fixed_step);
			最弯 = std::max(最弯, 方向 * 偏转());
		}
		EXPECT_GT(最弯, 0.4);
		tree.step(4);
		EXPECT_EQ(偏转(), 0);
		EXPECT_FALSE(草体.fixed_enabled());
	}
	行人.velocity = {};
	行人.set_position({-2, 0});
	tree.step(0.1);
	EXPECT_GT(偏转(), 0) << "who lands in it pushes it away from him";
	草体.设置草体形变启用(false);
	EXPECT_EQ(偏转(), 0);
}

TEST(草地测试, grows_ahead_of_the_camera_and_is_used_again_behind_it) {
	TestTree tree;
	auto& 相机 = tree.root().make_child<Camera>("镜头");
	auto& 草 = tree.add_scene<草节点>("objects/战场/草丛");
	草.最小间隔 = 10;
	auto 活动草体 = [&] {
		std::vector<double> 位置;
		for (Node* 节点 : 草.children())
			if (auto 草体 = static_cast<草地基类*>(节点); 草体->visible()) 位置.push_back(草体->world_position().x);
		std::ranges::sort(位置);
		return 位置;
	};
	for (double x = 0; x < 20000; x += 10) {
		相机.set_position({x, 0});
		tree.frame(Tree::fixed_step);
	}
	auto 位置 = 活动草体();
	EXPECT_LT(位置.front(), 相机.position().x - 180);
	EXPECT_GT(位置.back(), 相机.position().x + 180);
	for (std::size_t i = 1; i < 位置.size(); i++) {
		EXPECT_GE(位置[i] - 位置[i - 1], 10);
		EXPECT_LT(位置[i] - 位置[i - 1], 100);
	}
	EXPECT_LT(草.children().size(), 70);
	相机.set_position({5'000'000, 0});
	tree.frame(Tree::fixed_step);
	EXPECT_LT(草.children().size(), 90) << "nothing grew on the way";
	EXPECT_GT(活动草体().back(), 5'000'180);
}

// --- The battle's own world

class 战斗世界 : public testing::Test {
protected:
	void 打开() {
		tree.change_scene("试验/世界");
		tree.step(1);
		英雄 = tree.current_scene()->find<Node2D>("中心点/物理中心点/战士1");
	}
	// Returns where the nodes with this prefix were last drawn.
	std::vector<Rect> 画在(std::string_view 前缀) {
		std::vector<Rect> 范围;
		for (auto& 一个 : tree.renderer().drawn())
			if (一个.node->name().text().starts_with(前缀)) 范围.push_back(一个.area);
		std::ranges::sort(范围, {}, [](const Rect& 一块) { return 一块.position.x; });
		return 范围;
	}

	TestTree tree;
	Node2D* 英雄 = nullptr;
};

TEST_F(战斗世界, passes_evenly_behind_a_hero_who_does_not_tremble) {
	打开();
	tree.step(2);
	double 英雄在 = 画在("影")[0].position.x, 地面在 = 画在("背景板")[0].position.x;
	for (int 帧 = 0; 帧 < 30; 帧++) {
		tree.frame(Tree::fixed_step);
		EXPECT_NEAR(画在("影")[0].position.x, 英雄在, 0.01);
		const double 新的 = 画在("背景板")[0].position.x;
		EXPECT_NEAR(地面在 - 新的, 240 * Tree::fixed_step * 2 / 3, 0.01);
		地面在 = 新的;
	}
	EXPECT_NEAR(英雄在 + 画在("影")[0].size.x / 2, 130 + 16, 5) << "the camera is a little behind him";

	dynamic_cast<主角色&>(*英雄).开始事件停留状态(10);
	tree.step(3);
	for (auto 名称 : {"影", "背景板"}) {
		const double x = 画在(名称)[0].position.x;
		EXPECT_NEAR(x, std::round(x), 1e-6) << 名称 << ": at rest all lies on whole pixels";
	}
}

TEST_F(战斗世界, stays_with_a_hero_who_walks_while_the_player_taps) {
	打开();
	tree.step(2);
	const double 英雄在 = 画在("影")[0].position.x;
	for (int 次 = 0; 次 < 10; 次++) {
		tree.press({200, 550});
		tree.move({204, 547}); // the finger trembles a little, as every finger does
		tree.step(0.15);
		tree.release();
		tree.step(0.8);
		ASSERT_NEAR(画在("影")[0].position.x, 英雄在, 0.1) << 次;
	}
}

TEST_F(战斗世界, looks_at_the_warrior_again_once_he_is_up) {
	打开();
	auto& 游侠 = 英雄->parent()->add(tree.resources().load<PackedScene>("objects/角色/ranger_1")->make<主角色>());
	游侠.set_position(英雄->position() + Vec2(600, 0));
	auto 看着 = [&](const Node2D& 谁) {
		tree.step(1);
		return std::abs(谁.to_screen({}).x - 130) < 20;
	};
	EXPECT_TRUE(看着(*英雄));
	英雄->first<Stats>()->设置等待休息站复活(true);
	EXPECT_TRUE(看着(游侠));
	英雄->first<Stats>()->设置等待休息站复活(false);
	EXPECT_TRUE(看着(*英雄));
}

// The other hero has fallen long ago and waits there for the next rest station.
TEST_F(战斗世界, stays_where_the_last_hero_has_died) {
	打开();
	auto& 游侠 = 英雄->parent()->add(tree.resources().load<PackedScene>("objects/角色/ranger_1")->make<主角色>());
	游侠.set_position(英雄->position() + Vec2(800, 0));
	英雄->first<Stats>()->设置等待休息站复活(true);
	tree.step(1);
	auto& 镜头 = *tree.current_scene()->find<Camera>("中心点/镜头");
	const double 死处 = 镜头.position().x;
	游侠.free_now();
	tree.step(1);
	EXPECT_NEAR(镜头.position().x, 死处, 30);
}

TEST_F(战斗世界, has_no_end) {
	打开();
	for (double x : {7000.0, 1'000'000.0, -1'000'000.0}) {
		英雄->set_position({x, 英雄->position().y});
		tree.step(3);
		for (auto 名称 : {"背景板", "草地"}) {
			auto 各块 = 画在(名称);
			ASSERT_FALSE(各块.empty()) << 名称 << " at " << x;
			EXPECT_LE(各块.front().position.x, 0) << 名称 << " at " << x;
			EXPECT_GE(各块.back().end().x, 360) << 名称 << " at " << x;
		}
		const Node& 树 = *tree.current_scene()->first("树");
		for (Node* 节点 : 树.parent()->children())
			if (节点->name().text().starts_with("背景板")) EXPECT_LT(节点->index(), 树.index()) << "trees stand on it";
		EXPECT_NEAR(英雄->position().y, 390, 1);
	}
	// There is ground even where no camera has been.
	auto 地面 = tree.physics().ray({50'000, 0}, {50'000, 1000}, {.mask = layers::World});
	ASSERT_TRUE(地面);
	EXPECT_NEAR(地面->point.y, 390, 0.001);
}

TEST_F(战斗世界, has_no_end_for_who_looks_around_in_a_pause) {
	打开();
	auto& 相机 = *tree.current_scene()->find<Camera>("中心点/镜头");
	auto& 前叶 = static_cast<Node2D&>(*tree.current_scene()->first("前置点缀板1")->parent());
	for (int 次 = 0; 次 < 6; 次++) {
		英雄->set_position({次 * 431.0, 英雄->position().y});
		tree.step(2);
		tree.pause();
		tree.press({100, 550}, 0), tree.press({300, 550}, 1);
		tree.move({190, 550}, 0), tree.move({210, 550}, 1); // zooms out as far as possible
		tree.release(0), tree.release(1);
		for (double 到 : {350.0, 10.0}) {
			for (int 遍 = 0; 遍 < 5; 遍++) tree.drag({360 - 到, 550}, {到, 550});
			for (auto 名称 : {"背景板", "草地"}) {
				auto 各块 = 画在(名称);
				ASSERT_FALSE(各块.empty()) << 名称;
				EXPECT_LE(各块.front().position.x, 0) << 名称 << " " << 次;
				EXPECT_GE(各块.back().end().x, 360) << 名称 << " " << 次;
			}
			// There are gaps between the bushes.
			constexpr double 半块 = 210;
			const 条带视野 视野(相机, 前叶, -半块);
			auto 位置 = [](Node* 节点) { return static_cast<Node2D*>(节点)->position().x; };
			EXPECT_LE(位置(std::ranges::min(前叶.children(), {}, 位置)), 视野.左) << 次;
			EXPECT_GE(位置(std::ranges::max(前叶.children(), {}, 位置)), 视野.右) << 次;
		}
		tree.pause(false);
	}
}

TEST_F(战斗世界, lies_in_evening_light_where_the_goblins_have_settled) {
	for (auto [配置名, 傍晚] : {std::pair("哥布林聚落事件配置", true), {"新手难度事件配置", false}}) {
		TestTree tree;
		add_singletons(tree.root());
		auto 配置 =
		    tree.resources().load<EventDifficultyProfileData>(Id("objects/event/编排配置/" + std::string(配置名)));
		singleton<Event_system>(tree.root())->设置当前难度配置(配置);
		auto& 场景 = tree.add_scene("试验/世界");
		EXPECT_EQ(static_cast<CanvasNode*>(场景.first("傍晚"))->visible(), 傍晚);
		EXPECT_EQ(static_cast<CanvasNode*>(场景.first("白天"))->visible(), !傍晚);
		EXPECT_EQ(static_cast<CanvasNode*>(场景.first("前景层"))->tint != Color(), 傍晚);
	}
}
}
