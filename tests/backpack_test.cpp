/*
 * Puts items into a backpack and compares its places, written out as short text, with what should
 * lie there. The fixture builds a tree with an item directory, the backpack and a node that
 * collects messages to the player. Test items are entered in the directory because a save names
 * its items by id, and these have to be found again on loading. Normal places come first and the
 * miracle row follows at 背包::普通格数, so both share one numbering. Waiting items and reports to the
 * miracle bar arrive when the tree steps, so tests step before they check them.
 */
#include "code/奇迹系统/miracle_item_resource.h"
#include "code/核心/玩家提醒.h"
#include "code/物品/consumable_resource.h"
#include "code/物品/relic_resource.h"
#include "tests/partners.h"

namespace {
class 背包测试 : public testing::Test {
protected:
	TestTree tree;
	试目录& 目录 = tree.root().make_child<试目录>("目录");
	背包& 包 = tree.root().make_child<背包>("背包");
	std::vector<std::string> 消息;

	背包测试() {
		// The backpack isn't handed this node. It is enough that the node is in the same tree for
		// messages to land in 消息.
		struct 提醒处 : Node, 玩家提醒 {};
		auto& 提醒 = tree.root().make_child<提醒处>("提醒");
		提醒.消息提醒.connect(提醒, [this](const std::string& 文本) { 消息.push_back(文本); });
	}
	// Each call makes a new object, even for a title that exists already. Tests rely on this to
	// get two different items with the same name.
	template <class T = ItemResource> Res<T> 物品(std::string_view 名称) {
		auto 新的 = make_resource<T>();
		新的.edit().title = 名称;
		目录.物品.push_back(新的);
		return 新的;
	}
	// Lists the contents of these places: name and quantity of each item, or a dash for a free place.
	std::string 内容(int 起 = 0, int 格数 = 5) {
		std::string 全部;
		for (int 格号 = 起; 格号 < 起 + 格数; 格号++) {
			auto& 堆 = 包.格子(格号);
			全部 += 堆 ? 堆.物品->title + std::to_string(堆.数量) + " " : "- ";
		}
		return 全部;
	}
	std::string 奇迹行() { return 内容(背包::普通格数, 背包::奇迹格数); }
	// Places below 空格数 keep what they hold, while the rest are overwritten. A place with a helmet
	// takes no second one, so these places are really closed.
	void 只留(int 空格数) {
		for (int 格号 = 空格数; 格号 < 背包::普通格数; 格号++) 包.放入格子(格号, make_resource<HelmetResource>());
	}
};
}

// --- Placing items

TEST_F(背包测试, items_fill_up_their_stacks_first_and_come_whole_or_not_at_all) {
	auto 矿石 = 物品("矿石"), 同名 = 物品("矿石");
	包.放入格子(1, {矿石, 98});
	// One piece fills place 1 up to 99 and the other two start a stack in place 0. The result
	// names the place that was topped up, not the new one.
	EXPECT_EQ(包.尝试添加物品(矿石, 3).格号, 1);
	EXPECT_EQ(内容(), "矿石2 矿石99 - - - ");
	包.尝试添加物品(同名);
	EXPECT_EQ(内容(), "矿石2 矿石99 矿石1 - - ") << "another object is another item";
	EXPECT_EQ(包.获取物品总数量(*矿石), 101);

	只留(4);
	// Place 0 holds 2 and can take 97 more, place 3 is free and takes 99. The stack in place 2 has
	// the same title but is another item, so it doesn't count.
	EXPECT_EQ(包.获取可接收数量(*矿石), 97 + 99);
	auto 之前 = 包.导出本局存档();
	// One piece more than fits, and below one piece more than there is. Both must fail without
	// moving a part of the amount.
	EXPECT_EQ(包.尝试添加物品(矿石, 97 + 100).reason, Id("inventory_full"));
	EXPECT_FALSE(包.尝试移除物品(*矿石, 102));
	EXPECT_EQ(包.导出本局存档(), 之前);
	// Removal starts at the front: 2 come from place 0, which becomes free, and 98 from place 1,
	// which keeps 1.
	EXPECT_TRUE(包.尝试移除物品(*矿石, 100));
	EXPECT_EQ(内容(0, 4), "- 矿石1 矿石1 - ");
}

TEST_F(背包测试, what_waits_for_room_comes_as_soon_as_there_is_some) {
	auto 矿石 = 物品("矿石"), 木头 = 物品("木头");
	for (int 格号 = 0; 格号 < 背包::普通格数; 格号++) 包.放入格子(格号, {木头, 99});
	// Nothing fits yet, so all 120 wait. They belong to the save that is taken next.
	包.有空位时放入({矿石, 120});
	auto 存档 = 包.导出本局存档();
	// The place is freed and used again before the tree steps. Waiting items may not slip in
	// between, or a swap made of two calls would lose its place.
	包.放入格子(1, {});
	包.放入格子(1, 木头);
	tree.step(0.1);
	EXPECT_EQ(包.获取物品总数量(*矿石), 0) << "whoever made room has used it himself";
	// A single free place takes 99 of the 120, and the other 21 go on waiting.
	包.放入格子(1, {});
	tree.step(0.1);
	EXPECT_EQ(内容(0, 3), "木头99 矿石99 木头99 ");

	EXPECT_TRUE(包.导入本局存档(存档));
	EXPECT_EQ(包.导出本局存档(), 存档);
	// The loaded save has all 120 waiting again. The 21 left over from before must be gone, or
	// more than 99 + 21 would arrive and the third place wouldn't stay free.
	for (int 格号 : {0, 1, 2}) 包.放入格子(格号, {});
	tree.step(0.1);
	EXPECT_EQ(内容(0, 3), "矿石99 矿石21 - ") << "all of it, and once";
}

TEST_F(背包测试, a_list_fits_only_as_a_whole) {
	auto 矿石 = 物品("矿石"), 木头 = 物品("木头");
	只留(2);
	// 50 + 49 ore share one place and the wood takes the other. With 50 + 50 ore a third place
	// would be needed. The empty entry needs no room.
	EXPECT_TRUE(包.是否可接收物品列表(std::vector<物品堆>{{矿石, 50}, {}, {木头, 99}, {矿石, 49}}));
	EXPECT_FALSE(包.是否可接收物品列表(std::vector<物品堆>{{矿石, 50}, {木头, 99}, {矿石, 50}}));
	EXPECT_EQ(内容(0, 2), "- - ");
}

TEST_F(背包测试, the_miracle_row_holds_each_kind_once) {
	auto 烛台 = 物品<MiracleItemResource>("烛台"), 战鼓 = 物品<MiracleItemResource>("战鼓");
	auto 矿石 = 物品("矿石");
	// The second candlestick finds its kind in the row and goes to normal place 0.
	for (auto& 来的 : {烛台, 烛台, 战鼓}) 包.尝试添加物品(来的);
	EXPECT_EQ(奇迹行(), "烛台1 战鼓1 - - - ");
	EXPECT_EQ(内容(), "烛台1 - - - - ");
	包.尝试添加物品(包.格子(0).物品); // goes to a normal place, since the miracle row already has this kind
	// The object from place 0 was added again, yet the two places hold different objects, so each
	// miracle item can have an identity of its own.
	EXPECT_NE(包.格子(0).物品, 包.格子(1).物品);

	const int 首格 = 背包::普通格数;
	包.放入格子(2, 矿石);
	// An exchange is judged by what would lie in the row afterwards: no normal item, and no kind
	// twice. That is why the spare candlestick may replace the first one but may not go beside it.
	EXPECT_FALSE(包.尝试交换背包格子(2, 首格 + 3));
	EXPECT_FALSE(包.尝试交换背包格子(2, 首格)) << "neither by changing places";
	EXPECT_FALSE(包.尝试交换背包格子(0, 首格 + 3)) << "a second candlestick";
	auto 备用 = 包.格子(0).物品;
	EXPECT_TRUE(包.尝试交换背包格子(0, 首格)) << "in the place of the first one";
	EXPECT_EQ(包.格子(首格).物品, 备用);
	EXPECT_TRUE(包.尝试交换背包格子(首格, 首格 + 4));
	EXPECT_EQ(奇迹行(), "- 战鼓1 - - 烛台1 ");
}

TEST_F(背包测试, in_a_fight_the_miracle_row_stays_as_it_is) {
	// With this node in the tree a fight is going on. Items can still be added to the row, but
	// taking one out is refused with a message.
	tree.root().make_child<交战进程>("进程");
	包.尝试添加物品(物品<MiracleItemResource>("烛台"));
	包.尝试添加物品(物品("矿石"));
	EXPECT_EQ(包.尝试交换背包格子(背包::普通格数, 3).reason, Id("battle_locked"));
	EXPECT_EQ(消息, std::vector<std::string>{背包::战斗取下限制提示});
	EXPECT_TRUE(包.尝试交换背包格子(0, 3));
	EXPECT_EQ(奇迹行(), "烛台1 - - - - ");
}

TEST_F(背包测试, a_stack_above_its_limit_is_split_or_refused) {
	auto 矿石 = 物品("矿石"), 木头 = 物品("木头");
	只留(3);
	包.放入格子(0, {木头, 7});
	包.放入格子(2, {矿石, 90});
	// Place 0 keeps 99, 9 fill place 2 from 90 to 99, and the last 99 go to free place 1. The 7
	// wood are handed back to the caller and need no place.
	auto 结果 = 包.尝试换入格子(0, {矿石, 99 + 9 + 99});
	EXPECT_EQ(结果.换出, 物品堆(木头, 7));
	EXPECT_EQ(内容(0, 3), "矿石99 矿石99 矿石99 ");
	// 99 wood would fit into place 1, but there is no room for the one left over, so even the
	// exchange itself doesn't happen.
	EXPECT_EQ(包.尝试换入格子(1, {木头, 100}).reason, Id("inventory_full"));
	EXPECT_EQ(内容(0, 3), "矿石99 矿石99 矿石99 ");
}

TEST_F(背包测试, sorts_by_kinds_and_keeps_their_order) {
	// The gem and the forging sand are plain items like the first one. Their titles are all that
	// sets them apart here, and still they get ranks of their own.
	std::pair<Res<物品定义>, int> 全部[] = {{物品("杂物"), 2},
	                                        {物品<HelmetResource>("头盔"), 1},
	                                        {物品<RelicResource>("圣遗物"), 1},
	                                        {物品("远古宝石"), 4},
	                                        {物品<ConsumableResource>("药水"), 3},
	                                        {物品("魔法锻砂"), 6},
	                                        {物品<ConsumableResource>("血瓶"), 1}};
	for (int 格号 = 10; auto& [来的, 数量] : 全部) 包.放入格子(格号++, {来的, 数量});
	// A second stack of an item shows that sorting doesn't merge stacks: 2 and 1 stay apart, in
	// their old order.
	包.放入格子(20, {全部[0].first, 1});
	包.尝试添加物品(物品<MiracleItemResource>("烛台"));
	包.整备背包排序();
	EXPECT_EQ(内容(0, 9), "魔法锻砂6 药水3 血瓶1 远古宝石4 圣遗物1 头盔1 杂物2 杂物1 - ");
	EXPECT_EQ(奇迹行(), "烛台1 - - - - ");
}

// --- Items that are picked up

TEST_F(背包测试, items_on_their_way_fly_to_places_of_their_own) {
	struct 试显示 : Node, 背包显示 {
		std::vector<int> 飞向, 弹跳;
		// Records the place and returns null, so there is no target on the screen to fly to.
		// Receiving has to work without one.
		Control* 获取场景物品飞行目标(int 格号) override { return 飞向.push_back(格号), nullptr; }
		void 播放场景物品格子弹跳(int 格号) override { 弹跳.push_back(格号); }
	};
	auto& 显示 = tree.root().make_child<试显示>("显示");
	包.reparent(显示);
	auto 矿石 = 物品("矿石"), 木头 = 物品("木头");
	只留(3);
	包.放入格子(0, {矿石, 98});
	std::vector<int> 预留;
	// The first ore completes the stack of 98. This is already counted while it flies, so the
	// second ore gets place 1 and the wood place 2.
	for (auto& 来的 : {矿石, 矿石, 木头}) 预留.push_back(包.请求接收场景物品(来的, 包).reservation_id);
	EXPECT_EQ(显示.飞向, (std::vector{0, 1, 2}));
	// Place 2 is still empty but is kept for the wood on its way. A second wood can't share it and
	// is refused until a reservation is cancelled.
	auto 再来 = 包.请求接收场景物品(木头, 包);
	EXPECT_EQ(再来.message, "背包已满");
	包.取消接收场景物品(预留[1]);
	EXPECT_TRUE(包.请求接收场景物品(木头, 包));

	EXPECT_TRUE(包.完成接收场景物品(预留[0]));
	EXPECT_FALSE(包.完成接收场景物品(预留[0])) << "it comes once";
	EXPECT_EQ(显示.弹跳, std::vector{0});
	// The backpack has become full while the item was flying to it.
	只留(1);
	EXPECT_FALSE(包.完成接收场景物品(预留[2]));
	// Two requests were refused in this test, but the player is told once.
	EXPECT_EQ(消息, std::vector<std::string>{"背包已满"});
}

TEST_F(背包测试, the_miracle_bar_hears_once_in_a_frame_what_acts) {
	struct 试奇迹栏 : Node, 安静奇迹栏 {
		std::vector<std::string> 经过;
		void 设置已装备奇迹物槽位(std::span<const Res<MiracleItemResource>> 槽位) override {
			std::string 全部;
			for (auto& 物品 : 槽位) 全部 += 物品 ? 物品->title + " " : "- ";
			经过.push_back(全部);
		}
	};
	auto& 栏 = tree.root().make_child<试奇迹栏>("栏");
	tree.step(0.1);
	// Drops what the bar was told while everything was being set up.
	栏.经过.clear();
	auto 烛台 = 物品<MiracleItemResource>("烛台");
	烛台.edit().set_path("烛台");
	包.尝试添加物品(烛台);
	包.尝试添加物品(物品<MiracleItemResource>("战鼓"));
	tree.step(0.1);
	EXPECT_TRUE(包.消耗已装备奇迹物(*烛台)) << "its copy in the row";
	EXPECT_FALSE(包.消耗已装备奇迹物(*烛台));
	tree.step(0.1);
	包.free_now();
	// Two items added in one frame make one report, and the refused second use makes none. When
	// the backpack is freed, the bar gets an empty list, which is written as an empty text.
	EXPECT_EQ(栏.经过, (std::vector<std::string>{"烛台 战鼓 - - - ", "- 战鼓 - - - ", ""}));
}

// --- Saved runs

TEST_F(背包测试, everything_lies_where_it_lay_after_a_saved_run_is_continued) {
	auto 药水 = 物品<ConsumableResource>("药水");
	包.尝试添加物品(药水, 3);
	包.放入格子(24, {物品("矿石"), 99});
	包.放入格子(7, 物品<RelicResource>("圣遗物"));
	auto 烛台 = 物品<MiracleItemResource>("烛台");
	for (auto& 来的 : {烛台, 烛台}) 包.尝试添加物品(来的);
	auto 存档 = 包.导出本局存档();
	// The instance id belongs to this one candlestick, so it must survive saving, unlike an id
	// made afresh on loading.
	auto 实例 = 包.格子(背包::普通格数).物品.as<MiracleItemResource>()->持有实例标识;
	腾空(包);
	EXPECT_TRUE(包.快捷.为空());
	EXPECT_TRUE(包.导入本局存档(存档));
	EXPECT_EQ(包.导出本局存档(), 存档);
	EXPECT_EQ(内容(0, 25), "药水3 烛台1 - - - - - 圣遗物1 - - - - - - - - - - - - - - - - 矿石99 ");
	EXPECT_EQ(包.格子(背包::普通格数).物品.as<MiracleItemResource>()->持有实例标识, 实例);
	EXPECT_TRUE(包.快捷.是否已引用物品(*药水));

	EXPECT_TRUE(包.导入本局存档({})) << "of a run from before there was a backpack";
	EXPECT_TRUE(包.获取全部背包物品列表().empty());
}

TEST_F(背包测试, a_saved_backpack_that_cannot_be_is_refused_and_changes_nothing) {
	包.尝试添加物品(物品<ConsumableResource>("药水"), 3);
	// These items are never put into the backpack. They are made so that the directory knows the
	// ids used in the cases below.
	物品("矿石");
	物品<HelmetResource>("头盔");
	物品<RelicResource>("圣遗物");
	物品<MiracleItemResource>("烛台");
	const auto 之前 = 包.导出本局存档();
	using 字典 = Value::Dict;
	auto 装着 = [](const char* 标识, Value 数量) { return 字典{{"item_id", 标识}, {"quantity", 数量}}; };

	// Each case puts `条目` into a section of a valid save. `原因` is why the save is refused, or "" if it is accepted.
	struct {
		std::string_view 段, 原因;
		Value 条目;
	} 各例[] = {
	    {"normal_slots", "", 装着("矿石", 99)},
	    {"normal_slots", "", "不是字典"},
	    {"normal_slots", "missing_item_resource", 装着("没有这个", 1)},
	    {"normal_slots", "missing_item_resource", 字典{{"item_id", 5}, {"resource_path", "objects/组件/金币面板"}}},
	    {"normal_slots", "invalid_item_quantity", 装着("矿石", 100)},
	    {"normal_slots", "invalid_item_quantity", 装着("矿石", 0)},
	    {"normal_slots", "invalid_item_quantity", 装着("矿石", "许多")},
	    {"normal_slots", "invalid_item_quantity", 装着("头盔", 2)},
	    {"normal_slots", "relic_instance_level_out_of_range",
	     字典{{"item_id", "圣遗物"}, {"relic_instance", 字典{{"等级", 3}, {"重铸标识", ""}}}}},
	    {"normal_slots", "invalid_relic_instance_data", 字典{{"item_id", "圣遗物"}, {"relic_instance", 3}}},
	    {"normal_slots", "", 字典{{"item_id", "圣遗物"}}},
	    {"miracle_slots", "normal_item_in_miracle_slot", 装着("矿石", 1)},
	    {"miracle_slots", "invalid_miracle_instance_id", 字典{{"item_id", "烛台"}, {"miracle_instance_id", 5}}},
	    {"quickbar_slots", "unusable_item_in_quickbar", 装着("矿石", 1)},
	};
	for (auto& 例 : 各例) {
		SCOPED_TRACE(std::string(例.段) + " " + std::string(例.原因));
		// Each case spoils its own copy at index 1 of the section, so cases can't influence each
		// other.
		Value 存档 = 之前;
		(*(*存档.as_dict())[例.段].as_list())[1] = 例.条目;
		EXPECT_EQ(包.验证本局存档(存档).reason, Id(例.原因));
		EXPECT_EQ(包.导出本局存档(), 之前);
		// Accepted cases are only validated. Importing them would change the backpack, and the
		// comparison with 之前 would fail.
		if (!例.原因.empty()) EXPECT_EQ(包.导入本局存档(存档).reason, Id(例.原因));
		EXPECT_EQ(包.导出本局存档(), 之前);
	}
	// A section must list its free places too. One place too few is refused just like a section
	// that is absent.
	for (const char* 段 : {"normal_slots", "miracle_slots"}) {
		Value 少一格 = 之前, 没有 = 之前;
		(*少一格.as_dict())[段].as_list()->pop_back();
		没有.as_dict()->erase(段);
		for (auto& 存档 : {少一格, 没有}) EXPECT_EQ(包.导入本局存档(存档).reason, Id("inventory_slot_count_mismatch"));
	}
	EXPECT_EQ(包.导出本局存档(), 之前);
}
