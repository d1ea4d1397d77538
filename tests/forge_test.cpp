/*
 * Tests the forge's rules without its panel: which items an input can become, what they cost, and
 * how a choice is settled. An attempt to forge or synthesize leaves a pending choice in the
 * controller, which blocks further attempts until it is confirmed, given up or cleared.
 * Confirming, giving up and smelting go through the 熔炉结算者, whose part 试炉台 plays here: it notes the
 * call and can refuse it. Most rules are written as tables of inputs and expected outcomes, and
 * seeds make the random parts repeatable. The last tests place the forge in a run.
 */
#include "code/audio/sound_manager.h"
#include "code/事件系统/magic_forge_event_resource.h"
#include "code/熔炉/magic_forge_controller.h"
#include "code/熔炉/magic_forge_stage_profile_data.h"
#include "code/物品/relic_resource.h"
#include "code/站点/站点根节点.h"
#include "tests/miracles.h"

namespace {
// Contains the items that lie in the forge, and records the forge's calls.
struct 试炉台 : Node, 熔炉结算者 {
	// Runs in the middle of a settlement, so a test can call the forge back from there.
	std::function<void()> 结算时;
	bool 肯 = true;
	std::string 经过;

	操作结果 交付候选(const 待选结算&, const 待选结算::候选& 选中) override {
		return 记下(选中.物品->title + std::to_string(选中.费用));
	}
	操作结果 支付放弃(const 待选结算& 待选) override { return 记下("弃" + std::to_string(待选.放弃费用)); }
	操作结果 交付熔炼(int 锻砂) override { return 记下("熔" + std::to_string(锻砂)); }
	// Notes the call before it answers, so refused settlements are recorded too. A confirmation
	// reads as title and price, giving up as "弃3", smelting as "熔4".
	操作结果 记下(const std::string& 什么) {
		if (结算时) 结算时();
		经过 += 什么;
		return 肯 ? 操作结果() : 失败("full", "放不下");
	}
	// Empties the record, so the next check sees just the calls made since this one.
	std::string 取经过() { return std::exchange(经过, {}); }
};

class Forge : public 奇迹战场 {
protected:
	主角色& 战士 = 放上英雄("warrior_1", 0);
	MagicForgeController& 熔炉 = tree.root().make_child<MagicForgeController>("熔炉");
	试炉台& 炉台 = tree.root().make_child<试炉台>("炉台");

	Forge() {
		tree.root().make_child<SoundManager>("SoundManager");
		熔炉.设置结算者(炉台);
		布置("魔法熔炉_后期");
	}

	// Configuring again replaces stage and seed on the same controller, so one test can go through
	// many of them.
	void 布置(const std::string& 阶段, std::int64_t 种子 = 1) {
		事件运行上下文 上下文;
		上下文.event_seed = 种子;
		熔炉.配置阶段(tree.resources().load<MagicForgeStageProfileData>(Id("objects/熔炉/阶段/" + 阶段)), 上下文);
	}
	Res<RelicResource> 圣遗物(Id 名称, int 等级 = 1, Id 重铸 = {}) {
		auto 新的 = 目录.获取物品(名称).as<RelicResource>()->创建独立实例();
		新的.edit().设置当前等级(等级);
		// The identifier must be accepted by the relic, or the rows built on it would test
		// something else.
		EXPECT_TRUE(新的.edit().设置当前重铸标识(重铸));
		return 新的;
	}
	熔炉投入 投入(Id 装备, Id 材料, int 锻砂, 合成分类 分类 = 合成分类::头盔) {
		return {目录.获取物品(装备).as<EquipmentResource>(), 目录.获取物品(材料), 锻砂, 分类};
	}
	// The items to choose from, or the reason why there are none.
	struct 结局 {
		std::string 文本; // "红色 20 弃4": rarity and price of the first item, and the price of taking none
		std::set<std::string> 候选;
		bool operator==(const 结局&) const = default;
		friend std::ostream& operator<<(std::ostream& 流, const 结局& 这个) {
			流 << 这个.文本;
			for (auto& 名称 : 这个.候选) 流 << " " << 名称;
			return 流;
		}
	};
	结局 取结局(const 操作结果& 答) {
		if (!答) return {答.message};
		结局 这个;
		// A copy, taken before the choice is cleared. Without clearing it, the next attempt would
		// be refused as unsettled.
		const auto 待选 = *熔炉.获取待选结算();
		熔炉.清除待选结算();
		auto& 首个 = 待选.候选列表.front();
		这个.文本 = enum_names(稀有度())[std::size_t(首个.物品->稀有度等级)].name.str() + " " +
		            std::to_string(首个.费用) + " 弃" + std::to_string(待选.放弃费用);
		for (auto& 候选 : 待选.候选列表) 这个.候选.insert(候选.物品->title);
		return 这个;
	}
};
}

TEST_F(Forge, equipment_becomes_better_for_sand_and_materials) {
	struct 例子 {
		Id 装备, 材料;
		int 锻砂;
		结局 应得;
	};
	// For equipment, giving up costs a fifth of the price, rounded up: 4 gives 1, 9 gives 2 and 22
	// gives 5. For 木剑, 3 portions are too few, 4 to 22 are accepted and 23 are too many.
	for (auto& 例 : std::vector<例子>{
	         {"", "", 4, {"请先放入一件装备"}},
	         {"木剑", "", 3, {"当前锻砂不足以锻造更高品质装备"}},
	         {"木剑", "", 4, {"绿色 4 弃1", {"铁剑", "铁斧", "长枪"}}},
	         {"木剑", "", 23, {"放入的魔法锻砂超过本阶段上限"}},
	         // The result is blue, because there is no green shield. It can't be a quiver, because only the ranger uses
	         // quivers.
	         {"小木盾", "", 22, {"蓝色 9 弃2", {"骑士圆盾"}}},
	         {"北国士兵剑", "", 22, {"金色 22 弃5", {"疾风之剑", "浴火法剑"}}},
	         {"浴火法剑", "", 4, {"金色和红色装备不能进行普通锻造"}},
	         {"木剑", "破损骨片", 20, {"该特殊材料锻造条件不符"}},
	         {"北国士兵剑", "远古宝石", 99, {"远古宝石仅支持用金色装备锻造红色上位装备"}},
	         {"浴火法剑", "远古宝石", 19, {"魔法锻砂不足，需要20份"}},
	         {"浴火法剑", "远古宝石", 20, {"红色 20 弃4", {"紫荆长剑", "神圣大剑"}}},
	         {"蓝宝剑", "紫荆碎片", 99, {"紫荆碎片仅支持用紫色或金色装备锻造"}},
	         {"维京战盔", "紫荆碎片", 20, {"红色 20 弃4", {"紫荆头盔"}}},
	         {"狂战士战斧", "紫荆碎片", 10, {"红色 10 弃2", {"紫荆战斧"}}},
	         {"骑士圆盾", "紫荆碎片", 20, {"紫荆碎片仅支持用紫色或金色装备锻造"}},
	     }) {
		SCOPED_TRACE(testing::Message() << 例.装备.text() << " " << 例.材料.text() << " " << 例.锻砂);
		const auto 放入 = 投入(例.装备, 例.材料, 例.锻砂);
		// The check made beforehand must agree with the real attempt. A row without candidates
		// expects a refusal.
		EXPECT_EQ(熔炉.可锻造(放入), !例.应得.候选.empty());
		EXPECT_EQ(取结局(熔炉.尝试锻造(放入)), 例.应得);
	}
}

TEST_F(Forge, sand_alone_or_with_a_material_becomes_equipment_of_one_kind) {
	struct 例子 {
		Id 材料;
		int 锻砂;
		合成分类 分类;
		结局 应得;
	};
	using enum 合成分类;
	// Sand alone buys the best rarity it can pay for: 53 portions give purple for 32, because gold
	// costs 54. More than 54 is refused at this stage, while a special material lifts that limit,
	// as the row with 99 shows.
	for (auto& 例 : std::vector<例子>{
	         {"", 1, 头盔, {"魔法锻砂不足以合成装备"}},
	         {"", 5, 头盔, {"白色 2 弃1", {"皮革头盔", "破损皮帽", "破损风兜"}}},
	         {"", 53, 护甲, {"紫色 32 弃7", {"北国士兵甲", "维京战甲"}}},
	         {"", 54, 头盔, {"金色 54 弃11", {"玄铁头盔", "重装战盔"}}},
	         {"", 55, 头盔, {"放入的魔法锻砂超过本阶段上限"}},
	         {"破损骨片", 50, 头盔, {"破损骨片没有对应的合成配方"}},
	         {"断裂剑尖", 17, 近战武器, {"魔法锻砂不足，需要18份"}},
	         {"断裂剑尖", 18, 近战武器, {"紫色 18 弃4", {"北国士兵剑", "卫兵长剑", "维京战斧"}}},
	         {"断裂剑尖", 18, 护甲, {"当前分类没有对应的系列合成结果"}},
	         {"紫荆碎片", 99, 近战武器, {"红色 45 弃9", {"紫荆长剑", "紫荆战斧"}}},
	     }) {
		SCOPED_TRACE(testing::Message() << 例.材料.text() << " " << 例.锻砂);
		const auto 放入 = 投入("", 例.材料, 例.锻砂, 例.分类);
		EXPECT_EQ(熔炉.可合成(放入), !例.应得.候选.empty());
		EXPECT_EQ(取结局(熔炉.尝试合成(放入)), 例.应得);
	}
	for (auto 阶段 : {"魔法熔炉_前期", "魔法熔炉_中期", "魔法熔炉_后期", "魔法熔炉_终期"}) {
		布置(阶段);
		EXPECT_EQ(取结局(熔炉.尝试合成(投入("", "发亮鳞片", 8, 头盔))).候选, std::set<std::string>{"轻银护盔"}) << 阶段;
	}
	布置("魔法熔炉_中期"); // this stage has no recipe for 裂纹龙鳞 yet
	EXPECT_EQ(熔炉.尝试合成(投入("", "裂纹龙鳞", 99)).message, "裂纹龙鳞没有对应的合成配方");
}

TEST_F(Forge, what_it_shows_before_is_what_it_asks_for) {
	// The limit depends on what lies in the forge. With a special material it is 99, even for 木剑
	// and 远古宝石, which can't be forged together.
	for (auto [装备, 材料, 上限] : std::vector<std::tuple<Id, Id, int>>{
	         {"木剑", "", 22}, {"浴火法剑", "", 4}, {"", "", 54}, {"木剑", "远古宝石", 99}, {"", "断裂剑尖", 99}})
		EXPECT_EQ(熔炉.获取有效栏内锻砂上限(投入(装备, 材料, 0)), 上限) << 装备.text() << 材料.text();
	auto 最低费用 = [this](Id 装备) { return 熔炉.获取锻造最低费用(*投入(装备, "", 0).装备); };
	EXPECT_EQ(最低费用("木剑"), 4);
	EXPECT_EQ(最低费用("小木盾"), 9);
	// No value means that ordinary forging can't improve the piece, whatever the amount of sand.
	EXPECT_EQ(最低费用("骑士圆盾"), std::nullopt);
	EXPECT_EQ(最低费用("浴火法剑"), std::nullopt);

	// An early forge takes only 4 portions of sand for 木剑, and can't improve 小木盾 at all.
	auto 前期 = make_resource<MagicForgeStageProfileData>();
	// Nothing but the identifier is set; the rest of the profile keeps its defaults.
	前期.edit().配置标识 = "magic_forge_early";
	熔炉.配置阶段(前期, {});
	EXPECT_EQ(熔炉.获取有效栏内锻砂上限(投入("木剑", "", 0)), 4);
	EXPECT_EQ(熔炉.获取有效栏内锻砂上限(投入("铁剑", "", 0)), 22);
	EXPECT_EQ(最低费用("小木盾"), std::nullopt);
	EXPECT_FALSE(熔炉.尝试锻造(投入("小木盾", "", 4)));
}

TEST_F(Forge, now_and_then_it_makes_something_much_better) {
	std::map<稀有度, int> 次数;
	for (int 种子 = 0; 种子 < 300; 种子++) {
		// A new seed for each round, or the same draw would be counted 300 times.
		布置("魔法熔炉_中期", 种子);
		ASSERT_TRUE(熔炉.尝试锻造(投入("木剑", "", 22)));
		auto 待选 = *熔炉.获取待选结算();
		熔炉.清除待选结算();
		ASSERT_EQ(待选.候选列表.size(), 3u);
		// The first candidate keeps the ordinary rarity. Luck can raise just the other two.
		EXPECT_EQ(待选.候选列表[0].费用, 4);
		std::set<const 物品定义*> 各件;
		int 最高费用 = 0;
		for (auto& [物品, 费用] : 待选.候选列表) {
			各件.insert(物品.get());
			次数[物品->稀有度等级]++;
			// A rarity missing from this map yields a price of 0, so an unexpected white or golden
			// item fails here.
			EXPECT_EQ(费用, (std::map<稀有度, int>{
			                    {稀有度::绿色, 4}, {稀有度::蓝色, 9}, {稀有度::紫色, 17}})[物品->稀有度等级]);
			最高费用 = std::max(最高费用, 费用);
		}
		EXPECT_EQ(各件.size(), 3u);
		// The fee follows the dearest candidate: a purple one for 17 makes it 4, a fifth rounded
		// up.
		EXPECT_EQ(待选.放弃费用, 最高费用 == 4 ? 1 : 最高费用 == 9 ? 2 : 4);
	}
	// In each of the 300 choices, two of the three items can have a better rarity. About 15 of these 600 are blue.
	EXPECT_NEAR(次数[稀有度::蓝色], 15, 10);
	EXPECT_NEAR(次数[稀有度::紫色], 6, 6);
	// The tolerance above would accept no purple item at all, so this asks for at least one.
	EXPECT_GT(次数[稀有度::紫色], 0);
}

TEST_F(Forge, bows_are_made_for_a_ranger_whatever_the_stage) {
	EXPECT_EQ(熔炉.尝试锻造(投入("木制弓", "", 22)).message, "当前锻砂不足以锻造更高品质装备");
	放上英雄("ranger_1", -50);
	// The catalogue has to take notice of the new hero. Before that, no bow is on offer, and 22
	// portions of sand don't help.
	目录.重置本局();
	EXPECT_EQ(取结局(熔炉.尝试锻造(投入("木制弓", "", 4))), (结局{"绿色 4 弃1", {"猎人长弓"}}));
	EXPECT_EQ(取结局(熔炉.尝试锻造(投入("曜日长弓", "远古宝石", 20))), (结局{"红色 20 弃4", {"猎魂长弓"}}));
	EXPECT_EQ(取结局(熔炉.尝试锻造(投入("曜日长弓", "紫荆碎片", 10))), (结局{"红色 10 弃2", {"猎魂长弓"}}));
}

// --- Relics

TEST_F(Forge, relics_are_upgraded_reforged_and_merged) {
	struct 例子 {
		Res<RelicResource> 圣遗物;
		Res<物品定义> 材料;
		int 锻砂;
		const char* 应得;
		int 等级 = 0;
	};
	const auto 荆棘 = 圣遗物("锈蚀荆棘"), 满级荆棘 = 圣遗物("锈蚀荆棘", 2, "thorn_heavy");
	auto 无重铸 = 圣遗物("锈蚀荆棘", 2);
	无重铸.edit().重铸选项列表.clear();
	// A row whose 等级 is 0 expects a refusal. Merging adds the levels, so 1 + 1 = 2 is allowed,
	// while 1 + 2 = 3 exceeds the limit of 2.
	for (auto& 例 : std::vector<例子>{
	         {荆棘, {}, 1, "魔法锻砂不足，需要2份"},
	         {荆棘, {}, 4, "白色 2 弃0", 2},
	         {荆棘, 目录.获取物品("远古宝石"), 50, "圣遗物升级或重铸不能使用特殊材料"},
	         {满级荆棘, {}, 3, "魔法锻砂不足，重铸需要4份"},
	         {满级荆棘, {}, 4, "白色 4 弃3", 2},
	         {无重铸, {}, 9, "该圣遗物尚未满级或没有重铸选项"},
	         {荆棘, 圣遗物("锈蚀荆棘"), 0, "白色 0 弃0", 2},
	         {荆棘, 圣遗物("学徒徽记"), 0, "两件圣遗物不是同一种，无法合并"},
	         {荆棘, 满级荆棘, 0, "合并后的3级超过该圣遗物的等级上限2"},
	     }) {
		SCOPED_TRACE(例.应得);
		const 熔炉投入 放入{例.圣遗物, 例.材料, 例.锻砂};
		EXPECT_EQ(熔炉.可锻造(放入), 例.等级 > 0);
		auto 答 = 熔炉.尝试锻造(放入);
		// Fetched before 取结局 clears the choice.
		auto 候选 = 熔炉.获取待选候选();
		EXPECT_EQ(取结局(答).文本, 例.应得);
		if (!例.等级) continue;
		// The offer is a separate relic. The one put in keeps its level and its reforge, as the
		// checks after the loop confirm.
		EXPECT_NE(候选[0], 例.圣遗物);
		EXPECT_EQ(候选[0].as<RelicResource>()->获取当前等级(), 例.等级);
		EXPECT_GE(熔炉.获取有效栏内锻砂上限(放入), 例.锻砂);
	}
	EXPECT_EQ(荆棘->获取当前等级(), 1);
	EXPECT_EQ(满级荆棘->获取当前重铸标识(), Id("thorn_heavy"));
}

TEST_F(Forge, a_reforge_offers_one_or_two_different_ones) {
	const auto 荆棘 = 圣遗物("锈蚀荆棘", 2);
	int 两项 = 0;
	for (int 种子 = 0; 种子 < 200; 种子++) {
		布置("魔法熔炉_中期", 种子);
		ASSERT_TRUE(熔炉.尝试锻造({荆棘, {}, 4}));
		EXPECT_TRUE(熔炉.候选用简述());
		EXPECT_FALSE(熔炉.候选可刷新());
		std::set<Id> 重铸;
		for (auto& 候选 : 熔炉.获取待选候选()) 重铸.insert(候选.as<RelicResource>()->获取当前重铸标识());
		// A set drops duplicates, so equal sizes mean that no reforge is offered twice.
		EXPECT_EQ(重铸.size(), 熔炉.获取待选候选().size());
		EXPECT_FALSE(重铸.contains(Id()));
		两项 += 重铸.size() == 2;
		熔炉.清除待选结算();
	}
	// Two different reforges come up in about three of ten choices.
	EXPECT_NEAR(两项, 60, 20);
}

// --- The choice

TEST_F(Forge, a_choice_stays_open_until_it_is_settled) {
	ASSERT_TRUE(熔炉.尝试合成(投入("", "", 15)));
	EXPECT_EQ(tree.heard("SFX_FORGE_SYNTH_OUTPUT"), 1);
	EXPECT_EQ(熔炉.尝试锻造(投入("木剑", "", 4)).message, "上一项熔炉操作尚未结算");
	const auto 旧候选 = 熔炉.获取待选候选();
	// A refresh draws at random and may bring the same items again, hence up to 20 attempts.
	for (int 次 = 0; 熔炉.获取待选候选() == 旧候选 && 次 < 20; 次++) EXPECT_TRUE(熔炉.尝试刷新候选());
	const auto 候选 = 熔炉.获取待选候选();
	EXPECT_NE(候选, 旧候选);
	EXPECT_EQ(熔炉.尝试确认候选(nullptr).message, "候选物品已经失效");

	炉台.肯 = false;
	炉台.结算时 = [&] { // requests from within the settlement are refused
		熔炉.清除待选结算();
		EXPECT_EQ(熔炉.尝试确认候选(候选[0]).reason, Id("busy"));
		EXPECT_EQ(熔炉.尝试刷新候选().reason, Id("busy"));
	};
	// Both settlements reach the bench and are refused. The choice stays as it was, despite the
	// call to clear it from within, and can be confirmed later.
	EXPECT_EQ(熔炉.尝试确认候选(候选[1]).message, "放不下");
	EXPECT_EQ(熔炉.尝试放弃候选().message, "放不下");
	EXPECT_EQ(炉台.取经过(), 候选[1]->title + "15弃3");
	炉台.肯 = true;
	EXPECT_EQ(熔炉.获取待选候选(), 候选);
	EXPECT_TRUE(熔炉.尝试确认候选(候选[0]));
	EXPECT_EQ(熔炉.尝试确认候选(候选[0]).message, "候选物品已经失效");
	EXPECT_EQ(熔炉.尝试放弃候选().message, "当前没有可放弃的候选");
	EXPECT_EQ(熔炉.尝试刷新候选().message, "当前候选不可刷新");
	EXPECT_EQ(炉台.取经过(), 候选[0]->title + "15");

	ASSERT_TRUE(熔炉.尝试合成(投入("", "", 15)));
	炉台.free_now(); // as if the forge's panel had been freed
	// The forge notices that its settler is gone and refuses with a reason of its own. 炉台 must not
	// be used from here on.
	EXPECT_EQ(熔炉.尝试放弃候选().reason, Id("callback"));
}

TEST_F(Forge, a_choice_is_only_refreshed_if_something_else_can_come) {
	struct 例子 {
		熔炉投入 放入;
		bool 有别的;
	};
	// With 54 portions both golden helmets are already on offer, so nothing else can come. With 15
	// there is more to draw from.
	for (auto& [放入, 有别的] : std::vector<例子>{
	         {投入("", "", 15), true},
	         {投入("", "", 54), false},
	         {投入("木剑", "", 8), false}, // all green swords are on offer already
	         {投入("木剑", "", 9), true},  // a blue one could come
	         {投入("浴火法剑", "远古宝石", 20), false},
	     }) {
		ASSERT_TRUE(放入.装备 ? 熔炉.尝试锻造(放入) : 熔炉.尝试合成(放入));
		const auto 候选 = 熔炉.获取待选候选();
		EXPECT_EQ(熔炉.尝试刷新候选().message, 有别的 ? "" : "暂时没有可刷新的候选") << 放入.锻砂;
		// A refused refresh leaves the offer untouched.
		if (!有别的) EXPECT_EQ(熔炉.获取待选候选(), 候选) << 放入.锻砂;
		熔炉.清除待选结算();
	}
}

TEST_F(Forge, giving_up_never_costs_more_than_lies_there) {
	// This recipe sets no price and no sand is put in. The fee, otherwise at least 1 for
	// equipment, must then be 0.
	auto 白送 = make_resource<MagicForgeSeriesRecipeData>();
	白送.edit().特殊材料物品标识 = "断裂剑尖";
	白送.edit().产出装备标识列表 = {"木剑"};
	auto 阶段 = make_resource<MagicForgeStageProfileData>();
	阶段.edit().系列合成配方列表 = {白送};
	熔炉.配置阶段(阶段, {});
	ASSERT_TRUE(熔炉.尝试合成(投入("", "断裂剑尖", 0, 合成分类::近战武器)));
	EXPECT_TRUE(熔炉.尝试放弃候选());
	EXPECT_EQ(炉台.取经过(), "弃0");
}

// --- Smelting

TEST_F(Forge, things_melt_into_about_as_much_sand_as_they_are_worth) {
	auto 物品 = [this](std::initializer_list<Id> 名称) {
		std::vector<Res<物品定义>> 列表;
		for (Id 名 : 名称) 列表.push_back(目录.获取物品(名));
		return 列表;
	};
	EXPECT_EQ(熔炉.尝试熔炼({}).message, "请先放入可熔炼物品");
	EXPECT_EQ(熔炉.尝试熔炼(物品({"木剑", "木剑", "木剑", "木剑", "木剑"})).message, "熔炼栏最多放入4件物品");
	EXPECT_EQ(熔炉.尝试熔炼(物品({"木剑", "魔法锻砂"})).message, "魔法锻砂不能进行魔法熔炼");
	// None of the refused attempts has reached the bench.
	EXPECT_EQ(炉台.取经过(), "");
	EXPECT_EQ(熔炉.尝试熔炼(物品({"旧营旗"})).锻砂, 4); // miracle items melt into sand according to their rarity
	EXPECT_EQ(炉台.取经过(), "熔4");
	EXPECT_EQ(tree.heard("SFX_FORGE_SMELT_OUTPUT"), 1);

	const auto 两件 = 物品({"疾风之剑", "生锈铁片"});
	// The lowest, expected and highest yield for both items together. The 300 meltings below stay
	// within 6 and 17 and average about 11.
	EXPECT_EQ(熔炉.获取熔炼预估(两件), (锻砂价值范围{6, 11, 17}));
	double 总和 = 0;
	for (int 次 = 0; 次 < 300; 次++) {
		const int 锻砂 = 熔炉.尝试熔炼(两件).锻砂;
		EXPECT_GE(锻砂, 6);
		EXPECT_LE(锻砂, 17);
		总和 += 锻砂;
	}
	EXPECT_NEAR(总和 / 300, 11, 0.5);
}

TEST_F(Forge, the_data_name_things_that_exist) {
	for (Id 路径 : tree.resources().paths_in("objects/熔炉/配方")) {
		auto 配方 = tree.resources().load<MagicForgeSeriesRecipeData>(路径);
		// A misspelt identifier in a recipe would otherwise show up only when someone uses that
		// recipe.
		EXPECT_TRUE(目录.获取物品(配方->特殊材料物品标识)) << 路径.text();
		for (Id 标识 : 配方->产出装备标识列表) EXPECT_TRUE(目录.获取物品(标识).as<EquipmentResource>()) << 标识.text();
	}
}

// --- During a run

TEST_F(Forge, the_party_stops_there_and_the_event_decides_what_comes_of_it) {
	auto 事件 = tree.resources().load<MagicForgeEventResource>("objects/event/事件资源/魔法熔炉/魔法熔炉事件_后期");
	事件运行上下文 上下文;
	上下文.event_seed = 77;
	auto& 根 = tree.root().add(事件->创建站点(战士, 上下文));
	// A little way ahead, so that the warrior walks up to it and stops.
	根.set_position({战士.position().x + 150, 0});
	auto& 站点 = dynamic_cast<MagicForgeController&>(*根.获取控制器());
	int 打开 = 0;
	// Counts a request only if it names the warrior who arrived.
	站点.请求打开界面.connect(站点, [&](Node2D& 谁) { 打开 += &谁 == &战士; });
	tree.step(1);
	EXPECT_EQ(打开, 1);
	const double x = 战士.position().x;
	tree.step(0.5);
	EXPECT_EQ(战士.position().x, x);

	布置("魔法熔炉_后期", 77);
	for (auto 一炉 : {&站点, &熔炉}) ASSERT_TRUE(一炉->尝试合成(投入("", "", 15, 合成分类::近战武器)));
	// Same stage and same seed give the same items, so the event has passed its seed on to the
	// forge it created.
	EXPECT_EQ(站点.获取待选候选(), 熔炉.获取待选候选());

	站点.结束站点();
	tree.step(0.5);
	EXPECT_GT(战士.position().x, x);
}

TEST_F(Forge, its_fire_swells_and_sinks_and_fades_once_it_lies_behind) {
	auto 事件 = tree.resources().load<MagicForgeEventResource>("objects/event/事件资源/魔法熔炉/魔法熔炉事件_后期");
	// A Ref becomes empty when its node is freed, which the end of the test relies on.
	Ref<站点根节点> 根 = tree.root().add(事件->创建站点(战士, {}));
	// Far enough ahead that the warrior doesn't arrive while the sound is measured.
	根->set_position({战士.position().x + 10000, 0});
	auto& 炉火声 = *根->first<SoundNode2D>();
	EXPECT_EQ(炉火声.volume, SoundManager::静音分贝);
	tree.step(1.6);
	// Each starts beyond the values expected for it, so the samples have to move both.
	double 最轻 = 0, 最响 = -60;
	// 90 samples, 0.1 seconds apart, cover nine seconds of swelling and sinking.
	for (int 次 = 0; 次 < 90; 次++) {
		最轻 = std::min(最轻, 炉火声.volume);
		最响 = std::max(最响, 炉火声.volume);
		tree.step(0.1);
	}
	EXPECT_NEAR(最轻, -6, 0.1);
	EXPECT_NEAR(最响, 0.8, 0.1);

	根->set_position({战士.position().x - 1000, 0});
	tree.step(1);
	// After one second the fire is nearly silent but still there. It is freed within the next 0.6
	// seconds.
	ASSERT_TRUE(根);
	EXPECT_LT(炉火声.volume, -30);
	tree.step(0.6);
	EXPECT_FALSE(根);
}
