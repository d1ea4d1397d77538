#include "code/save_system/battle_save_bridge.h"
#include "code/战斗/level_node.h"
#include "code/技能系统/skill_dic.h"
#include "code/核心/global_data.h"
#include "engine/ui/label.h"
#include "engine/ui/option_list.h"
#include "engine/ui/text_field.h"
#include "tests/debug_tools.h"
#include "tests/skills.h"

// The debug panel's tools for saved runs, and for the hero himself.

// --- Saved runs, in a real battle

namespace {
class SaveTools : public DebugTools {
protected:
	std::int64_t 金币() { return 获取<GlobalData>().coin(); }
	void 开始战斗() {
		auto 事件 = tree.resources().load<EncounterEventResource>("objects/event/事件资源/战斗遭遇/遭遇史莱姆王");
		ASSERT_TRUE(获取<Event_system>().调试启动事件(事件));
		ASSERT_TRUE(等到(5, [this] { return !tree.group("敌人").empty(); }));
	}
	// Checks that a saved run was loaded: its battle is paused until the player taps the button.
	void 检查已读档(const Ref<Node>& 旧场景) {
		tree.step(0.5);
		EXPECT_FALSE(旧场景);
		EXPECT_TRUE(tree.paused());
		tree.tap(控件(*tree.current_scene()->first("读取存档提示"), "继续按钮").screen_rect().center());
		EXPECT_FALSE(tree.paused());
		EXPECT_TRUE(走着());
		EXPECT_FALSE(获取<Event_system>().是否正在等待存档恢复());
	}
};
}

TEST_F(SaveTools, tell_what_each_checkpoint_holds) {
	auto 角色 = [](Id 标识, double 血量, int 等级, int 经验) {
		return D{{"character_id", 标识},
		         {"level", D{{"level", 等级}, {"experience", 经验}}},
		         {"resources", D{{"health", 血量}}}};
	};
	const D 满的{{"characters", L{角色("warrior_1", 86.5, 3, 12), 角色("ranger_1", 70, 2, 5)}},
	             {"global_data", D{{"coin", 120}}},
	             {"inventory", D{{"normal_slots", L{D(), D{{"item_id", "铁头盔"}}}},
	                             {"miracle_slots", L{D{{"resource_path", "a/b/怪东西"}, {"quantity", 3}}}}}}};
	const int 所需 = 战士().child<LevelNode>("Level_node")->获取下一级所需经验值(3);
	auto& 桥 = *tree.current_scene()->first<BattleSaveBridge>();
	auto 记下 = [&](const Value& 快照) {
		LogCapture log;
		桥.本局检查点已保存详情(7, 快照);
		return log.lines().empty() ? "" : log.lines().front().text;
	};
	EXPECT_EQ(记下(满的), "[战斗调试面板] 自动保存 #7：\n"
	                      "角色[warrior_1] 血量=86.5 等级=3 经验=12/" +
	                          std::to_string(所需) +
	                          "\n角色[ranger_1] 血量=70 等级=2 经验=5\n金币=120\n道具: 铁头盔x1，怪东西x3");
	EXPECT_EQ(记下(D{{"characters", L{D()}}}),
	          "[战斗调试面板] 自动保存 #7：\n角色[未知] 血量=? 等级=0 经验=0\n金币=0\n道具: (空)");
	面板->设置强制调试显示(false);
	EXPECT_EQ(记下(满的), ""); // nothing is logged for normal players
}

TEST_F(SaveTools, keep_a_run_in_a_slot_and_load_it_in_the_middle_of_a_fight) {
	auto& 状态 = 控件<Label>(*面板, "槽位状态");
	EXPECT_EQ(状态.text(), "槽位 1：空\n槽位 2：空\n槽位 3：空");
	控件<OptionList>(*面板, "槽位选择").set_index(2);
	获取<GlobalData>().set_coin(120);
	EXPECT_EQ(按("手动存档"), "已手动存档到槽位 3");
	EXPECT_EQ(状态.text(), "槽位 1：空\n槽位 2：空\n槽位 3：有存档");

	获取<GlobalData>().set_coin(5);
	开始战斗();
	tree.hold_pause(*界面);
	Ref<Node> 旧场景 = tree.current_scene();
	EXPECT_EQ(按("读取该槽位"),
	          "读取槽位 3：run_id=" + 获取<SaveManager>().获取当前对局标识() + " checkpoint_serial=2");
	检查已读档(旧场景);
	EXPECT_EQ(金币(), 120);
}

TEST_F(SaveTools, load_the_last_checkpoint_with_two_taps) {
	const auto 原有金币 = 金币();
	获取<GlobalData>().set_coin(原有金币 + 5);
	开始战斗();
	Ref<Node> 旧场景 = tree.current_scene();
	点控件(控件(*面板, "角色与存档"));
	auto 日志 = 听([&] { 点控件(控件(*面板, "读取存档")); });
	EXPECT_TRUE(日志.starts_with("读取本局存档：run_id=" + 获取<SaveManager>().获取当前对局标识() +
	                             " checkpoint_serial=1\n即将恢复：\n角色[warrior_1] 血量="))
	    << 日志;
	检查已读档(旧场景);
	EXPECT_EQ(金币(), 原有金币);
	打开页面();
	获取<SaveManager>().清除本局存档("test");
	EXPECT_EQ(按("读取存档"), "没有可读取的本局存档（先正常完成一个事件触发检查点写入）");
}

TEST_F(SaveTools, leave_the_battle_alone_when_a_run_cant_be_saved_or_loaded) {
	开始战斗();
	Ref<Node> 场景 = tree.current_scene();
	EXPECT_EQ(按("读取该槽位"), "槽位 1 没有存档（先手动存档一次）");
	{
		FullDisk 满了(tree);
		EXPECT_TRUE(按("手动存档").starts_with("手动存档到槽位 1 失败："));
	}
	// A save that can be read, but not played.
	const D 没有英雄{{"save_version", 4}};
	ASSERT_TRUE(获取<SaveManager>().手动存档到槽位(1, 没有英雄));
	EXPECT_TRUE(按("读取该槽位").starts_with("读取槽位 1 失败："));
	ASSERT_TRUE(获取<SaveManager>().写入本局检查点(没有英雄));
	EXPECT_TRUE(按("读取存档").starts_with("读取本局存档失败："));
	tree.step(0.5);
	EXPECT_TRUE(场景);
	EXPECT_FALSE(tree.group("敌人").empty() || tree.paused());
	EXPECT_TRUE(获取<Event_system>().获取当前事件资源());

	tree.current_scene()->first<BattleSaveBridge>()->free_now();
	EXPECT_EQ(按("手动存档"), "手动存档失败：找不到 BattleSaveBridge");
}

// --- The hero

namespace {
class HeroTools : public 效果战场 {
protected:
	// One category of tools.
	Node& 打开(Id 类) { return 面板.add(tree.define<PackedScene>({{"类", 类}})->make()); }

	SkillDic& 技能目录 = tree.add_scene<SkillDic>("SkillDic");
	战斗调试面板& 面板 = tree.root().make_child<战斗调试面板>("战斗调试面板");
};
}

TEST_F(HeroTools, change_what_he_wears) {
	tree.add_scene("ItemDic");
	auto& 工具 = 打开("装备与升级工具");
	auto& 装备 = *英雄.child<EquipNode>("Equip_node");
	const struct {
		Id 按钮, 槽位;
		const char* 物品;
	} 例子[] = {{"装备蓝宝剑", "主武器", "蓝宝剑"},
	            {"装备铁头盔", "头盔", "铁头盔"},
	            {"装备紫荆头盔", "头盔", "紫荆头盔"},
	            {"装备铁护甲", "护甲", "铁护甲"},
	            {"装备紫荆护甲", "护甲", "紫荆护甲"},
	            {"卸下头盔", "头盔", ""},
	            {"卸下护甲", "护甲", ""}};
	for (auto& 例 : 例子) {
		EXPECT_EQ(按(控件(工具, 例.按钮)), "");
		auto 穿着 = 装备.获取装备资源(例.槽位);
		EXPECT_EQ(穿着 ? 穿着->title : std::string(), 例.物品);
	}
}

TEST_F(HeroTools, raise_levels_up_to_the_last_one) {
	auto& 工具 = 打开("装备与升级工具");
	auto& 等级 = *英雄.child<LevelNode>("Level_node");
	EXPECT_EQ(按(控件(工具, "升级一级")), "已升级：当前等级 2");
	EXPECT_EQ(按(控件(工具, "游侠升级一级")), "游侠升级失败：场景中找不到游侠的 Level_node");
	放上英雄("ranger_1", -130);
	EXPECT_EQ(按(控件(工具, "游侠升级一级")), "游侠已升级：当前等级 2");
	EXPECT_EQ(等级.当前等级, 2);
	while (!等级.是否已满级()) 按(控件(工具, "升级一级"));
	const int 最高 = 等级.当前等级;
	EXPECT_EQ(按(控件(工具, "升级一级")), "升级失败：角色已满级或没有下一级经验配置");
	EXPECT_EQ(等级.当前等级, 最高);
}

TEST_F(HeroTools, give_energy_without_end_and_take_health) {
	auto& 工具 = 打开("装备与升级工具");
	dynamic_cast<Control&>(工具).set_visible(false);
	auto& 开关 = 控件(工具, "无限精力");
	EXPECT_EQ(按(开关), "无限精力：开启");
	EXPECT_EQ(属性.精力, 9999);
	tree.pause();
	属性.最大精力 = 10; // a recalculation of the hero's stats does the same
	属性.设置精力(2);
	tree.step(0.02);
	EXPECT_EQ(属性.精力, 9999);
	EXPECT_EQ(按(开关), "无限精力：关闭");
	属性.设置精力(2);
	tree.step(0.02);
	EXPECT_EQ(属性.精力, 2);

	for (double 之前 : {100, 1}) {
		属性.设置血量(之前);
		EXPECT_EQ(按(控件(工具, "主角血量3")), "主角血量已设为 3");
		EXPECT_EQ(属性.血量, 3);
	}
}

TEST_F(HeroTools, give_him_every_skill) {
	auto& 工具 = 打开("技能获取工具");
	const int 总数 = int(技能目录.获取全部技能().size());
	释放器.自动释放 = true;
	for (auto& 技能 : 技能目录.获取全部技能()) {
		auto 名称 = 技能->获取显示名称();
		EXPECT_EQ(按(控件(工具, Id("获取" + 名称))), "已获取技能：" + 名称);
		EXPECT_EQ(释放器.获取技能等级(技能->获取skill_id()), 1);
	}
	EXPECT_FALSE(释放器.自动释放);

	释放器.设置技能列表({});
	auto 结果 = [&](int 新增, int 升级) {
		return "已获取战士技能：新增 " + std::to_string(新增) + " 个，自动升级 " + std::to_string(升级) +
		       " 个，当前技能 " + std::to_string(总数) + " 个";
	};
	EXPECT_EQ(按(控件(工具, "一键获取战士技能")), 结果(总数, 0));
	EXPECT_EQ(按(控件(工具, "自动升级一级")), "获取后自动升一级：开启");
	EXPECT_EQ(按(控件(工具, "一键获取战士技能")), 结果(0, 总数));
	// Some skills stop at level 2, because their next step is the choice of a branch.
	EXPECT_EQ(按(控件(工具, "获取裂地斩")), "已获取技能：裂地斩");
	EXPECT_EQ(释放器.获取技能等级("warrior_lie_di_zhan"), 2);
	EXPECT_EQ(按(控件(工具, "获取狙击箭·破绽")), "已获取技能并自动升级一级：狙击箭·破绽 Lv.3");
}

TEST_F(HeroTools, set_every_skills_level_and_take_every_branch) {
	auto& 等级工具 = 打开("技能等级工具");
	auto 技能列表 = 技能目录.获取全部技能();
	auto 设置 = 各按钮(等级工具);
	ASSERT_EQ(设置.size(), 技能列表.size());
	for (std::size_t i = 0; i < 设置.size(); i++) {
		const int 最高 = 技能列表[i]->获取最大等级();
		控件<NumberField>(*设置[i]->parent(), "等级").set_value(99);
		EXPECT_EQ(按(*设置[i]), "已设置技能等级：" + 技能列表[i]->获取显示名称() + " Lv." + std::to_string(最高));
		EXPECT_EQ(释放器.获取技能等级(技能列表[i]->获取skill_id()), 最高);
	}

	释放器.设置技能列表({});
	auto 选择 = 各按钮(打开("技能分支工具"));
	std::size_t 第几个 = 0;
	for (auto& 技能 : 技能列表)
		for (auto& 分支 : 技能->获取合法进阶选项()) {
			ASSERT_LT(第几个, 选择.size());
			EXPECT_EQ(按(*选择[第几个++]), "已选择技能分支：" + 分支->结果技能->获取显示名称());
			EXPECT_EQ(释放器.获取技能等级(分支->结果技能->获取skill_id()), 3);
			EXPECT_FALSE(释放器.是否拥有技能(技能->获取skill_id()));
		}
	EXPECT_EQ(第几个, 选择.size());
}

TEST_F(HeroTools, cast_skills_that_he_need_not_have) {
	按(控件(打开("装备与升级工具"), "无限精力"));
	属性.设置血量(20);
	std::vector<std::string> 已释放;
	释放器.skill_cast.connect(
	    释放器, [&](const SkillData& 技能, const SkillContext&) { 已释放.push_back("释放" + 技能.技能名称); });
	auto 全部 = 各按钮(打开("技能释放工具"));
	EXPECT_EQ(全部.size(), 9);
	for (auto 按钮 : 全部)
		for (int 次数 = 0; 次数 < 2; 次数++) { // the tool must cast the skill again without waiting for its cool-down
			auto& 对手 = 放(60);
			EXPECT_EQ(按(*按钮), "");
			tree.step(1);
			对手.free_now();
			EXPECT_EQ(std::exchange(已释放, {}), std::vector{按钮->text()});
		}
}

TEST_F(HeroTools, say_so_when_there_is_no_hero) {
	tree.add_scene("ItemDic");
	英雄.free_now();
	constexpr Id 全部类[] = {"装备与升级工具", "技能获取工具", "技能等级工具", "技能分支工具", "技能释放工具"};
	for (Id 类 : 全部类)
		for (auto 按钮 : 各按钮(打开(类))) {
			const std::string 日志 = 按(*按钮), 名称 = 按钮->name().str();
			const bool 不说 = 按钮->toggle || 名称.starts_with("装备") || 名称.starts_with("卸下");
			EXPECT_TRUE(不说 || (日志.find("失败：") != 日志.npos && 日志.find("找") != 日志.npos)) << 名称 << 日志;
		}
}
