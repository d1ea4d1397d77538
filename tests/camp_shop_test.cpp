#include "code/shop_item/可售技能.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll_box.h"
#include "objects/组件/背包/物品格子.h"
#include "objects/组件/营地/商店单格子.h"
#include "objects/组件/营地/商店大类格子.h"
#include "objects/组件/营地/货币价格.h"
#include "objects/组件/通用/返回节点.h"
#include "tests/camp.h"

namespace {
// The shop in the camp, with an empty purse.
class CampShop : public Camp {
protected:
	Node* 页面 = nullptr;

	void SetUp() override {
		Camp::SetUp();
		翻到(菜单页::商店);
		页面 = &找("页面/商店");
	}

	Control& 货架(std::string_view 大类) { return *页面->find<Control>(std::string(大类) + "货架"); }
	ScrollBox& 表(std::string_view 大类) { return *货架(大类).first<ScrollBox>(); }
	商店大类格子& 格(std::string_view 大类) { return *页面->find<商店大类格子>("大类/" + std::string(大类)); }
	商店单格子& 卡(Id 商品) {
		商店单格子* 找到 = nullptr;
		页面->each([&](Node& 节点) {
			auto 卡 = dynamic_cast<商店单格子*>(&节点);
			if (卡 && 卡->商品资源->商品标识 == 商品) 找到 = 卡;
		});
		return *找到;
	}
	void 打开(std::string_view 大类) { 点(格(大类), 0.4); }
	void 关闭(std::string_view 大类, double 秒 = 0.4) { 点(*货架(大类).first<返回节点>(), 秒); }
	// Presses the buy button on the article's card in the open panel.
	void 买(Id 商品) {
		auto& 按钮 = *卡(商品).购买按钮;
		for (Node* 节点 = &按钮; 节点; 节点 = 节点->parent())
			if (auto 列表 = dynamic_cast<ScrollBox*>(节点)) 列表->show(按钮);
		点(按钮, 0.4);
	}
};
}

TEST_F(CampShop, sells_goods_level_by_level) {
	打开("成长");
	auto& 血瓶 = 卡("growth_starting_health_potion");
	买("growth_starting_health_potion");
	EXPECT_EQ(取提醒(), 文本{"购买失败：还缺少渡鸦铜币 15"});
	EXPECT_EQ(血瓶.铜币价格节点->数量标签->color(), 血瓶.铜币价格节点->付不起颜色);
	EXPECT_FALSE(血瓶.晶石价格节点->visible());

	玩家->发放渡鸦铜币(15 + 90 + 1);
	EXPECT_NE(血瓶.铜币价格节点->数量标签->color(), 血瓶.铜币价格节点->付不起颜色);
	{
		FullDisk 磁盘(tree);
		买("growth_starting_health_potion");
	}
	EXPECT_EQ(取提醒(), 文本{"购买失败：长期档案写入失败，未扣除货币"});
	EXPECT_EQ(血瓶.等级标签->text(), "Level Ⅰ");

	买("growth_starting_health_potion");
	EXPECT_EQ(血瓶.等级标签->text(), "Level Ⅱ");
	EXPECT_EQ(血瓶.铜币价格节点->数量标签->text(), "90");
	// This potion has no daily limit, so a new day changes nothing.
	tree.clock().replace(tree.clock().unix_seconds() + 86400);
	买("growth_starting_health_potion");
	EXPECT_EQ(取提醒(), (文本{"随身血瓶已提升至 Level Ⅰ", "随身血瓶已提升至 Level Ⅱ"}));
	EXPECT_EQ(玩家->获取渡鸦铜币数量(), 1);
	买("growth_starting_health_potion");
	EXPECT_EQ(取提醒(), 文本{"购买失败：还缺少渡鸦铜币 219、奇迹晶石 2"});
	玩家->发放渡鸦铜币(219);
	买("growth_starting_health_potion");
	EXPECT_EQ(取提醒(), 文本{"购买失败：还缺少奇迹晶石 2"});

	玩家->发放奇迹晶石(2);
	买("growth_starting_health_potion");
	EXPECT_EQ(血瓶.等级标签->text(), "Level Ⅲ");
	EXPECT_EQ(血瓶.购买按钮->text(), "已满级");
	EXPECT_TRUE(血瓶.购买按钮->disabled());
	EXPECT_FALSE(血瓶.铜币价格节点->visible() || 血瓶.晶石价格节点->visible());
}

// Everything in the shop's catalogue can be bought somewhere, and the player is told what he has got.
TEST_F(CampShop, sells_everything) {
	const std::map<std::string, std::string> 另有说法 = {
	    {"growth_starting_health_potion", "随身血瓶已提升至 Level Ⅰ"},
	    {"growth_shop_lock", "旅商的锁头已提升至 Level Ⅰ"},
	    {"growth_starting_miracle", "路上捡的已提升至 Level Ⅰ"},
	    {"growth_trade_cart", "已完成投资：贸易小车"},
	    {"growth_saint_blessing", "已永久解锁：圣女祈福"},
	    {"partner_ranger", "已永久解锁角色：游侠"},
	    {"relic_expansion_pack_1", "已永久解锁：圣遗物包：旧战场"},
	    {"miracle_expansion_pack_2", "已永久解锁：奇迹物包：残局"},
	};
	玩家->发放渡鸦铜币(10000);
	玩家->发放奇迹晶石(100);
	std::size_t 件数 = 0;
	for (auto 大类 : {"技能", "成长", "职业"}) {
		打开(大类);
		货架(大类).each([&](Node& 节点) {
			auto 卡 = dynamic_cast<商店单格子*>(&节点);
			if (!卡) return;
			件数++;
			auto& 商品 = *卡->商品资源;
			const std::string 说明 = 商品.目标技能 ? 商品.目标技能->获取面向玩家描述(1) : 商品.获取显示描述(0);
			EXPECT_TRUE(!说明.empty() && 卡->描述节点->text().find(说明) != std::string::npos);
			买(商品.商品标识);
			auto 说法 = 另有说法.find(商品.商品标识.str());
			EXPECT_EQ(取提醒(), 文本{说法 == 另有说法.end() ? "已永久解锁主动技能：" + 商品.标题 : 说法->second});
			bool 分级 = 商品.获取最高等级() > 1;
			EXPECT_EQ(卡->购买按钮->text(), 分级 ? "购买" : "已解锁");
			EXPECT_EQ(卡->类别标签->visible(), 商品.商品类型 == 商品种类::技能解锁);
		});
		关闭(大类);
	}
	EXPECT_EQ(件数, 玩家->商品目录.size()) << "some goods lie on no shelf";
	EXPECT_EQ(件数, 玩家->获取已解锁商品标识().size());
}

TEST_F(CampShop, opens_its_parts_over_the_page) {
	点(格("成长"), 0);
	EXPECT_TRUE(货架("成长").visible());
	EXPECT_LT(货架("成长").scale().x, 0.5) << "it grows";
	tree.step(0.4);
	EXPECT_EQ(货架("成长").scale(), Vec2(1, 1));
	EXPECT_EQ(货架("成长").first<Label>()->text(), "成长");

	关闭("成长", 0.15);
	格("成长").打开目标面板();
	tree.step(0.5);
	EXPECT_TRUE(货架("成长").visible()) << "the panel that was just closing stays open";
	关闭("成长");
	EXPECT_FALSE(货架("成长").visible());
}

TEST_F(CampShop, swipes_open_and_buy_nothing) {
	Vec2 格上 = 格("成长").screen_rect().center();
	tree.drag(格上, 格上 + Vec2{0, 18});
	tree.step(0.4);
	EXPECT_FALSE(货架("成长").visible());
	tree.drag(格上, 格上 + Vec2{0, 8});
	tree.step(0.4);
	EXPECT_TRUE(货架("成长").visible()) << "a finger is never quite still";

	玩家->发放渡鸦铜币(1000);
	Vec2 按钮上 = 卡("growth_trade_cart").购买按钮->screen_rect().center();
	tree.drag(按钮上, 按钮上 - Vec2{0, 60});
	EXPECT_GT(表("成长").offset(), 30);
	EXPECT_EQ(玩家->获取渡鸦铜币数量(), 1000);
	EXPECT_EQ(取提醒(), 文本());
}

// The first tap opens the panel, with a buy button right under the finger. The second tap must not press this button.
TEST_F(CampShop, a_double_tap_on_a_part_buys_nothing) {
	玩家->发放渡鸦铜币(1000);
	打开("成长");
	Vec2 按钮上 = 卡("growth_shop_lock").购买按钮->screen_rect().center();
	关闭("成长");
	ASSERT_TRUE(格("成长").screen_rect().contains(按钮上));
	tree.hasty = true;
	for (double 间隔 : {0.05, 0.1, 0.15, 0.2, 0.25}) {
		tree.tap(按钮上);
		tree.step(间隔);
		tree.tap(按钮上);
		tree.step(0.4);
		EXPECT_TRUE(货架("成长").visible());
		关闭("成长", 间隔);
		tree.tap(按钮上);
		tree.step(0.4);
		if (货架("成长").visible()) 关闭("成长");
	}
	EXPECT_EQ(玩家->获取渡鸦铜币数量(), 1000);
}

TEST_F(CampShop, a_double_tap_buys_one_level) {
	玩家->发放渡鸦铜币(1000);
	打开("成长");
	auto& 按钮 = *卡("growth_starting_health_potion").购买按钮;
	tree.hasty = true;
	for (double 间隔 : {0.1, 0.2, 0.3}) 点(按钮, 间隔);
	EXPECT_EQ(取提醒(), (文本{"随身血瓶已提升至 Level Ⅰ", "随身血瓶已提升至 Level Ⅱ"}));
}

TEST_F(CampShop, shows_what_is_at_hand) {
	auto& 血瓶 = tree.add_scene("objects/组件/显示初始血瓶面板");
	auto& 刷新券 = tree.add_scene("objects/组件/显示广告刷新劵面板");
	auto 数量 = [](Node& 面板) { return 面板.find<Label>("数")->text(); };
	auto 内容 = [&] { return 血瓶.first<物品格子>()->获取内容().物品; };
	EXPECT_EQ(数量(血瓶) + 数量(刷新券), "x0x0");
	EXPECT_FALSE(内容());

	玩家->发放渡鸦铜币(1000);
	玩家->发放奇迹晶石(10);
	for (auto 应有 : {"小血瓶", "小血瓶", "长条血瓶"}) {
		玩家->尝试购买商品(玩家->获取商品("growth_starting_health_potion"));
		EXPECT_EQ(内容()->title, 应有);
	}
	EXPECT_EQ(数量(血瓶), "x2");
	EXPECT_EQ(血瓶.find<Label>("文")->text(), "出发时带2个长条血瓶。");
}
