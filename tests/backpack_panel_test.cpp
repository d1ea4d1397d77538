#include "code/奇迹系统/miracle_item_resource.h"
#include "code/核心/game.h"
#include "code/物品/consumable_resource.h"
#include "code/物品/equip_node.h"
#include "code/物品/main_weapon_resource.h"
#include "code/物品/relic_resource.h"
#include "engine/ui/scroll_box.h"
#include "objects/组件/背包/物品格子.h"
#include "objects/组件/背包/装备栏.h"
#include "tests/backpack.h"

namespace {
// A drop target that gives the answer set by the test.
struct 试目标 : Control, 投放目标 {
	投放结果 答;
	std::vector<物品堆> 收到;
	int 撤销 = 0;
	bool 即收 = false;

	Rect 获取拖拽判定矩形() const override { return screen_rect(); }
	bool 可以接收(const 投放物&) override { return true; }
	投放结果 尝试接收(const 投放物& 物) override { return 收到.push_back(物.内容), 答; }
	void 撤销接收(const 投放物&, const 投放结果&) override { 撤销++; }
	bool 点击即收(const 投放物&) const override { return 即收; }
};

// The backpack's panel, already open.
class 背包面板 : public 背包画面 {
protected:
	背包主面板* 面板 = 宿主->first<背包主面板>();
	Res<ItemResource> 矿石 = make_resource<ItemResource>(), 木头 = make_resource<ItemResource>();
	const Vec2 面板外{180, 200};

	背包面板() { 面板->set_visible(true); }
	Vec2 位置(int 格号) { return 面板->获取格子控件(格号)->screen_rect().center(); }
	// Returns the opacity of the row that contains this place, or 0 if the row is hidden.
	double 显现(int 格号) {
		auto 行 = dynamic_cast<Control*>(面板->获取格子控件(格号)->parent());
		return 行->visible() ? 行->tint.a : 0;
	}
	void 提起(int 格号) {
		tree.press(位置(格号));
		tree.step(1.05);
	}
	void 放到(Vec2 哪里) {
		tree.move(哪里);
		tree.release();
	}
	试目标& 放上目标(Id 组, int 接收数量, 物品堆 换回 = {}) {
		auto& 目标 = tree.root().child("界面")->make_child<试目标>("目标");
		目标.set_rect({面板外 - Vec2{20, 20}, {40, 40}});
		目标.join_group(组);
		目标.答.接收数量 = 接收数量;
		目标.答.换回 = std::move(换回);
		return 目标;
	}
};
}

TEST_F(背包面板, rows_appear_as_they_fill) {
	for (int 格号 = 0; 格号 < 5; 格号++) 包->放入格子(格号, 矿石);
	EXPECT_EQ(显现(0), 1);
	EXPECT_TRUE(显现(5) > 0 && 显现(5) < 1) << "the panel isn't bare";
	EXPECT_EQ(显现(15), 0);
	// Items in the miracle row count, too, when the panel decides how many rows it shows.
	包->放入格子(背包::普通格数, make_resource<ItemResource>());
	EXPECT_EQ(显现(5), 1);
	EXPECT_LT(显现(10), 1);
	包->放入格子(17, {木头, 7});
	EXPECT_TRUE(显现(10) == 1 && 显现(15) == 1 && 显现(20) == 0);
	EXPECT_EQ(面板->获取格子控件(17)->获取内容(), 物品堆(木头, 7));
}

TEST_F(背包面板, an_emptied_row_stays_until_the_list_is_back_at_its_top_or_closed) {
	auto& 列表 = *面板->first<ScrollBox>();
	for (bool 合上 : {false, true}) {
		for (int 格号 = 0; 格号 < 背包::普通格数; 格号++) 包->放入格子(格号, 矿石);
		tree.step(0.1);
		列表.set_offset(1000);
		const Vec2 之前 = 位置(10);
		for (int 格号 = 5; 格号 < 背包::普通格数; 格号++) 包->放入格子(格号, {});
		tree.step(0.1);
		EXPECT_GT(显现(20), 0);
		EXPECT_EQ(位置(10), 之前) << "the list would have moved under the finger";
		合上 ? 面板->set_visible(false) : 列表.set_offset(0);
		面板->set_visible(true);
		tree.step(0.1);
		EXPECT_TRUE(显现(20) == 0 && 列表.offset() == 0);
	}
}

TEST_F(背包面板, a_finger_that_moves_at_once_scrolls_and_one_that_has_rested_carries) {
	装满(*包);
	包->放入格子(0, {矿石, 3});
	包->放入格子(24, {木头, 2});
	tree.step(0.1);
	auto& 列表 = *面板->first<ScrollBox>();
	auto 界限 = 列表.screen_rect();
	EXPECT_FALSE(界限.contains(位置(24)));
	tree.drag(位置(12), 位置(12) - Vec2{0, 100});
	EXPECT_GT(列表.offset(), 60);
	EXPECT_EQ(包->格子(0), 物品堆(矿石, 3));

	// An item held at the list's lower edge scrolls the list, so it can be carried to a hidden row. Places that have
	// scrolled behind the miracle row don't accept it.
	列表.stop();
	列表.set_offset(0);
	提起(0);
	EXPECT_FLOAT_EQ(面板->获取格子控件(0)->tint.a, 0.5f);
	tree.move({位置(0).x, 界限.end().y - 5});
	tree.step(1.5);
	EXPECT_TRUE(界限.contains(位置(24)));
	放到(位置(24));
	EXPECT_EQ(包->格子(24), 物品堆(矿石, 3));
	EXPECT_EQ(包->格子(0), 物品堆(木头, 2));
	EXPECT_EQ(面板->获取格子控件(0)->tint.a, 1);

	auto 之前 = 包->导出本局存档();
	提起(24);
	放到(位置(0)); // place 0 has scrolled out of sight, so nothing is put there
	提起(24);
	放到(面板外);
	EXPECT_EQ(包->导出本局存档(), 之前);
}

TEST_F(背包面板, a_finger_carries_only_what_it_has_lifted) {
	包->放入格子(1, {矿石, 3});
	for (int 格号 : {2, 3}) 包->放入格子(格号, make_resource<ConsumableResource>());
	提起(1);
	包->整备背包排序();
	放到(位置(4));
	EXPECT_FALSE(包->格子(4));

	提起(2);
	包->从格子提取(2, 1);
	auto& 目标 = 放上目标(投放组::售出栏, 2);
	放到(面板外);
	EXPECT_EQ(目标.收到, (std::vector{物品堆(矿石, 2)})) << "as many as there still are";
	EXPECT_FALSE(包->格子(2));
}

TEST_F(背包面板, gives_what_a_target_has_taken) {
	auto 药水 = make_resource<ConsumableResource>();
	struct {
		const char* 说明;
		Id 组;
		int 接收数量;
		物品堆 换回, 剩下;
		int 撤销 = 0;
	} 各例[] = {
	    {"a forge takes a part", 投放组::熔炉, 5, {}, {药水, 7}},
	    {"a shop exchanges", 投放组::售出栏, 12, {木头, 3}, {木头, 3}},
	    {"a shop hands back a stack above its limit", 投放组::售出栏, 12, {木头, 120}, {木头, 99}},
	    {"there is no room for what comes back", 投放组::熔炉, 5, {木头, 3}, {药水, 12}, 1},
	    {"a hero drinks one", 投放组::消耗品, 1, {}, {药水, 11}},
	};
	for (auto& 例 : 各例) {
		SCOPED_TRACE(例.说明);
		腾空(*包);
		包->放入格子(0, {药水, 12});
		auto& 目标 = 放上目标(例.组, 例.接收数量, 例.换回);
		提起(0);
		放到(面板外);
		EXPECT_EQ(目标.收到, (std::vector{物品堆(药水, 12)}));
		EXPECT_EQ(包->格子(0), 例.剩下);
		EXPECT_EQ(包->获取物品总数量(*木头), 目标.撤销 ? 0 : 例.换回.数量);
		EXPECT_EQ(目标.撤销, 例.撤销);
		目标.free_now();
	}
}

TEST_F(背包面板, takes_back_from_heroes_and_the_shop_what_fits) {
	auto 剑 = make_resource<MainWeaponResource>(), 斧 = make_resource<MainWeaponResource>();
	auto 头盔 = make_resource<HelmetResource>();
	auto& 英雄 = tree.root().make_child<EquipNode>("Equip_node");
	包->放入格子(0, 斧);
	包->放入格子(1, 头盔);
	tree.step(0.1);
	投放物 物{.内容 = 剑, .位置 = 位置(1), .穿着者 = 英雄, .槽位名 = "主武器"};
	EXPECT_FALSE(面板->尝试接收(物)) << "a helmet is no weapon";
	物.位置 = 位置(0);
	auto 结果 = 面板->尝试接收(物);
	EXPECT_EQ(结果.换回, 物品堆(斧));
	EXPECT_EQ(包->格子(0), 物品堆(剑));
	面板->撤销接收(物, 结果); // the backpack does this when the hero can't take the axe in exchange
	EXPECT_EQ(包->格子(0), 物品堆(斧));
	物.位置 = 面板->screen_rect().position + Vec2{100, 16}; // inside the panel, but on none of its places
	EXPECT_EQ(面板->尝试接收(物).目标格, 2);

	投放物 售回{.内容 = {矿石, 150}, .位置 = 位置(3)};
	结果 = 面板->尝试接收(售回);
	EXPECT_EQ(结果.接收数量, 150);
	EXPECT_EQ(包->格子(3), 物品堆(矿石, 99));
	EXPECT_EQ(包->获取物品总数量(*矿石), 150);
	面板->撤销接收(售回, 结果);
	EXPECT_EQ(包->获取物品总数量(*矿石), 0);
	装满(*包);
	EXPECT_EQ(面板->尝试接收(售回).reason, Id("inventory_full")) << "the rest fits nowhere";
	EXPECT_EQ(包->获取物品总数量(*矿石), 0);
}

TEST_F(背包面板, items_fly_to_where_they_will_be_seen) {
	装满(*包);
	tree.step(0.1);
	auto 格子 = 面板->获取格子控件(3);
	EXPECT_EQ(面板->获取场景物品飞行目标(3), 格子);
	EXPECT_EQ(面板->获取场景物品飞行目标(24), 面板->first<ScrollBox>()) << "it is scrolled away";
	for (int i = 0; i < 2; i++) {
		面板->播放场景物品格子弹跳(3);
		tree.step(0.12);
		EXPECT_GT(格子->scale().x, 1.1);
	}
	tree.step(0.2);
	EXPECT_EQ(格子->scale(), Vec2(1, 1));
	面板->set_visible(false);
	EXPECT_EQ(面板->获取场景物品飞行目标(3), 宿主->背包主格子.get());
}

TEST_F(背包面板, relics_go_straight_to_a_hero_who_has_room_for_them) {
	auto& game = tree.root().make_child<Game>("Game");
	auto &战士 = 放上英雄("warrior_1", 0), &游侠 = 放上英雄("ranger_1", 60);
	auto 圣遗物 = 物品<RelicResource>("护章"), 弓手的 = make_resource<RelicResource>();
	弓手的.edit().专属职业标识 = "ranger_1";
	弓手的.edit().set_path("弓弦");
	auto 穿着 = [](主角色& 谁, Id 槽位) {
		auto 装备 = dynamic_cast<EquipNode&>(*谁.获取装备组件()).获取装备资源(槽位);
		return 装备 ? 装备->path() : Id();
	};
	装满(*包);
	for (auto& 来的 : {圣遗物, 弓手的, 圣遗物}) {
		auto 预留 = 包->请求接收场景物品(来的, 战士);
		EXPECT_TRUE(预留 && 包->完成接收场景物品(预留.reservation_id));
	}
	EXPECT_EQ(穿着(战士, "圣遗物"), Id("护章"));
	EXPECT_EQ(穿着(战士, "圣遗物2"), Id()) << "neither the other's, nor the same twice";
	EXPECT_EQ(穿着(游侠, "圣遗物"), Id("弓弦"));
	EXPECT_EQ(穿着(游侠, "圣遗物2"), Id("护章"));
	EXPECT_EQ(取消息().size(), 3u);

	腾空(*包);
	for (Id 名称 : {Id("纽扣"), Id("沙漏"), Id("披风")}) {
		auto 来的 = make_resource<RelicResource>();
		来的.edit().title = 名称.str();
		来的.edit().set_path(名称);
		包->尝试添加物品(来的);
	}
	EXPECT_EQ(包->格子(0).物品->path(), Id("沙漏"));
	EXPECT_EQ(取消息(), (std::vector<std::string>{"已自动装备圣遗物：纽扣", "圣遗物位已满，沙漏在背包里",
	                                              "圣遗物位已满，披风在背包里"}));

	腾空(*包);
	game.设置自动装备圣遗物启用(false);
	包->尝试添加物品(物品<RelicResource>("骨铃"));
	EXPECT_EQ(包->格子(0).物品->path(), Id("骨铃"));
}

TEST_F(背包面板, relics_stay_on_in_a_fight) {
	tree.root().make_child<交战进程>("进程");
	auto& 英雄 = tree.root().make_child<EquipNode>("Equip_node");
	tree.step(0.1);
	投放物 物{.内容 = make_resource<RelicResource>(), .位置 = 位置(0), .穿着者 = 英雄, .槽位名 = "圣遗物"};
	EXPECT_EQ(面板->尝试接收(物).reason, Id("battle_locked"));
	物.内容 = make_resource<HelmetResource>();
	EXPECT_TRUE(面板->尝试接收(物));
}

TEST_F(背包面板, a_tap_asks_what_to_do_with_an_item_and_the_next_one_stops_asking) {
	包->放入格子(0, 矿石);
	tree.pause();
	auto& 选择栏 = *面板->child("选择栏");
	auto 点后 = [&](int 格号, double 时间 = 0.7) {
		tree.tap(位置(格号));
		tree.step(时间);
		return 动作(选择栏);
	};
	EXPECT_EQ(点后(0, 0.25), "") << "a second tap may follow";
	tree.step(0.4);
	EXPECT_EQ(动作(选择栏), "丢弃");
	EXPECT_TRUE(宿主->是当前物品详情来源(*面板->获取格子控件(0)));
	EXPECT_EQ(点后(0), "");
	EXPECT_FALSE(宿主->是当前物品详情来源(*面板->获取格子控件(0)));
	EXPECT_EQ(点后(0), "丢弃");
	EXPECT_EQ(点后(1), "") << "there is nothing";
	EXPECT_FALSE(宿主->是当前物品详情来源(*面板->获取格子控件(0)));
	点后(0, 0.1);
	包->尝试交换背包格子(0, 1);
	tree.step(0.6);
	EXPECT_EQ(动作(选择栏), "") << "it has gone";

	装满(*包);
	EXPECT_EQ(点后(2), "丢弃");
	tree.drag(位置(12), 位置(12) - Vec2{0, 60});
	tree.step(0.3);
	EXPECT_EQ(动作(选择栏), "") << "it is scrolled away";
}

TEST_F(背包面板, two_quick_taps_hand_over_one) {
	包->放入格子(0, {矿石, 5});
	包->放入格子(1, {木头, 5});
	auto& 商店 = 放上目标(投放组::售出栏, 1);
	tree.step(0.1);
	auto 点两下 = [&](int 一, int 二, double 间隔) {
		tree.tap(位置(一));
		tree.step(间隔);
		tree.tap(位置(二));
		tree.step(1);
		return 包->格子(0).数量 * 10 + 包->格子(1).数量;
	};
	EXPECT_EQ(点两下(0, 0, 0.4), 55);
	EXPECT_EQ(点两下(0, 1, 0.1), 55);
	EXPECT_EQ(点两下(0, 0, 0.2), 45);
	EXPECT_EQ(商店.收到, (std::vector{物品堆(矿石, 1)}));
	// If there are a shop and a forge, the forge gets the item. With `即收` a single tap hands over an item, so two
	// taps hand over two.
	auto& 熔炉 = 放上目标(投放组::熔炉, 1);
	EXPECT_EQ(点两下(1, 1, 0.2), 44);
	熔炉.即收 = true;
	EXPECT_EQ(点两下(1, 1, 0.2), 42);
	EXPECT_EQ(商店.收到.size(), 1u);
}

// One finger carries an item. Meanwhile the backpack is sorted or restored from a checkpoint, or another finger picks
// up an item.
TEST_F(背包面板, nothing_is_doubled_or_lost_whatever_fingers_do) {
	auto& 装备 = dynamic_cast<EquipNode&>(*放上英雄("warrior_1", 0).获取装备组件());
	auto& 栏 = 宿主->parent()->add(tree.resources().load<PackedScene>("objects/组件/装备栏")->make<装备栏>());
	栏.set_position({66, 28});
	栏.bind_equip_node(&装备);
	auto 剑 = 物品<MainWeaponResource>("剑");
	auto 牙 = 物品<RelicResource>("牙"), 铃 = 物品<RelicResource>("铃");
	// A bow, which the warrior can't wear.
	auto 弓 = tree.resources().load<物品定义>("objects/装备/item/远程武器/训练短弓_equip_item");
	for (const Res<物品定义>& 来的 : std::initializer_list<Res<物品定义>>{剑, 弓, 弓, 牙, 牙, 铃})
		包->尝试添加物品(来的);
	包->尝试添加物品(物品<MiracleItemResource>("鼓"));
	包->尝试添加物品(物品<ItemResource>("沙"), 7);

	auto 全部 = [&] {
		std::map<std::string, int> 数量;
		for (int 格号 = 0; 格号 < 背包::总格数; 格号++)
			if (auto& 堆 = 包->格子(格号)) 数量[堆.物品->path().str()] += 堆.数量;
		for (auto& 件 : 装备.获取已装备资源列表()) 数量[件->path().str()]++;
		return 数量;
	};
	const auto 之前 = 全部();
	Random 随机(1);
	auto 随机处 = [&] {
		if (随机.chance(0.4)) return 栏.screen_rect().position + Vec2{18 + 40.0 * int(随机.whole(0, 1)), 18};
		return 位置(int(随机.chance(0.1) ? 背包::普通格数 : 随机.whole(0, 6)));
	};
	for (int 次 = 0; 次 < 120; 次++) {
		tree.press(随机处());
		tree.step(0.5);
		switch (随机.whole(0, 5)) {
		case 0: 包->整备背包排序(); break;
		case 1: EXPECT_TRUE(包->导入本局存档(包->导出本局存档())); break;
		case 2: tree.press(随机处(), 1), tree.step(0.5); break;
		}
		tree.move(随机处());
		tree.release();
		tree.release(1);
		ASSERT_EQ(全部(), 之前) << 次;
	}
}
