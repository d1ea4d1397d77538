#include "code/事件系统/shop_event_resource.h"
#include "code/事件系统/红色品质保底.h"
#include "code/事件系统/难度限制.h"
#include "code/商店/shop_controller.h"
#include "code/站点/站点根节点.h"
#include "tests/miracles.h"

namespace {
using 名单 = std::vector<std::string>;

class Shop : public 奇迹战场 {
protected:
	Shop() {
		目录.设置本局出战角色({Id("warrior_1")});
		经济.set_coin(1000);
	}

	static Value::List 条目(std::initializer_list<const char*> 物品, Value::Dict 其他 = {}) {
		Value::List 列表;
		for (auto 标识 : 物品) {
			其他.set("物品标识", 标识);
			列表.push_back(其他);
		}
		return 列表;
	}
	// A stage whose merchant sells these items at their usual prices.
	Res<ShopStageProfileData> 卖(Value::List 条目列表, Value::Dict 其他 = {}) {
		其他.set("额外条目", std::move(条目列表));
		if (!其他.has("折扣出现概率")) 其他.set("折扣出现概率", 0);
		return tree.define<ShopStageProfileData>(std::move(其他));
	}
	Res<ShopStageProfileData> 阶段(const char* 名称) {
		return tree.resources().load<ShopStageProfileData>(Id(std::string("objects/商店/阶段/商铺1_") + 名称));
	}
	// Opens a shop, each time as a new event of the run.
	ShopController& 开店(Res<ShopStageProfileData> 配置, std::int64_t 种子 = 1, int 等级 = 1) {
		事件运行上下文 上下文;
		上下文.event_seed = 种子;
		上下文.event_instance_id = std::to_string(++_第几家);
		auto 新的 = std::make_unique<ShopController>();
		新的->配置商品规则(std::move(配置), 上下文, 等级);
		return tree.root().add(std::move(新的));
	}

	// Returns the ids of the items on sale, with "" for an empty place.
	名单 货架(const ShopController& 店) {
		名单 全部;
		for (auto& 槽 : 店.获取商品槽()) 全部.push_back(槽.物品 ? 目录.获取物品标识(*槽.物品).str() : "");
		return 全部;
	}
	static const ShopProductSlotState& 槽(const ShopController& 店, int 槽索引) {
		return 店.获取商品槽()[std::size_t(槽索引)];
	}
	static ShopController::购买结果 买(ShopController& 店, int 槽索引) {
		return 店.尝试购买(槽索引, 槽(店, 槽索引).物品);
	}
	int 查找(const ShopController& 店, const char* 标识) {
		auto 全部 = 货架(店);
		return int(std::ranges::find(全部, 标识) - 全部.begin());
	}

private:
	int _第几家 = 0;
};
}

// --- Trading

TEST_F(Shop, a_seed_gives_one_stock_however_often_it_is_changed) {
	std::set<名单> 不同;
	for (std::int64_t 种子 : {1, 2, 3, 4}) {
		auto &一 = 开店(阶段("后期"), 种子), &二 = 开店(阶段("后期"), 种子);
		for (int 次 = 0; 次 < 4; 次++) {
			EXPECT_TRUE(std::ranges::equal(一.获取商品槽(), 二.获取商品槽()));
			不同.insert(货架(一));
			EXPECT_TRUE(一.尝试刷新商品槽() && 二.尝试刷新商品槽());
		}
	}
	EXPECT_EQ(不同.size(), 16u);
}

TEST_F(Shop, other_goods_cost_more_each_time_and_fill_what_was_sold) {
	auto& 店 = 开店(卖(条目({"木剑", "铁剑", "铁斧", "长枪"}), {{"槽位4", Value::Dict{{"出现概率", 1}}}}));
	EXPECT_TRUE(买(店, 2) && 买(店, 3));
	const auto 卖掉 = 槽(店, 3);
	EXPECT_TRUE(卖掉.是否显示() && !卖掉.是否可购买());
	EXPECT_EQ(买(店, 3).reason, Id("empty"));
	经济.set_coin(10);
	for (int 费用 : {0, 1, 3}) {
		EXPECT_EQ(店.获取刷新费用(), 费用);
		EXPECT_TRUE(店.尝试刷新商品槽());
		EXPECT_TRUE(槽(店, 2).是否可购买());
		EXPECT_EQ(槽(店, 3), 卖掉);
	}
	const auto 之前 = 货架(店);
	EXPECT_EQ(店.尝试刷新商品槽().message, "金币不足");
	EXPECT_EQ(货架(店), 之前);
	EXPECT_EQ(店.获取刷新费用(), 7);
	EXPECT_EQ(经济.coin(), 6);
}

TEST_F(Shop, sells_only_what_was_seen_paid_for_and_fits_in) {
	auto& 店 = 开店(卖(条目({"木剑", "铁剑", "铁斧"})));
	const int 木剑 = 查找(店, "木剑");
	int 变化 = 0;
	店.商品变化.connect(店, [&] { 变化++; });
	EXPECT_EQ(店.尝试购买(木剑, 目录.获取物品("铁剑")).message, "商品已经刷新，请重新选择");
	EXPECT_EQ(店.尝试购买(5, 目录.获取物品("铁剑")).message, "购买失败：商品槽无效");
	经济.set_coin(7);
	EXPECT_EQ(买(店, 木剑).message, "金币不足");
	经济.set_coin(9);
	装满(包);
	EXPECT_EQ(买(店, 木剑).message, "背包已满");
	EXPECT_EQ(经济.coin(), 9);
	EXPECT_EQ(变化, 0);

	腾空(包);
	auto 结果 = 买(店, 木剑);
	EXPECT_TRUE(结果 && !结果.赊购);
	EXPECT_EQ(经济.coin(), 1);
	EXPECT_EQ(包.格子(0).物品, 目录.获取物品("木剑"));
	EXPECT_EQ(目录.获取本局商店购买次数("木剑"), 1);
	EXPECT_EQ(变化, 1);
}

TEST_F(Shop, gives_credit_and_takes_it_back_when_the_backpack_is_full) {
	装上({"旅商赊账簿"});
	auto& 店 = 开店(卖(条目({"铁剑", "铁斧", "长枪"}))); // each of these costs 20
	经济.set_coin(12);
	for (int 格号 = 0; 格号 < 背包::普通格数; 格号++) 包.放入格子(格号, make_resource<HelmetResource>());
	EXPECT_EQ(买(店, 0).message, "背包已满");
	EXPECT_EQ(经济.coin(), 12);
	EXPECT_EQ(奇迹.获取商店欠款(), 0);

	for (int 格号 = 0; 格号 < 背包::普通格数; 格号++) 包.放入格子(格号, {});
	auto 结果 = 买(店, 0);
	EXPECT_TRUE(结果.赊购);
	EXPECT_EQ(结果.message, "赊购成功，欠款10金币");
	EXPECT_EQ(经济.coin(), 0);
	EXPECT_EQ(买(店, 1).message, "旅商欠款尚未还清");
	经济.增加金币(20); // half of this income pays the debt
	EXPECT_EQ(买(店, 1).message, "本次商店的赊购机会已经使用");
	EXPECT_TRUE(买(开店(卖(条目({"铁剑"}))), 0).赊购);
}

// --- Locks

TEST_F(Shop, what_is_locked_stays_at_its_price_until_it_is_bought) {
	目录.调试设置本局锁头数(1);
	auto& 店 = 开店(卖(条目({"木剑", "铁剑", "铁斧", "长枪", "蓝宝剑", "黑铁剑"}),
	                   {{"折扣出现概率", 1}, {"三折权重", 0}, {"八折权重", 0}})); // all items are sold at half price
	EXPECT_EQ(店.尝试锁定商品槽(1).message, "商品已锁定，刷新不会更换");
	EXPECT_EQ(店.尝试锁定商品槽(1).message, "这个商品已经锁定");
	EXPECT_EQ(店.尝试锁定商品槽(2).message, "没有可用的锁头");
	EXPECT_EQ(店.尝试锁定商品槽(4).message, "这个商品无法锁定");
	EXPECT_EQ(店.尝试锁定商品槽(-1).message, "无法锁定：商品槽无效");
	const auto 锁定 = 槽(店, 1);
	const auto 标识 = 货架(店)[1];
	EXPECT_TRUE(锁定.是否打折() && 锁定.价格 * 2 == 锁定.折前价格);
	for (int 次 = 0; 次 < 5; 次++) {
		店.尝试刷新商品槽();
		EXPECT_EQ(槽(店, 1), 锁定);
		EXPECT_EQ(std::ranges::count(货架(店), 标识), 1);
	}

	// The next merchant sells the locked item at the same price, even after the run was saved and continued.
	const Value 快照 = 目录.导出本局存档();
	目录.重置本局();
	目录.调试设置本局锁头数(1);
	ASSERT_TRUE(目录.导入本局存档(快照));
	auto& 下一家 = 开店(卖(条目({标识.c_str(), "皮革头盔", "铁头盔"})));
	EXPECT_EQ(槽(下一家, 1), 锁定);
	EXPECT_EQ(std::ranges::count(货架(下一家), 标识), 1);
	EXPECT_TRUE(买(下一家, 1));
	EXPECT_FALSE(槽(下一家, 1).已锁定);
	EXPECT_TRUE(目录.获取本局锁定商品条目().empty());
	EXPECT_EQ(目录.获取本局可用锁头数(), 0) << "the lock is used up";
}

TEST_F(Shop, what_is_let_go_stays_for_this_time) {
	目录.调试设置本局锁头数(1);
	auto& 店 = 开店(卖(条目({"木剑", "铁剑", "铁斧"})));
	EXPECT_EQ(店.尝试解锁商品槽(0).reason, Id("not_locked"));
	店.尝试锁定商品槽(0);
	const auto 标识 = 货架(店)[0];
	EXPECT_TRUE(店.尝试解锁商品槽(0));
	EXPECT_EQ(货架(店)[0], 标识);
	EXPECT_EQ(目录.获取本局可用锁头数(), 1);
	EXPECT_EQ(查找(开店(卖(条目({"皮革头盔"}))), 标识.c_str()), 5);
}

// --- What a merchant offers

TEST_F(Shop, offers_what_stage_difficulty_and_party_allow) {
	struct 试难度 : Node, 难度限制 {
		bool 是否难度排除物品(Id 标识) const override { return 标识 == "铁斧"; }
	};
	tree.root().make_child<试难度>("难度");
	目录.记录商店购买成功("沸血指环"); // merchants sell only one of these rings in a run
	auto 品质表 = [](const char* 品质) { return Value::List{Value::Dict{{"品质", 品质}, {"权重", 1}}}; };
	auto 规则 = [](Value::Dict 一条) {
		一条.set("大类权重", 1);
		一条.set("商品大类", "武器装备");
		return Value::Dict{{"分类抽取规则", Value::List{std::move(一条)}}};
	};
	const Value::Dict 武器{{"商品大类", "武器装备"}};
	struct 一例 {
		const char* 说明;
		Value::List 条目列表;
		Value::Dict 其他;
		std::set<std::string> 全部;
	};
	for (auto& 例 : {
	         一例{"nobody may have some",
	              条目({"木剑", "铁剑", "铁斧", "训练短弓", "沸血指环"}),
	              {{"禁用物品标识", Value::List{"铁剑"}}},
	              {"木剑"}},
	         一例{"too early", 条目({"木剑"}, {{"最低事件等级", 4}}), {}, {}},
	         一例{"just in time", 条目({"木剑"}, {{"最低事件等级", 3}, {"最高事件等级", 3}}), {}, {"木剑"}},
	         一例{"the stage has a level of its own",
	              条目({"木剑"}, {{"最低事件等级", 4}}),
	              {{"事件等级", 4}},
	              {"木剑"}},
	         一例{"of this kind alone", 条目({"木剑"}, {{"商品大类", "圣遗物"}}), 规则({}), {}},
	         一例{"of this rarity alone",
	              条目({"木剑", "铁剑", "蓝宝剑"}, 武器),
	              规则({{"品质权重列表", 品质表("绿色")}}),
	              {"铁剑"}},
	         一例{"the lower end counts",
	              条目({"木剑", "铁剑", "蓝宝剑"}, 武器),
	              规则({{"最低品质", "蓝色"}, {"最高品质", "白色"}}),
	              {"蓝宝剑"}},
	         一例{"no weight is left",
	              条目({"木剑", "铁剑"}, {{"标签", Value::List{"剑"}}}),
	              {{"权重修正", Value::List{Value::Dict{{"目标类型", "标签"}, {"目标标识", "剑"}, {"权重倍率", 0}}}}},
	              {}},
	     }) {
		auto 货 = 货架(开店(卖(例.条目列表, 例.其他), 1, 3));
		std::set<std::string> 全部(货.begin(), 货.end());
		全部.erase("");
		EXPECT_EQ(全部, 例.全部) << 例.说明;
	}

	// With the ranger in the party, the merchant also sells items for her, but each only from its own stage on.
	struct 试阶段 : 试进程 {
		Id 获取当前编排阶段标识() const override { return "early"; }
	};
	进程.free_now();
	tree.root().make_child<试阶段>("Event_system");
	目录.设置本局出战角色({Id("ranger_1")});
	EXPECT_NE(货架(开店(卖({})))[2], "");
	EXPECT_EQ(货架(开店(卖({}, 规则({{"最低品质", "红色"}}))))[0], "");
}

TEST_F(Shop, other_places_are_there_now_and_then) {
	auto 自定义 = [](double 概率, double 消耗品) {
		return Value::Dict{{"模式", "自定义"},
		                   {"出现概率", 概率},
		                   {"消耗品出现概率", 消耗品},
		                   {"自定义候选表", 条目({"铁剑", "小血瓶"})}};
	};
	auto 比例 = [&](Value::Dict 第四, Value::Dict 第五, int 槽索引, const char* 标识) {
		auto 配置 = 卖({}, {{"槽位4", std::move(第四)}, {"槽位5", std::move(第五)}});
		int 次数 = 0;
		for (int 种子 = 0; 种子 < 400; 种子++) {
			auto& 店 = 开店(配置, 种子);
			次数 += 货架(店)[std::size_t(槽索引)] == 标识;
			店.free_now();
		}
		return 次数 / 400.0;
	};
	EXPECT_EQ(比例(自定义(1, 1), 自定义(0, 1), 3, "小血瓶"), 1);
	EXPECT_NEAR(比例(自定义(0.5, 0), 自定义(0, 1), 3, "铁剑"), 0.25, 0.08);
	EXPECT_NEAR(比例(自定义(0.5, 0), 自定义(1, 1), 4, "小血瓶"), 0.5, 0.08) << "never without the fourth";
}

TEST_F(Shop, rare_goods_become_likelier_with_each_change) {
	const Value::Dict 规则{{"商品大类", "武器装备"}, {"大类权重", 1}};
	auto 配置 = 卖(条目({"木剑", "蓝宝剑"}, {{"商品大类", "武器装备"}}),
	               {{"分类抽取规则", Value::List{规则}}, {"每次刷新高品质权重增幅", 9}, {"最大刷新费用", 0}});
	int 之前 = 0, 之后 = 0;
	for (int 种子 = 0; 种子 < 400; 种子++) {
		auto& 店 = 开店(配置, 种子);
		之前 += 货架(店)[0] == "蓝宝剑";
		店.尝试刷新商品槽();
		之后 += 货架(店)[0] == "蓝宝剑";
		店.free_now();
	}
	EXPECT_NEAR(之前 / 400.0, 0.5, 0.1);
	EXPECT_NEAR(之后 / 400.0, 10 / 11.0, 0.05);
}

TEST_F(Shop, a_run_that_lacks_red_things_finds_one_or_none) {
	struct 试保底 : Node, 红色品质保底 {
		红色品质保底配置 配置;
		void 记录本局实际获得物品(const 物品定义&) override {}
		红色品质保底配置 获取红色品质保底配置(std::optional<事件运行上下文>) override { return 配置; }
	};
	auto& 保底 = tree.root().make_child<试保底>("保底");
	auto 圣遗物 = 条目({"寄生魔种", "杀戮法环", "勇者残剑", "旧纽扣", "沸血指环"}, {{"商品大类", "圣遗物"}});
	auto 配置 = 卖(圣遗物);
	auto 红色数 = [&](int 种子) {
		int 数量 = 0;
		auto& 店 = 开店(配置, 种子);
		for (auto& 这个 : 店.获取商品槽()) 数量 += 这个.物品 && 这个.物品->稀有度等级 == 稀有度::红色;
		店.free_now();
		return 数量;
	};
	int 普通 = 0;
	for (int 种子 = 0; 种子 < 20; 种子++) {
		保底.配置.probability = 0;
		普通 += 红色数(种子) > 1;
		保底.配置.probability = 1;
		EXPECT_EQ(红色数(种子), 1);
		保底.配置.probability = 1e-9;
		EXPECT_EQ(红色数(种子), 0);
	}
	EXPECT_GT(普通, 0);
	LogCapture log;
	开店(卖(条目({"木剑"})));
	EXPECT_TRUE(log.has(LogLevel::Warning, "没有有效红色候选"));
}

// --- The merchant's cart

TEST_F(Shop, the_party_stops_at_the_cart_until_it_is_done) {
	auto& 战士 = 放上英雄("warrior_1", 0);
	auto 事件 = tree.resources().load<ShopEventResource>("objects/event/事件资源/商店/商店事件_商铺1_后期");
	ASSERT_TRUE(事件 && 事件->是否有效());
	事件运行上下文 上下文;
	上下文.event_seed = 5;
	auto 新根 = 事件->创建站点(战士, 上下文);
	新根->set_position({300, 0});
	auto& 根 = tree.root().add(std::move(新根));
	auto& 店 = dynamic_cast<ShopController&>(*根.获取控制器());
	EXPECT_EQ(货架(店), 货架(开店(阶段("后期"), 5)));
	int 打开 = 0, 完成 = 0;
	店.请求打开界面.connect(店, [&](Node2D& 角色) { 打开 += &角色 == &战士; });
	店.站点完成.connect(店, [&] { 完成++; });
	tree.step(6);
	EXPECT_EQ(打开, 1);
	const double 停在 = 战士.position().x;
	tree.step(1);
	EXPECT_NEAR(战士.position().x, 停在, 1);
	店.结束站点();
	tree.step(1);
	EXPECT_GT(战士.position().x, 停在 + 20);
	EXPECT_EQ(std::pair(打开, 完成), std::pair(1, 1));
}

// --- Rules for the data

TEST_F(Shop, every_merchant_has_three_goods_and_sells_nothing_that_he_buys_back_at_a_profit) {
	for (auto 名称 : {"前中期", "中后期", "后期"}) {
		auto 配置 = 阶段(名称);
		for (int 种子 = 0; 种子 < 1000; 种子++) {
			auto& 店 = 开店(配置, 种子);
			for (int i = 0; i < ShopController::主槽数; i++) ASSERT_TRUE(槽(店, i).是否可购买()) << 名称 << 种子;
			店.free_now();
		}
		// Everything that this merchant can ever sell, at the lowest possible price.
		auto 最便宜 = copy_of(配置);
		auto& 改 = 最便宜.edit();
		改.分类抽取规则.clear();
		改.折扣出现概率 = 1;
		if (改.三折权重 > 0) 改.五折权重 = 0;
		if (改.三折权重 > 0 || 改.五折权重 > 0) 改.八折权重 = 0;
		std::set<std::string> 见过;
		for (int 种子 = 0; 种子 < 300; 种子++) {
			auto& 店 = 开店(最便宜, 种子);
			for (auto& 这个 : 店.获取商品槽()) {
				if (!这个.物品 || !见过.insert(这个.物品->title).second) continue;
				EXPECT_LE(目录.获取物品售出价格(*这个.物品), 这个.价格) << 名称 << 这个.物品->title;
			}
			店.free_now();
		}
		EXPECT_GT(见过.size(), 配置->基础商品池->条目列表.size());
	}
}
