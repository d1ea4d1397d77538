/*
 * Checks what miracle items do for the heroes: healing after a fight and over time, defence,
 * summoned helpers, potions and growing energy. Each test fills the bar, begins or ends encounters
 * by hand and steps the tree. Timed effects are checked just before and just after they are due,
 * so the steps add up and must stay in order. Fallen heroes are added to see which effects pass
 * them over.
 */
#include "code/战斗/在场.h"
#include "code/掉落/world_item_base.h"
#include "tests/miracles.h"

namespace {
constexpr int 首格 = 背包::普通格数; // the first slot of the bar

// What the game's miracle items do for heroes: healing, defence, summons, potions and energy.
class MiracleParty : public 奇迹战场 {
protected:
	void 打完一场() {
		开战();
		结束();
	}
	// Adds a hero with a maximum health of 1000. `比例` is the share of it that he has left.
	Stats& 伤员(Id 标识, double 比例) {
		auto& 属性 = *放上英雄(标识, 0).属性节点;
		属性.最大血量 = 1000;
		属性.设置血量(1000 * 比例);
		return 属性;
	}
	static void 倒下(Stats& 属性) {
		// A fallen hero keeps 1 health and waits for revival; he does not stand at 0.
		属性.设置血量(1);
		属性.设置等待休息站复活(true);
	}
	std::string 提示(std::string_view 名称) {
		// Reads the item that lies in the bar, so it must be there: 栏内 returns null otherwise.
		auto 全部 = 奇迹.获取当前积累提示(*栏内(名称));
		return 全部.empty() ? "" : 全部[0];
	}
	std::vector<敌人*> 友军() { return 在场者<敌人>(tree, 分组::我方召唤单位).列表(); }
};
}

// --- After a fight

TEST_F(MiracleParty, the_bandage_treats_all_who_are_low_or_nobody) {
	auto &战士 = 伤员("warrior_1", 0.2), &游侠 = 伤员("ranger_1", 0.3);
	装上({"乌鸦绷带"});
	struct {
		std::int64_t 金币;
		double 战士, 游侠; // health before the treatment
		std::int64_t 余下;
		double 战士后, 游侠后;
	} 情形[] = {
	    {5, 200, 300, 3, 280, 300}, // exactly 30 % is not low
	    {5, 200, 100, 1, 280, 190},
	    {3, 200, 100, 3, 200, 100}, // not enough gold for both, so nobody is treated
	    {5, 900, 900, 5, 900, 900},
	};
	// The treatment costs 2 coins a head and restores a tenth of what is missing: 200 + 800 / 10 =
	// 280 and 100 + 900 / 10 = 190. In the second case 5 - 2 × 2 = 1 coin is left. In the third, 3
	// coins do not cover the 4 needed.
	for (auto& 这个 : 情形) {
		经济.set_coin(这个.金币);
		战士.设置血量(这个.战士);
		游侠.设置血量(这个.游侠);
		打完一场();
		EXPECT_EQ(经济.coin(), 这个.余下);
		EXPECT_DOUBLE_EQ(战士.血量, 这个.战士后);
		EXPECT_DOUBLE_EQ(游侠.血量, 这个.游侠后);
	}
	EXPECT_EQ(报告["乌鸦绷带"], (次数{.触发 = 2}));

	倒下(战士);
	打完一场();
	EXPECT_EQ(经济.coin(), 5) << "who is down is not treated";
}

TEST_F(MiracleParty, the_candle_warms_whom_the_fight_has_hurt_most) {
	auto &战士 = 伤员("warrior_1", 0.1), &游侠 = 伤员("ranger_1", 0.5);
	装上({"余温烛台"});
	打完一场();
	// 5 % of the missing 900 would be 45, so the limit of 40 applies.
	EXPECT_DOUBLE_EQ(战士.血量, 100 + 40) << "not more at a time";
	EXPECT_DOUBLE_EQ(游侠.血量, 500);
	倒下(战士);
	打完一场();
	EXPECT_DOUBLE_EQ(战士.血量, 1);
	EXPECT_DOUBLE_EQ(游侠.血量, 500 + 25);
	装上({"铁质件", "余温烛台"});
	打完一场();
	// 铁质件 raises the 5 % to 7.5 %. The warrior misses more health, but he is down and passed over.
	EXPECT_DOUBLE_EQ(游侠.血量, 525 + 475 * 0.075);
	EXPECT_EQ(报告["余温烛台"], (次数{.触发 = 3}));
	游侠.设置血量(1000);
	打完一场();
	EXPECT_EQ(报告["余温烛台"], (次数{.触发 = 3}));
}

TEST_F(MiracleParty, the_statue_protects_everybody) {
	auto& 战士 = 放上英雄("warrior_1", 0);
	auto& 倒下的 = *放上英雄("ranger_1", 0).属性节点;
	倒下(倒下的);
	const double 原来 = 战士.属性节点->获取有效防御();
	装上({"苍白石像"});
	EXPECT_DOUBLE_EQ(战士.属性节点->获取有效防御(), 原来 + 2);
	EXPECT_DOUBLE_EQ(倒下的.获取临时防御加成(), 2);
	auto 挨打 = [&](bool 真实) {
		打(战士, 10, [=](Record& 攻击) {
			攻击.set(攻击键::是否真实伤害, 真实);
			// Without this the hero might dodge, and the statue would have nothing to report.
			攻击.set(攻击键::忽略闪避, true);
		});
	};
	// True damage ignores defence, so the statue has not helped and stays silent.
	挨打(true);
	EXPECT_EQ(报告["苍白石像"], 次数());
	挨打(false);
	EXPECT_EQ(报告["苍白石像"], (次数{.触发 = 1}));
	装上({"苍白石像", "金铸件"});
	EXPECT_DOUBLE_EQ(战士.属性节点->获取有效防御(), 原来 + 4);
	装上({});
	EXPECT_DOUBLE_EQ(战士.属性节点->获取有效防御(), 原来);
	EXPECT_DOUBLE_EQ(倒下的.获取临时防御加成(), 0);
}

// --- The worm

TEST_F(MiracleParty, the_worm_heals_less_and_less_and_then_feeds) {
	auto& 战士 = 伤员("warrior_1", 0.5);
	auto& 倒下的 = 伤员("ranger_1", 0.5);
	倒下(倒下的);
	装上({"血脂虫"});
	EXPECT_EQ(提示("血脂虫"), "每12秒恢复：6.00%最大生命（每过1个事件-0.25%）");
	tree.step(11.9);
	EXPECT_DOUBLE_EQ(战士.血量, 500);
	// 11.9 + 12.1 s make two intervals, each worth 6 % of 1000.
	tree.step(12.1);
	EXPECT_DOUBLE_EQ(战士.血量, 500 + 2 * 60);
	EXPECT_DOUBLE_EQ(倒下的.血量, 1);

	进程.当前 = make_resource<EncounterEventResource>();
	进程.当前.edit().事件类型 = EventType::SHOP;
	tree.step(12);
	EXPECT_DOUBLE_EQ(战士.血量, 620) << "it sleeps at stations";
	// Finished shop visits count like fights: 6 % - 4 × 0.25 % = 5 %.
	for (int i = 0; i < 4; i++) 进程.事件完成(*进程.当前);
	进程.当前 = nullptr;
	存档后继续();
	EXPECT_EQ(提示("血脂虫"), "每12秒恢复：5.00%最大生命（每过1个事件-0.25%）");
	EXPECT_EQ(报告["血脂虫"], (次数{.触发 = 2}));

	// 20 × 0.25 % uses up the remaining 5 %. The worm then does nothing until one more event turns
	// it against the party.
	for (int i = 0; i < 20; i++) 打完一场();
	EXPECT_EQ(提示("血脂虫"), "恢复比例已归零（每过1个事件-0.25%）");
	tree.step(24);
	EXPECT_DOUBLE_EQ(战士.血量, 620);
	EXPECT_EQ(报告["血脂虫"], (次数{.触发 = 2}));
	打完一场();
	tree.step(12);
	EXPECT_EQ(提示("血脂虫"), "每12秒流失：-0.25%最大生命（反噬中，每过1个事件再-0.25%）");
	EXPECT_DOUBLE_EQ(战士.血量, 620 - 2.5);
	EXPECT_EQ(报告["血脂虫"], (次数{.触发 = 2, .负面 = 2})) << "when it turns, and when it bites";
	// A bite takes 2.5, which is more than he has, and must stop at 1.
	战士.设置血量(2);
	tree.step(12);
	EXPECT_DOUBLE_EQ(战士.血量, 1) << "whether he dies of it is decided elsewhere";

	// Sets the loss per event alone. The 3 s and 2 % in the text are the effect's own defaults,
	// unlike the 12 s and 6 % of the catalogue's worm.
	auto 馋虫 = tree.define<MiracleItemResource>(
	    {{"奇迹效果列表", Value::List{Value::Dict{{"类", "BloodLipidWormMiracleEffect"}, {"每事件扣除比例", 0.01}}}}});
	奇迹.设置已装备奇迹物槽位(std::array{馋虫});
	EXPECT_EQ(奇迹.获取当前积累提示(*馋虫)[0], "每3秒恢复：2.00%最大生命（每过1个事件-1.00%）");
}

// --- Summons

TEST_F(MiracleParty, a_slime_comes_every_three_seconds_and_all_go_with_the_fight) {
	auto& 英雄 = 放上英雄("warrior_1", 500);
	// Keeps the hero in place, because the summons appear at a distance measured from him.
	英雄.移动节点->移动速度 = 0;
	装上({"史莱姆王冠", "骷髅旗帜"});
	tree.step(4);
	EXPECT_TRUE(友军().empty());
	EXPECT_EQ(提示("史莱姆王冠"), "");
	开战();
	ASSERT_EQ(友军().size(), 2u);
	for (auto 谁 : 友军()) {
		EXPECT_EQ(谁->world_position().x, 500 - 195 - 80);
		EXPECT_EQ(谁->world_position().y, 英雄.world_position().y);
		EXPECT_FALSE(谁->in_group(分组::敌人));
	}
	EXPECT_EQ(提示("史莱姆王冠"), "本场在场：1 只（每 3 秒 1 只，起手 1 秒）");
	tree.step(2.9);
	EXPECT_EQ(友军().size(), 2u);
	tree.step(7.1);
	// One skeleton, and slimes at 0, 3, 6 and 9 s.
	EXPECT_EQ(友军().size(), 1 + 4u);
	EXPECT_GT(友军()[0]->world_position().x, 500);
	EXPECT_EQ(报告["史莱姆王冠"], (次数{.触发 = 4}));
	结束();
	// The summons fade out before they are removed, so they are still listed here.
	tree.step(0.3);
	EXPECT_LT(友军()[0]->tint.a, 0.6);
	tree.step(0.4);
	EXPECT_TRUE(友军().empty());

	开战();
	// A cancelled encounter must clear the summons too, although no end of the fight is reported.
	奇迹.取消当前遭遇();
	tree.step(4);
	开战();
	tree.step(Tree::fixed_step);
	EXPECT_EQ(友军().size(), 2u) << "nobody of the last fight";
}

TEST_F(MiracleParty, what_is_left_until_the_next_slime_goes_with_the_interval) {
	放上英雄("warrior_1", 500);
	装上({"史莱姆王冠"});
	开战();
	tree.step(2);
	// The next slime would come in 1 s. 金铸件 halves this time to 0.5 s, and also all later intervals.
	装上({"史莱姆王冠", "金铸件"});
	tree.step(0.4);
	EXPECT_EQ(友军().size(), 1u);
	tree.step(0.2);
	EXPECT_EQ(友军().size(), 2u);
	// The halved interval is 1.5 s. The second slime came 0.5 s after the change, so the third is
	// due at 2 s: not yet at 1.9, but at 2.1.
	tree.step(1.3);
	EXPECT_EQ(友军().size(), 2u);
	tree.step(0.2);
	EXPECT_EQ(友军().size(), 3u);
	装上({});
	tree.step(3);
	EXPECT_TRUE(友军().empty());
}

TEST_F(MiracleParty, summons_and_enemies_fight_each_other) {
	放上英雄("warrior_1", 0).移动节点->移动速度 = 0;
	装上({"史莱姆王冠", "骷髅旗帜"});
	int 败者 = 0;
	game.敌人被击败.connect(game, [&](Node&, const Record&) { 败者++; });
	开战();
	auto 对手 = tree.resources().load<PackedScene>("objects/character/骷髅")->make<敌人>();
	对手->set_position({600, -0.05});
	对手->set_scale({3, 3});
	Stats& 属性 = *tree.root().add(std::move(对手)).child<Stats>("Stats");
	tree.step(10);
	EXPECT_LT(属性.血量, 属性.最大血量);
	EXPECT_TRUE(std::ranges::any_of(友军(), [](auto 谁) { return 谁->属性节点->血量 < 谁->属性节点->最大血量; }));

	// Summons are built from the same class as enemies. Their death must neither count as a
	// defeated enemy nor bring in gold.
	for (auto 谁 : 友军()) 打(*谁, 1000);
	tree.step(0.2);
	EXPECT_EQ(败者, 0);
	EXPECT_EQ(经济.business_income(), 0);
	EXPECT_EQ(提示("史莱姆王冠").find("本场在场：0 只"), 0u);
}

// --- Potions

TEST_F(MiracleParty, the_furnace_counts_the_seconds_of_all_fights) {
	放上英雄("warrior_1", 0).移动节点->移动速度 = 0;
	auto 药水 = [&] { return tree.root().first<WorldItemBase>(); };
	装上({"便携炼药炉"});
	开战();
	tree.step(100);
	EXPECT_FALSE(药水()) << "all have fallen, and a reward waits for room";
	// A bare node in this group is enough to keep the furnace's clock running.
	tree.root().make_child<Node2D>("敌人").join_group("敌人");
	tree.step(60);
	结束();
	tree.step(60);
	存档后继续();
	开战();
	// 60 s before the break and 29 s now are 89 of 90. The minute between the fights does not
	// count, and the reload keeps the sum.
	tree.step(29);
	EXPECT_FALSE(药水());
	tree.step(1.1);
	ASSERT_TRUE(药水());
	EXPECT_NEAR(药水()->world_position().x, 100, 5);
	EXPECT_TRUE(药水()->获取物品资源());
	EXPECT_EQ(报告["便携炼药炉"], (次数{.触发 = 1}));
	tree.step(44.9);
	装上({"便携炼药炉", "金铸件"}); // this halves the 45 s that are left
	// 22.5 s are left after the change, so the second potion is not due at 22 s but is at 23 s.
	tree.step(22);
	EXPECT_EQ(报告["便携炼药炉"], (次数{.触发 = 1}));
	tree.step(1);
	EXPECT_EQ(报告["便携炼药炉"], (次数{.触发 = 2}));
}

// --- Energy

TEST_F(MiracleParty, the_orb_turns_energy_that_was_spent_into_growth) {
	auto& 战士 = 放上英雄("warrior_1", 0);
	auto &属性 = *战士.属性节点, &倒下的 = *放上英雄("ranger_1", 0).属性节点;
	倒下(倒下的);
	const double 原来 = 属性.最大精力, 游侠原来 = 倒下的.最大精力;
	auto 施法 = [&] {
		// Each cast costs 5.5, of which the orb returns 0.5.
		属性.消耗精力(5.5);
		奇迹.通知主动技能已释放(战士, 5.5);
	};
	装上({"噬魔晶球"});
	EXPECT_EQ(提示("噬魔晶球"), "");
	施法();
	EXPECT_EQ(属性.精力, 原来 - 5);
	施法();
	EXPECT_EQ(属性.最大精力, 原来);
	属性.设置精力(原来);
	// The third cast brings the sum to 16.5: 15 of it become one point of maximum energy for
	// everybody, and 1.5 remain.
	施法();
	EXPECT_EQ(属性.最大精力, 原来 + 1);
	EXPECT_EQ(倒下的.最大精力, 游侠原来 + 1);
	EXPECT_EQ(报告["噬魔晶球"], (次数{.触发 = 4}));
	存档后继续();
	EXPECT_EQ(提示("噬魔晶球"), "已累积释放精力：1.5/15.0，全体最大精力已 +1.0");

	// Selling a spare orb changes nothing. Selling the one in the bar clears the 1.5 collected so
	// far, but the maximum already gained stays.
	const int 备用 = 包.尝试添加物品(目录.获取物品("噬魔晶球")).格号;
	奇迹.通知物品已售出(*包.格子(备用).物品);
	EXPECT_EQ(提示("噬魔晶球"), "已累积释放精力：1.5/15.0，全体最大精力已 +1.0");
	// Sends just the notice and leaves the orb in its place, so its text can still be read.
	奇迹.通知物品已售出(*包.格子(首格).物品);
	EXPECT_EQ(提示("噬魔晶球"), "已累积释放精力：0.0/15.0，全体最大精力已 +1.0");
	EXPECT_EQ(属性.最大精力, 原来 + 1);
}
