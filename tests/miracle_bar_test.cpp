/*
 * Drives the miracle bar with simulated presses and steps of time, and compares what it shows with
 * the backpack's miracle row. The fixture puts a replacement miracle system, the bar and the
 * backpack into one tree. Tests fill the row from a string of letters and read it back as a
 * string. Effects are announced by hand through the replacement's signals, so the animations are
 * tested without a real item effect.
 */
#include "code/奇迹系统/miracle_item_resource.h"
#include "engine/text/markup.h"
#include "engine/ui/label.h"
#include "objects/组件/背包/奇迹物提示.h"
#include "objects/组件/背包/奇迹物栏面板.h"
#include "objects/组件/背包/奇迹物格子.h"
#include "tests/backpack.h"

namespace {
// Replaces the miracle system: reads the miracle row, and returns what a test has set.
struct 试奇迹系统 : Node, 安静奇迹栏 {
	std::vector<Res<MiracleItemResource>> 槽位{槽位数};
	std::vector<奇迹参数变化> 变化;
	std::vector<奇迹现况> 现况;
	std::vector<std::string> 积累;

	// Brings the row to 槽位数 entries first, so that a short row and the same row padded with free
	// slots compare equal. The exchange stores the new row before the signal goes out, so
	// listeners already read the new state.
	void 设置已装备奇迹物槽位(std::span<const Res<MiracleItemResource>> 新的) override {
		std::vector 整排(新的.begin(), 新的.end());
		整排.resize(槽位数);
		if (std::exchange(槽位, 整排) != 整排) 已装备奇迹物变化();
	}
	std::span<const Res<MiracleItemResource>> 获取已装备奇迹物槽位() const override { return 槽位; }
	std::vector<奇迹参数变化> 获取奇迹物编排参数变化(const MiracleItemResource&) const override { return 变化; }
	std::vector<奇迹现况> 获取现况(const MiracleItemResource&) const override { return 现况; }
	std::vector<std::string> 获取当前积累提示(const MiracleItemResource&) const override { return 积累; }
};

// The bar above a battle, with the backpack open.
class Miracle_bar : public 背包画面 {
protected:
	// Declared before 栏, because members are initialised in this order and the bar should find the
	// system in the tree.
	试奇迹系统& 奇迹 = tree.root().make_child<试奇迹系统>("奇迹");
	背包主面板& 面板 = *宿主->first<背包主面板>();
	奇迹物栏面板& 栏 = static_cast<奇迹物栏面板&>(tree.root().child("界面")->add(
	    tree.resources().load<PackedScene>("objects/组件/奇迹物栏面板")->make<奇迹物栏面板>()));

	Miracle_bar() {
		面板.set_visible(true);
		栏.set_position({8, 90});
	}
	// Fills the miracle row: a letter is an item, a blank a free slot.
	void 放上(std::string_view 各件) {
		// Writes only as many slots as the string is long; later slots keep their items. After
		// "abc", a call with "x" leaves "xbc".
		for (std::size_t i = 0; i < 各件.size(); i++) {
			Res<MiracleItemResource> 新的;
			if (各件[i] != ' ') {
				新的 = make_resource<MiracleItemResource>();
				新的.edit().title = 各件.substr(i, 1);
				新的.edit().set_path(Id(std::string(各件.substr(i, 1))));
			}
			包->放入格子(背包::普通格数 + int(i), 物品堆(Res<物品定义>(新的)));
		}
		tree.step(0.6);
	}
	static std::string 名称(const 物品堆& 堆) { return 堆 ? 堆.物品->title : " "; }
	// Returns the contents of the miracle row and, after a |, of the first two normal places.
	std::string 内容() {
		// A free place reads as a blank: "cba  |  " is a row of five with two free slots, then two
		// free normal places.
		std::string 全部;
		for (auto& 堆 : 包->奇迹格子()) 全部 += 名称(堆);
		return 全部 + "|" + 名称(包->格子(0)) + 名称(包->格子(1));
	}
	奇迹物格子& 格子(char 哪件) {
		// The item must be on the bar, since the result is dereferenced unchecked.
		return *dynamic_cast<奇迹物格子*>(栏.first([=](Node& 节点) {
			auto 这个 = dynamic_cast<奇迹物格子*>(&节点);
			return 这个 && 名称(这个->获取内容()) == std::string(1, 哪件);
		}));
	}
	Vec2 在(char 哪件) { return 格子(哪件).screen_rect().center(); }
	Vec2 背包中(int 格号) { return 面板.获取格子控件(格号)->screen_rect().center(); }
	// Returns the visible items, from the left.
	std::string 看到() {
		// Sorted by screen position, so the order of the child nodes does not matter.
		std::map<double, std::string> 各件;
		for (Node* 节点 : 栏.children())
			if (auto 这个 = dynamic_cast<奇迹物格子*>(节点); 这个 && 这个->visible_in_tree())
				各件[这个->screen_rect().position.x] = 名称(这个->获取内容());
		std::string 全部;
		for (auto& [_, 一件] : 各件) 全部 += 一件;
		return 全部;
	}
	// The half second of holding is what lifts the item; a move without it would drag nothing.
	void 搬(Vec2 从, Vec2 到) {
		tree.press(从);
		tree.step(0.5);
		tree.move(到);
		tree.release();
		tree.step(0.1);
	}

	Panel* 提示() {
		auto 窗 = dynamic_cast<Panel*>(栏.first(Id("奇迹物提示")));
		return 窗 && 窗->visible() ? 窗 : nullptr;
	}
	std::string 提示文本() { return 提示() ? MarkedText::read(提示()->first<Label>()->text()).text() : ""; }

	std::int64_t 批次 = 0;
	void 触发(char 哪件, std::int64_t 哪批, bool 负面 = false) {
		// Slot numbers in a trigger count from 1, so the first place of the row, 普通格数, becomes 1.
		const int 槽位 = 栏.获取格号(格子(哪件)) - 背包::普通格数 + 1;
		(负面 ? 奇迹.奇迹负面触发 : 奇迹.奇迹触发)({.结算批次ID = 哪批, .槽位序号 = 槽位});
	}
	// Returns the bar's largest tilt within this time, in hundredths of a degree.
	int 摇晃(double 时长) {
		// Samples after every fixed step, because one long step would miss the peak of the swing.
		double 最大 = 0;
		for (double 时间 = 0; 时间 < 时长; 时间 += Tree::fixed_step) {
			tree.step(Tree::fixed_step);
			最大 = std::max(最大, std::abs(栏.rotation()));
		}
		// Converts radians: 0.0543 becomes 311, which is 3.11 degrees.
		return int(std::lround(最大 * 18000 / std::numbers::pi));
	}
};
}

// --- Items

TEST_F(Miracle_bar, shows_what_lies_in_the_miracle_row) {
	EXPECT_FALSE(栏.visible());
	放上("a c");
	EXPECT_EQ(看到(), "ac") << "they close up";
	EXPECT_EQ(栏.tint.a, 1);
	EXPECT_EQ(格子('c').获取内容(), 包->格子(背包::普通格数 + 2));
	放上("   ");
	EXPECT_FALSE(栏.visible());
	放上("b");
	EXPECT_EQ(看到(), "b");
}

TEST_F(Miracle_bar, its_items_change_places_with_those_in_the_backpack) {
	放上("abc");
	搬(在('a'), 在('c'));
	EXPECT_EQ(内容(), "cba  |  ");
	搬(在('b'), 背包中(0));
	EXPECT_EQ(内容(), "c a  |b ");
	EXPECT_EQ(看到(), "ca");
	搬(背包中(0), 在('a'));
	EXPECT_EQ(内容(), "c b  |a ");
	搬(在('c'), {180, 300}); // released outside the bar and the backpack
	// This item has no title and adds no character to 内容(), so the expected text ends in "|a"
	// without a blank.
	包->放入格子(1, make_resource<ItemResource>());
	搬(在('c'), 背包中(1));
	EXPECT_EQ(内容(), "c b  |a") << "no other item may act";
	EXPECT_TRUE(取消息().empty());

	// From here on a battle runs. Holding still opens the details, but moving on ends the drag
	// with a message, and dropping something from the backpack onto the bar is refused in the same
	// way.
	tree.root().make_child<交战进程>("进程");
	tree.press(在('b'));
	tree.step(0.5);
	EXPECT_TRUE(取消息().empty() && 提示()) << "he reads on";
	tree.move(在('b') + Vec2(0, 30));
	EXPECT_EQ(取消息(), std::vector<std::string>{背包::战斗取下限制提示});
	EXPECT_FALSE(选中格子::查找(tree)->正在拖拽() || 提示());
	tree.release();
	搬(背包中(0), 在('b'));
	EXPECT_EQ(取消息(), std::vector<std::string>{背包::战斗取下限制提示});
	EXPECT_EQ(内容(), "c b  |a");
}

TEST_F(Miracle_bar, a_finger_that_goes_astray_lifts_nothing_and_a_potion_does_not_disturb_one_that_does) {
	放上("ab");
	// 24 units of movement before the hold is complete are too many, 23 are not. The failing case
	// comes first because the other one swaps the two items.
	for (auto [距离, 提起] : {std::pair(24, false), {23, true}}) {
		tree.press(在('a'));
		tree.move(在('a') + Vec2(0, 距离));
		tree.step(0.5);
		EXPECT_EQ(选中格子::查找(tree)->正在拖拽(), 提起) << 距离;
		包->尝试添加物品(物品("药水"));
		tree.step(0.1);
		tree.move(在('b'));
		tree.release();
		EXPECT_EQ(内容().substr(0, 2), 提起 ? "ba" : "ab");
	}
}

// --- Details

TEST_F(Miracle_bar, a_tap_tells_what_an_item_does_until_the_next_press) {
	放上("abcde");
	auto 甲 = 格子('a').获取内容().物品;
	甲.edit().text = "短。";
	tree.tap(在('a'));
	EXPECT_EQ(提示文本(), "a\n短。");
	EXPECT_LE(提示()->screen_rect().end().y, 在('a').y - 56) << "two lines have room above the finger";

	// The brackets must survive as plain text, while the blank in front and the line break at the
	// end are dropped.
	甲.edit().详细属性文本 = " 长[一点]。\n";
	奇迹.变化 = {{"伤害", "×1.5", "×2"}, {"次数", "1次", "2次"}};
	奇迹.现况 = {{"当前赊账：3 金币"}};
	奇迹.积累 = {"", "已有5次"};
	奇迹.说明变化();
	EXPECT_EQ(提示文本(), "a\n长[一点]。\n当前生效：伤害：×1.5 → ×2；次数：1次 → 2次\n当前赊账：3 金币\n已有5次");
	// The longer text no longer fits above the finger, so it moves below it with the same gap of
	// 56.
	EXPECT_GE(提示()->screen_rect().position.y, 在('a').y + 56);

	for (char 哪件 : {'a', 'e'}) {
		tree.tap(在(哪件));
		const Rect 矩形 = 提示()->screen_rect();
		EXPECT_TRUE(矩形.position.x >= 0 && 矩形.end().x <= tree.view_size().x) << 哪件;
	}
	EXPECT_EQ(提示文本().substr(0, 2), "e\n");
	奇迹.变化 = {}, 奇迹.现况 = {}, 奇迹.积累 = {};
	奇迹.说明变化();
	EXPECT_LT(提示()->size().y, 40) << "one line is left";
	tree.tap({180, 300});
	EXPECT_FALSE(提示());
	tree.tap(在('b'));
	栏.设置弹出遮挡来源(true);
	EXPECT_FALSE(提示()) << "a panel has opened";
	tree.tap(在('b'));
	放上("a cde");
	EXPECT_FALSE(提示()) << "it has gone";
}

// --- Items that have acted

TEST_F(Miracle_bar, items_of_a_batch_act_one_after_the_other) {
	放上("abcd");
	auto 动了 = [&] {
		std::string 各件;
		for (char 哪件 : std::string("abcd"))
			if (格子(哪件).scale() != Vec2(1, 1)) 各件 += 哪件;
		return 各件;
	};
	// d is reported before b, yet b moves first: within a batch the places on the bar decide.
	触发('d', 7);
	触发('b', 7);
	触发('a', 8, true);
	tree.step(0.05);
	EXPECT_EQ(动了(), "b");
	EXPECT_GT(格子('b').scale().x, 1);
	tree.step(0.07);
	EXPECT_EQ(动了(), "abd") << "another batch does not wait";
	tree.step(0.05);
	EXPECT_LT(格子('a').scale().x, 1) << "against the party";
	EXPECT_GT(格子('a').tint.r, 格子('a').tint.b);
	tree.step(0.7);
	EXPECT_EQ(动了(), "");
	EXPECT_EQ(格子('a').tint, Color());

	for (int i = 0; i < 100; i++) 触发('c', 9); // more effects than the bar has time to show one after the other
	tree.step(1.1 + 0.5);
	EXPECT_EQ(动了(), "") << "the fight is long over";

	触发('a', 10);
	触发('b', 10);
	搬(在('c'), 在('d'));
	tree.step(0.1);
	EXPECT_EQ(动了(), "") << "they have changed places since";
}

TEST_F(Miracle_bar, an_item_that_is_used_up_is_still_seen_to_act) {
	for (std::string 余下 : {"b", ""}) {
		// The blank at the end clears the second slot, which still holds b when the second round
		// begins.
		放上("a" + 余下 + " ");
		触发('a', ++批次);
		包->放入格子(背包::普通格数, {});
		tree.step(0.3);
		EXPECT_EQ(看到(), "a" + 余下);
		EXPECT_GT(格子('a').scale().x, 1);
		tree.step(1);
		EXPECT_EQ(看到(), 余下);
	}
	放上("a");
	EXPECT_EQ(看到(), "a");
}

TEST_F(Miracle_bar, shakes_when_several_items_act_for_the_party) {
	struct {
		const char* 说明;
		std::string_view 各件;
		char 第二件;
		bool 负面;
		// Seconds between the two triggers: 0.6 still counts as together, 0.7 does not.
		double 间隔;
		int 角度; // hundredths of a degree
	} 各例[] = {
	    {"two of two", "ab", 'b', false, 0.1, 311},         {"two of five", "abcde", 'b', false, 0.6, 193},
	    {"one of them twice", "abcde", 'a', false, 0.1, 0}, {"too late", "abcde", 'b', false, 0.7, 0},
	    {"against the party", "abcde", 'b', true, 0.1, 0},
	};
	// The case with two items must stay first: 放上("ab") would not clear the three further slots
	// that "abcde" fills.
	for (auto& 例 : 各例) {
		放上(例.各件);
		tree.step(1);
		触发('a', ++批次, 例.负面);
		EXPECT_EQ(摇晃(例.间隔), 0) << 例.说明;
		触发(例.第二件, ++批次, 例.负面);
		EXPECT_NEAR(摇晃(1), 例.角度, 15) << 例.说明;
		EXPECT_EQ(栏.rotation(), 0);
	}
}
