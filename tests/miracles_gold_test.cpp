/*
 * Checks what miracle items do to gold, trade and the rewards for kills. The tests lay catalogue
 * items into the bar, begin and end encounters or report kills, and then compare the coins, the
 * items' own texts and the number of reported effects. Most expected values build on the steps
 * before them, and some on the order of the items in the bar, so steps cannot be moved freely. A
 * save and reload in the middle shows which state outlives a restart.
 */
#include "tests/miracles.h"

using D = Value::Dict;

namespace {
constexpr int 首格 = 背包::普通格数; // the first slot of the bar
constexpr int 袋中 = 10;             // a normal place that stays free when items are bought

// What the game's miracle items do about gold, trade and kills.
class MiracleGold : public 奇迹战场 {
protected:
	// Returns what really arrives, after bonuses from items and after the share that goes to a
	// debt. The source matters, as a sale earns no bonus from 乌鸦零钱串.
	std::int64_t 收入(int 数量, Id 来源 = "普通收入") { return 经济.增加金币(数量, 来源).到账金币; }
	void 打完一场() {
		开战();
		结束();
	}
	敌人& 对手(bool 有收益 = true) {
		return 放上敌人<敌人>(100, [=](敌人& 谁) { 谁.是否提供击杀收益 = 有收益; });
	}

	// The place must hold a miracle item; the cast to a reference throws std::bad_cast for any
	// other kind.
	const MiracleItemResource& 物品(int 格号) const {
		return dynamic_cast<const MiracleItemResource&>(*包.格子(格号).物品);
	}
	// Joins the lines without a separator, which is why expected texts run on, as in "25
	// 金币累计破甲加成".
	std::string 提示(int 格号) const {
		std::string 全部;
		for (auto& 一行 : 奇迹.获取当前积累提示(物品(格号))) 全部 += 一行;
		for (auto& 一行 : 奇迹.获取现况(物品(格号))) 全部 += 一行.文本;
		return 全部;
	}
	// Swaps the contents of two places, for example one in the bar and one in the bag.
	void 移动(int 从, int 到) {
		EXPECT_TRUE(包.尝试交换背包格子(从, 到));
		tree.step(Tree::fixed_step);
	}
	int 备用(Id 名称) { return 包.尝试添加物品(目录.获取物品(名称)).格号; }
	void 丢弃(int 格号) {
		// Must come before the place is emptied, because the item passed on is read from that
		// place.
		奇迹.通知物品已丢弃(物品(格号));
		清空(格号);
	}

	// --- What a merchant does when miracle items are involved
	操作结果 购买(int 价格, Id 商店) {
		// A cash purchase ends here and puts no goods into the backpack. Credit is tried only if
		// the coins do not suffice.
		if (经济.尝试花费金币(价格)) return {};
		auto 赊 = 奇迹.尝试赊购(价格, 商店);
		if (!赊) return 赊;
		if (包.尝试添加物品(目录.获取物品("小血瓶"))) return 赊;
		奇迹.撤销赊购(赊.receipt);
		return 失败("inventory_full");
	}
	std::int64_t 售出(int 格号) {
		// The money arrives while the item still counts as owned. So a debt takes its share of the
		// price even when the credit book itself is sold.
		const auto 到账 = 收入(目录.获取物品售出价格(物品(格号)), "售出");
		奇迹.通知物品已售出(物品(格号));
		清空(格号);
		return 到账;
	}

private:
	void 清空(int 格号) {
		包.放入格子(格号, {});
		tree.step(Tree::fixed_step);
	}
};
}

// --- Income

TEST_F(MiracleGold, the_coin_string_adds_to_small_change_three_times_a_fight) {
	装上({"乌鸦零钱串"});
	EXPECT_EQ(提示(首格), "");
	开战();
	// An income of 2 gains a coin, while 3 is too much and a sale does not count. With the next
	// single coin, two of the three uses are spent.
	EXPECT_EQ(收入(2), 3);
	EXPECT_EQ(收入(3), 3);
	EXPECT_EQ(收入(1, "售出"), 1);
	EXPECT_EQ(收入(1), 2);
	EXPECT_EQ(提示(首格), "本场已触发：2/3");
	结束();
	EXPECT_EQ(收入(1), 2) << "a coin that lay there when the fight was over";
	EXPECT_EQ(收入(1), 1);
	存档后继续();
	EXPECT_EQ(收入(1), 1);
	EXPECT_EQ(报告["乌鸦零钱串"], (次数{.触发 = 3}));
	开战();
	EXPECT_EQ(收入(1), 2);
}

TEST_F(MiracleGold, the_copper_adds_to_the_first_income_of_a_fight) {
	装上({"幸运铜片", "乌鸦零钱串"});
	EXPECT_EQ(收入(5), 5);
	开战();
	EXPECT_EQ(收入(2), 5) << "by then it is no small change";
	// Taking the copper out and putting it back does not renew its use in this fight: 2 + 1 from
	// the coin string is 3.
	移动(首格, 袋中);
	移动(袋中, 首格);
	EXPECT_EQ(收入(2), 3);
	结束();
	// In this order both act: 2 + 1 = 3 is raised by the copper's 3 to 6.
	装上({"乌鸦零钱串", "幸运铜片"});
	开战();
	EXPECT_EQ(收入(2), 6);
	EXPECT_EQ(报告["幸运铜片"], (次数{.触发 = 2}));
}

TEST_F(MiracleGold, the_bowl_saves_who_has_barely_survived) {
	auto &战士 = *放上英雄("warrior_1", 0).属性节点, &游侠 = *放上英雄("ranger_1", -50).属性节点;
	装上({"苦修士陶碗", "幸运铜片"});
	战士.设置血量(战士.最大血量 * 0.14);
	游侠.设置血量(游侠.最大血量 * 0.16);
	打完一场();
	EXPECT_DOUBLE_EQ(战士.血量, 战士.最大血量 * 0.5);
	EXPECT_DOUBLE_EQ(游侠.血量, 游侠.最大血量 * 0.16);
	// The bowl pays 1 coin, to which the copper on its right adds 3.
	EXPECT_EQ(经济.coin(), 1 + 3) << "which is the first income of that fight";

	游侠.设置血量(1);
	游侠.设置等待休息站复活(true);
	打完一场();
	EXPECT_EQ(游侠.血量, 1);
	EXPECT_EQ(报告["苦修士陶碗"], (次数{.触发 = 1}));
}

// --- The piggy bank

TEST_F(MiracleGold, a_bank_pays_double_to_who_throws_it_away) {
	装上({"存钱罐"});
	// The bank takes up to 3 coins after a fight: first 3 of the 4, then the last one.
	经济.set_coin(4);
	打完一场();
	EXPECT_EQ(经济.coin(), 1);
	// After the first of these fights, no gold is left for the piggy bank to take. So the second one changes nothing.
	for (int i = 0; i < 2; i++) 打完一场();
	EXPECT_EQ(经济.coin(), 0);
	EXPECT_EQ(报告["存钱罐"], (次数{.触发 = 2}));
	EXPECT_EQ(提示(首格), "已存金币：4，丢弃返还 8 金币");

	const int 空罐 = 备用("存钱罐"), 又一个 = 备用("存钱罐");
	EXPECT_EQ(提示(空罐), "已存金币：0，丢弃返还 0 金币");
	丢弃(空罐);
	EXPECT_EQ(经济.coin(), 0);
	EXPECT_EQ(售出(又一个), 4);
	移动(首格, 袋中);
	存档后继续();
	EXPECT_EQ(提示(袋中), "已存金币：4，丢弃返还 8 金币");
	丢弃(袋中);
	EXPECT_EQ(经济.coin(), 4 + 8);
}

TEST_F(MiracleGold, a_bank_keeps_what_neighbours_have_added_only_beside_them) {
	经济.set_coin(100);
	装上({"存钱罐", "金铸件"});
	打完一场();
	// Beside 金铸件 the bank has taken 6 coins and returns three times as much, 18. Away from it, 3
	// saved coins count and return double, 6, although 6 were paid in.
	EXPECT_EQ(提示(首格), "已存金币：6，丢弃返还 18 金币");
	EXPECT_EQ(报告["金铸件"], (次数{.相助 = 1}));
	移动(首格, 袋中);
	EXPECT_EQ(提示(袋中), "已存金币：3，丢弃返还 6 金币");
	EXPECT_EQ(售出(袋中), 4);
	EXPECT_EQ(经济.coin(), 100 - 6 + 4);
}

// --- Trade

TEST_F(MiracleGold, an_ancient_coin_grows_dearer_in_the_bar) {
	装上({"古代铜币"});
	for (int i = 0; i < 2; i++) 打完一场();
	EXPECT_EQ(提示(首格), "当前售出价值：10 金币");
	移动(首格, 袋中);
	打完一场();
	存档后继续();
	// The price starts at 4 and grows by 3 for each of the two fights in the bar. The third fight,
	// spent in the bag, adds nothing.
	EXPECT_EQ(售出(袋中), 4 + 2 * 3);
	EXPECT_EQ(报告["古代铜币"], (次数{.触发 = 2}));
}

TEST_F(MiracleGold, a_credit_is_paid_off_by_all_income) {
	EXPECT_EQ(购买(30, "甲").message, "");
	装上({"旅商赊账簿"});
	经济.set_coin(10);
	EXPECT_TRUE(购买(10, "甲"));
	EXPECT_EQ(奇迹.获取商店欠款(), 0);
	经济.set_coin(10);
	// The 10 coins go first; the missing 20 become a debt of 20 × 1.25 = 25.
	auto 赊 = 购买(30, "甲");
	EXPECT_TRUE(赊);
	EXPECT_EQ(赊.message, "赊购成功，欠款25金币");
	EXPECT_EQ(经济.coin(), 0);
	EXPECT_EQ(奇迹.获取商店欠款(), 25);
	EXPECT_EQ(购买(1, "乙").message, "旅商欠款尚未还清");

	EXPECT_EQ(收入(7), 4); // half of the income pays the debt: 3 of these 7 coins, 4 of the next 7
	EXPECT_EQ(收入(7, "售出"), 3);
	移动(首格, 袋中);
	存档后继续();
	EXPECT_EQ(奇迹.获取商店欠款(), 25 - 7);
	// Half of 1 is no whole coin yet, so nothing is paid. Of the next 100, the debt takes just the
	// 18 that are left, not half.
	EXPECT_EQ(收入(1), 1);
	EXPECT_EQ(收入(100), 100 - 18);
	EXPECT_EQ(收入(100), 100);

	移动(袋中, 首格);
	经济.set_coin(0);
	EXPECT_EQ(购买(3, "甲").message, "本次商店的赊购机会已经使用");
	EXPECT_EQ(购买(3, "乙").message, "赊购成功，欠款4金币");
}

TEST_F(MiracleGold, a_credit_is_taken_back_when_the_goods_do_not_fit) {
	装上({"旅商赊账簿", "幸运铜片"});
	开战();
	经济.set_coin(10);
	const Value 之前 = 奇迹.导出本局存档();
	装满(包);
	EXPECT_EQ(购买(30, "甲").reason, Id("inventory_full"));
	EXPECT_EQ(经济.coin(), 10) << "it is no income";
	// The whole saved state must match, so a withdrawn credit leaves no trace. That is why the
	// same shop grants one again below.
	EXPECT_EQ(奇迹.导出本局存档(), 之前);
	腾空(包);
	装上({"旅商赊账簿"});
	EXPECT_TRUE(购买(30, "甲"));
}

TEST_F(MiracleGold, debts_break_armour_until_their_book_is_sold) {
	auto& 英雄 = 放上英雄("warrior_1", 0);
	auto& 目标 = 对手();
	auto 破甲 = [&](Node& 攻击者, Node& 承伤者) {
		Record 攻击;
		攻击.set(攻击键::攻击者, &攻击者);
		return 奇迹.修改破甲率加成(攻击, 承伤者, 0);
	};
	装上({"旅商赊账簿"});
	EXPECT_EQ(提示(首格), "当前赊账：0 金币");
	EXPECT_EQ(破甲(英雄, 目标), 0);
	购买(20, "甲");
	报告.clear();
	// A debt of 25 gives 25 × 0.3 % = 7.5 %.
	EXPECT_EQ(提示(首格), "当前赊账：25 金币累计破甲加成：+7.5%");
	EXPECT_DOUBLE_EQ(破甲(英雄, 目标), 0.075);
	EXPECT_EQ(破甲(目标, 英雄), 0);
	// The effect applies to every hit but is reported at intervals: nothing new after 0.5 s, a
	// second report after 1.1 s.
	tree.step(0.5);
	破甲(英雄, 目标);
	EXPECT_EQ(报告["旅商赊账簿"], (次数{.触发 = 1}));
	tree.step(0.6);
	破甲(英雄, 目标);
	EXPECT_EQ(报告["旅商赊账簿"], (次数{.触发 = 2}));

	移动(首格, 袋中);
	// Sells a second book that carries no debt; the bonus belongs to the first one and stays.
	售出(备用("旅商赊账簿"));
	EXPECT_DOUBLE_EQ(破甲(英雄, 目标), 0.075);
	EXPECT_DOUBLE_EQ(奇迹.获取全体破甲率加成(), 0.075);
	const int 欠款 = 奇迹.获取商店欠款();
	售出(袋中);
	EXPECT_EQ(破甲(英雄, 目标), 0);
	EXPECT_LT(奇迹.获取商店欠款(), 欠款);
	EXPECT_GT(奇迹.获取商店欠款(), 0);
}

TEST_F(MiracleGold, impossible_savings_count_as_none) {
	装上({"存钱罐", "旅商赊账簿"});
	const std::string 标识 = 物品(首格).持有实例标识;
	// One impossible number voids the bank's entry: the count of -1 fights also discards the 5
	// coins beside it.
	EXPECT_TRUE(奇迹.导入本局存档(
	    D{{"effect_states", D{{"piggy_bank", D{{"各罐", D{{标识, D{{"已存金币", 5}, {"已存入场数", -1}}}}}}},
	                          {"merchant_credit", D{{"欠款", -5}, {"累计欠款", 100}}}}}}));
	EXPECT_EQ(提示(首格), "已存金币：0，丢弃返还 0 金币");
	EXPECT_EQ(提示(首格 + 1), "当前赊账：0 金币");
}

// --- Kills and drops

TEST_F(MiracleGold, the_hook_makes_enemies_leave_more) {
	装上({"掠夺者的钩子"});
	EXPECT_DOUBLE_EQ(奇迹.获取经济物掉落概率总加成(), 0.12);
	奇迹.通知经济物实际掉落();
	EXPECT_EQ(报告["掠夺者的钩子"], (次数{.触发 = 1}));
}

TEST_F(MiracleGold, the_whistle_rewards_the_first_kill_of_a_fight) {
	auto& 英雄 = 放上英雄("warrior_1", 0);
	auto& 属性 = *英雄.属性节点;
	装上({"猎人骨哨"});
	属性.设置精力(0);
	击败(对手(), &英雄);
	开战();
	// Neither an enemy without a reward nor a kill without a killer uses up the first kill of the
	// fight.
	击败(对手(false), &英雄);
	击败(对手());
	EXPECT_EQ(属性.精力, 0) << "nobody has earned it yet";
	for (int i = 0; i < 2; i++) 击败(对手(), &英雄);
	EXPECT_EQ(属性.精力, 1);
	结束();

	// With full energy the reward turns into 12 armour, which goes when the whistle leaves the
	// bar.
	属性.设置精力(属性.最大精力);
	开战();
	击败(对手(), &英雄);
	EXPECT_EQ(属性.护甲值, 12);
	EXPECT_EQ(报告["猎人骨哨"], (次数{.触发 = 2}));
	装上({});
	EXPECT_EQ(属性.护甲值, 0);
}

TEST_F(MiracleGold, the_spur_pays_for_kills_and_weakens_the_party) {
	auto &战士 = *放上英雄("warrior_1", 0).属性节点, &游侠 = *放上英雄("ranger_1", -50).属性节点;
	游侠.设置等待休息站复活(true); // the ranger is down, but will be revived
	装上({"生锈马刺", "金铸件"});
	// The penalty is 15 % despite 金铸件 next to it; the neighbour raises just the coins per kill, to
	// 2.
	for (auto 属性 : {&战士, &游侠}) EXPECT_EQ(属性->获取防御倍率(), 0.85);
	EXPECT_EQ(报告["生锈马刺"], (次数{.负面 = 1}));
	击败(对手());
	开战();
	击败(对手(false));
	EXPECT_EQ(经济.coin(), 0);
	for (int i = 0; i < 2; i++) 击败(对手());
	EXPECT_EQ(经济.coin(), 4) << "its neighbour doubles what is good";
	装上({});
	for (auto 属性 : {&战士, &游侠}) EXPECT_EQ(属性->获取防御倍率(), 1);
}
