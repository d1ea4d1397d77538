/*
 * Plays the forge's panel as a player would: by tapping pages, backpack cells, buttons and cards
 * while the tree is stepped through time. The fixture strips the warrior, leaves nothing but sand
 * in the backpack and opens the panel on a new MagicForgeController. A typical test opens a page
 * with 去, fills it with 放入 or the one-tap button, starts the operation, waits with 等候选 and settles
 * with 获得 or 放弃. Results are read from the page's cells as text, from the notices, and from what
 * the backpack and the heroes hold afterwards.
 */
#include "code/audio/sound_manager.h"
#include "code/战斗/level_node.h"
#include "code/战斗/stats.h"
#include "code/熔炉/magic_forge_controller.h"
#include "code/熔炉/magic_forge_stage_profile_data.h"
#include "code/物品/equip_node.h"
#include "code/物品/item_dic.h"
#include "code/物品/main_weapon_resource.h"
#include "code/物品/relic_resource.h"
#include "code/物品/背包.h"
#include "code/玩家数据/player_data.h"
#include "engine/ui/label.h"
#include "objects/组件/战斗/刷新栏.h"
#include "objects/组件/战斗/宝箱开启界面.h"
#include "objects/组件/战斗/治炼页.h"
#include "objects/组件/战斗/魔法治炼界面.h"
#include "objects/组件/背包/物品格子.h"
#include "objects/组件/背包/背包主面板.h"
#include "tests/panels.h"
#include "tests/partners.h"

namespace {
// The party stands before a forge of a run's late stage; there are forty portions of sand in the backpack.
class ForgePanel : public Panels {
protected:
	// Used as indexes into the panel's lists of pages and buttons, so the order must match theirs.
	enum 功能 { 锻造, 熔炼, 合成 };
	using 名单 = std::vector<std::string>;
	魔法治炼界面* 面板 = nullptr;
	背包* 包 = nullptr;
	MagicForgeController* 炉 = nullptr;
	ItemDic* 目录 = nullptr;
	EquipNode* 身上 = nullptr;
	int 完成次数 = 0;

	void SetUp() override {
		Panels::SetUp();
		面板 = 界面->first<魔法治炼界面>();
		包 = 背包::查找(tree);
		目录 = &获取<ItemDic>();
		身上 = dynamic_cast<EquipNode*>(战士().获取装备组件());
		// Empty slots let the tests see whether a result is put on or goes into the backpack.
		for (Id 槽位 : EquipNode::槽位名列表) 身上->设置装备资源(槽位, nullptr);
		for (int 格号 = 0; 格号 < 背包::总格数; 格号++) 包->放入格子(格号, {});
		包->放入格子(0, {物("魔法锻砂"), 40});
		开炉();
	}
	// Frees the interface before this test object, because the interface still calls the object while it is being
	// freed.
	void TearDown() override { 界面->free_now(); }
	// Also called in the middle of a test, to open a second forge after the first has ended. From
	// then on 炉 points to the new one.
	void 开炉() {
		auto 新的 = std::make_unique<MagicForgeController>();
		事件运行上下文 上下文;
		// A fixed seed makes the forge's offers the same in each run.
		上下文.event_seed = 1;
		新的->配置阶段(tree.resources().load<MagicForgeStageProfileData>("objects/熔炉/阶段/魔法熔炉_后期"), 上下文);
		炉 = &tree.root().add(std::move(新的));
		炉->站点完成.connect(*界面, [this] { 完成次数++; });
		EXPECT_TRUE(界面->播放魔法治炼界面(战士(), *炉));
		tree.step(0.6);
	}

	Res<物品定义> 物(Id 标识) const { return 目录->获取物品(标识); }
	int 砂() const { return 包->获取物品总数量(*物("魔法锻砂")); }
	// Makes an instance of its own, so that the level isn't changed in the catalogue's relic.
	Res<RelicResource> 圣遗物(Id 标识, int 等级 = 1) const {
		auto 新的 = 物(标识).as<RelicResource>()->创建独立实例();
		新的.edit().设置当前等级(等级);
		return 新的;
	}

	// --- Pages
	治炼页& 页(功能 哪个) const { return *面板->功能页列表[std::size_t(哪个)]; }
	治炼页& 去(功能 哪个) {
		点控件(*面板->功能按钮列表[std::size_t(哪个)]);
		tree.step(0.8);
		EXPECT_TRUE(页(哪个).visible() && 界面->first<背包主面板>()->visible());
		return 页(哪个);
	}
	// Taps the item in the backpack: once for each portion of sand, twice for anything else.
	void 放入(Res<物品定义> 物品, int 数量 = 1) {
		auto& 面 = *界面->first<背包主面板>();
		// The search stops at nothing but a match, so the item must lie in the backpack.
		int 格号 = 0;
		while (包->格子(格号).物品 != 物品) 格号++;
		const int 次数 = 物品 == 物("魔法锻砂") ? 数量 : 2;
		for (int i = 0; i < 次数; i++) tree.tap(面.获取格子控件(格号)->screen_rect().center());
		tree.step(0.4);
	}
	// What lies in the cells of a page.
	static std::string 格内(const 治炼页& 哪页) {
		std::string 文本;
		for (int 格 = 0; 格 < 哪页.格数(); 格++) {
			auto& 堆 = 哪页.获取内容(格);
			// An empty cell gives "-", and a count is added from two upwards. A page with a sword,
			// no material and 22 portions of sand reads "木剑 - 魔法锻砂22".
			文本 += (格 ? " " : "") + (堆 ? 堆.物品->title : "-") + (堆.数量 > 1 ? std::to_string(堆.数量) : "");
		}
		return 文本;
	}
	// Counts from zero in the order of the page's tree. On the forging page, 0 is the equipment, 1
	// the material and 2 the sand.
	Control& 格(const 治炼页& 哪页, int 第几个) const {
		std::vector<物品格子*> 各格;
		哪页.each([&](Node& 节点) {
			if (auto 格子 = dynamic_cast<物品格子*>(&节点)) 各格.push_back(格子);
		});
		return *各格[std::size_t(第几个)];
	}

	// --- The choice
	宝箱开启界面& 候选() const { return *界面->child<宝箱开启界面>("宝箱开启界面"); }
	void 等候选() {
		// A failed ASSERT leaves just this helper. The test itself goes on.
		ASSERT_TRUE(等到(2, [this] { return 候选().visible(); }));
	}
	// Taps a card first and then the button. 放弃 goes the same way, though it takes none of the
	// cards.
	void 选(int 第几张, Button& 按钮) {
		tree.step(1);
		点控件(static_cast<Control&>(*候选().单列->children()[std::size_t(第几张)]));
		点控件(按钮);
		tree.step(1);
	}
	void 获得(int 第几张 = 0) { 选(第几张, *候选().获得按钮); }
	void 放弃() { 选(0, *候选().丢弃按钮); }
};
}

// --- Results

TEST_F(ForgePanel, makes_a_better_piece_of_what_a_hero_wears) {
	身上->设置装备资源("主武器", 物("木剑"));
	auto& 锻造页 = 去(锻造);
	const 投放物 剑{.内容 = 物("木剑"), .穿着者 = *身上, .槽位名 = "主武器"};
	ASSERT_TRUE(锻造页.可以接收(剑) && 锻造页.尝试快速接收(剑));
	// The test takes the sword off itself once the page has accepted it. The slot is then free for
	// the forged weapon.
	身上->设置装备资源("主武器", nullptr);
	点控件(*锻造页.一键放入按钮);
	// Of the 40 portions the button moves 22, the most that this stage takes for the sword. The
	// other 18 stay in the backpack.
	EXPECT_EQ(格内(锻造页), "木剑 - 魔法锻砂22");
	EXPECT_EQ(锻造页.说明标签->text(), "最少需要4份锻砂，当前22份");
	// look() tells whether the button is golden, which means that the operation can be paid for.
	EXPECT_TRUE(锻造页.操作按钮->look());

	点控件(*锻造页.操作按钮);
	// The forge is already working, so neither this tap nor the one on the sword may take anything
	// out. The cells checked after giving up prove it.
	点控件(*锻造页.返回按钮);
	点控件(格(锻造页, 0));
	EXPECT_FALSE(tree.paused());
	等候选();
	EXPECT_TRUE(tree.paused() && 面板->visible() && !锻造页.visible());
	EXPECT_EQ(炉->获取待选候选().size(), 3u);
	const int 放弃费用 = 炉->获取待选结算()->放弃费用;
	放弃();
	EXPECT_FALSE(tree.paused());
	EXPECT_TRUE(锻造页.visible());
	EXPECT_EQ(格内(锻造页), "木剑 - 魔法锻砂" + std::to_string(22 - 放弃费用));

	点控件(*锻造页.操作按钮);
	等候选();
	// Copied, because taking the item settles the choice and the forge then drops it.
	const auto 选中 = 炉->获取待选结算()->候选列表[1];
	获得(1);
	EXPECT_EQ(身上->获取装备资源("主武器"), 选中.物品);
	EXPECT_EQ(格内(锻造页), "- - 魔法锻砂" + std::to_string(22 - 放弃费用 - 选中.费用));
	点控件(*锻造页.返回按钮);
	tree.step(0.8);
	// Leaving the page returns the unused sand, so just the two prices are missing from the 40.
	EXPECT_EQ(砂(), 40 - 放弃费用 - 选中.费用);
	EXPECT_EQ(取提醒(), 名单());
}

TEST_F(ForgePanel, shows_what_it_has_made_before_a_new_level_asks_for_a_skill) {
	包->放入格子(1, 物("木剑"));
	auto& 锻造页 = 去(锻造);
	放入(物("木剑"));
	点控件(*锻造页.一键放入按钮);
	auto& 升级 = *界面->child<CanvasNode>(弹窗名::获取技能界面);
	战士().child<LevelNode>("Level_node")->调试强制升级一级();
	tree.step(1.6);
	点控件(*锻造页.操作按钮); // now two panels should open: the forge's choice and the choice of a skill
	等候选();
	// Long enough for the skill panel to appear if it didn't wait for the forge's choice.
	tree.step(3);
	EXPECT_TRUE(候选().visible() && !升级.visible());
	放弃();
	EXPECT_TRUE(等到(2, [&] { return 升级.visible(); }));
}

TEST_F(ForgePanel, a_choice_waits_until_there_is_room_for_it) {
	包->放入格子(1, 物("木剑"));
	auto& 锻造页 = 去(锻造);
	放入(物("木剑"));
	点控件(*锻造页.一键放入按钮);
	点控件(*锻造页.操作按钮);
	等候选();
	// The sword's old cell is filled too, so its successor has nowhere to go.
	装满(*包);
	获得();
	EXPECT_EQ(取提醒(), 名单{"没有空间接收锻造结果"});
	EXPECT_EQ(格内(锻造页), "木剑 - 魔法锻砂22");
	包->放入格子(3, {});
	// One tap on the button is enough here, because the card is still selected from the refused
	// attempt.
	点控件(*候选().获得按钮);
	tree.step(1);
	// Sword and material are gone. How much sand is left depends on the price, so that part isn't
	// compared.
	EXPECT_EQ(格内(锻造页).substr(0, 4), "- - ");
	// Goes to the freed cell although the warrior's weapon slot is empty, because the old sword
	// came from the backpack.
	EXPECT_EQ(包->格子(3).物品->稀有度等级, 稀有度::绿色);
}

TEST_F(ForgePanel, keeps_no_refresh_when_it_has_nothing_else_to_offer) {
	auto& 玩家 = 获取<PlayerData>();
	玩家.增加积累刷新次数(1);
	包->放入格子(1, 物("木剑"));
	auto& 锻造页 = 去(锻造);
	放入(物("木剑"));
	// Four portions pay for green items alone, and the three green ones are on offer already. A
	// refresh could bring nothing new.
	放入(物("魔法锻砂"), 4);
	点控件(*锻造页.操作按钮);
	等候选();
	tree.step(1);
	点控件(*候选().刷新->刷新按钮);
	EXPECT_EQ(取提醒(), 名单{"暂时没有可刷新的候选"});
	// The refused refresh isn't charged.
	EXPECT_EQ(玩家.获取积累刷新次数(), 1);
}

TEST_F(ForgePanel, relics_are_merged_upgraded_and_reforged) {
	const auto 一件 = 圣遗物("锈蚀荆棘"), 另一件 = 圣遗物("锈蚀荆棘");
	包->放入格子(1, 一件);
	包->放入格子(2, 另一件);
	包->放入格子(3, 物("学徒徽记"));
	auto& 锻造页 = 去(锻造);
	放入(一件);
	EXPECT_EQ(锻造页.操作按钮->text(), "升级圣遗物");
	EXPECT_FALSE(锻造页.操作按钮->look()) << "not golden as long as sand is missing";
	放入(包->格子(3).物品);
	EXPECT_EQ(格内(锻造页), "锈蚀荆棘 - -") << "another relic has no business there";
	tree.tap({180, 400});
	tree.step(0.5);
	放入(另一件);
	EXPECT_EQ(锻造页.说明标签->text(), "合并两件相同圣遗物：获得2级圣遗物，无需锻砂");
	EXPECT_EQ(锻造页.操作按钮->text(), "合并圣遗物");
	EXPECT_TRUE(锻造页.操作按钮->look());
	点控件(*锻造页.操作按钮);
	等候选();
	获得();
	EXPECT_EQ(格内(锻造页), "- - -");
	auto 满级 = 身上->获取装备资源("圣遗物").as<RelicResource>(); // the relic went straight into the hero's free slot
	ASSERT_TRUE(满级);
	// Levels add up when relics are merged: 1 + 1 = 2, which is also the highest level of this
	// relic. That is why the page offers a reforge next.
	EXPECT_EQ(满级->获取当前等级(), 2);

	const 投放物 身上的{.内容 = 满级, .穿着者 = *身上, .槽位名 = "圣遗物"};
	ASSERT_TRUE(锻造页.尝试快速接收(身上的));
	身上->设置装备资源("圣遗物", nullptr);
	EXPECT_EQ(锻造页.操作按钮->text(), "重铸圣遗物");
	放入(物("魔法锻砂"), 4);
	点控件(*锻造页.操作按钮);
	等候选();
	获得();
	EXPECT_FALSE(身上->获取装备资源("圣遗物").as<RelicResource>()->获取当前重铸标识().empty());
	EXPECT_EQ(格内(锻造页), "- - -");
	// The merge was free and the reforge cost 4 of the 40 portions.
	EXPECT_EQ(砂(), 36);
}

TEST_F(ForgePanel, what_is_made_of_sand_is_put_on_by_who_lacks_it) {
	auto& 合成页 = 去(合成);
	EXPECT_FALSE(合成页.操作按钮->look());
	点控件(*合成页.一键放入按钮);
	// Purple costs 32. The 8 left over wouldn't reach the next rarity, so they stay in the
	// backpack.
	EXPECT_EQ(格内(合成页), "- 魔法锻砂32");
	EXPECT_TRUE(合成页.操作按钮->look());
	EXPECT_EQ(合成页.说明标签->text(), "预计紫色，执行消耗32份，当前32份");
	点控件(*合成页.操作按钮);
	等候选();
	获得();
	const auto 头盔 = 身上->获取装备资源("头盔");
	ASSERT_TRUE(头盔);
	EXPECT_EQ(取提醒(), 名单{"合成装备已自动穿上：" + 头盔->title});
	EXPECT_EQ(格内(合成页), "- -");

	点控件(*合成页.一键放入按钮);
	// Takes 6 of the remaining 8, which leaves the 2 counted below.
	EXPECT_EQ(格内(合成页), "- 魔法锻砂6") << "the best that the rest is enough for";
	点控件(*合成页.操作按钮);
	等候选();
	获得();
	// The warrior wears a helmet by now, so the second one goes to the first free cell.
	EXPECT_EQ(包->格子(1).物品->获取装备槽位名(), Id("头盔"));
	EXPECT_EQ(砂(), 2);

	包->放入格子(5, 物("断裂剑尖"));
	放入(物("断裂剑尖"));
	点控件(*合成页.一键放入按钮);
	// The button puts in the last two portions, even though the recipe needs 18.
	EXPECT_EQ(合成页.说明标签->text(), "断裂剑尖合成：消耗18份锻砂（不受阶段限制），当前2份");
	点控件(*合成页.一键放入按钮);
	点控件(*合成页.操作按钮);
	EXPECT_EQ(取提醒(), (名单{"魔法锻砂不足，需要18份", "魔法锻砂不足，需要18份"}));
}

TEST_F(ForgePanel, a_piece_that_does_not_suit_its_old_owner_goes_into_the_backpack) {
	auto& 锻造页 = 去(锻造);
	ASSERT_TRUE(锻造页.尝试快速接收({.内容 = 物("小木盾"), .穿着者 = *身上, .槽位名 = "副武器"}));
	// The shield came from the warrior's slot, but a quiver is for rangers. It goes to the
	// backpack, and no notice appears.
	EXPECT_TRUE(锻造页.交还(0, 物("精制箭袋")));
	EXPECT_EQ(包->格子(1).物品, 物("精制箭袋"));
	EXPECT_EQ(取提醒(), 名单());
}

TEST_F(ForgePanel, works_for_both_heroes) {
	auto& 游侠 = 加入游侠();
	// Bows are among the results when a ranger takes part in the run.
	目录->设置本局出战角色({"warrior_1", "ranger_1"});
	auto& 他身上 = dynamic_cast<EquipNode&>(*游侠.获取装备组件());
	他身上.设置装备资源("主武器", nullptr);
	auto& 锻造页 = 去(锻造);
	ASSERT_TRUE(锻造页.尝试快速接收({.内容 = 物("木制弓"), .穿着者 = 他身上, .槽位名 = "主武器"}));
	点控件(*锻造页.一键放入按钮);
	点控件(*锻造页.操作按钮);
	等候选();
	获得();
	const auto 弓 = 他身上.获取装备资源("主武器").as<MainWeaponResource>();
	EXPECT_TRUE(弓 && !弓->是否近战武器() && 弓->稀有度等级 > 稀有度::白色);
	点控件(*锻造页.返回按钮);
	tree.step(0.8);

	他身上.设置装备资源("头盔", nullptr);
	// Neither hero has a helmet at this point. With the warrior fallen, the new one must go to the
	// ranger.
	属性().设置血量(0);
	tree.step(0.1);
	auto& 合成页 = 去(合成);
	放入(物("魔法锻砂"), 2);
	点控件(*合成页.操作按钮);
	等候选();
	获得();
	EXPECT_TRUE(他身上.获取装备资源("头盔") && !身上->获取装备资源("头盔")) << "the fallen one needs none";
}

TEST_F(ForgePanel, melts_things_down) {
	包->放入格子(1, 物("远古宝石"));
	包->放入格子(2, {物("生锈铁片"), 5});
	包->放入格子(3, 物("木剑"));
	auto& 熔炼页 = 去(熔炼);
	点控件(*熔炼页.操作按钮);
	EXPECT_EQ(取提醒(), 名单{"请先放入可熔炼物品"});
	放入(物("木剑"));
	点控件(*熔炼页.一键放入按钮);
	// The button fills the three free cells with one piece of iron each, which leaves 2 of 5. It
	// passes over the gem, though that lies before the iron.
	EXPECT_EQ(格内(熔炼页), "木剑 生锈铁片 生锈铁片 生锈铁片");
	// The lowest, the expected and the highest yield.
	EXPECT_EQ(熔炼页.说明标签->text(), "锻砂预估：4 / 5 / 6");
	EXPECT_TRUE(熔炼页.一键放入按钮->disabled());
	EXPECT_EQ(包->格子(2).数量, 2);

	装满(*包);
	点控件(*熔炼页.操作按钮);
	EXPECT_EQ(取提醒(), 名单{"背包没有空间接收魔法锻砂"});
	包->放入格子(0, {});
	点控件(*熔炼页.操作按钮);
	// The cell that held the sand was emptied just before, so 砂() counts what the melting gave and
	// nothing else.
	EXPECT_EQ(取提醒(), 名单{"熔炼获得" + std::to_string(砂()) + "份魔法锻砂"});
	EXPECT_EQ(格内(熔炼页), "- - - -");
	EXPECT_FALSE(候选().visible());
}

// --- What the page says before the player pays

TEST_F(ForgePanel, tells_what_can_be_made_of_a_piece) {
	const auto 满级 = 圣遗物("锈蚀荆棘", 2);
	struct 例子 {
		Res<物品定义> 装备, 材料;
		// Where 一键 is null, the one-tap button isn't tried.
		const char *说明, *一键 = nullptr;
	};
	auto& 锻造页 = 去(锻造);
	for (auto& 例 : std::vector<例子>{
	         {{}, {}, "放入装备、可选特殊材料与魔法锻砂", "请先放入装备，再一键放入魔法锻砂"},
	         {物("小木盾"), {}, "最少需要9份锻砂，当前0份"},
	         {物("骑士圆盾"), {}, "没有可锻造的更高品质装备"},
	         {物("浴火法剑"), {}, "继续锻造需要远古宝石"},
	         {物("紫荆长剑"), {}, "该装备不能继续锻造"},
	         {物("浴火法剑"), 物("远古宝石"), "远古宝石锻造：消耗20份锻砂（不受阶段限制），当前0份"},
	         {物("铁剑"), 物("远古宝石"), "远古宝石与当前装备的品质不符合锻造条件",
	          "当前装备与远古宝石的品质不符合锻造条件"},
	         {圣遗物("锈蚀荆棘"), {}, "消耗2份锻砂，当前0份"},
	         {满级, {}, "已满级，可重铸：消耗4份锻砂，当前0份"},
	         {圣遗物("锈蚀荆棘"), 物("紫荆碎片"), "圣遗物不能使用紫荆碎片"},
	         {圣遗物("锈蚀荆棘"), 满级, "相同圣遗物可合并，但合并后3级超过等级上限2"},
	     }) {
		// Both cells are set directly and anew for each row, so nothing has to lie in the backpack
		// and nothing remains from the row before.
		锻造页.设置内容(0, 例.装备);
		锻造页.设置内容(1, 例.材料);
		EXPECT_EQ(锻造页.说明标签->text(), 例.说明);
		if (!例.一键) continue;
		点控件(*锻造页.一键放入按钮);
		EXPECT_EQ(取提醒(), 名单{例.一键});
	}
}

TEST_F(ForgePanel, takes_no_more_sand_than_is_of_use) {
	auto& 锻造页 = 去(锻造);
	锻造页.设置内容(0, 物("浴火法剑"));
	放入(物("魔法锻砂"), 1);
	const 投放物 一堆{.内容 = {物("魔法锻砂"), 10}};
	// One portion lies there and 4 is the limit, so 3 of the 10 are accepted. The next attempt
	// finds no room and causes the notice.
	EXPECT_EQ(锻造页.尝试快速接收(一堆).接收数量, 3);
	EXPECT_FALSE(锻造页.尝试快速接收(一堆));
	EXPECT_EQ(取提醒(), 名单{"当前操作最多放入4份魔法锻砂"});
	点控件(格(锻造页, 2));
	EXPECT_EQ(格内(锻造页), "浴火法剑 - 魔法锻砂3") << "one tap takes one back";
}

// --- Leaving the forge

TEST_F(ForgePanel, nobody_leaves_without_his_things) {
	包->放入格子(1, 物("木剑"));
	auto& 锻造页 = 去(锻造);
	放入(物("木剑"));
	装满(*包);
	点控件(*锻造页.返回按钮);
	EXPECT_EQ(取提醒(), 名单{"背包没有足够空间，无法退出当前面板"});
	EXPECT_TRUE(锻造页.visible());

	炉->结束站点(); // as if a late hit had driven the party away
	tree.step(1);
	EXPECT_TRUE(!面板->visible() && !界面->first<背包主面板>()->visible());
	EXPECT_TRUE(界面->child<Control>("技能面板节点")->visible());
	EXPECT_FALSE(锻造页.获取内容(0));
	// The page has closed without room for the sword, yet the sword isn't lost. It waits and moves
	// in as soon as a cell is free.
	包->放入格子(4, {});
	tree.step(0.1);
	EXPECT_EQ(包->格子(4).物品, 物("木剑"));
}

TEST_F(ForgePanel, a_finger_that_holds_something_keeps_nothing_that_is_used_up) {
	包->放入格子(1, 物("木剑"));
	auto& 熔炼页 = 去(熔炼);
	放入(物("木剑"));
	// A second finger holds the sword while the button melts it. Dropping it on a backpack cell
	// afterwards must not bring it back.
	tree.press(格(熔炼页, 0).screen_rect().center(), 1);
	tree.step(0.3);
	tree.tap(熔炼页.操作按钮->screen_rect().center());
	tree.move(界面->first<背包主面板>()->获取格子控件(3)->screen_rect().center(), 1);
	tree.release(1);
	EXPECT_EQ(包->获取物品总数量(*物("木剑")), 0);
	EXPECT_GT(砂(), 40);

	// Item details cover the page. The next press only closes them, and nothing beneath them reacts.
	包->放入格子(1, 物("铁剑"));
	放入(物("铁剑"));
	tree.tap(界面->first<背包主面板>()->获取格子控件(0)->screen_rect().center());
	tree.step(1);
	点控件(*熔炼页.操作按钮);
	EXPECT_EQ(格内(熔炼页), "铁剑 - - -");
	tree.step(0.5);
	点控件(*熔炼页.操作按钮);
	EXPECT_EQ(格内(熔炼页), "- - - -");
}

TEST_F(ForgePanel, driven_away_from_a_choice_the_party_keeps_what_it_had) {
	包->放入格子(1, 物("木剑"));
	auto& 锻造页 = 去(锻造);
	放入(物("木剑"));
	点控件(*锻造页.一键放入按钮);
	点控件(*锻造页.操作按钮);
	炉->结束站点(); // the party leaves while the forge is working
	tree.step(1.5);
	EXPECT_FALSE(面板->visible() || 候选().visible());
	// The operation was never settled, so the sword and all the sand come back unpaid.
	EXPECT_EQ(包->获取物品总数量(*物("木剑")), 1);
	EXPECT_EQ(砂(), 40);

	开炉();
	去(锻造);
	放入(物("木剑"));
	点控件(*锻造页.一键放入按钮);
	点控件(*锻造页.操作按钮);
	等候选();
	LogCapture 日志;
	炉->结束站点();
	// From here 炉 points to a freed node. The taps that follow must neither reach it nor change
	// what the party owns.
	炉->free_now();
	获得();
	EXPECT_FALSE(面板->visible() || 候选().visible() || tree.paused());
	EXPECT_EQ(包->获取物品总数量(*物("木剑")), 1);
	EXPECT_EQ(砂(), 40);
}

TEST_F(ForgePanel, without_cards_nothing_is_paid) {
	// 候选() looks the cards up anew and dereferences the result, so it must not be called after
	// this.
	候选().free_now();
	auto& 合成页 = 去(合成);
	放入(物("魔法锻砂"), 2);
	点控件(*合成页.操作按钮);
	tree.step(1.5);
	EXPECT_EQ(取提醒(), 名单{"找不到装备三选一界面"});
	// The pending choice is dropped too, or it would block the next operation.
	EXPECT_TRUE(合成页.visible() && !炉->获取待选结算());
	EXPECT_EQ(格内(合成页), "- 魔法锻砂2");
}

TEST_F(ForgePanel, takes_no_tap_that_was_meant_for_a_skill) {
	tree.hasty = true;
	for (int 走了 : {0, 1}) { // 0.6 seconds after the panel has opened, and a moment later
		点控件(*面板->出发按钮);
		tree.step(0.3);
		// The loop's value is also the expected count: the first tap is ignored, the second one
		// ends the stop.
		EXPECT_EQ(完成次数, 走了);
	}
}

TEST_F(ForgePanel, goes_on_closing_when_a_late_hit_ends_the_stop) {
	点控件(*面板->出发按钮);
	EXPECT_TRUE(面板->visible());
	// The panel is still closing at this point. The early end must not stop it halfway.
	炉->结束站点();
	tree.step(0.1);
	EXPECT_FALSE(面板->visible());
}

TEST_F(ForgePanel, closes_with_its_station) {
	点控件(*面板->注意按钮);
	tree.step(0.5);
	EXPECT_TRUE(面板->魔法治炼提示面板->visible());
	点控件(*面板->提示返回按钮);
	tree.step(0.5);
	点控件(*面板->出发按钮);
	tree.step(0.6);
	EXPECT_EQ(完成次数, 1);

	auto 事件 = tree.resources().load<EncounterEventResource>("objects/event/事件资源/魔法熔炉/魔法熔炉事件_后期");
	ASSERT_TRUE(获取<Event_system>().调试启动事件(事件));
	ASSERT_TRUE(等到(20, [this] { return 面板->visible(); }));
	EXPECT_FALSE(走着());
	// Freed without 结束站点, so the panel must notice by itself that its forge is gone and let the
	// party walk on.
	tree.current_scene()->first<MagicForgeController>()->free_now();
	tree.step(1);
	EXPECT_TRUE(!面板->visible() && 走着());
}
