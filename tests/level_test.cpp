/*
 * Tests how a level node turns experience into levels, passes the numbers of its table on to the
 * fighter, and saves and restores its state. The fixture builds a table of four levels and puts a
 * fighter with stats, movement and a level node into the tree. Level and experience signals are
 * written into one string, so a single comparison checks their values, their number and their
 * order.
 */
#include "code/战斗/level_node.h"
#include "code/物品/装备组件.h"
#include "tests/fighters.h"

namespace {
class Level : public testing::Test {
protected:
	TestTree tree;
	Res<CharacterProgressionData> 配置 = make_resource<CharacterProgressionData>();
	std::string 写下;

	Level() {
		配置.edit().character_id = "warrior_1";
		// The experience needed to leave each level. The last level must have 0, as nothing
		// follows it; any other number there makes the table invalid.
		int 所需[] = {100, 120, 200, 0};
		for (int i = 0; i < 4; i++)
			配置.edit().等级列表.push_back({.等级 = i + 1,
			                                .升级所需经验 = 所需[i],
			                                .最大血量 = 100.0 + 20 * i,
			                                .最大精力 = 10.0 + 2 * i,
			                                .移动速度 = 200.0 + i,
			                                .攻击间隔 = 1.0 - 0.1 * i});
	}

	// 设置 runs before the fighter enters the tree, so the node already finds its table, or the lack
	// of one, on entry. The signals are connected only afterwards, so the initial setup leaves
	// nothing in 写下.
	LevelNode& 放上(const std::function<void(LevelNode&)>& 设置 = {}) {
		auto 身体 = std::make_unique<战斗者>();
		身体->make_child<Stats>("Stats");
		身体->make_child<BasicMoveNode>("Basic_move_node");
		auto& 等级 = 身体->make_child<LevelNode>("Level_node");
		等级.成长配置 = 配置;
		if (设置) 设置(等级);
		tree.root().add(std::move(身体));
		等级.等级变化.connect(等级, [&](int 新的, const 等级成长& 成长) {
			写下 += "L" + std::to_string(新的) + "+" + std::to_string(int(成长[0].数值)) + " ";
		});
		等级.经验值变化.connect(
		    等级, [&](int 现有, int 所需) { 写下 += std::to_string(现有) + "/" + std::to_string(所需) + " "; });
		return 等级;
	}
	static Stats& 属性(LevelNode& 等级) { return *等级.parent()->child<Stats>("Stats"); }
};
}

TEST_F(Level, one_gain_raises_as_many_levels_as_it_pays_for) {
	auto& 等级 = 放上();
	// 250 pays 100 for level 2 and 120 for level 3, which leaves 30 of the 200 needed next. Each
	// level is announced by itself, the experience only once at the end.
	等级.增加经验(250);
	EXPECT_EQ(std::exchange(写下, ""), "L2+20 L3+20 30/200 ");
	等级.增加经验(0);
	等级.增加经验(-5);
	EXPECT_EQ(写下, "");
	等级.增加经验(170);
	EXPECT_EQ(std::exchange(写下, ""), "L4+20 0/0 ");
	EXPECT_TRUE(等级.是否已满级());
	// At the highest level experience still adds up, but nothing is needed any more, hence 50/0.
	等级.增加经验(50);
	EXPECT_EQ(写下, "50/0 ");
	EXPECT_FALSE(等级.调试强制升级一级());
}

TEST_F(Level, what_is_earned_by_a_level_up_counts_too) {
	auto& 等级 = 放上();
	等级.等级变化.connect(tree.root(), [&](int 新的, const 等级成长&) {
		// This gain arrives while the first one is still being handled. It pays 120 for level 3
		// and leaves 10, and both gains together report the experience once.
		if (新的 == 2) 等级.增加经验(130);
	});
	等级.增加经验(100);
	EXPECT_EQ(写下, "L2+20 L3+20 10/200 ");
}

TEST_F(Level, a_level_brings_its_numbers_but_does_not_heal) {
	auto& 等级 = 放上();
	auto& 身体 = *static_cast<战斗者*>(等级.parent());
	EXPECT_EQ(属性(等级).血量, 100);
	EXPECT_EQ(身体.移动节点->移动速度, 200);
	属性(等级).设置血量(80);
	属性(等级).设置精力(5);
	等级.增加经验(100);
	EXPECT_EQ(属性(等级).最大血量, 120);
	EXPECT_EQ(属性(等级).血量, 80);
	// Unlike health, energy grows along with its maximum: the maximum goes from 10 to 12, so 5
	// becomes 7.
	EXPECT_EQ(属性(等级).精力, 7);
	EXPECT_EQ(身体.移动节点->移动速度, 201);
	EXPECT_DOUBLE_EQ(身体.攻击频率, 0.9);

	等级.调试禁止自动升级 = true;
	等级.增加经验(500);
	EXPECT_EQ(等级.当前等级, 2);
	// A forced level costs nothing, so the 500 stay although level 2 asks for only 120.
	EXPECT_TRUE(等级.调试强制升级一级());
	EXPECT_EQ(等级.当前经验值, 500);
}

TEST_F(Level, a_checkpoint_brings_back_level_and_experience_and_refuses_nonsense) {
	auto& 等级 = 放上();
	struct 一例 {
		Value 快照;
		const char* 原因;
	};
	// Experience is looked up before the level, so a value that is no dictionary reports missing
	// experience. A level must be a whole number within the table, and text in place of experience
	// gets the same reason as a negative number.
	const 一例 例子[] = {
	    {Value::Dict{{"level", 2}}, "missing_experience"},
	    {Value::Dict{{"experience", 2}}, "invalid_level"},
	    {Value::Dict{{"level", 9}, {"experience", 2}}, "invalid_level"},
	    {Value::Dict{{"level", 1.5}, {"experience", 2}}, "invalid_level"},
	    {Value::Dict{{"level", 2}, {"experience", -1}}, "negative_experience"},
	    {Value::Dict{{"level", 2}, {"experience", "x"}}, "negative_experience"},
	    {Value("x"), "missing_experience"},
	};
	for (auto& 例 : 例子) EXPECT_EQ(等级.导入本局存档(例.快照).reason.text(), 例.原因);
	// A refused snapshot must not change anything or send a signal.
	EXPECT_EQ(写下, "");

	bool 恢复中 = false;
	等级.等级变化.connect(tree.root(), [&] { 恢复中 = 等级.正在恢复导入(); });
	// The restore goes from level 1 to 3 with a single signal. The 500 are kept as saved and don't
	// buy level 4, although 200 would be enough.
	EXPECT_TRUE(等级.导入本局存档(Value::Dict{{"level", 3}, {"experience", 500}}));
	EXPECT_EQ(写下, "L3+20 500/200 ");
	EXPECT_TRUE(恢复中);
	EXPECT_EQ(等级.导出本局存档(), Value(Value::Dict{{"level", 3}, {"experience", 500}}));
}

TEST_F(Level, a_bad_table_is_reported_and_gives_no_level) {
	LogCapture log;
	放上([](LevelNode& 等级) { 等级.成长配置 = nullptr; }).增加经验(100);
	EXPECT_TRUE(log.has(LogLevel::Error, "Level_node 未配置 CharacterProgressionData"));
	配置.edit().等级列表.back().升级所需经验 = 7;
	auto& 等级 = 放上();
	EXPECT_TRUE(log.has(LogLevel::Error, "Level_node 成长配置无效：满级 4"));
	// With an invalid table the fighter keeps the speed of his move node, 300, and doesn't get the
	// 200 of level 1.
	EXPECT_EQ(static_cast<战斗者*>(等级.parent())->移动节点->移动速度, 300);
}
