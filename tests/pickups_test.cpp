#include "code/战斗/level_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/战斗层.h"
#include "code/战斗/攻击键.h"
#include "code/战斗/敌人.h"
#include "code/掉落/base_item_physics_node.h"
#include "code/掉落/coin_pool.h"
#include "code/掉落/item_drop_entry.h"
#include "code/掉落/miracle_crystal_world_item.h"
#include "code/掉落/掉落池.h"
#include "code/掉落/掉落货币.h"
#include "code/掉落/敌人掉落.h"
#include "code/核心/global_data.h"
#include "code/核心/global_stats.h"
#include "code/物品/gold_resource.h"
#include "engine/draw/material.h"
#include "engine/draw/sprite.h"
#include "engine/ui/control.h"
#include "tests/partners.h"

namespace {
using 文本 = std::vector<std::string>;
constexpr double 一步 = Tree::fixed_step;

// A flat ground whose top lies at y = 0, with room for heroes, enemies, coins and items.
class 拾取测试 : public testing::Test {
protected:
	TestTree tree;
	Game& game = tree.root().make_child<Game>("Game");
	Global_stats& 统计 = tree.root().make_child<Global_stats>("Global_stats");
	GlobalData& 全局 = tree.root().make_child<GlobalData>("GlobalData");
	Node2D& 世界 = tree.root().make_child<Node2D>("世界");
	StaticBody& 地面 = 世界.make_child<StaticBody>("地面");
	文本 消息;

	拾取测试() {
		地面.make_child<Shape>("形").set_size({4000, 100});
		地面.set_position({0, 50});
		game.消息提醒.connect(game, [this](const std::string& 内容) { 消息.push_back(内容); });
	}
	void 开始本局() {
		统计.战斗场景路径 = "试验/战斗/血条"; // any scene can stand in for the battle
		tree.change_scene(统计.战斗场景路径);
		tree.step(一步);
	}
	template <class T = MovingBody> T& 放置身体(Id 组, Vec2 位置, std::uint32_t 层) {
		auto 身体 = std::make_unique<T>();
		身体->join_group(组);
		身体->set_layer(层);
		身体->set_position(位置);
		身体->template make_child<Shape>("形").set_size({20, 40});
		return 世界.add(std::move(身体));
	}
	Node2D& 放置英雄(Vec2 位置) {
		auto& 英雄 = 放置身体("主角色", 位置, layers::HeroBodies);
		英雄.make_child<Stats>("Stats");
		return 英雄;
	}
	template <class T> T& 放置(Id 场景, Vec2 位置) {
		auto 节点 = tree.resources().load<PackedScene>(场景)->make<T>();
		节点->set_position(位置);
		return 世界.add(std::move(节点));
	}
};
}

// --- Coins

TEST_F(拾取测试, coins_bounce_with_a_share_of_their_speed) {
	auto& 箱子 = 世界.make_child<StaticBody>("箱子");
	箱子.make_child<Shape>("形").set_size({100, 100});
	箱子.set_position({1000, -300});
	struct Case {
		Vec2 位置, 速度, 反弹后;
	};
	for (auto [位置, 速度, 反弹后] : {Case{{0, -2.5}, {0, 100}, {0, -42}},
	                                  {{0, -2.5}, {0, 30}, {0, 0}},
	                                  {{1053.5, -300}, {-100, 0}, {55, 0}},
	                                  {{1000, -247.5}, {0, -100}, {0, 35}}}) {
		auto& 金币 = 放置<掉落货币>(CoinPool::默认金币场景, 位置);
		金币.重力 = 金币.空中水平阻力 = 0;
		金币.设置初始速度(速度);
		tree.step(一步);
		EXPECT_NEAR(金币.velocity.x, 反弹后.x, 1e-6);
		EXPECT_NEAR(金币.velocity.y, 反弹后.y, 1e-6);
		金币.free_now();
	}
}

TEST_F(拾取测试, a_coin_goes_to_a_hero_only_from_the_ground_and_after_a_while) {
	放置英雄({30, -20});
	auto& 躺着 = 放置<掉落货币>(CoinPool::默认金币场景, {-10, -2});
	auto& 飘着 = 放置<掉落货币>(CoinPool::默认金币场景, {-10, -30});
	飘着.重力 = 0;
	躺着.拾取价值 = 0; // a value of 0 counts as 1
	Ref<Node> 空中 = 飘着, 地上 = 躺着;
	tree.step(0.48);
	EXPECT_NEAR(躺着.position().x, -10, 0.01);
	tree.step(0.7);
	EXPECT_FALSE(地上);
	EXPECT_EQ(全局.coin(), 1);
	EXPECT_TRUE(空中);
	EXPECT_NEAR(飘着.position().x, -10, 0.01);
}

TEST_F(拾取测试, a_coin_does_not_circle_around_the_hero) {
	放置英雄({0, 0});
	auto& 金币 = 放置<掉落货币>(CoinPool::默认金币场景, {50, -2});
	金币.主角色吸附延迟 = 0;
	金币.准备复用();
	tree.step(一步);
	金币.设置初始速度({0, -300}); // throws the coin up, away from the hero
	tree.step(1);
	EXPECT_EQ(全局.coin(), 1);
}

TEST_F(拾取测试, a_coin_that_nobody_takes_pays_after_five_seconds_and_fades) {
	auto& 池 = tree.root().make_child<CoinPool>("CoinPool");
	auto 金币 = 池.取出货币实例(池.金币场景);
	金币->拾取价值 = 4;
	世界.add(std::move(金币));
	tree.step(4.95);
	EXPECT_EQ(全局.coin(), 0);
	tree.step(0.1);
	EXPECT_EQ(全局.coin(), 4);
	EXPECT_EQ(池.获取对象池统计().active, 1);
	tree.step(0.45);
	EXPECT_EQ(池.获取对象池统计().active, 0);
	// The pool gives out the same coin again, with fresh values.
	金币 = 池.取出货币实例(池.金币场景);
	EXPECT_EQ(金币->拾取价值, 1);
	EXPECT_EQ(金币->tint.a, 1);
	auto& 再用 = 世界.add(std::move(金币));
	再用.set_position({0, -50});
	tree.step(0.2);
	EXPECT_GT(再用.position().y, -50);
}

TEST_F(拾取测试, an_enemy_kicks_a_coin_away_now_and_then) {
	auto& 金币 = 放置<掉落货币>(CoinPool::默认金币场景, {5, -2});
	tree.step(0.2);
	放置身体("敌人", {0, -20}, layers::EnemyBodies);
	auto 等到踢开 = [&] {
		金币.velocity = {};
		int 步数 = 0;
		do tree.step(一步);
		while (++步数 < 60 && 金币.velocity.x == 0);
		return 步数 * 一步;
	};
	等到踢开();
	EXPECT_EQ(金币.velocity, (Vec2{220, -120}));
	EXPECT_NEAR(等到踢开(), 0.12, 一步);
}

TEST_F(拾取测试, the_pool_grows_in_steps_up_to_its_bound_and_forgets_what_goes_with_the_world) {
	auto& 池 = tree.root().make_child<CoinPool>("CoinPool");
	auto 期待 = [&](int 空闲, int 使用中, int 管理) {
		auto 统计 = 池.获取对象池统计();
		EXPECT_EQ(统计.idle, 空闲);
		EXPECT_EQ(统计.active, 使用中);
		EXPECT_EQ(统计.managed, 管理);
	};
	期待(40, 0, 40);
	for (int i = 0; i < 31; i++) 世界.add(池.取出货币实例(池.金币场景));
	期待(19, 31, 50);
	世界.free_now();
	期待(19, 0, 19);

	池.最大池大小 = 19;
	for (int i = 0; i < 9; i++) 池.归还(池.取出货币实例(池.金币场景));
	std::vector<std::unique_ptr<掉落货币>> 拿着;
	while (auto 金币 = 池.取出货币实例(池.金币场景)) 拿着.push_back(std::move(金币));
	EXPECT_EQ(拿着.size(), 9);
	EXPECT_FALSE(池.取出货币实例(nullptr));
	EXPECT_FALSE(池.取出货币实例(tree.resources().load<PackedScene>("objects/道具/item/物品基类")));
	for (auto& 金币 : 拿着) 池.归还(std::move(金币));
	期待(19, 0, 19);
}

TEST_F(拾取测试, permanent_currencies_count_only_during_a_run) {
	放置英雄({0, -20});
	Ref<Node> 铜币 = 放置<掉落货币>(CoinPool::默认渡鸦铜币场景, {10, -2});
	auto& 晶石 = 放置<MiracleCrystalWorldItem>("objects/道具/item/奇迹晶石", {300, -20});
	Ref<Node> 还在 = 晶石;
	tree.step(1);
	EXPECT_FALSE(铜币);
	晶石.强制吸取();
	tree.step(一步);
	ASSERT_TRUE(还在);
	EXPECT_EQ(消息, 文本{});

	开始本局();
	放置<掉落货币>(CoinPool::默认渡鸦铜币场景, {10, -2}).拾取价值 = 3;
	晶石.强制吸取();
	晶石.强制吸取();
	tree.step(1);
	EXPECT_FALSE(还在);
	EXPECT_EQ(消息, 文本{"获得一个奇迹晶石"});
	EXPECT_EQ(统计.获取本局永久货币快照().run_miracle_crystal, 1);
	EXPECT_EQ(统计.获取本局永久货币快照().run_raven_copper, 3);
}

// --- Items in the world

TEST_F(拾取测试, the_weight_of_a_thing_decides_how_it_bounces_and_rests) {
	struct Case {
		重量类型 重量;
		double 反弹, 休眠;
	};
	for (auto [重量, 反弹, 休眠] : {Case{重量类型::极轻, 222, 0.72}, {重量类型::超重, 24, 0.1}}) {
		auto 身体 = std::make_unique<MovingBody>();
		身体->make_child<Shape>("形").set_size({10, 10});
		身体->set_position({0, -8});
		auto& 物理 = 身体->make_child<BaseItemPhysicsNode>("物理");
		物理.物品重量 = 重量;
		auto& 东西 = 世界.add(std::move(身体));
		int 稳定 = 0;
		物理.已稳定.connect(物理, [&] { 稳定++; });
		物理.设置初始速度({0, 300});
		tree.step(一步);
		EXPECT_NEAR(东西.velocity.y, -反弹, 0.01);

		东西.velocity = {};
		东西.set_position({0, -5});
		tree.step(休眠 - 0.05);
		EXPECT_EQ(稳定, 0);
		tree.step(0.1);
		EXPECT_EQ(稳定, 1);
		// The item moves with whatever it lies on, until it is thrown again.
		EXPECT_EQ(东西.parent(), &地面);
		EXPECT_NEAR(东西.world_position().y, -5, 0.1);
		物理.施加额外速度({0, -100});
		EXPECT_EQ(东西.parent(), &世界);
		东西.free_now();
	}
}

TEST_F(拾取测试, nothing_is_fastened_to_ground_that_moves_along) {
	地面.store().set(循环地面标记, true);
	auto& 物品 = 放置<WorldItemBase>("objects/道具/item/物品基类", {0, -50});
	tree.step(2);
	EXPECT_EQ(物品.parent(), &世界);
}

namespace {
struct 测试背包 : Node, 场景物品接收者 {
	int 空位 = 1, 预留 = 0, 收下 = 0, 取消 = 0;
	测试背包() { join_group(背包::组名); }
	场景物品预留 请求接收场景物品(const Res<物品定义>&, Node&) override {
		if (预留 == 空位) return 失败<场景物品预留>("inventory_full", "背包已满");
		场景物品预留 答;
		答.reservation_id = ++预留;
		答.target_control = child<Control>("格");
		return 答;
	}
	bool 完成接收场景物品(int) override { return ++收下; }
	void 取消接收场景物品(int) override { 取消++; }
};
}

TEST_F(拾取测试, an_item_is_drawn_from_afar_and_flies_into_the_backpack) {
	auto& 包 = tree.root().make_child<测试背包>("背包");
	包.make_child<Control>("格").set_rect({{100, 700}, {40, 40}});
	放置英雄({-600, -20});
	auto 扔下 = [&] {
		auto& 物品 = 放置<WorldItemBase>("objects/道具/item/物品基类", {0, -100});
		物品.设置物品资源(tree.resources().load<物品定义>("objects/道具/item/小血瓶_item"));
		return Ref<WorldItemBase>(物品);
	};
	auto 物品 = 扔下();
	tree.step(0.6);
	EXPECT_NEAR(物品->world_position().x, 0, 0.1);
	for (int i = 0; i < 300 && 包.预留 == 0; i++) tree.step(一步);
	ASSERT_EQ(包.预留, 1);
	EXPECT_FALSE(物品->visible());
	auto 图标 = tree.root().first("图标");
	ASSERT_TRUE(图标);
	EXPECT_GE(static_cast<Control&>(*图标).size().x, 24);
	EXPECT_EQ(包.收下, 0);
	tree.step(0.5);
	EXPECT_EQ(包.收下, 1);
	EXPECT_FALSE(物品);
	EXPECT_FALSE(tree.root().first("图标"));

	// There is no room for the next item. The player is told so once, and 2 s later the item disappears.
	物品 = 扔下();
	for (int i = 0; i < 300 && 消息.empty(); i++) tree.step(一步);
	tree.step(1.9);
	EXPECT_EQ(消息, 文本{"背包已满"});
	EXPECT_TRUE(物品);
	tree.step(0.2);
	EXPECT_FALSE(物品);
	EXPECT_EQ(包.取消, 0);
}

TEST_F(拾取测试, an_item_does_not_circle_around_the_hero) {
	auto& 包 = tree.root().make_child<测试背包>("背包");
	包.make_child<Control>("格");
	放置英雄({0, -20});
	auto& 物品 = 放置<WorldItemBase>("objects/道具/item/物品基类", {200, -20});
	物品.设置物品资源(tree.resources().load<物品定义>("objects/道具/item/小血瓶_item"));
	for (int i = 0; i < 300 && 物品.velocity.x == 0; i++) tree.step(一步); // until the hero attracts it
	物品.设置初始速度({0, -600});                                          // throws the item up, away from the hero
	tree.step(1);
	EXPECT_EQ(包.预留, 1);
}

TEST_F(拾取测试, an_item_without_a_backpack_asks_again_only_after_a_while) {
	放置英雄({0, -20});
	放置<WorldItemBase>("objects/道具/item/物品基类", {0, -30})
	    .设置物品资源(tree.resources().load<物品定义>("objects/道具/item/小血瓶_item"));
	tree.step(2.5); // the item requests a place after 0.35 s, and then every 0.8 s
	EXPECT_EQ(消息, (文本{"找不到背包", "找不到背包", "找不到背包"}));
}

TEST_F(拾取测试, an_item_is_lost_when_all_heroes_fall_or_the_world_goes_during_its_flight) {
	auto& 包 = tree.root().make_child<测试背包>("背包");
	包.空位 = 2;
	包.make_child<Control>("格").set_rect({{100, 700}, {40, 40}});
	auto& 英雄 = 放置英雄({0, -20});
	auto 拾起 = [&] {
		auto& 物品 = 放置<WorldItemBase>("objects/道具/item/物品基类", {0, -30});
		物品.设置物品资源(tree.resources().load<物品定义>("objects/道具/item/小血瓶_item"));
		tree.step(0.4); // an item that touches a hero is picked up even while it is still moving
		return Ref<Node>(物品);
	};
	auto 物品 = 拾起();
	ASSERT_EQ(包.预留, 1);
	英雄.child<Stats>("Stats")->血量 = 0;
	tree.step(0.4);
	EXPECT_TRUE(tree.root().first("图标"));
	tree.step(0.2);
	EXPECT_FALSE(物品);

	英雄.child<Stats>("Stats")->血量 = 1;
	拾起();
	ASSERT_EQ(包.预留, 2);
	世界.free_now();
	tree.step(一步);
	EXPECT_EQ(包.取消, 2);
	EXPECT_EQ(包.收下, 0);
	EXPECT_FALSE(tree.root().first("图标"));
}

// --- Drops

TEST_F(拾取测试, a_drop_is_outlined_in_the_colour_of_its_rarity) {
	auto 物品 = make_resource<ItemResource>();
	物品.edit().稀有度等级 = 稀有度::红色;
	敌人掉落::抛出(物品, 世界, {}, {});
	EXPECT_EQ(世界.first<Sprite>()->material->colors.at("outline_color"), 物品->获取稀有度描边颜色());
}

TEST(敌人掉落, draws_how_many_coins_there_are) {
	using 字段 = 敌人掉落字段;
	struct Case {
		字段 数值;
		std::vector<double> 抽取;
		int 数量;
	};
	auto 概率 = [](double 少量, double 大量) {
		字段 数值;
		数值.金币少量掉落概率 = 少量, 数值.金币少量掉落数量 = 1;
		数值.金币大量掉落概率 = 大量, 数值.金币大量掉落数量 = 4;
		数值.金币最小掉落数量 = 数值.金币最大掉落数量 = 9;
		return 数值;
	};
	auto 范围 = [](int 最小, int 最大, int 峰值) {
		字段 数值;
		数值.金币最小掉落数量 = 最小, 数值.金币最大掉落数量 = 最大, 数值.金币正态分布峰值 = 峰值;
		return 数值;
	};
	for (auto& [数值, 抽取, 数量] : {Case{概率(0.3, 0.2), {0.29}, 1},
	                                 {概率(0.3, 0.2), {0.31}, 4},
	                                 {概率(0.3, 0.2), {0.51}, 0},
	                                 {概率(0.8, 0.7), {0.99}, 4},
	                                 {范围(0, 0, 0), {}, 0},
	                                 {范围(5, 5, 9), {}, 5},
	                                 {范围(5, 3, 4), {0.5}, 4},
	                                 {范围(30, 44, 99), {0.5}, 44}}) {
		Random 随机(1);
		for (double 一次 : 抽取) 随机.script({一次});
		EXPECT_EQ(敌人掉落::抽取金币数量(数值, 随机), 数量);
		EXPECT_EQ(随机.scripted(), 0);
	}
	Random 随机(7);
	for (int i = 0; i < 1000; i++) {
		int 数量 = 敌人掉落::抽取金币数量(范围(3, 5, 5), 随机);
		ASSERT_TRUE(数量 >= 3 && 数量 <= 5);
	}
}

namespace {
class 掉落测试 : public 拾取测试 {
protected:
	struct 目录节点 : 试目录 {
		std::map<Id, int> 掉落次数;
		bool 是否未投放(Id 标识) const override { return 标识 == "未投放"; }
		bool 是拓展包物品(Id 标识) const override { return 标识 == "拓展包"; }
		void 记录掉落衰减(Id 标识) override { 掉落次数[标识]++; }
	};

	敌人& 放置敌人() {
		auto& 死者 = 放置身体<敌人>("敌人", {100, -20}, layers::EnemyBodies);
		死者.物品喷射最小上抛速度 = 死者.物品喷射最大上抛速度 = 0;
		return 死者;
	}
	LevelNode& 放置有等级的英雄(Id 名称) {
		auto& 英雄 = 放置英雄({0, -20});
		英雄.set_name(名称);
		auto 等级 = std::make_unique<LevelNode>();
		等级->set_name("Level_node");
		等级->成长配置 = tree.resources().load<CharacterProgressionData>("objects/角色/成长/warrior_1");
		等级->调试禁止自动升级 = true;
		return 英雄.add(std::move(等级));
	}
	template <class T> int 数出() {
		int 数量 = 0;
		世界.each([&](Node& 节点) { 数量 += dynamic_cast<T*>(&节点) != nullptr; });
		return 数量;
	}
	Record 攻击来自(Node* 攻击者) {
		Record 攻击;
		if (攻击者) 攻击.set(攻击键::攻击者, 攻击者);
		return 攻击;
	}
};
}

TEST_F(掉落测试, every_living_hero_learns_and_a_few_coins_carry_all_the_gold) {
	auto& 甲 = 放置有等级的英雄("甲");
	auto& 乙 = 放置有等级的英雄("乙");
	auto& 倒下 = 放置有等级的英雄("倒下");
	倒下.parent()->child<Stats>("Stats")->设置血量(0);
	int 击败 = 0;
	game.敌人被击败.connect(game, [&] {
		击败++;
		EXPECT_EQ(数出<掉落货币>(), 0); // coins appear only after the kill has been reported
	});

	auto& 死者 = 放置敌人();
	死者.掉落经验值 = 5;
	死者.掉落经营产出 = 2;
	死者.金币最小掉落数量 = 死者.金币最大掉落数量 = 5;
	死者.额外金币 = 2;
	死者.结算排队死亡收益(攻击来自(甲.parent()));
	死者.结算排队死亡收益(攻击来自(甲.parent()));
	tree.step(一步);
	EXPECT_EQ(甲.当前经验值, 5);
	EXPECT_EQ(乙.当前经验值, 5);
	EXPECT_EQ(倒下.当前经验值, 0);
	EXPECT_EQ(全局.business_income(), 2);
	EXPECT_EQ(击败, 1);
	std::vector<int> 价值;
	世界.each([&](Node& 节点) {
		auto 金币 = dynamic_cast<掉落货币*>(&节点);
		if (!金币) return;
		价值.push_back(金币->拾取价值);
		EXPECT_EQ(金币->scale(), (Vec2{3, 3}));
		EXPECT_LT(金币->velocity.y, 0);
		EXPECT_GT(金币->velocity.x, 0);
	});
	EXPECT_EQ(价值, (std::vector{2, 2, 1, 1, 1}));
}

TEST_F(掉落测试, switches_and_unknown_killers_keep_rewards_back) {
	struct Case {
		bool 收益, 广播, 有攻击者;
		int 经验, 金币, 击败;
	};
	auto& 英雄 = 放置有等级的英雄("英雄");
	int 击败 = 0;
	game.敌人被击败.connect(game, [&] { 击败++; });
	for (auto& 例 : {Case{false, true, true, 0, 0, 1}, {true, false, true, 5, 1, 0}, {true, true, false, 0, 1, 1}}) {
		英雄.当前经验值 = 击败 = 0;
		auto& 死者 = 放置敌人();
		死者.掉落经验值 = 5;
		死者.金币最小掉落数量 = 死者.金币最大掉落数量 = 1;
		死者.是否提供击杀收益 = 例.收益;
		死者.是否广播击败事件 = 例.广播;
		死者.结算排队死亡收益(攻击来自(例.有攻击者 ? 英雄.parent() : nullptr));
		tree.step(一步);
		EXPECT_EQ(英雄.当前经验值, 例.经验);
		EXPECT_EQ(数出<掉落货币>(), 例.金币);
		EXPECT_EQ(击败, 例.击败);
		世界.each([](Node& 节点) {
			if (dynamic_cast<掉落货币*>(&节点)) 节点.free_later();
		});
	}
}

TEST_F(掉落测试, nobody_is_paid_for_an_enemy_whose_world_has_been_left) {
	auto& 死者 = 放置敌人();
	死者.金币最小掉落数量 = 死者.金币最大掉落数量 = 1;
	int 击败 = 0;
	game.敌人被击败.connect(game, [&] { 击败++; });
	game.提交敌人死亡收益结算(死者, {});
	auto 离开的 = 死者.detach();
	tree.step(一步);
	EXPECT_EQ(击败, 0);
	EXPECT_EQ(数出<掉落货币>(), 0);
}

TEST_F(掉落测试, a_few_rows_of_the_table_pay_with_their_whole_count) {
	auto& 目录 = tree.root().make_child<目录节点>("ItemDic");
	auto& 死者 = 放置敌人();
	放置英雄({0, -20});
	for (const char* 名称 : {"甲", "乙", "丙", "从不"}) {
		auto 物品 = make_resource<ItemResource>();
		物品.edit().title = 名称;
		目录.物品.push_back(物品);
		auto 条目 = make_resource<ItemDropEntry>();
		条目.edit().item_id = Id(std::string_view(名称));
		条目.edit().min_count = 1;
		条目.edit().max_count = 3;
		条目.edit().drop_chance = 名称 != std::string_view("从不");
		死者.掉落物品列表.push_back(条目);
	}
	tree.random().script({0.0, 0.9, 0.0, 0.9, 0.0, 0.9, 0.0}); // these draws give the largest possible numbers of items
	死者.结算排队死亡收益({});
	tree.step(一步);
	EXPECT_EQ(数出<WorldItemBase>(), 6);
	EXPECT_EQ(目录.掉落次数.size(), 2);
	EXPECT_FALSE(目录.掉落次数.contains("从不"));
	世界.each([&](Node& 节点) {
		auto 物品 = dynamic_cast<WorldItemBase*>(&节点);
		if (!物品) return;
		EXPECT_TRUE(物品->获取物品资源());
		EXPECT_GT(物品->world_position().x, 100); // the item flies away from the hero
	});
}

TEST_F(掉落测试, a_pool_gives_only_what_is_allowed_and_has_a_weight) {
	auto& 目录 = tree.root().make_child<目录节点>("ItemDic");
	for (auto [名称, 奇迹, 品质] : {std::tuple{"普通", false, 稀有度::白色},
	                                {"未投放", true, 稀有度::白色},
	                                {"拓展包", true, 稀有度::白色},
	                                {"无权重", true, 稀有度::红色},
	                                {"可得", true, 稀有度::白色}}) {
		auto 物品 = make_resource<ItemResource>();
		物品.edit().title = 名称;
		物品.edit().是否为奇迹物 = 奇迹;
		物品.edit().稀有度等级 = 品质;
		目录.物品.push_back(物品);
	}
	auto 池 = make_resource<MiracleDropPoolData>();
	池.edit().默认掉落概率 = 1;
	池.edit().品质权重列表 = {{稀有度::白色, 2}, {稀有度::白色, 0}};
	for (int i = 0; i < 20; i++) {
		auto& 死者 = 放置敌人();
		死者.奇迹物掉落池 = 池;
		死者.结算排队死亡收益({});
		死者.free_later();
	}
	tree.step(一步);
	EXPECT_EQ(数出<WorldItemBase>(), 20);
	世界.each([&](Node& 节点) {
		if (auto 物品 = dynamic_cast<WorldItemBase*>(&节点)) EXPECT_EQ(物品->获取物品资源()->title, "可得");
	});
}

TEST_F(掉落测试, coins_go_back_to_their_pool_when_the_world_is_gone) {
	auto& 池 = tree.root().make_child<CoinPool>("CoinPool");
	auto& 死者 = 放置敌人();
	死者.金币最小掉落数量 = 死者.金币最大掉落数量 = 3;
	死者.结算排队死亡收益({});
	EXPECT_EQ(池.获取对象池统计().active, 3);
	世界.free_now();
	tree.step(一步);
	EXPECT_EQ(池.获取对象池统计().active, 0);
	EXPECT_EQ(池.获取对象池统计().idle, 40);
}

TEST_F(掉落测试, who_is_killed_pays) {
	auto& 死者 = 放置<敌人>("试验/拾取/敌人", {100, -2});
	死者.金币最小掉落数量 = 死者.金币最大掉落数量 = 9;
	死者.属性节点->受到伤害(1e6);
	tree.step(0.2);
	EXPECT_EQ(数出<掉落货币>(), 5);
	EXPECT_EQ(数出<WorldItemBase>(), 2);
	tree.step(6);
	EXPECT_EQ(全局.coin(), 9);
}
