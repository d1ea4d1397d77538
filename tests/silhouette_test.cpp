#include "code/战斗/敌人.h"
#include "code/特效/剪影.h"
#include "engine/draw/material.h"
#include "engine/draw/sprite.h"
#include "tests/kit.h"
#include "tests/on_screen.h"

class 剪影画面 : public OnScreen {
protected:
	static constexpr Pixel 地{0x12, 0x0f, 0x24, 255}, 一半{0x12 / 2, 0x0f / 2 + 128, 0x24 / 2, 255};

	// Red and blue, both 20 wide, lie over each other by half.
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
	穿上(人物, {0, 0, 0, 255}, -40); // his shadow
	auto& 图形 = 人物.make_child<Node2D>("graphics");
	穿上(图形, {255, 0, 0, 255}, -5);
	穿上(图形.make_child<Node2D>("上身"), {0, 0, 255, 255}, 5);
	穿上(图形, {255, 255, 255, 255}, 40, 1); // the light of his blade
	人物.图形节点 = 图形;

	auto 影 = 数据.load<PackedScene>("objects/特效/剪影")->make<剪影>();
	auto& 特效 = tree->root().add(std::move(影));
	特效.set_position({100, 200});
	ASSERT_TRUE(特效.摄下(人物));
	图形.set_rotation(1);
	人物.free_later();
	特效.残影列表 = {{.位置 = {100, 0}, .颜色 = {0, 1, 0, 0.5f}, .消散 = {0.5, 1}, .最终比例 = 2},
	                 {.位置 = {200, 0}, .颜色 = {0, 1, 0, 0.5f}, .消散 = {0, 0.1}}};
	draw();
	for (int x : {186, 200, 213}) EXPECT_EQ(at(x, 180), 一半) << x;
	for (int x : {184, 216, 160, 240}) EXPECT_EQ(at(x, 180), 地) << x;
	EXPECT_EQ(at(200, 158), 地);

	tree->step(1);
	draw();
	EXPECT_EQ(at(300, 180), 地) << "this one has gone";
	EXPECT_GT(at(200, 142).g, 64) << "grown by half, from the feet";
	EXPECT_LT(at(200, 180).g, 80) << "and half as strong";
	EXPECT_EQ(at(200, 202), 地);
}
