#include "code/核心/game.h"
#include "code/物品/equip_node.h"
#include "code/物品/relic_resource.h"
#include "objects/组件/背包/寄放栏.h"
#include "objects/组件/背包/物品格子.h"
#include "objects/组件/背包/装备栏.h"
#include "tests/backpack.h"

namespace {
// Three empty cells above the open backpack. The backpack contains three ores and a helmet; a hero wears another
// helmet.
class Deposit : public 背包画面 {
protected:
	主角色& 战士 = 放上英雄("warrior_1", 0);
	EquipNode& 装备 = dynamic_cast<EquipNode&>(*战士.获取装备组件());
	背包主面板& 面板 = *宿主->child<背包主面板>("背包主面板");
	寄放栏& 栏 = 放上栏();
	装备栏& 身上 = 放上身上();
	Res<ItemResource> 矿石 = 物品<ItemResource>("矿石");
	Res<HelmetResource> 头盔 = 物品<HelmetResource>("头盔"), 战盔 = 物品<HelmetResource>("战盔");

	Deposit() {
		面板.set_visible(true);
		包->放入格子(0, {矿石, 3});
		包->放入格子(1, Res<物品定义>(头盔));
		装备.设置装备资源("头盔", 战盔);
		tree.step(0.1);
	}
	寄放栏& 放上栏() {
		auto 新的 = std::make_unique<寄放栏>();
		新的->set_rect({{8, 200}, {344, 100}});
		新的->join_group(投放组::售出栏);
		for (int i = 0; i < 3; i++) {
			auto 格子 = tree.resources().load<PackedScene>("objects/组件/物品格子")->make<物品格子>();
			格子->set_position({20.0 + 66 * i, 10});
			新的->add(std::move(格子));
		}
		return 宿主->parent()->add(std::move(新的), 0);
	}
	装备栏& 放上身上() {
		auto scene = tree.resources().load<PackedScene>("objects/组件/装备栏");
		auto& 新的 = 宿主->parent()->add(scene->make<装备栏>(), 0);
		新的.set_position({66, 28});
		新的.bind_equip_node(&装备);
		return 新的;
	}
	Vec2 格(int 第几) const { return Vec2{58.0 + 66 * 第几, 240}; }
	Vec2 包内(int 格号) const { return 面板.获取格子控件(格号)->screen_rect().center(); }
	Vec2 头上() const { return 身上.槽位容器->screen_rect().position + Vec2{18, 18}; }
	void 双击(Vec2 哪里) {
		for (int i = 0; i < 2; i++) tree.tap(哪里);
		tree.step(0.4);
	}
	void 拖(Vec2 从, Vec2 到) {
		tree.press(从);
		tree.step(0.5);
		tree.move(到);
		tree.release();
	}
	static std::string 写出(const 物品堆& 堆) {
		return 堆 ? std::string(堆.物品->name()) + (堆.数量 > 1 ? std::to_string(堆.数量) : "") : "-";
	}
	// Lists the contents of the cells and, after a |, those of the backpack.
	std::string 现状() const {
		std::string 文本;
		for (int i = 0; i < 栏.格数(); i++) 文本 += 写出(栏.获取内容(i)) + " ";
		文本 += "|";
		for (int i = 0; i < 4; i++) 文本 += " " + 写出(包->格子(i));
		return 文本;
	}
};
}

TEST_F(Deposit, takes_what_is_dragged_or_tapped_out_of_the_backpack_and_gives_it_back) {
	拖(包内(0), 格(1));
	EXPECT_EQ(现状(), "- 矿石3 - | - 头盔 - -");
	拖(包内(1), 格(1));
	EXPECT_EQ(现状(), "- 头盔 - | - 矿石3 - -") << "in exchange";
	for (int i = 0; i < 2; i++) 双击(包内(1));
	EXPECT_EQ(现状(), "矿石2 头盔 - | - 矿石 - -") << "one at a time";
	拖(包内(1), 格(0));
	EXPECT_EQ(现状(), "矿石3 头盔 - | - - - -") << "the same adds up";
	拖(格(1), 格(2));
	拖(格(2), 格(0));
	EXPECT_EQ(现状(), "头盔 - 矿石3 | - - - -");

	包->放入格子(3, Res<物品定义>(战盔));
	拖(格(2), 包内(3));
	EXPECT_EQ(现状(), "头盔 - 战盔 | - - - 矿石3");
	拖(格(0), {180, 380});
	tree.tap(格(0));
	tree.step(0.4);
	tree.tap(格(0));
	EXPECT_EQ(现状(), "头盔 - 战盔 | - - - 矿石3") << "neither let go beside it nor tapped slowly";
	tree.tap(格(0));
	EXPECT_EQ(现状(), "- - 战盔 | 头盔 - - 矿石3");
	EXPECT_TRUE(取消息().empty());
}

TEST_F(Deposit, gives_a_worn_piece_back_to_its_hero) {
	auto 戴着 = [this] { return 写出(装备.获取装备资源("头盔")); };
	拖(包内(0), 格(0));
	拖(头上(), 格(0));
	EXPECT_EQ(现状() + 戴着(), "矿石3 战盔 - | - 头盔 - --") << "it takes nobody's place";
	包->放入格子(2, Res<物品定义>(战盔));
	拖(包内(2), 格(1));
	EXPECT_EQ(现状() + 戴着(), "矿石3 战盔 战盔 | - 头盔 - --") << "nor does its equal join it";
	栏.清空(2);
	双击(格(1));
	EXPECT_EQ(现状() + 戴着(), "矿石3 - - | - 头盔 - -战盔");

	双击(头上());
	装备.设置装备资源("头盔", 头盔);
	双击(格(1));
	EXPECT_EQ(现状() + 戴着(), "矿石3 - - | 战盔 头盔 - -头盔") << "he wears another one by now";
}

TEST_F(Deposit, gives_back_as_much_as_there_is_room_for) {
	双击(包内(0));
	双击(包内(1));
	双击(头上());
	EXPECT_EQ(现状(), "矿石 头盔 战盔 | 矿石2 - - -");
	双击(包内(0)); // this ore joins the one in the cell
	EXPECT_EQ(现状(), "矿石2 头盔 战盔 | 矿石 - - -");
	装满(*包);
	EXPECT_FALSE(栏.可全部退回());
	双击(格(0));
	EXPECT_EQ(取消息(), std::vector<std::string>{栏.无法退回提示});
	包->放入格子(0, 矿石);
	双击(包内(1));
	EXPECT_EQ(取消息(), std::vector<std::string>{栏.已满提示});
	EXPECT_FALSE(栏.可全部退回());
	EXPECT_FALSE(栏.尽量全部退回());
	EXPECT_EQ(写出(栏.获取内容(1)), "头盔") << "the ores lie with the others, and the hero has his again";
	EXPECT_EQ(装备.获取装备资源("头盔"), 战盔);

	栏.清场();
	EXPECT_EQ(取消息(), std::vector<std::string>{"背包已满，其余物品有空位时自动放回"});
	EXPECT_FALSE(栏.获取内容(1));
	包->放入格子(1, {});
	tree.step(0.1);
	EXPECT_EQ(包->格子(1), 物品堆(头盔));
}

// Like the forge's page: each kind of item has its own cell, and the amount of sand is limited.
TEST_F(Deposit, lets_its_page_say_what_lies_where) {
	栏.接受 = [&](auto& 物) { return 物.内容.物品 == 矿石 || 物.穿着者; };
	栏.单击存取 = 栏.接受;
	栏.安排物品 = [&](auto& 物) {
		if (物.穿着者) return 寄放栏::安排{0, 1};
		return 寄放栏::安排{2, std::min(物.内容.数量, 2 - 栏.获取内容(2).数量), "最多2份"};
	};
	栏.leave_group(投放组::售出栏);
	栏.join_group(投放组::熔炉);
	拖(包内(1), 格(1));
	tree.tap(包内(0));
	EXPECT_EQ(现状(), "- - 矿石 | 矿石2 头盔 - -");
	拖(包内(0), 格(0));
	EXPECT_EQ(现状(), "- - 矿石2 | 矿石 头盔 - -");
	tree.tap(包内(0));
	EXPECT_EQ(取消息(), std::vector<std::string>{"最多2份"});
	tree.tap(格(2));
	EXPECT_EQ(现状(), "- - 矿石 | 矿石2 头盔 - -");
	拖(格(2), 包内(0));
	EXPECT_EQ(现状(), "- - - | 矿石3 头盔 - -");

	拖(头上(), 格(1));
	EXPECT_EQ(写出(栏.获取内容(0)), "战盔");
	EXPECT_TRUE(栏.交还(0, 头盔)) << "what was made of it";
	EXPECT_EQ(装备.获取装备资源("头盔"), 头盔);
	拖(格(0), 包内(1));
	EXPECT_EQ(现状(), "- - - | 矿石3 战盔 头盔 -") << "nothing else comes into its cell";
}

TEST_F(Deposit, a_relic_that_comes_back_is_not_put_on) {
	tree.root().make_child<Game>("Game").设置自动装备圣遗物启用(true);
	auto 骨铃 = 物品<RelicResource>("骨铃");
	包->放入格子(2, Res<物品定义>(骨铃));
	双击(包内(2));
	EXPECT_EQ(现状(), "骨铃 - - | 矿石3 头盔 - -");
	双击(格(0));
	EXPECT_EQ(现状(), "- - - | 矿石3 头盔 骨铃 -");

	双击(包内(2));
	装满(*包);
	栏.清场();
	包->放入格子(3, {});
	tree.step(0.1);
	EXPECT_EQ(写出(包->格子(3)), "骨铃") << "nor when it has waited for room";

	包->放入格子(1, Res<物品定义>(头盔));
	栏.锁定 = false;
	栏.安排物品 = [](auto&) { return 寄放栏::安排{0, 1}; };
	双击(包内(1));
	拖(格(0), 包内(3));
	EXPECT_EQ(写出(包->格子(1)), "骨铃") << "nor when it makes room for another piece";
}

TEST_F(Deposit, nothing_moves_when_a_button_ends_a_drag) {
	双击(包内(1));
	tree.press(格(0));
	tree.step(0.3);
	tree.move(包内(3));
	栏.结束拖拽();
	tree.release();
	EXPECT_EQ(现状(), "头盔 - - | 矿石3 - - -");
}
