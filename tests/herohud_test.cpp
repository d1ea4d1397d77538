/*
 * Checks the displays that follow a hero or another fighter: bars, the sheet of numbers, the
 * portrait and the panel that holds them. The tests change stats, statuses or levels and then
 * advance the tree by chosen times, some of which end in the middle of an animation. One helper
 * builds a bare figure with a health bar, another a hero with equipment and a level. Several
 * displays find their hero by themselves after a short wait, while others are bound explicitly.
 * The panel is driven by taps, and its signals are gathered in one string.
 */
#include "code/奇迹系统/奇迹全队加成.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/level_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/武器/武器.h"
#include "code/物品/consumable_resource.h"
#include "code/物品/item_resource.h"
#include "code/状态系统/status_controller.h"
#include "code/状态系统/status_data.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/picture_box.h"
#include "objects/组件/战斗/status_board.h"
#include "objects/组件/战斗/人物头像框.h"
#include "objects/组件/战斗/人物说明栏.h"
#include "objects/组件/战斗/人物面板节点.h"
#include "objects/组件/战斗/护甲条.h"
#include "objects/组件/战斗/精力栏.h"
#include "objects/组件/战斗/经验条.h"
#include "objects/组件/战斗/血条.h"
#include "objects/组件/背包/装备栏.h"
#include "tests/kit.h"
#include "tests/partners.h"

namespace {
// A node with only stats, statuses and a health bar.
struct 一人 {
	// Must stay the first member, because the others are initialised from it in the order of
	// declaration. The references are valid only while the tree keeps the nodes.
	Node2D& 角色;
	Stats& 属性;
	StatusController& 状态;
	血条& 条;

	explicit 一人(TestTree& tree, Vec2 位置 = {}, Vec2 条位置 = {-11, -40}, bool 是英雄 = false)
	    : 角色(*new Node2D), 属性(角色.make_child<Stats>("Stats")),
	      状态(角色.make_child<StatusController>("StatusController")),
	      条(角色.add(make_scene<血条>(tree, "objects/组件/血条"))) {
		条.set_position(条位置);
		角色.set_position(位置);
		// The scale also applies to the bar's offset: (-11, -40) becomes (-33, -120) in the world.
		角色.set_scale({3, 3});
		if (是英雄) 角色.join_group("主角色");
		// The tree takes ownership of the node here. This comes last, so the bar finds the stats,
		// the group and the position already set when it enters.
		tree.root().add(std::unique_ptr<Node>(&角色));
	}
	护甲条& 护甲() const { return *条.child<护甲条>("护甲条"); }
	// The boards in their row, from the left.
	std::vector<StatusBoard*> 状态板() const {
		std::vector<StatusBoard*> 全部;
		// The cast is unchecked, so the row may hold nothing but boards.
		for (Node* 板 : 条.状态栏->children()) 全部.push_back(static_cast<StatusBoard*>(板));
		return 全部;
	}
	void 加状态(Id 名称, double 持续时间) {
		状态.添加状态(条.tree()->resources().load<StatusData>(Id("objects/状态/" + 名称.str())), 持续时间);
	}
};
}

// --- Health bars

TEST(HealthBar, slides_to_each_new_value_and_goes_with_its_owner) {
	TestTree tree;
	一人 甲(tree);
	EXPECT_EQ(甲.条.value(), 100);
	tree.step(0.1);
	// A bar at rest switches off its work per frame and has to switch it on again at the next
	// change.
	EXPECT_FALSE(甲.条.frame_enabled()) << "nothing moves";

	甲.属性.设置血量(60);
	EXPECT_EQ(甲.条.value(), 100);
	tree.step(0.11);
	EXPECT_NEAR(甲.条.value(), 70, 2) << "fast at first";
	甲.属性.设置血量(80); // the bar must turn round at about 70, without reaching 60
	tree.step(0.2);
	EXPECT_EQ(甲.条.value(), 80);
	tree.step(1);
	EXPECT_FALSE(甲.条.frame_enabled()) << "what it had lost has run off";

	甲.属性.缩放血量上限(2);
	EXPECT_EQ(甲.条.highest(), 200);
	甲.条.启用血量动画 = false;
	甲.属性.设置血量(50);
	EXPECT_EQ(甲.条.value(), 50);
	甲.条.启用血量动画 = true;
	// At zero health the bar vanishes at once instead of sliding down, so its value stays at 50.
	甲.属性.设置血量(0);
	EXPECT_FALSE(甲.条.visible());
	tree.step(0.5);
	EXPECT_EQ(甲.条.value(), 50) << "it stands where it was";
}

TEST(HealthBar, is_hidden_where_there_is_no_health) {
	TestTree tree;
	auto& 无属性 = tree.root().make_child<Node2D>("无").add(make_scene<血条>(tree, "objects/组件/血条"));
	EXPECT_FALSE(无属性.visible());
	tree.step(0.1);
	EXPECT_FALSE(无属性.child<护甲条>("护甲条")->visible());
}

TEST(HealthBar, keeps_one_height_with_the_heroes_while_its_owner_hops_and_turns) {
	TestTree tree;
	一人 英雄(tree, {100, 400}, {-11, -40}, true);
	一人 敌人(tree, {300, 400}, {-11, -20});
	// Its own offset would put the bar at 400 - 60 = 340. It takes the height of the hero's bar
	// instead, 400 - 120 = 280, and keeps only its own x, 300 - 33 = 267.
	EXPECT_NEAR(敌人.条.world_position().distance_to({267, 280}), 0, 1e-6) << "in line with the hero's";
	敌人.角色.set_position({350, 200});
	敌人.角色.set_rotation(1);
	// The negative scale mirrors the owner, as when he turns round. Neither this nor the rotation
	// may reach the bar, whose axes stay upright at 1.5; only x follows, 350 - 33 = 317.
	敌人.角色.set_scale({-3, 3});
	Transform 位置 = 敌人.条.world_transform();
	EXPECT_NEAR(位置.origin.distance_to({317, 280}), 0, 1e-6);
	EXPECT_NEAR((位置.x - Vec2{1.5, 0}).length() + (位置.y - Vec2{0, 1.5}).length(), 0, 1e-6);
	// If the hero's position is interpolated between fixed steps, so is the position of his bar.
	英雄.角色.set_interpolated(true);
	// Stops halfway between two fixed steps, where the drawn position can differ from the real
	// one.
	tree.frame(1.5 * Tree::fixed_step);
	英雄.角色.set_position({120, 300});
	EXPECT_NEAR(英雄.条.drawn_position().x, 英雄.角色.drawn_position().x - 33, 1e-6);
	EXPECT_NEAR(英雄.条.drawn_position().y, 280, 1e-6);
}

TEST(HealthBar, shows_a_board_for_each_status_and_uses_them_again) {
	TestTree tree;
	一人 甲(tree);
	甲.加状态("灼烧", 1);
	tree.step(0.02);
	EXPECT_TRUE(甲.条.状态栏->visible());
	甲.加状态("战吼", 5);
	ASSERT_EQ(甲.状态板().size(), 2u);
	auto 先 = 甲.状态板()[0], 后 = 甲.状态板()[1];
	// Recognises the board by its picture, so the test doesn't depend on the side on which a new
	// board appears.
	auto 战吼板 = 后->图标->picture() == 甲.状态.获取状态列表()[1].data->状态图标 ? 后 : 先;
	tree.step(1.6);
	EXPECT_EQ(甲.状态.获取状态列表().size(), 1u);
	// The board of the expired status is only hidden and stays in the row, ready for the next
	// status.
	EXPECT_EQ(甲.状态板()[0]->visible() + 甲.状态板()[1]->visible(), 1);
	EXPECT_EQ(甲.状态板()[0], 战吼板) << "what is left moves up";
	甲.加状态("晕眩", 1);
	EXPECT_EQ(甲.状态板().size(), 2u) << "the free one was taken";
	甲.状态.清除全部状态();
	EXPECT_FALSE(甲.条.状态栏->visible());
}

TEST(HealthBar, flashes_its_statuses_at_every_hit_and_heal) {
	TestTree tree;
	一人 甲(tree);
	甲.加状态("战吼", 50);
	// Lets the flash from adding the status fade, so that each action below starts from a dark
	// board.
	tree.step(0.5);
	auto 亮 = [&] { return 甲.状态板()[0]->tint.r > 1.2; };
	for (auto& 动作 : std::initializer_list<std::function<void()>>{
	         [&] { 甲.属性.设置血量(50); }, [&] { 甲.属性.设置血量(70); }, [&] { 甲.状态.闪烁提示("攻击"); }}) {
		EXPECT_FALSE(亮());
		动作();
		EXPECT_TRUE(亮());
		tree.step(0.5);
	}
	// A factor of 1 changes nothing about the health, so this mustn't pass for a hit or a heal.
	甲.属性.缩放血量上限(1);
	EXPECT_FALSE(亮());
}

TEST(ArmourBar, is_there_while_it_can_be_seen) {
	TestTree tree;
	一人 甲(tree);
	tree.step(0.1);
	甲.属性.设置最大护甲值(100);
	甲.属性.设置护甲值(1); // less than half a pixel of the bar, which is 40 px wide
	EXPECT_FALSE(甲.护甲().visible());
	甲.属性.设置护甲值(50);
	EXPECT_TRUE(甲.护甲().visible());
	// The bar appears at once but starts at 0 and needs time to reach 50. When the armour is gone,
	// it disappears without sliding down.
	EXPECT_EQ(甲.护甲().value(), 0) << "it grows from nothing";
	tree.step(0.25);
	EXPECT_EQ(甲.护甲().value(), 50);
	甲.属性.设置护甲值(30);
	tree.step(0.15);
	EXPECT_EQ(甲.护甲().value(), 30);
	甲.属性.设置护甲值(0);
	EXPECT_FALSE(甲.护甲().visible());
}

// --- Displays of one hero

namespace {
class 测试装备组件 : public Node, public 安静装备 {
public:
	// Hands out the sword that 放上英雄 puts below this node; other slots are empty.
	Node* 获取槽位实例节点(Id 槽位名) const override { return 槽位名 == "主武器" ? child("剑") : nullptr; }
};

class 测试奇迹 : public Node, public 奇迹全队加成 {
public:
	// This bonus is in percentage points, while the one below is a fraction: 10% becomes 12% with
	// the 2, and 10% becomes 15% with the 0.05.
	double 获取全体暴击率加成() override { return 2; }
	double 获取全体破甲率加成() override { return 0.05; }
};

// A hero with stats, a level and equipment without any effect, who does not fight.
主角色& 放上英雄(TestTree& tree, Id 标识 = "warrior_1") {
	// All parts are attached before the hero enters the tree, so a display that finds him there
	// can read them straight away.
	auto 新的 = std::make_unique<主角色>();
	新的->存档角色标识 = 标识;
	新的->join_group("主角色");
	新的->make_child<Stats>("Stats");
	新的->make_child<测试装备组件>("Equip_node").make_child<武器>("剑").基础伤害 = 10;
	新的->make_child<LevelNode>("Level_node").成长配置 =
	    tree.resources().load<CharacterProgressionData>(Id("objects/角色/成长/" + 标识.str()));
	return tree.root().add(std::move(新的));
}
LevelNode& 等级(主角色& 英雄) { return *英雄.child<LevelNode>("Level_node"); }
}

TEST(StatsSheet, writes_a_heros_numbers) {
	TestTree tree;
	auto& 栏 = tree.add_scene<人物说明栏>("objects/组件/人物说明栏");
	EXPECT_EQ(栏.文本标签->text(), "");
	auto& 英雄 = 放上英雄(tree);
	Stats& 属性 = *英雄.属性节点;
	属性.最大血量 = 120;
	属性.闪避值 = 5;
	属性.暴击率 = 10;
	属性.敏捷 = 3;
	属性.防御 = 6;
	// Adds to the 10 of the sword, which makes the 12 on the sheet.
	属性.设置武器伤害加成来源("测试", 2);
	英雄.攻击频率 = 1.2;
	英雄.连击冷却 = 1;
	等级(英雄).当前等级 = 3;
	tree.step(0.3); // in this time the display finds the hero by itself
	属性.设置血量(80);
	tree.step(0.02);
	EXPECT_EQ(栏.文本标签->text(), "等级 3\n生命 80/120\n防御 6 (减伤 23.1%)\n武器伤害 12\n闪避 5%  暴击 10%\n"
	                               "敏捷 3 (起手 1.7s)\n破甲率 10%\n连击 2 段  冷却 1s\n攻击频率 1.2s/次");

	tree.root().make_child<测试奇迹>("奇迹");
	属性.设置最大护甲值(20);
	// Shown with one decimal, as 79.9. The line for armour appears now because its maximum is
	// above 0, even though the armour itself is 0.
	属性.设置血量(79.94);
	tree.step(0.3);
	EXPECT_EQ(栏.文本标签->text(),
	          "等级 3\n生命 79.9/120\n护甲 0/20\n防御 6 (减伤 23.1%)\n武器伤害 12\n闪避 5%  暴击 12% (含奇迹+2%)\n"
	          "敏捷 3 (起手 1.7s)\n破甲率 15% (含奇迹+5%)\n连击 2 段  冷却 1s\n攻击频率 1.2s/次");

	auto 写有 = [&](const char* 部分) { return 栏.文本标签->text().find(部分) != std::string::npos; };
	// A hidden text isn't updated.
	栏.set_visible(false);
	属性.设置血量(50);
	tree.step(0.3);
	EXPECT_TRUE(写有("79.9"));
	// Showing the sheet brings it up to date at once, without waiting for a step.
	栏.set_visible(true);
	EXPECT_TRUE(写有("生命 50/120"));

	auto& 另一位 = 放上英雄(tree, "ranger_1");
	栏.绑定角色(&另一位);
	EXPECT_TRUE(写有("等级 1\n生命 100/100"));
	// The bound hero disappears. The sheet mustn't keep reading him and looks for another one by
	// itself.
	另一位.free_now();
	tree.step(0.3);
	EXPECT_TRUE(写有("等级 3")) << "the one who is left";
}

TEST(ExperienceBar, shows_each_level_on_its_own) {
	TestTree tree;
	auto& 英雄 = 放上英雄(tree);
	auto& 栏 = tree.add_scene<经验条>("objects/组件/经验条");
	ProgressBar& 条 = *栏.进度条;
	tree.step(0.05);
	EXPECT_EQ(条.highest(), 8);
	// Enough for two levels and 5 points of the third, whose maxima are 8, 13 and 18. The bar has
	// to run through each in turn, and the steps below stop within each of them.
	等级(英雄).增加经验(8 + 13 + 5);
	tree.step(0.12);
	EXPECT_EQ(条.highest(), 8);
	EXPECT_GT(条.value(), 1);
	tree.step(0.2);
	EXPECT_EQ(条.highest(), 13);
	栏.绑定角色(&英雄); // binding the same hero again doesn't interrupt the bar
	tree.step(0.16);
	EXPECT_EQ(条.highest(), 18);
	EXPECT_LT(条.value(), 5);
	tree.step(0.4);
	EXPECT_EQ(条.value(), 5);

	// After a checkpoint was restored, the bar shows the new values without an animation. The same is true for another
	// hero.
	等级(英雄).增加经验(10);
	// Interrupts the animation that the points just added have started.
	EXPECT_TRUE(等级(英雄).导入本局存档(Value::Dict{{"level", 2}, {"experience", 4}}));
	EXPECT_EQ(条.highest(), 13);
	EXPECT_EQ(条.value(), 4);
	等级(英雄).增加经验(15);
	auto& 另一位 = 放上英雄(tree, "ranger_1");
	// The earlier hero's gain is still running at this moment and mustn't carry on into the bar of
	// the new one, who stands at 0 of 8.
	栏.绑定角色(&另一位);
	tree.step(0.5);
	EXPECT_EQ(条.highest(), 8);
	EXPECT_EQ(条.value(), 0);

	// On the highest level the bar stays full.
	EXPECT_TRUE(等级(另一位).导入本局存档(Value::Dict{{"level", 15}, {"experience", 0}}));
	EXPECT_EQ(条.share(), 1);
	等级(另一位).增加经验(3);
	tree.step(0.5);
	EXPECT_EQ(条.share(), 1);
}

TEST(EnergyBar, shows_value_and_maximum) {
	TestTree tree;
	auto& 栏 = tree.add_scene<精力栏>("objects/组件/精力栏");
	EXPECT_EQ(栏.数值文本->text(), "0/0");
	struct 一例 {
		double 当前值, 最大值;
		const char* 文本;
	};
	// The value is kept between 0 and the maximum, and a negative maximum counts as 0. Whole
	// numbers are written without decimals and large ones without an exponent.
	for (auto [当前值, 最大值, 文本] : {一例{3, 10, "3/10"},
	                                    {2.5, 10, "2.5/10"},
	                                    {12, 10, "10/10"},
	                                    {-1, 10, "0/10"},
	                                    {5, -3, "0/0"},
	                                    {1e5, 1e16, "100000/10000000000000000"}}) {
		栏.更新精力显示(当前值, 最大值);
		EXPECT_EQ(栏.数值文本->text(), 文本);
	}
	auto& 英雄 = 放上英雄(tree);
	栏.绑定角色(&英雄);
	tree.step(0.2);
	EXPECT_EQ(栏.精力条->value(), 10);
	英雄.属性节点->设置精力(4);
	EXPECT_EQ(栏.数值文本->text(), "4/10");
	EXPECT_EQ(栏.精力条->value(), 10) << "only the bar takes its time";
	tree.step(0.25);
	EXPECT_EQ(栏.精力条->value(), 4);
	// Unbinding clears the display and ends the connection, so the change to 8 no longer arrives.
	栏.绑定角色(nullptr);
	英雄.属性节点->设置精力(8);
	EXPECT_EQ(栏.数值文本->text(), "0/0");
}

TEST(Portrait, turns_grey_while_one_of_two_is_down) {
	TestTree tree;
	auto& 英雄 = 放上英雄(tree);
	auto& 框 = tree.add_scene<人物头像框>("objects/组件/人物头像框");
	std::string 写下;
	框.阵亡显示变化.connect(框, [&](bool 阵亡) { 写下 += 阵亡 ? '1' : '0'; });
	框.绑定投喂目标角色(&英雄);
	英雄.属性节点->设置等待休息站复活(true);
	英雄.属性节点->设置等待休息站复活(false);
	// One "0" comes from the binding and one from each change. A lone hero who waits for revival
	// isn't shown as fallen.
	EXPECT_EQ(std::exchange(写下, ""), "000") << "alone, he ends the run";
	放上英雄(tree, "ranger_1");
	英雄.属性节点->设置等待休息站复活(true);
	EXPECT_TRUE(框.是否显示阵亡());
	EXPECT_TRUE(框.material);
	// Binding the same hero again reports nothing, which is why only "10" is written in the end.
	框.绑定投喂目标角色(&英雄);
	英雄.属性节点->设置等待休息站复活(false);
	EXPECT_EQ(写下, "10");
	EXPECT_FALSE(框.material);
}

namespace {
class 测试药水 : public ConsumableResource {
public:
	// Refuses a hero in full health, so that the portrait has a reason to turn the potion down.
	操作结果 可以对角色使用(主角色& 角色) const override {
		return 角色.属性节点->血量是否已满() ? 失败("full") : 操作结果();
	}
	void 生效(主角色& 角色) const override { 角色.属性节点->恢复血量(10); }
};
}

TEST(Portrait, takes_consumables_for_its_hero) {
	TestTree tree;
	auto& 框 = tree.add_scene<人物头像框>("objects/组件/人物头像框");
	Res<物品定义> 药水 = make_resource<测试药水>(), 石头 = make_resource<ItemResource>();
	EXPECT_FALSE(框.可以接收({药水})) << "there is nobody";
	auto& 英雄 = 放上英雄(tree);
	// The portrait registers itself once as a place where consumables can be dropped.
	EXPECT_EQ(tree.group(投放组::消耗品).size(), 1u);
	EXPECT_FALSE(框.尝试接收({石头}));
	EXPECT_FALSE(框.尝试接收({药水})) << "he needs none";
	英雄.属性节点->设置血量(50);
	// The potion takes effect on being accepted: 50 + 10 = 60.
	auto 结果 = 框.尝试接收({药水});
	EXPECT_TRUE(结果 && 结果.接收数量 == 1);
	EXPECT_EQ(英雄.属性节点->血量, 60);

	放上英雄(tree, "ranger_1");
	英雄.属性节点->设置等待休息站复活(true);
	EXPECT_TRUE(框.是否显示阵亡()) << "it has found him by itself, and stays with him";
}

// --- The panel

namespace {
struct 面板测试 : testing::Test {
	TestTree tree;
	人物面板节点* 面板 = nullptr;
	// Collects both signals in order: "E" with an index for the equipment, and the first letter of
	// the hero's identifier, w or r, for a change of hero.
	std::string 写下;

	void 打开() {
		面板 = &tree.add_scene<人物面板节点>("objects/组件/人物面板节点");
		// Connected only after the panel is in the tree, so signals sent while it enters aren't
		// recorded.
		面板->装备栏已展示.connect(*面板, [this](int 索引) { 写下 += "E" + std::to_string(索引); });
		面板->当前显示角色变化.connect(*面板, [this](主角色& 角色) { 写下 += 角色.获取存档角色标识().str()[0]; });
	}
	// Returns the names of all visible parts of the panel.
	std::string 可见() const {
		std::string 名称;
		// Follows the order of the children, and every name is followed by a blank, also the last.
		// The cast is unchecked, so all children must be controls.
		for (Node* 子 : 面板->children())
			if (static_cast<Control*>(子)->visible()) 名称 += 子->name().str() + " ";
		return 名称;
	}
};
}

TEST_F(面板测试, a_tap_on_the_portrait_turns_to_the_equipment_and_back) {
	放上英雄(tree);
	打开();
	EXPECT_EQ(可见(), "人物说明栏 人物头像框 经验条 ");
	tree.tap({30, 50});
	EXPECT_EQ(写下, "E0");
	tree.step(0.1);
	EXPECT_LT(面板->人物说明栏->shift().x, -50);
	tree.tap({30, 50}); // ignored, because the panel is still moving
	tree.step(0.2);
	EXPECT_EQ(可见(), "装备栏 人物头像框 经验条 ");
	EXPECT_EQ(面板->人物装备栏->shift(), Vec2());
	tree.tap({30, 50});
	tree.step(0.3);
	EXPECT_EQ(可见(), "人物说明栏 人物头像框 经验条 ");
	// Turning back to the sheet sends no signal, and the ignored tap has left no trace either.
	EXPECT_EQ(写下, "E0");
}

TEST_F(面板测试, heroes_take_turns_and_come_back_as_they_were_left) {
	打开();
	EXPECT_EQ(可见(), "") << "nobody is there yet";
	auto& 游侠 = 放上英雄(tree, "ranger_1");
	// Long enough for the panel to notice a new hero by itself. The ranger gets the second set of
	// displays although he is the first to arrive.
	tree.step(1.1);
	EXPECT_EQ(可见(), "人物说明栏2 人物头像框2 经验条 ");
	放上英雄(tree);
	tree.step(1.1);
	EXPECT_EQ(可见(), "人物说明栏2 人物头像框2 经验条 切换人物按钮 ");
	tree.tap({30, 50});
	tree.step(0.05);
	tree.tap({245, 50}); // a tap while the panel is still turning
	tree.step(0.05);
	// The two taps on the button lead to a single change of hero. A second change would bring the
	// ranger back.
	tree.tap({245, 50});
	EXPECT_LT(面板->人物头像框2->shift().x, 0);
	tree.step(0.5);
	EXPECT_EQ(可见(), "人物说明栏 人物头像框 经验条 切换人物按钮 ");
	面板->切换到下一个角色();
	tree.step(0.5);
	// The ranger's equipment was open when he was left, so it is open again. No second "E1" is
	// sent for it.
	EXPECT_EQ(可见(), "装备栏2 人物头像框2 经验条 切换人物按钮 ");
	EXPECT_EQ(写下, "E1wr");

	// A hero is freed while the panel is still moving.
	游侠.free_now();
	面板->面板切换时长 = 1;
	tree.tap({30, 50});
	tree.step(1.1);
	// With one hero left, the button for switching is gone too, and the panel shows the warrior's
	// sheet.
	EXPECT_EQ(可见(), "人物说明栏 人物头像框 经验条 ");
}
