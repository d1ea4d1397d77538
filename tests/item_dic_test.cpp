/*
 * These tests cover the catalogue of items: finding items by id, prices, the weights by which
 * shops, chests and the forge offer them, and the records kept for one run. They use the real
 * catalogue scene and data, so some of them check the data files themselves and fail when an entry
 * is forgotten or misspelt. The fixture adds the partners that the catalogue consults under fixed
 * names, such as Event_system for the current stage. Party, stage and purchases are state that
 * later expectations in the same test build on.
 */
#include "code/save_system/save_manager.h"
#include "code/事件系统/event_system.h"
#include "code/商店/shop_price_catalog_data.h"
#include "code/商店/shop_stage_profile_data.h"
#include "code/战斗/敌人.h"
#include "code/掉落/item_drop_entry.h"
#include "code/核心/global_stats.h"
#include "code/物品/item_dic.h"
#include "code/物品/item_dic_登记表.h"
#include "code/物品/item_resource.h"
#include "code/物品/relic_resource.h"
#include "code/物品/装备属性.h"
#include "code/玩家数据/player_data.h"
#include "tests/kit.h"
#include "tests/partners.h"

namespace {
// Lets a test choose the stage by setting a field. An empty stage means that none has begun.
struct 试进程 : Node, 安静进程 {
	Id 阶段;
	Id 获取当前编排阶段标识() const override { return 阶段; }
};

class Catalogue : public testing::Test {
protected:
	TestTree tree;
	Game& game = tree.root().make_child<Game>("Game");
	Global_stats& 统计 = tree.root().make_child<Global_stats>("Global_stats");
	ItemDic& 目录 = tree.add_scene<ItemDic>("ItemDic");
	试进程& 进程 = tree.root().make_child<试进程>("Event_system");
	SaveManager& 存档 = tree.root().make_child<SaveManager>("SaveManager");
	PlayerData& 玩家 = tree.root().make_child<PlayerData>("PlayerData");

	void 买下(Id 商品标识) {
		// More than enough of both currencies, so that a purchase can't fail for lack of money.
		玩家.发放渡鸦铜币(1000);
		玩家.发放奇迹晶石(100);
		auto 商品 = tree.resources().load<ShopItem>(Id("objects/永久商店/" + 商品标识.str()));
		ASSERT_TRUE(玩家.尝试购买商品(商品));
	}
	std::vector<Id> 标识(const std::vector<Res<物品定义>>& 列表) const {
		std::vector<Id> 各标识;
		for (auto& 物品 : 列表) 各标识.push_back(目录.获取物品标识(*物品));
		return 各标识;
	}
};
using 标识列表 = std::vector<Id>;
}

TEST_F(Catalogue, knows_items_by_ids_aliases_and_copies) {
	auto 全部 = 目录.获取全部物品();
	ASSERT_EQ(全部.size(), 物品登记表().size());
	// The two positions pin the order of the registry: an entry inserted before them shifts the
	// index.
	EXPECT_EQ(目录.获取物品标识(*全部[1]), Id("木剑"));
	EXPECT_EQ(目录.获取物品标识(*全部[153]), Id("勇者残剑"));
	EXPECT_EQ(目录.获取物品("coin"), 全部[0]);
	EXPECT_EQ(目录.获取物品("弓"), 目录.获取物品("弓1"));
	// An unknown name and an empty id both give no item instead of some default.
	EXPECT_FALSE(目录.获取物品("弓2") || 目录.获取物品({}));

	auto 圣遗物 = 目录.获取物品("回锋符文").as<RelicResource>();
	// The independent instance is another object, so its id can't be found by comparing addresses
	// alone.
	EXPECT_EQ(目录.获取物品标识(*RelicResource::确保独立实例(圣遗物)), Id("回锋符文"));
	ItemResource 陌生;
	EXPECT_EQ(目录.获取物品标识(陌生), Id());
	// An item that the catalogue has never seen is recognised by its title, with the blanks around
	// it ignored.
	陌生.title = " 旧猎弓 ";
	EXPECT_EQ(目录.获取物品标识(陌生), Id("弓1"));
}

// --- Rules for the data

TEST_F(Catalogue, agrees_with_the_data) {
	auto& 价格 = *tree.resources().load<ShopPriceCatalogData>("objects/data/generated/shop_price_catalog");
	for (auto& [标识, 稀有度] : 价格.稀有度表) EXPECT_EQ(目录.获取物品(标识)->稀有度等级, 稀有度) << 标识.text();
	for (auto& 物品 : 目录.获取全部物品()) {
		Id 标识 = 目录.获取物品标识(*物品);
		// Each modifier has to name a property from the list of known fields.
		for (auto& 修正 : 物品->数值修正列表)
			EXPECT_TRUE(std::ranges::count(装备属性::属性字段列表, 修正.属性名, &装备属性项::属性名))
			    << 标识.text() << ": " << 修正.属性名.text();
	}

	// Settings must use an item's real id. An alias finds the item, too, but the alias has no price, and purchases
	// don't make it rarer.
	auto 是标识 = [](Id 标识, const std::string& 何处) {
		EXPECT_TRUE(std::ranges::count(物品登记表(), 标识, &物品登记::标识)) << 何处 << ": " << 标识.text();
	};
	auto 各键是标识 = [&](auto& 表) {
		for (auto& [标识, 值] : 表) 是标识(标识, "price catalogue");
	};
	各键是标识(价格.标准价格表), 各键是标识(价格.商店启用表), 各键是标识(价格.稀有度表), 各键是标识(价格.分类表);
	各键是标识(价格.单局购买上限表), 各键是标识(价格.购买后权重规则表);
	for (auto 列表 : {&目录.经济物品标识列表, &目录.商店物品标识列表, &目录.宝箱物品标识列表})
		for (Id 标识 : *列表) 是标识(标识, "ItemDic");
	for (auto& 包 : 目录.游侠四阶段装备包)
		for (auto& 条目 : 包->条目列表) 是标识(条目.物品标识, 包->拓展包标识.str());
	int 敌人数量 = 0;
	for (Id 路径 : tree.resources().paths_in("objects/character")) {
		auto 场景 = tree.resources().load<PackedScene>(路径);
		auto 死者 = 场景 ? 场景->make<敌人>() : nullptr;
		// Other scenes in this folder, which hold no enemy, are skipped.
		if (!死者) continue;
		敌人数量++;
		// An entry that carries its item directly needs no id.
		for (auto& 条目 : 死者->掉落物品列表)
			if (!条目->item_resource) 是标识(条目->item_id, 路径.str());
	}
	// Guards the loop itself: if the folder yielded no enemies, nothing above would have been
	// checked.
	EXPECT_GT(敌人数量, 0);
}

TEST_F(Catalogue, every_item_is_sold_or_kept_from_shops) {
	auto& 资源 = tree.resources();
	auto& 价格 = *资源.load<ShopPriceCatalogData>("objects/data/generated/shop_price_catalog");
	// Gathers all that can be sold: the base pool and the candidates that each stage names for
	// slots 4 and 5. A slot that a stage leaves out counts as empty.
	std::set<Id> 出售;
	for (auto& 条目 : 资源.load<ShopPoolData>("objects/商店/旅商基础池")->条目列表) 出售.insert(条目.物品标识);
	for (Id 路径 : 资源.paths_in("objects/商店/阶段"))
		for (auto& 阶段 = *资源.load<ShopStageProfileData>(路径); auto& 槽位 : {阶段.槽位4, 阶段.槽位5})
			for (auto& 候选 : 槽位.value_or(ShopOptionalSlotData()).自定义候选表) 出售.insert(候选.物品标识);
	for (auto& 物品 : 目录.获取全部物品()) {
		const Id 标识 = 目录.获取物品标识(*物品);
		// Items kept from shops need neither a place of sale nor a rule for repeated purchases.
		if (!价格.商店是否启用(标识)) continue;
		EXPECT_TRUE(出售.contains(标识) || 目录.是游侠装备包物品(标识))
		    << 标识.text()
		    << " is sold nowhere: name it in objects/商店/旅商基础池.yaml, a potion in 阶段.yaml beside it, "
		    << "or keep it from shops in 商店启用表 of shop_price_catalog.yaml";
		EXPECT_TRUE(价格.单局购买上限表.contains(标识) || 价格.购买后权重规则表.contains(标识))
		    << 标识.text() << " is offered as often after it was bought: give it a limit or a rule in "
		    << "shop_price_catalog.yaml, like its neighbours";
	}
}

// --- Prices

TEST_F(Catalogue, prices_come_from_the_item_the_list_or_a_miracle) {
	auto 价格 = [&](auto 设置) {
		// The prices are changed on a copy, since the catalogue's own item is used again further
		// down.
		auto 物品 = copy_of(目录.获取物品("小血瓶"), CopyDepth::Shallow, true);
		设置(物品.edit());
		return std::pair(目录.获取物品购买价格(*物品), 目录.获取物品售出价格(*物品));
	};
	// With no selling price of its own, the item sells for its standard price of 99.
	EXPECT_EQ(价格([](auto& 物品) { 物品.售出价格.reset(), 物品.标准价格 = 99; }), std::pair(99, 99));
	// A buying price of 0 is a real price and must not be mistaken for a missing one.
	EXPECT_EQ(价格([](auto& 物品) { 物品.购买价格 = 0, 物品.售出价格 = 5; }), std::pair(0, 5));
	ItemResource 陌生;
	陌生.标准价格 = 7;
	EXPECT_EQ(目录.获取物品购买价格(陌生), 7);
	auto 名单 = tree.define<ShopPriceCatalogData>({{"标准价格表", Value::Dict{{"木剑", 5}}}});
	// The second argument is the price for items that the list doesn't name: 木剑 costs the listed
	// 5, 铁剑 the given 9.
	EXPECT_EQ(std::pair(名单->获取价格("木剑", 9), 名单->获取价格("铁剑", 9)), std::pair(5, 9));

	struct 试奇迹 : Node, 安静奇迹栏 {
		std::optional<int> 获取物品动态售出价格(const 物品定义&, int 基础价格) const override {
			// Changes only a base price of 3. So 小血瓶 sells for 13 below, while 长条血瓶 gets no answer
			// and keeps its 6.
			return 基础价格 == 3 ? std::optional(13) : std::nullopt;
		}
	};
	tree.root().make_child<试奇迹>("MiracleSystem");
	EXPECT_EQ(目录.获取物品售出价格(*目录.获取物品("小血瓶")), 13);
	EXPECT_EQ(目录.获取物品售出价格(*目录.获取物品("长条血瓶")), 6);
}

// --- Which items are offered

TEST_F(Catalogue, offers_items_by_party_and_stage) {
	struct 一例 {
		Id 物品;
		// Expected weights with the warrior alone, with the ranger alone, and in the forge with both.
		double 战士, 游侠, 锻造;
	};
	// Sets the party anew for each column and leaves both heroes chosen, which the calls after it
	// rely on.
	auto 比较 = [&](std::initializer_list<一例> 各例) {
		for (auto& 例 : 各例) {
			目录.设置本局出战角色({Id("warrior_1")});
			EXPECT_EQ(目录.获取角色装备投放权重(例.物品), 例.战士) << 例.物品.text();
			目录.设置本局出战角色({Id("ranger_1")});
			EXPECT_EQ(目录.获取角色装备投放权重(例.物品), 例.游侠) << 例.物品.text();
			目录.设置本局出战角色({Id("warrior_1"), Id("ranger_1")});
			EXPECT_EQ(目录.获取锻造候选权重(例.物品), 例.锻造) << 例.物品.text();
		}
	};
	比较({{"木剑", 1, 1, 1},
	      {"回锋符文", 1, 0, 1},
	      {"训练短弓", 0, 0, 0},
	      {"史莱姆王冠", 0, 0, 0},
	      {"斩马剑", 0, 0, 0},
	      {"木制弓", 0, 0, 2}});
	EXPECT_TRUE(目录.获取当前游侠装备条目().empty()) << "no stage has begun";
	进程.阶段 = "early";
	// Buying the pack unlocks 斩马剑, whose weight rises from 0 to 2, whereas the stage set above is
	// what brings in the ranger's bows.
	买下("relic_expansion_pack_1");
	比较({{"木制弓", 0, 2, 2}, {"猎魂长弓", 0, 0, 2.5}, {"斩马剑", 2, 2, 1}, {"象棋", 0, 0, 0}});
	EXPECT_EQ(目录.获取当前游侠装备条目().size(), 4u);
	// The stage is passed in here: 猎魂长弓 weighs 0 for the ranger in the early stage but 2.5 in the
	// late one.
	EXPECT_EQ(目录.获取角色装备投放权重("猎魂长弓", "late", {Id("ranger_1")}), 2.5);

	目录.记录本局获得(*目录.获取物品("斩马剑"));
	目录.记录本局获得(*目录.获取物品("木剑"));
	// 斩马剑 falls from 2 to 1 once it was gained in this run; 回响之石, which nobody has gained, stands
	// at 2.
	比较({{"斩马剑", 1, 1, 1}, {"回响之石", 2, 2, 1}});

	// The collection isn't tied to the weights: 史莱姆王冠 is listed although it weighed 0 in every
	// column above.
	EXPECT_TRUE(目录.是否图鉴收录("史莱姆王冠") && 目录.是否图鉴收录("木剑"));
	EXPECT_FALSE(目录.是否图鉴收录("巨人长棍"));
}

TEST_F(Catalogue, hears_of_what_the_backpack_takes_in) {
	进程.free_now();
	tree.root().make_child<Event_system>("Event_system");
	auto& 包 = tree.root().make_child<背包>("背包");
	包.尝试添加物品(目录.获取物品("斩马剑"));
	包.尝试添加物品(目录.获取物品("存钱罐"));
	EXPECT_TRUE(统计.拓展包圣遗物本局是否已被获取("斩马剑"));
	EXPECT_FALSE(统计.拓展包圣遗物本局是否已被获取("存钱罐"));
}

TEST_F(Catalogue, draws_different_items) {
	目录.设置本局出战角色({Id("warrior_1")});
	// The same seed has to draw the same chest, in the same order.
	EXPECT_EQ(标识(目录.获取随机宝箱物品列表(3, 42)), 标识(目录.获取随机宝箱物品列表(3, 42)));
	auto 经济物 = 标识(目录.获取随机经济物品列表(20));
	// Asking for more than there are gives each item once and then stops, without repeats.
	EXPECT_EQ(std::set(经济物.begin(), 经济物.end()).size(), 目录.获取全部经济物品().size());
	EXPECT_TRUE(目录.获取随机经济物品列表(-1).empty());

	目录.商店物品标识列表 = {Id("木剑"), Id("破损骨片"), Id("斩马剑"), Id("沸血指环"), Id("小血瓶")};
	auto 抽中 = 标识(目录.获取随机商店物品列表(5));
	EXPECT_EQ(std::set(抽中.begin(), 抽中.end()), (std::set{Id("木剑"), Id("沸血指环"), Id("小血瓶")}))
	    << "one isn't for sale, one is locked";
	int 圣遗物 = 0;
	for (int i = 0; i < 3000; i++) 圣遗物 += 标识(目录.获取随机商店物品列表(1))[0] == "沸血指环";
	// The relic weighs 0.5 beside two items of weight 1, so its share is 0.5 / 2.5 = 0.2. Chance
	// moves the share by about 0.007 over 3000 draws, well within the tolerance.
	EXPECT_NEAR(圣遗物 / 3000.0, 0.2, 0.03) << "half as often as others";
	目录.记录商店购买成功("沸血指环");
	EXPECT_EQ(目录.获取随机商店物品列表(5).size(), 2u) << "each relic is sold once";
}

// --- Effects of purchases on the rest of the run

TEST_F(Catalogue, what_was_bought_is_offered_more_rarely) {
	// Records the purchase first, so the result is the factor for the next offer.
	auto 买 = [&](Id 物品) {
		目录.记录商店购买成功(物品);
		return 目录.获取商店购买权重倍率(物品);
	};
	EXPECT_EQ(目录.获取商店购买权重倍率("小血瓶"), 1);
	// A braced list is evaluated from left to right, so the values belong to the first to fifth
	// purchase. The factor drops by 0.3 at the second and again at the fourth.
	EXPECT_EQ((std::vector{买("小血瓶"), 买("小血瓶"), 买("小血瓶"), 买("小血瓶"), 买("小血瓶")}),
	          (std::vector<double>{1, 0.7, 0.7, 0.4, 0.4}));
	买("经验果实");
	EXPECT_TRUE(目录.允许商店再次生成("经验果实"));
	买("经验果实");
	// Two purchases are the limit for this item in one run, and only 重置本局 lifts it.
	EXPECT_FALSE(目录.允许商店再次生成("经验果实"));
	EXPECT_FALSE(目录.允许商店再次生成({}));
	目录.重置本局();
	EXPECT_TRUE(目录.允许商店再次生成("经验果实"));
}

TEST_F(Catalogue, locks_keep_goods_until_they_are_bought) {
	EXPECT_FALSE(目录.尝试锁定本局商品({"木剑", 0}));
	// Each purchase gives one lock, so there are two from here on.
	买下("growth_shop_lock"), 买下("growth_shop_lock");
	EXPECT_TRUE(目录.尝试锁定本局商品({"木剑", 0}));
	// The same item can't be locked in a second slot, and below a slot that is taken refuses
	// another item.
	EXPECT_FALSE(目录.尝试锁定本局商品({"木剑", 2}));
	EXPECT_FALSE(目录.尝试锁定本局商品({"铁剑", 0}));
	EXPECT_TRUE(目录.尝试锁定本局商品({"铁剑", 1}));
	EXPECT_EQ(目录.获取本局可用锁头数(), 0);
	EXPECT_FALSE(目录.尝试锁定本局商品({"小血瓶", 2}));
	目录.消耗本局锁头(0);
	// Slot 0 holds nothing any more, so this must use up no lock. Otherwise none would be free
	// after slot 1 is unlocked below.
	目录.消耗本局锁头(0);
	EXPECT_EQ(目录.获取本局可用锁头数(), 0);
	EXPECT_TRUE(目录.解锁本局商品(1));
	EXPECT_FALSE(目录.解锁本局商品(1));
	EXPECT_EQ(目录.获取本局可用锁头数(), 1);
	目录.调试设置本局锁头数(150);
	EXPECT_EQ(目录.获取本局可用锁头数(), 99);
}

TEST_F(Catalogue, gems_become_rarer_with_each_one) {
	for (double 概率 : {0.5, 0.05, 0.005}) {
		// Checked before the gem is recorded: the first is found at 0.5, and each one found
		// divides the chance by ten.
		EXPECT_NEAR(目录.应用掉落概率衰减(0.5, "远古宝石"), 概率, 1e-9);
		目录.记录掉落衰减("远古宝石");
		// Ordinary items may be recorded, too, but their chance stays as it was.
		目录.记录掉落衰减("木剑");
	}
	EXPECT_EQ(目录.应用掉落概率衰减(0.5, "木剑"), 0.5);
}

TEST_F(Catalogue, a_run_finds_its_records_again) {
	const Value 新局 = 目录.导出本局存档();
	目录.设置本局出战角色({Id("warrior_1")});
	目录.记录商店购买成功("木剑");
	目录.记录掉落衰减("远古宝石");
	目录.调试设置本局锁头数(2);
	// The negative price must not reach the save as it is, because the import refuses negative
	// prices and the snapshot has to load.
	目录.尝试锁定本局商品({"铁剑", 1, -10, 20, 1.5});
	目录.尝试锁定本局商品({"小血瓶", 2});
	// Uses up one lock, so that the saved number of consumed locks differs from that of a new run.
	目录.消耗本局锁头(2);
	const Value 快照 = 目录.导出本局存档();
	目录.重置本局();
	EXPECT_EQ(目录.导出本局存档(), 新局);
	ASSERT_TRUE(目录.导入本局存档(快照));
	EXPECT_EQ(目录.导出本局存档(), 快照);

	// Builds a list with one valid locked product and applies the changes, so that only the
	// changed key can be the cause of a refusal.
	auto 锁定 = [](Value::Dict 改动) {
		Value::Dict 商品{{"item_id", "铁剑"}, {"slot_index", 1}, {"价格", 10}, {"折前价格", 20}};
		for (auto& [键, 值] : 改动) 商品.set(键, 值);
		return Value::List{std::move(商品)};
	};
	struct 错误 {
		const char* 键;
		Value 值;
		Id 原因;
	};
	// Each entry spoils one key of a valid save, by a wrong type, an empty id, or a number that is
	// negative or not whole.
	const 错误 各错误[] = {
	    {"deployment_character_ids", "warrior_1", "invalid_deployment_ids"},
	    {"deployment_character_ids", Value::List{""}, "invalid_deployment_id"},
	    {"shop_purchase_counts", 3, "invalid_shop_purchase_counts"},
	    {"shop_purchase_counts", Value::Dict{{"木剑", -1}}, "invalid_shop_purchase_entry"},
	    {"shop_purchase_counts", Value::Dict{{"", 1}}, "invalid_shop_purchase_entry"},
	    {"drop_decay_counts", Value::List(), "invalid_drop_decay_counts"},
	    {"drop_decay_counts", Value::Dict{{"远古宝石", 1.5}}, "invalid_drop_decay_entry"},
	    {"locked_shop_products", Value::Dict(), "invalid_locked_shop_products"},
	    {"locked_shop_products", Value::List{1}, "invalid_locked_shop_product"},
	    {"locked_shop_products", 锁定({{"item_id", ""}}), "invalid_locked_shop_product"},
	    {"locked_shop_products", 锁定({{"slot_index", Value()}}), "invalid_locked_shop_product"},
	    {"locked_shop_products", 锁定({{"价格", -1}}), "invalid_locked_shop_product"},
	    {"consumed_lockheads", Value(), "invalid_consumed_lockheads"},
	};
	for (auto& 错误 : 各错误) {
		Value 坏 = 快照;
		坏.as_dict()->set(错误.键, 错误.值);
		EXPECT_EQ(目录.导入本局存档(坏).reason, 错误.原因) << 错误.键;
		// A refused import leaves the run as it was, so everything has to be checked before
		// anything is taken over.
		EXPECT_EQ(目录.导出本局存档(), 快照);
	}
	EXPECT_TRUE(目录.导入本局存档({})) << "of a run from before there was a catalogue";
	// The empty save was accepted as a new run, so the earlier purchase is forgotten.
	EXPECT_EQ(目录.获取本局商店购买次数("木剑"), 0);
}
