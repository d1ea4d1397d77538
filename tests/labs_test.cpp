/*
 * Plays the developers' screens in a TestTree: a test changes to a screen, calls its operations by
 * name or taps its buttons, lets time pass, and then reads labels, dummies and the log. The
 * launcher's tests first store a run, because they ask what becomes of it. The labs' tests share a
 * fixture whose helpers work on the bench that was opened last, so 打开 has to come before the
 * others. One test taps all buttons of six screens, and the last reads the preview's text for
 * several stages and teams.
 */
#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/save_system/save_manager.h"
#include "code/singletons.h"
#include "code/事件系统/event_system.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/技能系统/runtime/ranger_combat_controller.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/物品/item_dic.h"
#include "code/状态系统/状态管理器.h"
#include "engine/ui/label.h"
#include "engine/ui/option_list.h"
#include "engine/ui/scroll_box.h"
#include "objects/screen/游侠试验/ranger_stage4_lab.h"
#include "objects/screen/游侠试验/ranger_training_dummy.h"
#include "tests/kit.h"

// Screens that only developers open: the launcher, the ranger's labs, and the preview of her equipment.

// --- The launcher

namespace {
constexpr Id 启动器 = "objects/screen/新手难度启动器", 战斗场景 = "objects/screen/battle_screen",
             新手难度 = "objects/event/编排配置/新手难度事件配置",
             别的难度 = "objects/event/编排配置/史莱姆王的踪迹事件配置";

class Launcher : public testing::Test {
protected:
	TestTree tree;
	template <class T> T& 获取() { return *singleton<T>(tree.root()); }

	// Leaves a run that can be continued, in a difficulty other than the launcher's, so that a
	// test can tell the old run from a new one. The singletons must exist before the difficulty is
	// set, and the battle screen has to play for a moment before the final check.
	void 存下一局() {
		add_singletons(tree.root());
		auto 难度 = tree.resources().load<EventDifficultyProfileData>(别的难度);
		ASSERT_TRUE(获取<Event_system>().设置当前难度配置(难度));
		ASSERT_TRUE(获取<SaveManager>().准备开始新本局(难度.get()));
		tree.change_scene(战斗场景);
		tree.step(0.1);
		ASSERT_TRUE(获取<SaveManager>().是否存在可继续本局());
	}
};
}

TEST_F(Launcher, begins_a_new_run_of_the_easiest_difficulty_over_the_saved_one) {
	存下一局();
	const auto 旧局 = 获取<SaveManager>().获取本局存档摘要().run_id;
	tree.change_scene(启动器);
	tree.step(0.1);
	// The old run is already gone here, while the new one can't be continued yet.
	EXPECT_FALSE(获取<SaveManager>().是否存在可继续本局());
	tree.step(8); // waits until the loading page is gone
	ASSERT_EQ(tree.current_scene()->scene_path(), 战斗场景);
	EXPECT_EQ(获取<Event_system>().获取当前难度事件配置()->path(), 新手难度);
	EXPECT_NE(获取<SaveManager>().获取本局存档摘要().run_id, 旧局);
	EXPECT_TRUE(主角色::查找(tree, "warrior_1"));
	EXPECT_FALSE(主角色::查找(tree, "ranger_1"));
}

TEST_F(Launcher, says_why_it_can_not_begin) {
	存下一局();
	const auto 难度 = tree.resources().load<EventDifficultyProfileData>(新手难度);
	const auto 副本 = copy_of(难度); // a copy has no path by which a saved run could name it
	// Each case breaks one more thing and tells whether the old run survives. The cases build on
	// each other: the second puts a copy at the path that the first gave a scene, and the third
	// makes this copy an available difficulty, so the launcher gets as far as preparing the run.
	// The only case that keeps the old run must come first, because the later ones lose it.
	struct {
		const char* 信息;
		bool 旧局还在;
		std::function<void()> 出错;
	} const 各种[] = {
	    {"无法加载新手难度配置", true, [&] { tree.resources().add(新手难度, tree.resources().load(战斗场景)); }},
	    {"新手难度配置不可用", false, [&] { tree.resources().add(新手难度, 副本); }},
	    {"新本局准备失败", false, [&] { 获取<Event_system>().可用难度事件配置 = {副本}; }},
	    {"无法加载战斗场景", false,
	     [&] {
		     // Puts the real difficulty back, so that only the battle scene is wrong: its path now
		     // holds a resource that isn't a scene.
		     tree.resources().add(新手难度, 难度);
		     获取<Event_system>().可用难度事件配置 = {难度};
		     tree.root().child("LoadingScreen")->free_now();
		     tree.resources().add(战斗场景, 副本);
	     }},
	};
	// The same reason must appear in the log, as an error, and on the screen.
	auto 启动失败 = [&](const std::string& 信息) {
		LogCapture 日志;
		tree.change_scene(启动器);
		tree.step(0.1);
		EXPECT_TRUE(日志.has(LogLevel::Error, "[新手难度启动] " + 信息));
		EXPECT_EQ(tree.current_scene()->find<Label>("中心点/提示标签")->text(), "启动失败：" + 信息);
	};
	for (auto& 一种 : 各种) {
		一种.出错();
		启动失败(一种.信息);
		EXPECT_EQ(获取<SaveManager>().是否存在可继续本局(), 一种.旧局还在) << 一种.信息;
	}
	// This comes last because the loop above needs the SaveManager to ask about the old run.
	获取<SaveManager>().free_now();
	启动失败("缺少 SaveManager 或 Event_system");
}

// --- The ranger's labs

namespace {
class Labs : public testing::Test {
protected:
	TestTree tree;
	// Null if the screen is no RangerStage4Lab. The helpers below use it without a check.
	RangerStage4Lab* 试验台 = nullptr;

	void SetUp() override { add_singletons(tree.root()); }
	void 打开(std::string_view 名称) {
		tree.change_scene(Id("objects/screen/游侠试验/" + std::string(名称)));
		tree.step(0.2);
		试验台 = dynamic_cast<RangerStage4Lab*>(tree.current_scene());
	}
	// Calls an operation of the bench by its name and fails if there is none. With 0 seconds no
	// time passes, so the test sees the immediate effect.
	void 做(Id 操作, Value 参数 = {}, double 秒 = 0) {
		ASSERT_TRUE(call_operation(*试验台, 操作, {&参数, 1})) << 操作.c_str();
		if (秒 > 0) tree.step(秒);
	}
	// Null once the dummy has been removed.
	RangerTrainingDummy* 木桩(int 几号) {
		return 试验台->世界容器->child<RangerTrainingDummy>(Id("木桩" + std::to_string(几号)));
	}
	double 失血(int 几号) { return 木桩(几号)->属性节点->最大血量 - 木桩(几号)->属性节点->血量; }
	// The signed horizontal distance from the ranger, rounded: the warrior at -80 stands to her
	// left.
	int 离游侠(const Node2D& 谁) { return int(std::lround(谁.world_position().x - 试验台->游侠->world_position().x)); }
	SkillCaster& 释放器() { return *试验台->游侠->child<SkillCaster>("SkillCaster"); }
	// Names and levels of her skills in the order of their slots, such as "狙击箭·破绽3 稳弦1", or an
	// empty text if she has none.
	std::string 会的() {
		std::string 全部;
		for (auto& 一个 : 释放器().skill_instances())
			全部 += (全部.empty() ? "" : " ") + 一个->data->技能名称 + std::to_string(一个->技能等级);
		return 全部;
	}
	std::string 读数() {
		// The text needs a moment to catch up with the bench, so each reading also plays 0.15 s.
		tree.step(0.15);
		return 试验台->读数->text();
	}
	// The second reading is evaluated only if the check fails.
	void 读到(std::string_view 文本) { EXPECT_NE(读数().find(文本), std::string::npos) << 文本 << "\n\n" << 读数(); }
};
}

TEST_F(Labs, heroes_do_nothing_by_themselves) {
	打开("阶段4");
	EXPECT_EQ(离游侠(*试验台->战士), -80);
	// The dummies stand at 150, 240 and 330.
	for (int 几号 : {1, 2, 3}) EXPECT_EQ(离游侠(*木桩(几号)), 60 + 90 * 几号);
	tree.step(5);
	EXPECT_EQ(离游侠(*试验台->战士), -80);
	EXPECT_EQ(失血(1) + 失血(2) + 失血(3), 0);
	木桩(2)->属性节点->设置血量(0);
	EXPECT_EQ(木桩(2)->读数标签->text(), "木桩2\n损血 10000 / 10000");
	木桩(2)->复位();
	EXPECT_EQ(木桩(2)->读数标签->text(), "木桩2\n损血 0 / 10000");
	EXPECT_EQ(读数(), "阶段4实验室（无收益木桩）\n目标:无 连续:0 标记:无 0.00s\n施法/段:—\n"
	                  "精力 10.0  冷却 0.00  暂停 否 / 控制 否");
}

TEST_F(Labs, each_button_of_the_bench_does_one_thing) {
	auto 闪避值 = [&] { return 木桩(1)->属性节点->闪避值; };
	auto 精力 = [&] { return 试验台->游侠->属性节点->精力; };
	// 秒 is the time an operation gets before its result is checked: an attack needs a second to
	// land, while a switch works at once.
	struct {
		Id 操作;
		Value 参数;
		double 秒;
		std::function<bool()> 结果;
	} const 各个[] = {
	    {"普攻一次", {}, 1, [&] { return 失血(1) > 0 && 失血(2) == 0; }},
	    {"战士普攻一次", {}, 1, [&] { return 失血(1) > 0 && 离游侠(*试验台->战士) == 150 - 42; }},
	    {"释放测试技能", 1, 3, [&] { return 失血(1) > 0 && 会的() == "迅捷连射1"; }},
	    {"释放测试技能", 4, 1, [&] { return 会的().empty(); }},
	    {"同编号双靶探针", {}, 0, [&] { return 失血(1) > 0 && 失血(1) == 失血(2) && 失血(3) == 0; }},
	    {"清空精力", {}, 0, [&] { return 精力() == 0; }},
	    {"补满精力", {}, 0, [&] { return 精力() == 10; }},
	    {"切换控制", {}, 0, [&] { return 释放器().是否施法锁定(); }},
	    {"切换暂停", {}, 0, [&] { return tree.paused(); }},
	    {"交换近桩", {}, 0, [&] { return 离游侠(*木桩(1)) == 240 && 离游侠(*木桩(2)) == 150; }},
	    {"布置掩护靶阵", {}, 0, [&] { return 离游侠(*试验台->战士) == 230 && 离游侠(*木桩(3)) == 304; }},
	    {"首桩闪避切换", {}, 0, [&] { return 闪避值() == 100; }},
	    {"首桩免伤切换", {}, 0, [&] { return 木桩(1)->属性节点->是否完全免伤(); }},
	    {"击毁首桩", {}, 0, [&] { return !木桩(1)->属性节点->是否存活(); }},
	    {"清空目标", {}, 0.1, [&] { return !木桩(1) && !木桩(2) && !木桩(3); }},
	};
	for (auto& 一个 : 各个) {
		SCOPED_TRACE(一个.操作.c_str());
		// A new screen for each row keeps one operation from helping or hiding another.
		打开("阶段4");
		做(一个.操作, 一个.参数, 一个.秒);
		EXPECT_TRUE(一个.结果());
		// The reset below needs running time, so a pause has to end first.
		if (tree.paused()) 做("切换暂停");
		做("重置木桩", {}, 0.1);
		// The reset brings back removed dummies, their places and health, and also the ranger's
		// energy.
		EXPECT_TRUE(离游侠(*木桩(1)) == 150 && 失血(1) == 0 && 闪避值() == 0 && 精力() == 10);
	}
}

TEST_F(Labs, what_another_holds_stays_held) {
	打开("阶段4");
	释放器().设置施法锁定来源("别人", true);
	// The switch adds no lock of its own while someone else holds one. Otherwise the caster would
	// stay locked after the other lets go.
	做("切换控制");
	EXPECT_TRUE(释放器().是否施法锁定());
	释放器().设置施法锁定来源("别人", false);
	EXPECT_FALSE(释放器().是否施法锁定());
	做("清空目标");
	static constexpr Id 无桩可用[] = {"普攻一次",     "战士普攻一次", "同编号双靶探针", "交换近桩",
	                                  "首桩闪避切换", "首桩免伤切换", "击毁首桩"};
	// Without dummies these operations have no target, but they must still run without harm.
	for (Id 操作 : 无桩可用) 做(操作, {}, 0.5);
}

TEST_F(Labs, active_skills_come_at_each_level_and_in_each_branch) {
	打开("阶段5");
	读到("阶段5·未选择：先选档位，再点释放狙击箭\n");
	// The number counts from 0, so 0 is level 1 and 1 is level 2. From 2 on it names a branch at
	// level 3. Buttons without a number give level 1.
	struct {
		Id 操作;
		Value 参数;
		const char* 技能;
	} const 各个[] = {
	    {"释放测试技能", 0, "狙击箭1"},      {"释放测试技能", 1, "狙击箭2"},      {"释放测试技能", 2, "狙击箭·破绽3"},
	    {"释放测试技能", 4, "狙击箭·破绽3"}, {"选择贯穿档位", 3, "贯穿箭·钉射3"}, {"选择掩护档位", 1, "掩护射击2"},
	    {"释放狙击箭", {}, "狙击箭1"},       {"使用贯穿箭", {}, "贯穿箭1"},       {"释放掩护射击", {}, "掩护射击1"},
	};
	for (auto& 一个 : 各个) {
		做(一个.操作, 一个.参数);
		// The whole list is compared, so this also shows that a new choice replaces the skill
		// before it.
		EXPECT_EQ(会的(), 一个.技能) << 一个.操作.c_str();
	}
	读到("阶段5·掩护射击：已选择：掩护射击 1级（切换档位仅用于测试）\n");
	tree.step(2);
	EXPECT_GT(失血(1) + 失血(2) + 失血(3), 0);
	EXPECT_FALSE(释放器().获取技能实例(0)->can_cast());
	做("重置当前冷却");
	EXPECT_TRUE(释放器().获取技能实例(0)->can_cast());

	tree.pause();
	// In a pause the choice is refused. Otherwise she would now have 狙击箭2, as in the table above.
	做("释放测试技能", 1);
	EXPECT_EQ(会的(), "掩护射击1");
	做("释放贯穿箭");
	tree.pause(false);
	读到("阶段5·掩护射击：未选择技能：请先点选档位按钮\n");
}

TEST_F(Labs, an_aimed_shot_goes_to_the_healthiest_or_the_marked_one) {
	打开("阶段5");
	做("布置血量靶阵");
	EXPECT_EQ(木桩(2)->读数标签->text(), "木桩2\n损血 0 / 10000"); // the dummy shows this until it is hit
	做("释放狙击箭", {}, 2);
	EXPECT_GT(失血(2), 1000);
	EXPECT_EQ(失血(1), 0);
	做("标记首桩");
	// The first shot left the skill on its cooldown, which would hold back the second.
	做("重置狙击冷却");
	做("释放狙击箭", {}, 2);
	EXPECT_GT(失血(1), 0);
	读到("标记:木桩1");
	读到("→ 木桩1 伤害");
}

// The log tells whom the arrows should hit.
TEST_F(Labs, a_cover_shot_protects_the_warrior) {
	打开("阶段5");
	做("布置掩护靶阵");
	做("释放掩护射击", {}, 2);
	// The first dummy is the one that the arrows have to leave alone.
	EXPECT_EQ(失血(1), 0);
	EXPECT_GT(失血(2), 0);
	EXPECT_GT(失血(3), 0);
}

TEST_F(Labs, passives_hang_beside_the_active_skill) {
	打开("阶段6");
	做("释放测试技能", 2);
	做("挂节用", 2);
	做("挂稳弦", 1);
	// The slots have a fixed order: 节用 was added first but stands behind 稳弦.
	EXPECT_EQ(会的(), "狙击箭·破绽3 稳弦1 节用2");
	读到("\n稳弦：未生效 计时0.00/3.0s 倍率1.10  节用：本场0/2次");
	// Here the number counts from 1, and 4 is a branch at level 3.
	做("挂稳弦", 4);
	EXPECT_EQ(会的(), "狙击箭·破绽3 稳弦·镇定3 节用2");
	读到("否\n节用：本场0/2次"); // only the basic skill has a line in this text, not its evolutions
	// Another active skill leaves the passives in place.
	做("选择贯穿档位", 1);
	EXPECT_EQ(会的(), "贯穿箭2 稳弦·镇定3 节用2");
	// 0 takes a passive off.
	做("挂稳弦", 0);
	做("挂节用", 0);
	做("挂趁势", 2);
	做("挂协同", 1);
	EXPECT_EQ(会的(), "贯穿箭2 趁势追击2 协同射击1");
	读到("趁势追击：趁势：倍率1.35 余势0.0s(0目标)  协同射击：协同：ICD0.00s 待发无");
	做("战士普攻一次", {}, 1);
	读到("协同射击：协同：ICD");
	// The check before this one would also pass with a cooldown of 0. This one shows that the
	// warrior's attack has started it.
	EXPECT_NE(读数().find("ICD3."), std::string::npos);

	做("重置木桩");
	做("眩晕首桩", {}, 0.1);
	EXPECT_TRUE(木桩(1)->眩晕图标->visible());
	tree.step(2);
	EXPECT_FALSE(木桩(1)->眩晕图标->visible());
	做("易伤首桩", {}, 0.1);
	EXPECT_TRUE(木桩(1)->属性节点->获取状态管理器()->拥有状态("armor_break_vulnerable"));
}

TEST_F(Labs, the_log_tells_what_she_may_be_offered) {
	打开("阶段7");
	const std::string 之前 = 会的();
	LogCapture 日志;
	做("列出合法池");
	EXPECT_TRUE(日志.has(LogLevel::Info, "[RangerStage7Lab] 池=ranger"));
	EXPECT_TRUE(日志.has(LogLevel::Info, "  狙击箭 权重1.00 新技能允许 升级允许 永久门禁可用"));
	做("预览候选");
	EXPECT_TRUE(日志.has(LogLevel::Info, "[RangerStage7Lab] 预览 角色=ranger_1 池=ranger"));
	EXPECT_TRUE(日志.has(LogLevel::Info, "候选=[新技能:"));
	// Listing and previewing must not teach her anything.
	EXPECT_EQ(会的(), 之前);
}

// The text tells how many arrows hit each dummy.
TEST_F(Labs, as_many_arrows_of_the_rapid_shot_hit_as_its_text_promises) {
	打开("迅捷连射");
	for (int 档位 = 0; 档位 < 5; 档位++) {
		SCOPED_TRACE(档位);
		做("演示", 档位, 3);
		const std::string 文本 = 读数();
		const int 木桩数 = 木桩(2) ? 2 : 1;
		EXPECT_EQ(木桩数, 档位 == 3 ? 2 : 1);
		// The first number in the text is the promised number of arrows. With 3 arrows and two
		// dummies, the bench has to count 6 hits.
		const int 承诺 = std::atoi(文本.c_str() + 文本.find_first_of("0123456789"));
		EXPECT_GE(承诺, 3) << 文本;
		读到("本次碰撞次数：" + std::to_string(承诺 * 木桩数) + "（");
	}
}

namespace {
class AllLabs : public Labs, public testing::WithParamInterface<const char*> {};
INSTANTIATE_TEST_SUITE_P(Scenes, AllLabs,
                         testing::Values("阶段4", "阶段5", "阶段6", "阶段7", "迅捷连射", "阶段10预览"));
}

TEST_P(AllLabs, have_only_buttons_that_can_be_tapped_and_leave_a_way_on) {
	打开(GetParam());
	// The buttons are collected before the first tap, because a tap can change the tree during the
	// walk.
	std::vector<Button*> 全部;
	tree.current_scene()->each([&](Node& 节点) {
		if (auto 按钮 = dynamic_cast<Button*>(&节点)) 全部.push_back(按钮);
	});
	ASSERT_FALSE(全部.empty());
	auto 点 = [&](Button& 按钮) {
		// A button outside the visible part of a list couldn't be hit at its centre.
		if (auto 列表 = 按钮.ancestor<ScrollBox>()) 列表->show(按钮);
		tree.step(0.1);
		EXPECT_GE(按钮.screen_rect().size.y, 44);
		int 次数 = 0;
		auto& 连接 = 按钮.pressed.connect(tree.root(), [&] { 次数++; });
		tree.tap(按钮.screen_rect().center());
		连接.end();
		EXPECT_EQ(次数, 1);
		// An open list could cover the button that is tapped next.
		if (auto 选项 = dynamic_cast<OptionList*>(&按钮)) 选项->close();
		tree.step(1);
	};
	for (Button* 按钮 : 全部) {
		SCOPED_TRACE(按钮->path());
		LogCapture 日志;
		点(*按钮);
		// A button that pauses the game must also end the pause, or the rest would be tapped in a
		// game that stands still.
		if (tree.paused()) 点(*按钮);
		EXPECT_FALSE(tree.paused());
		for (auto& 行 : 日志.lines()) EXPECT_EQ(行.level, LogLevel::Info) << 行.text;
	}
}

// --- The preview

TEST_F(Labs, the_preview_tells_what_can_be_found_in_a_stage) {
	打开("阶段10预览");
	auto& 预览 = *tree.current_scene();
	auto& 队伍 = *预览.find<OptionList>("列/队伍选择");
	auto 文本 = [&](int 阶段, int 选择) {
		队伍.set_index(选择);
		Value 参数 = 阶段;
		call_operation(预览, "显示阶段", {&参数, 1});
		return 预览.find<Label>("列/框/滚动/读数")->text();
	};
	// Stages outside the range take the nearest one: -1 shows the first and 7 the last. The line
	// breaks around 一行 make sure that a whole line matches.
	struct {
		int 阶段, 队伍;
		const char* 开头;
		const char* 一行;
	} const 各种[] = {
	    {0, 2, "前期 · 战士与游侠\n\n", "\n木制弓：进入装备候选，基础权重 2；商店品质规则不允许\n"},
	    {0, 2, "前期", "\n游猎皮衣：进入装备候选，基础权重 0.5；商店品质规则不允许\n"},
	    {1, 2, "前中期", "\n轻羽弓：进入装备候选，基础权重 2\n"},
	    {2, 0, "中后期 · 战士（未解锁游侠）\n\n", "\n轻羽弓：本局没有出战游侠\n"},
	    {7, 1, "后期 · 战士（游侠留守）\n\n", "\n猎魂长弓：本局没有出战游侠\n"},
	    {-1, 2, "前期", "\n\n这是新候选预览，不改实际队伍或存档。\n"},
	};
	for (auto& 一种 : 各种) {
		const std::string 全文 = 文本(一种.阶段, 一种.队伍);
		EXPECT_TRUE(全文.starts_with(一种.开头)) << 全文;
		EXPECT_NE(全文.find(一种.一行), std::string::npos) << 一种.一行 << 全文;
	}

	auto& 目录 = *singleton<ItemDic>(tree.root());
	// The package is copied before the change, so the weight of 0 reaches only this ItemDic and
	// not the loaded resource.
	auto 包 = copy_of(目录.游侠四阶段装备包[3]);
	包.edit().条目列表[0].基础权重 = 0;
	目录.游侠四阶段装备包[3] = 包;
	EXPECT_NE(文本(3, 2).find("\n穿甲长弓：本阶段不投放\n"), std::string::npos);
	// 目录 must not be used after this. The preview then has to explain itself instead of failing.
	目录.free_now();
	EXPECT_EQ(文本(0, 2), "ItemDic 未加载，无法预览");
}
