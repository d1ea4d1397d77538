/*
 * These tests cover a single item cell: how it displays a stack, which signals a finger causes,
 * and how it swings when a worn piece acts. The fixture turns the signals into a string of
 * letters, so an expectation such as "duc" checks their order and also that no others came. Cells
 * that are placed later, for instance into a scrolling list, write to the same string. 取写下 empties
 * it, which separates one gesture from the next.
 */
#include "code/物品/equipment_resource.h"
#include "code/物品/item_resource.h"
#include "engine/ui/label.h"
#include "engine/ui/picture_box.h"
#include "engine/ui/scroll_box.h"
#include "objects/组件/背包/物品格子.h"
#include "tests/kit.h"

namespace {
struct ItemCell : testing::Test {
	TestTree tree;
	物品格子& 格子 = 放上(tree.root());
	std::string 写下; // the cell's signals, each as the first letter of: down, lifted, up, clicked

	物品格子& 放上(Node& 哪里) {
		auto& 新的 = static_cast<物品格子&>(
		    哪里.add(tree.resources().load<PackedScene>("objects/组件/物品格子")->make<物品格子>()));
		新的.slot_press_started.connect(新的, [this] { 写下 += "d"; });
		新的.slot_long_press_started.connect(新的, [this] { 写下 += "l"; });
		新的.slot_press_released.connect(新的, [this] { 写下 += "u"; });
		新的.slot_clicked.connect(新的, [this] { 写下 += "c"; });
		return 新的;
	}
	std::string 取写下() { return std::exchange(写下, {}); }
	Res<物品定义> 头盔() { return make_resource<HelmetResource>(); }
	// Returns how far the cell first swings to one side, in degrees.
	double 摇晃() {
		格子.播放装备触发动画();
		double 最大 = 0;
		// Nine frames of 1/60 s cover 0.15 s. The angle is read before each step, and only the
		// largest positive one counts.
		for (int i = 0; i < 9; i++, tree.step(1.0 / 60)) 最大 = std::max(最大, 格子.rotation());
		return std::round(最大 * 180 / std::numbers::pi);
	}
};
}

TEST_F(ItemCell, shows_an_item_in_its_colour_and_how_many_there_are) {
	auto 药水 = make_resource<ItemResource>();
	药水.edit().稀有度等级 = 稀有度::红色;
	药水.edit().mini_icon = tree.resources().load<Picture>("图片/物品/大血瓶");
	auto 外观 = [&] { return 格子.look()->path().str(); };
	EXPECT_EQ(外观(), "主题/格_空");
	格子.设置物品堆叠({药水, 150}); // more than fits into one stack
	EXPECT_EQ(外观(), "主题/格_5");
	EXPECT_EQ(格子.图标->picture(), 药水->mini_icon);
	EXPECT_TRUE(格子.数量标签->visible() && 格子.数量标签->text() == "150");
	// Without a number the stack holds a single item, and the label is hidden instead of showing
	// 1.
	格子.设置物品堆叠(药水);
	EXPECT_FALSE(格子.数量标签->visible());
	格子.设置物品堆叠({});
	EXPECT_TRUE(外观() == "主题/格_空" && !格子.图标->picture());
}

TEST_F(ItemCell, tells_taps_from_items_that_are_lifted) {
	tree.press({30, 30});
	tree.move({60, 30}); // still a tap, because the cell isn't in a list that the finger could scroll
	tree.release();
	EXPECT_EQ(取写下(), "duc");
	tree.press({30, 30});
	// Stops just short of the long press; the next 0.1 s completes it.
	tree.step(格子.长按时长 - 0.1);
	EXPECT_EQ(写下, "d");
	tree.step(0.1);
	EXPECT_EQ(写下, "dl");
	tree.release();
	// A press that lifted the item ends with "u" but without "c", so lifting never counts as a tap
	// as well.
	EXPECT_EQ(取写下(), "dlu");

	tree.press({30, 30});
	格子.cancel_press_state(); // another control has taken over the press
	// Long enough for a long press, which must not come after the press was cancelled. The release
	// is silent, too.
	tree.step(2);
	tree.release();
	EXPECT_EQ(取写下(), "d");
	tree.press({30, 30});
	格子.set_visible(false);
	tree.step(2);
	EXPECT_EQ(取写下(), "d");
}

TEST_F(ItemCell, leaves_a_finger_that_moves_on_to_the_list_around_it) {
	auto& 列表 = tree.root().make_child<ScrollBox>("列表");
	列表.set_rect({{0, 100}, {100, 60}});
	列表.sideways = true;
	列表.threshold = 10;
	auto& 行 = 列表.make_child<Row>("行");
	for (int i = 0; i < 4; i++) 放上(行);
	tree.press({50, 130});
	// A move of 9 stays below the list's threshold of 10, so this is still a tap.
	tree.move({41, 130});
	tree.release();
	EXPECT_EQ(取写下(), "duc");
	tree.press({50, 130});
	// A move of 30 hands the finger to the list. The cell reports the release but neither a long
	// press, despite the 2 s, nor a click.
	tree.move({20, 130});
	tree.step(2);
	tree.release();
	EXPECT_EQ(取写下(), "du");
	EXPECT_GT(列表.offset(), 0);

	// A press that stops a gliding list has no effect on the cell.
	tree.drag({80, 130}, {40, 130}, 2);
	ASSERT_TRUE(列表.gliding());
	// Drops the letters that the drag itself has caused.
	取写下();
	tree.tap({30, 130});
	EXPECT_EQ(取写下(), "du");
	tree.drag({80, 130}, {60, 130}, 2);
	ASSERT_TRUE(列表.gliding());
	取写下();
	tree.press({30, 130});
	tree.step(2);
	EXPECT_EQ(取写下(), "d");
}

TEST_F(ItemCell, knows_the_second_of_two_quick_taps) {
	std::string 各下;
	格子.slot_clicked.connect(格子, [&] { 各下 += 格子.成双点击(0.32) ? "2" : "1"; });
	// Each number is the wait after a tap. The third tap comes only 0.1 s after the second but
	// starts a new pair, because a tap that completes a pair can't also begin one.
	for (double 隔 : {0.1, 0.1, 0.1, 0.5, 0.1}) {
		tree.tap({30, 30});
		tree.step(隔);
	}
	EXPECT_EQ(各下, "12121");
}

TEST_F(ItemCell, swings_further_when_its_piece_acts_again_soon) {
	格子.设置物品堆叠(make_resource<ItemResource>());
	EXPECT_EQ(摇晃(), 0) << "nobody wears that";
	格子.设置物品堆叠(头盔());
	std::vector<double> 幅度;
	for (int i = 0; i < 6; i++) 幅度.push_back(摇晃());
	// Each swing adds 2 degrees up to a limit of 12, since 0.15 s between them is too short to
	// come to rest. After the 0.6 s below it starts from 4 again.
	EXPECT_EQ(幅度, (std::vector<double>{4, 6, 8, 10, 12, 12}));
	tree.step(0.6);
	EXPECT_TRUE(格子.rotation() == 0 && 格子.scale() == Vec2(1, 1)) << "it comes to rest";
	EXPECT_EQ(摇晃(), 4);
	格子.播放装备触发动画();
	tree.step(0.1);
	EXPECT_GT(格子.scale().x, 1);
	// 头盔 makes a new resource each time, so this is another piece although it looks the same, and
	// the running swing has to stop at once.
	格子.设置物品堆叠(头盔());
	EXPECT_TRUE(格子.rotation() == 0 && 格子.scale() == Vec2(1, 1)) << "another piece has not acted";
	格子.set_visible(false);
	EXPECT_EQ(摇晃(), 0);
}
