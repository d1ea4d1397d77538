#include "code/商店/shop_controller.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/核心/global_data.h"
#include "code/物品/equip_node.h"
#include "code/物品/item_dic.h"
#include "code/物品/背包.h"
#include "engine/ui/label.h"
#include "objects/组件/战斗/人物头像框.h"
#include "objects/组件/战斗/卡牌容器2.h"
#include "objects/组件/战斗/商店售出面板.h"
#include "objects/组件/战斗/商店购买界面.h"
#include "objects/组件/战斗/商店锁头节点.h"
#include "objects/组件/战斗/精力栏.h"
#include "objects/组件/背包/物品格子.h"
#include "objects/组件/背包/物品详情面板.h"
#include "objects/组件/背包/背包主面板.h"
#include "objects/组件/背包/背包面板节点.h"
#include "objects/组件/背包/装备栏.h"
#include "objects/组件/通用/rolling_label.h"
#include "tests/panels.h"
#include "tests/partners.h"

namespace {
// The party stands before a merchant who sells a sword, a helmet and a bell. The party has a hundred coins and can lock
// two goods.
class ShopPanel : public Panels {
protected:
	商店购买界面* 面板 = nullptr;
	背包* 包 = nullptr;
	ShopController* 店 = nullptr;
	ItemDic* 目录 = nullptr;
	int 完成次数 = 0;

	void SetUp() override {
		Panels::SetUp();
		面板 = 界面->first<商店购买界面>();
		包 = 背包::查找(tree);
		目录 = &获取<ItemDic>();
		目录->调试设置本局锁头数(2);
		获取<GlobalData>().set_coin(100);
		开店();
	}
	// Frees the interface before this test object, because the interface still calls the object while it is being
	// freed.
	void TearDown() override { 界面->free_now(); }
	void 开店(Value::Dict 配置 = {{"折扣出现概率", 0}}) {
		Value::List 条目;
		for (auto 标识 : {"铁剑", "铁头盔", "回声骨铃"}) 条目.push_back(Value::Dict{{"物品标识", 标识}});
		配置.set("额外条目", std::move(条目));
		auto 新的 = std::make_unique<ShopController>();
		新的->配置商品规则(tree.define<ShopStageProfileData>(std::move(配置)), {});
		店 = &tree.root().add(std::move(新的));
		店->站点完成.connect(*界面, [this] { 完成次数++; });
		EXPECT_TRUE(界面->播放商店购买界面(战士(), *店));
		tree.step(0.6);
	}

	int 几号(Id 标识) const {
		for (int i = 0; i < ShopController::主槽数; i++)
			if (货(i).物品 == 目录->获取物品(标识)) return i;
		return -1;
	}
	const ShopProductSlotState& 货(int 槽索引) const { return 店->获取商品槽()[std::size_t(槽索引)]; }
	卡牌容器2& 卡(int 槽索引) const { return *面板->商店卡牌列表[std::size_t(槽索引)]; }
	void 选(int 槽索引) { 点控件(卡(槽索引)); }
	int 锁头数() const {
		return int(std::ranges::count_if(面板->锁头节点列表, [](auto& 锁头) { return 锁头->visible_in_tree(); }));
	}
	std::int64_t 金币() { return 获取<GlobalData>().coin(); }
	using 名单 = std::vector<std::string>;

	// --- The page on which the merchant buys
	商店售出面板& 售出栏() const { return *面板->商店售出面板; }
	背包主面板& 背包面板() const { return *界面->first<背包主面板>(); }
	void 去售出() {
		点控件(*面板->售出按钮);
		tree.step(0.8);
	}
	void 双击(Control& 控件) {
		for (int i = 0; i < 2; i++) tree.tap(控件.screen_rect().center());
		tree.step(0.4);
	}
};
}

TEST_F(ShopPanel, sells_what_is_chosen) {
	EXPECT_FALSE(tree.paused() || 界面->child<Control>("技能面板节点")->visible());
	EXPECT_FALSE(面板->获得按钮->visible());
	EXPECT_FALSE(卡(3).visible() || 面板->槽位4空槽文字->visible());
	const int 剑 = 几号("铁剑"), 盔 = 几号("铁头盔");
	const int 剑价 = 货(剑).价格;
	EXPECT_EQ(卡(剑).价格标签->text(), std::to_string(剑价));
	选(盔);
	选(剑);
	点控件(*面板->获得按钮);
	EXPECT_EQ(金币(), 100 - 剑价);
	EXPECT_EQ(包->格子(0).物品, 目录->获取物品("铁剑"));
	EXPECT_TRUE(卡(剑).售罄标记->visible());
	选(剑);
	EXPECT_FALSE(面板->获得按钮->visible()) << "there is nothing left of it";

	获取<GlobalData>().set_coin(1);
	EXPECT_EQ(卡(盔).价格标签->color(), 卡(盔).付不起颜色);
	选(盔);
	点控件(*面板->获得按钮);
	获取<GlobalData>().set_coin(100);
	EXPECT_NE(卡(盔).价格标签->color(), 卡(盔).付不起颜色);
	装满(*包);
	点控件(*面板->获得按钮);
	EXPECT_EQ(取提醒(), (名单{"金币不足", "背包已满"}));
	EXPECT_TRUE(面板->获得按钮->visible() && 金币() == 100) << "it can be tried again";
}

TEST_F(ShopPanel, takes_no_tap_that_was_meant_for_a_skill) {
	tree.hasty = true;
	tree.tap(界面->first<背包面板节点>()->背包主格子->screen_rect().center()); // it lies where a skill was
	for (int 走了 : {0, 1}) { // 0.6 seconds after the panel has opened, and a moment later
		点控件(*面板->出发按钮);
		tree.step(0.3);
		EXPECT_EQ(完成次数, 走了);
		EXPECT_FALSE(背包面板().visible());
	}
}

TEST_F(ShopPanel, tells_how_much_energy_the_heroes_have_left) {
	战士().属性节点->设置精力(1);
	tree.step(0.5);
	名单 精力;
	for (Node* 每人 : 面板->精力行->children())
		if (dynamic_cast<Control&>(*每人).visible()) 精力.push_back(每人->first<精力栏>()->数值文本->text());
	EXPECT_EQ(精力, 名单{"1/10"}) << "the ranger is not here";
}

TEST_F(ShopPanel, covers_nothing_that_the_heroes_say) {
	获取<Game>().播放寒暄文本("那只渡鸦又来了，还带着账本。");
	tree.step(1.5);
	auto& 话 = *界面->find<Label>("战场文字/寒暄文本");
	EXPECT_TRUE(话.visible_in_tree() && !话.text().empty());
	EXPECT_FALSE(话.screen_rect().intersects(dynamic_cast<Control&>(*面板->精力行).screen_rect()));
}

TEST_F(ShopPanel, keeps_what_is_locked_when_the_goods_change) {
	EXPECT_EQ(锁头数(), 2);
	点控件(*面板->锁头节点列表[0]);
	点控件(*面板->锁头节点列表[0]);
	EXPECT_EQ(取提醒(), (名单{"请点击要锁定的商品", "已取消锁定"}));
	点控件(*面板->锁头节点列表[1]);
	选(1);
	EXPECT_EQ(取提醒(), (名单{"请点击要锁定的商品", "商品已锁定，刷新不会更换"}));
	EXPECT_TRUE(货(1).已锁定 && 锁头数() == 1 && 卡(1).商店锁头节点->visible());
	点控件(*面板->锁头节点列表[0]);
	选(1);
	选(2);
	EXPECT_EQ(取提醒(), (名单{"请点击要锁定的商品", "这个商品已经锁定", "商品已锁定，刷新不会更换"}));
	EXPECT_FALSE(面板->锁头栏->visible());

	const auto 留下的 = 货(1);
	EXPECT_EQ(面板->刷新按钮->text(), "0 刷新");
	tree.hasty = true;
	for (int 次 = 0; 次 < 2; 次++) 点控件(*面板->刷新按钮);
	tree.hasty = false;
	EXPECT_EQ(面板->刷新按钮->text(), "1 刷新");
	EXPECT_EQ(货(1), 留下的);

	点控件(*卡(2).商店锁头节点);
	EXPECT_FALSE(货(2).已锁定);
	tree.step(0.7);
	EXPECT_TRUE(锁头数() == 1 && !卡(2).商店锁头节点->visible());
	选(1);
	点控件(*面板->获得按钮);
	EXPECT_EQ(包->格子(0).物品, 留下的.物品);
	EXPECT_EQ(锁头数(), 1) << "that lock is used up";
	EXPECT_FALSE(面板->刷新按钮->look());
	获取<GlobalData>().set_coin(0);
	EXPECT_EQ(面板->刷新按钮->look(), 面板->付不起外观);
	点控件(*面板->刷新按钮);
	EXPECT_EQ(取提醒(), 名单{"金币不足"});
}

TEST_F(ShopPanel, buys_what_is_laid_before_him) {
	auto 齿 = 目录->获取物品("怪物牙齿"), 盔 = 目录->获取物品("铁头盔");
	auto& 装备 = dynamic_cast<EquipNode&>(*战士().获取装备组件());
	包->放入格子(0, {齿, 4});
	装备.设置装备资源("头盔", 盔);
	去售出();
	EXPECT_TRUE(售出栏().visible() && 背包面板().visible() && !面板->商店购买面板->visible());
	点控件(*售出栏().售出确认按钮);
	EXPECT_EQ(取提醒(), 名单{"没有可售出的物品"});
	EXPECT_FALSE(售出栏().售出确认按钮->look()) << "it shines once there is something to sell";

	双击(*背包面板().获取格子控件(0));
	EXPECT_TRUE(售出栏().售出确认按钮->look());
	双击(*背包面板().获取格子控件(0));
	tree.tap(界面->first<人物头像框>()->screen_rect().center());
	auto 身上 = 装备栏::查找(tree, 装备);
	auto 盔格 = 身上->first([&](Node& 节点) {
		auto 格子 = dynamic_cast<物品格子*>(&节点);
		return 格子 && 格子->获取内容().物品 == 盔;
	});
	tree.step(0.5);
	tree.press(static_cast<Control*>(盔格)->screen_rect().center());
	tree.step(0.3);
	tree.move(售出栏().screen_rect().center());
	tree.release();
	EXPECT_FALSE(装备.获取装备资源("头盔"));
	const int 价 = 目录->获取物品售出价格(*齿) * 2 + 目录->获取物品售出价格(*盔);
	EXPECT_EQ(售出栏().售出金币标签->target_value(), 价);

	// The teeth are sold although a second finger is holding them. That finger must not keep a copy.
	tree.press(售出栏().first<物品格子>()->screen_rect().center(), 1);
	tree.step(0.3);
	tree.tap(售出栏().售出确认按钮->screen_rect().center());
	tree.move(背包面板().获取格子控件(3)->screen_rect().center(), 1);
	tree.release(1);
	EXPECT_EQ(取提醒(), 名单{"售出获得 " + std::to_string(价) + " 金币"});
	EXPECT_EQ(金币(), 100 + 价);
	EXPECT_EQ(包->获取物品总数量(*齿), 2);

	点控件(*面板->售出返回按钮);
	tree.step(0.6);
	EXPECT_TRUE(面板->商店购买面板->visible() && !售出栏().visible() && !背包面板().visible());
}

TEST_F(ShopPanel, what_lies_under_details_is_out_of_reach) {
	包->放入格子(0, 目录->获取物品("怪物牙齿"));
	包->放入格子(1, 目录->获取物品("铁剑"));
	去售出();
	双击(*背包面板().获取格子控件(0));
	点控件(*背包面板().获取格子控件(1));
	tree.step(0.6);
	auto& 详情 = *界面->first<物品详情面板>();
	EXPECT_TRUE(详情.visible() && 详情.screen_rect().intersects(售出栏().售出确认按钮->screen_rect()));
	点控件(*售出栏().售出确认按钮);
	tree.step(0.3);
	EXPECT_TRUE(!详情.visible() && 售出栏().获取内容(0));
	点控件(*售出栏().售出确认按钮);
	EXPECT_FALSE(售出栏().获取内容(0));
}

TEST_F(ShopPanel, puts_a_miracle_item_into_the_miracle_row_only_if_there_is_no_other_room) {
	装满(*包);
	for (int 格号 = 背包::普通格数; 格号 < 背包::总格数; 格号++) 包->放入格子(格号, {});
	包->放入格子(3, 目录->获取物品("存钱罐")); // the player has kept it out of the row
	包->放入格子(4, 目录->获取物品("铁剑"));
	for (bool 挤 : {false, true}) {
		去售出();
		for (int 格号 : {3, 4}) 双击(*背包面板().获取格子控件(格号));
		if (挤) 包->尝试添加物品(目录->获取物品("铁头盔")); // takes one of the two slots
		点控件(*面板->售出返回按钮);
		tree.step(1);
		EXPECT_TRUE(面板->商店购买面板->visible());
		EXPECT_EQ(bool(包->格子(背包::普通格数)), 挤);
	}
	EXPECT_EQ(取提醒(), 名单());
}

TEST_F(ShopPanel, a_miracle_item_dropped_beside_the_slots_stays_out_of_the_miracle_row) {
	包->放入格子(3, 目录->获取物品("存钱罐"));
	去售出();
	双击(*背包面板().获取格子控件(3));
	tree.press(售出栏().first<物品格子>()->screen_rect().center());
	tree.step(0.3);
	const Rect 首格 = 背包面板().获取格子控件(0)->screen_rect();
	tree.move({首格.end().x + 3, 首格.center().y});
	tree.release();
	EXPECT_TRUE(包->格子(0) && !包->格子(背包::普通格数));
}

TEST_F(ShopPanel, leaves_normal_slots_to_what_has_no_room_elsewhere) {
	装满(*包);
	包->放入格子(背包::普通格数, 目录->获取物品("存钱罐"));
	包->放入格子(背包::普通格数 + 1, {});
	包->放入格子(3, 目录->获取物品("象棋"));
	包->放入格子(4, 目录->获取物品("存钱罐")); // the miracle row takes only one of a kind
	去售出();
	for (int 格号 : {3, 4}) 双击(*背包面板().获取格子控件(格号));
	包->放入格子(3, 目录->获取物品("铁头盔")); // as if a hero had taken it off
	点控件(*面板->售出返回按钮);
	tree.step(1);
	EXPECT_TRUE(面板->商店购买面板->visible());
}

TEST_F(ShopPanel, a_refused_exchange_changes_nothing) {
	auto 盔 = 目录->获取物品("铁头盔");
	auto& 装备 = dynamic_cast<EquipNode&>(*战士().获取装备组件());
	装满(*包);
	包->放入格子(背包::普通格数, 目录->获取物品("存钱罐"));
	去售出();
	EXPECT_TRUE(售出栏().尝试快速接收({.内容 = 盔, .穿着者 = 装备, .槽位名 = "头盔"}));
	tree.press(背包面板().获取格子控件(背包::普通格数)->screen_rect().center());
	tree.step(0.5);
	tree.move(售出栏().first<物品格子>()->screen_rect().center()); // but the miracle row takes no helmet
	tree.release();
	点控件(*面板->售出返回按钮);
	EXPECT_EQ(装备.获取装备资源("头盔"), 盔);
}

TEST_F(ShopPanel, the_last_normal_slot_is_for_the_second_one_of_a_kind) {
	装满(*包);
	包->放入格子(3, 目录->获取物品("古代铜币"));
	for (int 格号 : {4, int(背包::普通格数)}) 包->放入格子(格号, 目录->获取物品("存钱罐"));
	去售出();
	for (int 格号 : {3, 4, int(背包::普通格数)}) 双击(*背包面板().获取格子控件(格号));
	包->尝试添加物品(目录->获取物品("铁头盔"));
	点控件(*面板->售出返回按钮);
	EXPECT_EQ(取提醒(), 名单());
}

TEST_F(ShopPanel, nobody_leaves_without_his_things) {
	auto 齿 = 目录->获取物品("怪物牙齿");
	装满(*包);
	包->放入格子(0, 齿);
	去售出();
	双击(*背包面板().获取格子控件(0));
	包->放入格子(0, 目录->获取物品("铁剑"));
	点控件(*面板->售出返回按钮);
	tree.step(0.6);
	EXPECT_TRUE(售出栏().visible());
	EXPECT_EQ(取提醒(), 名单{"背包已满，无法退回售出物品"});

	店->结束站点(); // as if a late hit had driven the party away
	tree.step(0.6);
	EXPECT_FALSE(售出栏().获取内容(0));
	包->放入格子(0, {});
	tree.step(0.1);
	EXPECT_EQ(包->格子(0), 物品堆(齿));
	EXPECT_FALSE(面板->visible() || 背包面板().visible());
	EXPECT_TRUE(界面->child<Control>("技能面板节点")->visible());
}

TEST_F(ShopPanel, lets_the_party_go_on) {
	去售出();
	点控件(*面板->售出返回按钮);
	点控件(*面板->出发按钮); // ignored, because the panel is still changing its page
	EXPECT_EQ(完成次数, 0);
	tree.step(0.6);
	点控件(*面板->出发按钮);
	tree.step(0.6);
	EXPECT_EQ(完成次数, 1);
	EXPECT_TRUE(!面板->visible() && 界面->child<Control>("技能面板节点")->visible());

	开店({{"折扣出现概率", 1}, {"三折权重", 0}, {"八折权重", 0}});
	EXPECT_TRUE(面板->visible() && 卡(0).原价标签->visible());
	EXPECT_EQ(卡(0).原价标签->text(), std::to_string(货(0).折前价格));
}

TEST_F(ShopPanel, goes_on_closing_when_a_late_hit_ends_the_stop) {
	点控件(*面板->出发按钮);
	EXPECT_TRUE(面板->visible());
	店->结束站点();
	tree.step(0.1);
	EXPECT_FALSE(面板->visible());
}

TEST_F(ShopPanel, closes_with_its_station) {
	店->结束站点();
	tree.step(1);
	auto 事件 = tree.resources().load<EncounterEventResource>("objects/event/事件资源/商店/商店事件_商铺1_前中期");
	ASSERT_TRUE(获取<Event_system>().调试启动事件(事件));
	ASSERT_TRUE(等到(20, [this] { return 面板->visible(); }));
	EXPECT_FALSE(走着());
	tree.current_scene()->first<ShopController>()->free_now();
	tree.step(1);
	EXPECT_TRUE(!面板->visible() && 走着());
}
