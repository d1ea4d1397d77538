#include "code/事件系统/红色品质保底.h"
#include "code/事件系统/难度限制.h"
#include "code/核心/global_data.h"
#include "code/物品/gold_resource.h"
#include "code/物品/item_dic.h"
#include "code/物品/relic_resource.h"
#include "code/站点/chest_event_controller.h"
#include "code/站点/chest_reward_data.h"
#include "code/站点/chest_reward_profile_data.h"
#include "tests/kit.h"
#include "tests/partners.h"

// What chests contain, and how the party receives it.

namespace {
using 字典 = Value::Dict;
using 列表 = Value::List;

struct 试驱动 : Node, 安静进程, 红色品质保底, 难度限制 {
	Id 阶段 = "late", 排除;
	红色品质保底配置 保底;
	Id 获取当前编排阶段标识() const override { return 阶段; }
	void 记录本局实际获得物品(const 物品定义&) override {}
	红色品质保底配置 获取红色品质保底配置(std::optional<事件运行上下文>) override { return 保底; }
	bool 是否难度排除物品(Id 物品标识) const override { return 物品标识 == 排除; }
};

class Chests : public testing::Test {
protected:
	TestTree tree;
	试驱动& 驱动 = tree.root().make_child<试驱动>("Event_system");
	ItemDic& 目录 = tree.add_scene<ItemDic>("ItemDic");
	GlobalData& 经济 = tree.root().make_child<GlobalData>("GlobalData");
	背包& 包 = tree.root().make_child<背包>("背包");
	Chests() { 目录.设置本局出战角色({Id("warrior_1")}); }

	Res<ChestRewardProfileData> 配置(const char* 名称) {
		return tree.resources().load<ChestRewardProfileData>(Id(std::string("objects/event/宝箱奖励/") + 名称));
	}
	// A chest with only these items. Each pair is an item and the category in which it can be drawn.
	Res<ChestRewardProfileData> 造配置(std::initializer_list<std::pair<const char*, const char*>> 物品, 列表 规则,
	                                   字典 其他 = {}) {
		列表 条目;
		for (auto [标识, 类别] : 物品) 条目.push_back(字典{{"物品标识", 标识}, {"所属类别", 类别}});
		其他["基础池"] = 字典{{"自动收录物品字典", false}, {"候选条目", 条目}};
		其他["分类规则"] = 规则;
		return tree.define<ChestRewardProfileData>(其他);
	}
	std::string 名称(const std::vector<Res<ChestRewardData>>& 奖励) const {
		std::string 全部;
		for (auto& 这个 : 奖励) 全部 += 目录.获取物品标识(*这个->物品资源).str() + std::to_string(这个->数量) + " ";
		return 全部;
	}
	ChestEventController& 开箱(Res<ChestRewardProfileData> 奖励配置, bool 只选一项, std::int64_t 种子 = 5) {
		auto& 控制器 = tree.root().make_child<ChestEventController>("箱");
		控制器.配置宝箱(奖励配置, 事件运行上下文{.event_seed = 种子}, 只选一项);
		return 控制器;
	}
};
}

// --- Rules for the data

// The test of all chests is split into parts that run in parallel.
class AllChests : public Chests, public testing::WithParamInterface<std::size_t> {
public:
	static constexpr std::size_t 份数 = 8;
};
INSTANTIATE_TEST_SUITE_P(Data, AllChests, testing::Range(std::size_t(0), AllChests::份数));

TEST_P(AllChests, no_seed_leaves_a_reward_empty) {
	auto 全部 = tree.resources().paths_in("objects/event/宝箱奖励");
	ASSERT_GT(全部.size(), 份数);
	for (std::size_t 第几个 = GetParam(); 第几个 < 全部.size(); 第几个 += 份数) {
		auto 奖励配置 = tree.resources().load<ChestRewardProfileData>(全部[第几个]);
		for (int 种子 = 0; 种子 < 1000; 种子++) {
			auto 奖励 = 奖励配置->生成奖励(目录, 种子);
			ASSERT_EQ(int(奖励.size()), 奖励配置->奖励数量) << 全部[第几个].text() << " " << 种子;
			std::set<const 物品定义*> 不同;
			for (auto& 这个 : 奖励) 不同.insert(这个->物品资源.get());
			ASSERT_EQ(不同.size(), 奖励.size()) << 名称(奖励);
		}
	}
}

// --- Random rewards

TEST_F(Chests, draw_the_kind_the_rarity_and_the_thing) {
	auto 箱子 = 造配置({{"木剑", "武器"}, {"铁制小刀", "武器"}, {"铁剑", "武器"}, {"小血瓶", "消耗品"}},
	                   {字典{{"奖励大类", "武器"}, {"大类权重", 3}, {"品质权重", 字典{{"白色", 2}, {"绿色", 1}}}},
	                    字典{{"奖励大类", "消耗品"}, {"最小数量", 3}, {"最大数量", 2}},
	                    字典{{"奖励大类", "圣遗物"}, {"大类权重", 100}}},
	                   {{"奖励数量", 1}});
	auto 份额 = [&](int 刷新次数) {
		constexpr int 次数 = 8000;
		std::map<std::string, double> 各份;
		for (int 种子 = 0; 种子 < 次数; 种子++) 各份[名称(箱子->生成奖励(目录, 种子, 刷新次数))] += 1.0 / 次数;
		return 各份;
	};
	auto 起初 = 份额(0);
	EXPECT_NEAR(起初["木剑1 "], 0.25, 0.02);
	EXPECT_NEAR(起初["铁制小刀1 "], 0.25, 0.02);
	EXPECT_NEAR(起初["铁剑1 "], 0.25, 0.02) << "as likely as both plain ones together are twice";
	EXPECT_NEAR(起初["小血瓶3 "], 0.25, 0.02);
	EXPECT_NEAR(份额(20)["铁剑1 "], 0.75 * 3 / 5, 0.02) << "three times as likely as before";

	EXPECT_EQ(名称(箱子->生成奖励(目录, 7)), 名称(箱子->生成奖励(目录, 7)));
	std::set<std::string> 各次;
	for (int i = 0; i < 30; i++) 各次.insert(名称(箱子->生成奖励(目录, -1)));
	EXPECT_GT(各次.size(), 1u) << "without a seed it is new each time";
}

TEST_F(Chests, hold_one_relic_or_miracle_item_at_most) {
	const 列表 规则 = {字典{{"奖励大类", "圣遗物"}, {"大类权重", 100}}, 字典{{"奖励大类", "奇迹物"}, {"大类权重", 100}},
	                   字典{{"奖励大类", "武器"}}};
	for (bool 允许多个 : {false, true}) {
		auto 箱子 = 造配置({{"沸血指环", "圣遗物"}, {"破洞的沙漏", "圣遗物"}, {"存钱罐", "奇迹物"}, {"木剑", "武器"}},
		                   规则, {{"允许多个圣遗物或奇迹物", 允许多个}, {"奖励数量", 6}});
		EXPECT_EQ(箱子->生成奖励(目录, 1).size(), 允许多个 ? 4u : 2u) << "fewer than wanted, since no more is left";
	}
}

TEST_F(Chests, have_what_the_party_and_the_difficulty_allow) {
	auto 有 = [&](const ChestPoolData& 池, const char* 标识) {
		return std::ranges::count(池.获取有效条目(目录), Id(std::string(标识)), &宝箱候选::标识);
	};
	auto 全部 = tree.resources().load<ChestPoolData>("objects/event/宝箱池");
	for (auto [标识, 几个] :
	     {std::pair("木剑", 1), {"魔法锻砂", 1}, {"弓1", 0}, {"奇迹晶石", 0}, {"史莱姆王冠", 0}, {"猎魂长弓", 0}})
		EXPECT_EQ(有(*全部, 标识), 几个) << 标识;

	// When the ranger is in the party, even a chest with its own list offers items for her.
	目录.设置本局出战角色({Id("ranger_1")});
	auto 箱子 = 造配置({{"木剑", "武器"}}, {字典{{"奖励大类", "武器"}}}, {{"奖励数量", 6}});
	EXPECT_EQ(有(*箱子->基础池, "猎魂长弓"), 1);
	EXPECT_EQ(有(*箱子->基础池, "木制弓"), 0) << "not at this stage";
	EXPECT_EQ(箱子->生成奖励(目录, 1).size(), 4u);
	驱动.排除 = "猎魂长弓";
	EXPECT_EQ(箱子->生成奖励(目录, 1).size(), 3u);
}

TEST_F(Chests, a_red_thing_comes_for_sure_or_not_at_all) {
	auto 红色 = [&](double 概率) {
		int 数量 = 0;
		for (int 种子 = 0; 种子 < 200; 种子++)
			for (auto& 奖励 :
			     配置("石质祭坛_圣遗物_后期")->生成奖励(目录, 种子, 0, 宝箱红色保底{奖励类别::圣遗物, 概率}))
				数量 += 奖励->物品资源->稀有度等级 == 稀有度::红色;
		return 数量;
	};
	EXPECT_EQ(红色(1), 200);
	EXPECT_EQ(红色(0), 0);

	LogCapture log;
	EXPECT_EQ(配置("石质祭坛_圣遗物_前期")->生成奖励(目录, 1, 0, 宝箱红色保底{奖励类别::圣遗物, 1}).size(), 3u);
	EXPECT_TRUE(log.has(LogLevel::Warning, "宝箱红色保底已启用，但"));
}

// --- Receiving the rewards

TEST_F(Chests, pay_gold_and_fill_the_backpack) {
	auto& 箱 = 开箱(造配置({{"金币", "金币"}, {"小血瓶", "消耗品"}, {"木剑", "武器"}},
	                       {字典{{"奖励大类", "金币"}, {"大类权重", 10000}, {"最小数量", 12}, {"最大数量", 12}},
	                        字典{{"奖励大类", "消耗品"}, {"大类权重", 100}, {"最小数量", 2}, {"最大数量", 2}},
	                        字典{{"奖励大类", "武器"}, {"大类权重", 0.01}}}),
	                false);
	auto 奖励 = 箱.获取奖励列表();
	ASSERT_EQ(名称(奖励), "金币12 小血瓶2 木剑1 ");
	EXPECT_TRUE(箱.尝试领取奖励(奖励[0]));
	EXPECT_EQ(经济.coin(), 12);
	EXPECT_EQ(箱.尝试领取奖励(奖励[0]).reason, Id("reward_already_resolved"));
	EXPECT_EQ(箱.放弃奖励(make_resource<ChestRewardData>(奖励[1]->物品资源)).reason, Id("unknown_reward"));

	装满(包);
	EXPECT_FALSE(箱.尝试领取奖励(奖励[1]));
	包.放入格子(3, {});
	EXPECT_TRUE(箱.尝试领取奖励(奖励[1])) << "it has waited";
	EXPECT_EQ(包.格子(3).数量, 2);
	EXPECT_FALSE(箱.是否全部处理());
	EXPECT_TRUE(箱.放弃奖励(奖励[2]));
	EXPECT_TRUE(箱.是否全部处理());
}

TEST_F(Chests, of_three_one_is_taken) {
	auto& 箱 = 开箱(配置("石质祭坛_奇迹物_前期"), true);
	auto 奖励 = 箱.获取奖励列表();
	EXPECT_EQ(箱.放弃奖励(奖励[0]).reason, Id("single_choice_required"));
	EXPECT_TRUE(箱.尝试领取奖励(奖励[1]));
	EXPECT_EQ(箱.尝试领取奖励(奖励[2]).reason, Id("reward_already_resolved"));
	EXPECT_TRUE(箱.是否全部处理());
}

TEST_F(Chests, draw_again_with_the_next_seed) {
	auto 箱子 = 配置("银箱子_中期"), 祭坛 = 配置("石质祭坛_圣遗物_中后期");
	auto& 箱 = 开箱(箱子, true);
	auto 旧的 = 箱.获取奖励列表();
	EXPECT_EQ(名称(旧的), 名称(箱子->生成奖励(目录, 5)));
	EXPECT_EQ(名称(箱.重新生成奖励()), 名称(箱子->生成奖励(目录, 5 + 7919)));
	EXPECT_EQ(箱.尝试领取奖励(旧的[0]).reason, Id("unknown_reward"));
	EXPECT_EQ(名称(箱.重新生成奖励()), 名称(箱子->生成奖励(目录, 5 + 2 * 7919)));
	auto 之前 = 箱.获取奖励列表();
	目录.free_now();
	EXPECT_TRUE(箱.重新生成奖励().empty());
	EXPECT_EQ(箱.获取奖励列表(), 之前) << "they can still be taken";
}

TEST_F(Chests, altars_become_better_and_see_to_a_red_thing) {
	auto 祭坛 = 配置("石质祭坛_圣遗物_后期");
	驱动.保底.probability = 1;
	for (auto [只选一项, 缺少, 有保底] : {std::tuple(true, true, true), {true, false, false}, {false, true, false}}) {
		驱动.保底.missing_relic = 缺少;
		auto 保底 = 有保底 ? std::optional(宝箱红色保底{奖励类别::圣遗物, 1}) : std::nullopt;
		auto& 箱 = 开箱(祭坛, 只选一项);
		EXPECT_EQ(名称(箱.获取奖励列表()), 名称(祭坛->生成奖励(目录, 5, 0, 保底)));
		EXPECT_EQ(名称(箱.重新生成奖励()), 名称(祭坛->生成奖励(目录, 5 + 7919, 1, 保底)));
	}
}
