/*
 * Tests two parts of the battle interface: the panel in which each hero picks a core at an altar,
 * and the panel that shows how full a core is. The choice tests tap the real panel while an altar
 * defined here hands out one prepared state per hero and notes what was confirmed; the panel is
 * then read back as one short string. The energy tests set a real controller's energy and step
 * time to see the panel follow. Both panels change over time, so the length of each step matters
 * to what the next check sees.
 */
#include "code/audio/sound_manager.h"
#include "code/技能系统/skill_charge_profile_data.h"
#include "code/技能系统/skill_dic.h"
#include "code/技能系统/核心/core_controller.h"
#include "code/玩家数据/character_definition_data.h"
#include "code/站点/核心祭坛.h"
#include "code/站点/站点控制器.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "objects/组件/战斗/core_energy_panel.h"
#include "objects/组件/战斗/主视口窗.h"
#include "objects/组件/战斗/核心选择界面.h"
#include "objects/组件/背包/背包面板节点.h"
#include "objects/组件/通用/卡牌容器.h"
#include "objects/组件/通用/箭头.h"
#include "tests/fighters.h"

// --- The choice at an altar

namespace {
// Offers each hero the choice that the test has set.
struct 试祭坛 : Node, 站点控制器, 核心祭坛 {
	// The number of cores already chosen serves as the index of the hero whose turn it is. With
	// two heroes and one core chosen, `各人[1]` is offered; after the second choice the altar only
	// waits to be closed.
	std::vector<核心祭坛状态> 各人;
	std::vector<Res<CoreData>> 已选;
	bool 拒绝 = false;
	std::string 经过;

	核心祭坛状态 获取界面状态() const override {
		核心祭坛状态 完了;
		完了.waiting_close = true;
		return 已选.size() < 各人.size() ? 各人[已选.size()] : 完了;
	}
	// A refusal leaves before anything is stored, so the same hero stays at the altar. An accepted
	// core is stored first, because the state announced next depends on the length of `已选`.
	核心确认结果 尝试确认核心(const Res<CoreData>& 核心) override {
		if (拒绝) return 失败<核心确认结果>("apply_failed");
		已选.push_back(核心);
		核心选择状态变化(获取界面状态());
		核心确认结果 结果;
		结果.finished = 已选.size() == 各人.size();
		return 结果;
	}
	void 确认核心界面已关闭() override {
		if (已选.size() == 各人.size()) 经过 += "closed ", 结束站点();
	}
	void 结束站点() override {
		// The altar can be ended by the closing panel or directly by a test. The exchange lets
		// only the first call through, so `站点完成` is sent once.
		if (std::exchange(_已完成, true)) return;
		经过 += "over";
		站点完成();
	}

private:
	bool _已完成 = false;
};

class Core_choice : public 战场 {
protected:
	Node2D 来客;
	// The order of these members matters: they are initialized from top to bottom, and `界面` is
	// looked up inside `窗`.
	主视口窗& 窗 = tree.add_scene<主视口窗>("objects/组件/主视口窗");
	核心选择界面& 界面 = *窗.child<核心选择界面>("核心选择界面");
	试祭坛* 祭坛 = nullptr;
	Res<CoreData> 甲 = 核心("甲"), 乙 = 核心("乙"), 丙 = 核心("丙");

	Res<CoreData> 核心(const char* 名称) { return tree.define<CoreData>({{"显示名称", 名称}}); }
	void 打开(std::vector<std::pair<const char*, std::vector<Res<CoreData>>>> 各人) {
		祭坛 = &tree.root().make_child<试祭坛>("祭坛");
		for (auto& [名称, 候选] : 各人) {
			auto& 状态 = 祭坛->各人.emplace_back();
			状态.role_name = 名称;
			状态.candidates = 候选;
		}
		EXPECT_TRUE(窗.播放核心选择界面(来客, *祭坛));
		祭坛->核心选择状态变化(祭坛->获取界面状态());
		tree.step(0.4);
	}
	// Returns the prompt, the cards (the chosen one in brackets), and whether the button is visible.
	std::string 看到() const {
		// A hidden panel gives "" only if the game runs again. A panel that vanished but left the
		// game paused gives "paused", so each check for "" covers both.
		if (!界面.visible()) return tree.paused() ? "paused" : "";
		std::string 全部 = 界面.提醒标签->text();
		for (auto& 卡牌 : {界面.第一核心卡牌, 界面.第二核心卡牌})
			if (卡牌->visible())
				全部 += 卡牌->选中光->visible() ? "[" + 卡牌->title->text() + "]" : 卡牌->title->text();
		return 全部 + (界面.按钮容器->visible() && !界面.选择核心按钮->disabled() ? " 选" : "");
	}
	void 点(Control& 控件) {
		tree.tap(控件.screen_rect().center());
		tree.step(0.4);
	}
};
}

TEST_F(Core_choice, goes_from_hero_to_hero) {
	tree.add_scene("SoundManager");
	打开({{"游侠", {甲, 乙, 丙}}, {"战士", {丙}}});
	EXPECT_EQ(看到(), "为游侠选择核心：甲乙");
	EXPECT_EQ(tree.heard("SFX_CORE_CARD_APPEAR"), 1);
	EXPECT_TRUE(tree.paused());
	点(*界面.第一核心卡牌);
	点(*界面.第二核心卡牌);
	EXPECT_EQ(看到(), "为游侠选择核心：甲[乙] 选");
	// Screen y grows downwards, so the arrow stands below the chosen card.
	EXPECT_GT(界面.箭头->screen_rect().position.y, 界面.第二核心卡牌->screen_rect().end().y);
	点(*界面.选择核心按钮);
	EXPECT_EQ(看到(), "为战士选择核心：丙");
	EXPECT_FALSE(界面.箭头->visible());
	// No card is selected for the second hero yet, so this press must not confirm anything, and
	// `已选` still holds one core.
	点(*界面.选择核心按钮);
	EXPECT_EQ(祭坛->已选, std::vector{乙});

	点(*界面.第一核心卡牌);
	// These taps go directly to the tree, because `点` would also step 0.4 s and the panel would
	// have closed before the second tap.
	tree.tap(界面.选择核心按钮->screen_rect().center());
	tree.tap(界面.第一核心卡牌->screen_rect().center()); // must do nothing, since the panel is closing
	EXPECT_EQ(看到(), "为战士选择核心：丙");
	EXPECT_TRUE(tree.paused() && 祭坛->经过.empty());
	tree.step(0.3);
	EXPECT_EQ(看到(), "");
	EXPECT_EQ(祭坛->经过, "closed over");
	EXPECT_EQ(祭坛->已选, (std::vector{乙, 丙}));
	EXPECT_EQ(tree.heard("SFX_CORE_CARD_CONFIRM"), 2);
	EXPECT_EQ(tree.heard("SFX_CORE_ALTAR_CLOSE"), 1);
}

TEST_F(Core_choice, takes_no_tap_that_was_meant_for_a_skill) {
	打开({{"战士", {甲, 乙}}});
	tree.hasty = true;
	for (std::string 牌 : {"甲乙", "甲[乙] 选"}) { // 0.4 seconds after the panel has opened, and a moment later
		// `打开` and `点` each step 0.4 s, so the first tap comes after 0.4 s and must select
		// nothing, while the second comes after 0.8 s and selects 乙.
		点(*界面.第二核心卡牌);
		EXPECT_EQ(看到(), "为战士选择核心：" + 牌);
	}
}

TEST_F(Core_choice, tells_which_skills_fill_a_core) {
	Res<Resource> 处决 = tree.define<SkillTagData>({{"标识", "t"}}), 别的 = tree.define<SkillTagData>({{"标识", "u"}});
	auto 技能 = [&](const char* 名称, const Res<Resource>& 标签, double 能量, const char* 类型 = "主动") {
		auto 新的 = tree.define<SkillData>({{"标识", 名称}, {"技能名称", 名称}, {"技能类型", 类型}});
		auto 配置 = make_resource<SkillChargeProfileData>();
		配置.edit().充能规则 = {{.标签 = 标签.as<SkillTagData>(), .事实标识 = "active_valid_hit", .能量值 = 能量}};
		新的.edit().核心充能配置 = 配置;
		return 新的;
	};
	tree.root().make_child<SkillDic>("SkillDic").技能列表 = {技能("吼", 处决, 20), 技能("斩", 处决, 40),
	                                                         技能("扫", 别的, 40), 技能("忍", 处决, 8, "被动")};
	甲.edit().充能标签 = 处决.as<SkillTagData>();
	打开({{"战士", {甲, 乙}}});
	// 斩 gives 40 and 吼 gives 20, so the stronger one is named first. 扫 has another tag and 忍 is
	// passive, so both are left out.
	EXPECT_EQ(界面.第一充能说明->text(), "靠斩、吼充能");
	EXPECT_EQ(界面.第二充能说明->text(), "");
}

TEST_F(Core_choice, stays_as_it_is_when_the_altar_refuses) {
	打开({{"战士", {甲, 乙}}});
	点(*界面.第一核心卡牌);
	祭坛->拒绝 = true;
	点(*界面.选择核心按钮);
	EXPECT_EQ(看到(), "为战士选择核心：[甲]乙 选");
	EXPECT_TRUE(界面.箭头->visible());
	祭坛->拒绝 = false;
	点(*界面.选择核心按钮);
	EXPECT_EQ(看到(), "");
}

TEST_F(Core_choice, closes_with_its_altar) {
	打开({{"战士", {甲}}});
	EXPECT_EQ(看到(), "为战士选择核心：甲");
	祭坛->结束站点(); // as if a debug tool had ended the event
	tree.step(0.3);
	EXPECT_EQ(看到(), "");
}

TEST_F(Core_choice, puts_the_backpack_away_and_shows_what_a_core_does) {
	auto& 背包 = *背包面板节点::查找(tree);
	// Tests whether the slot overlaps the view, so a slot that has been moved off the screen
	// counts as gone.
	auto 按钮可见 = [&] { return Rect{{}, tree.view_size()}.intersects(背包.背包主格子->screen_rect()); };
	背包.请求打开背包();
	tree.step(0.5);
	打开({{"战士", {甲}}});
	EXPECT_FALSE(背包.主面板->visible() || 按钮可见());
	点(*界面.第一核心卡牌);
	点(*界面.第一核心卡牌);
	EXPECT_TRUE(背包.是当前物品详情来源(*界面.第一核心卡牌));
	点(*界面.选择核心按钮);
	tree.step(0.3);
	EXPECT_TRUE(按钮可见());
	EXPECT_FALSE(背包.是当前物品详情来源(*界面.第一核心卡牌));
}

// --- The energy of a core

namespace {
class Core_energy : public 战场 {
protected:
	主角色& 战士 = 放上英雄("warrior_1", 0);
	CoreController& 控制器 = *战士.child<CoreController>("CoreController");
	Res<CoreData> 核心 = 控制器.角色允许核心列表[0];

	CoreEnergyPanel& 放上面板(const char* 英雄 = nullptr) {
		auto 新的 = tree.resources().load<PackedScene>("objects/组件/核心能量面板")->make<CoreEnergyPanel>();
		// The definition is set before the panel enters the tree. Without a name the panel keeps
		// the one from its scene, which is the warrior's.
		if (英雄)
			新的->角色定义 =
			    tree.resources().load<CharacterDefinitionData>(Id("objects/角色/定义/" + std::string(英雄)));
		auto& 面板 = tree.root().make_child<Layer>("界面").add(std::move(新的));
		tree.step(0.1);
		return 面板;
	}
	static bool 脉动中(const CoreEnergyPanel& 面板) { return 面板.满能光环->visible() && 面板.look() == 面板.满能外观; }
};
}

TEST_F(Core_energy, fills_pulses_and_fills_anew) {
	auto& 面板 = 放上面板();
	EXPECT_FALSE(面板.visible());
	ASSERT_TRUE(控制器.选择核心(核心));
	EXPECT_TRUE(面板.visible() && 面板.tint.a < 0.1);
	tree.step(0.7);
	EXPECT_EQ(面板.tint.a, 1);
	EXPECT_EQ(面板.等级标签->text(), "核心1级");

	// Checks how long the change takes by looking 0.1 s before its end and 0.05 s after it. For
	// 0.6 s, that is at 0.5 s, when the value must still be off, and at 0.65 s, when it must be
	// exact.
	auto 变到 = [&](double 能量, double 时长) {
		控制器.设置调试能量(能量);
		tree.step(时长 - 0.1);
		EXPECT_GT(std::abs(面板.获取显示能量() - 能量), 0.1);
		tree.step(0.15);
		EXPECT_EQ(面板.获取显示能量(), 能量);
	};
	变到(20, 0.6);
	变到(35, 0.6);
	变到(10, 0.28);
	EXPECT_FALSE(脉动中(面板));

	控制器.调试配置核心(核心, 2, 100);
	EXPECT_EQ(控制器.当前周期状态, 核心周期状态::准备完成);
	EXPECT_EQ(面板.等级标签->text(), "核心2级");
	EXPECT_EQ(面板.获取显示能量(), 100);
	tree.step(0.5);
	EXPECT_TRUE(脉动中(面板) && 面板.self_tint.a < 0.8 && 面板.满能光环->tint.a < 0.8);
	// More energy than a full core needs is still shown as 100.
	控制器.设置调试能量(140);
	tree.step(0.7);
	EXPECT_EQ(面板.获取显示能量(), 100);
	EXPECT_TRUE(脉动中(面板) && 面板.self_tint.a > 0.9);

	控制器.结算缓冲时间 = 0.5;
	控制器.设置调试能量(40);
	控制器.调试验证重显周期(); // starts the next cycle, as the end of an effect does
	// The full display is held for the 0.5 s set above. It is still 100 after 0.4 s, starts again
	// near 0 by 0.7 s, and then climbs to 40 instead of falling to it.
	tree.step(0.4);
	EXPECT_EQ(面板.获取显示能量(), 100);
	EXPECT_TRUE(脉动中(面板));
	tree.step(0.3);
	EXPECT_LT(面板.获取显示能量(), 5);
	EXPECT_FALSE(脉动中(面板));
	tree.step(0.7);
	EXPECT_EQ(面板.获取显示能量(), 40);

	控制器.重置核心();
	EXPECT_FALSE(面板.visible());
}

TEST_F(Core_energy, shows_what_is_left_when_he_falls) {
	auto& 面板 = 放上面板();
	控制器.调试配置核心(核心, 1, 40);
	控制器.调试验证重显周期(); // for a moment the panel shows full energy, and then the 40 that are left
	tree.step(0.5);
	战士.进入等待休息站复活状态();
	tree.step(0.5);
	EXPECT_EQ(面板.获取显示能量(), 40);
	EXPECT_FALSE(脉动中(面板));
}

TEST_F(Core_energy, belongs_to_one_hero) {
	控制器.选择核心(核心);
	auto& 战士的 = 放上面板();
	auto& 游侠的 = 放上面板("ranger_1");
	EXPECT_EQ(战士的.获取当前控制器(), &控制器);
	EXPECT_TRUE(战士的.visible());
	EXPECT_FALSE(游侠的.获取当前控制器() || 游侠的.visible());
	auto& 游侠 = 放上英雄("ranger_1", -100);
	tree.step(0.1);
	EXPECT_EQ(游侠的.获取当前控制器(), 游侠.child("CoreController"));

	// The ranger stays but has no controller any more. A panel bound to her must stay empty and
	// not turn to the new warrior; unbinding it lets it find a hero by its definition again.
	游侠.child("CoreController")->free_now();
	战士的.绑定角色(&游侠);
	放上英雄("warrior_1", 100);
	tree.step(0.1);
	EXPECT_FALSE(战士的.获取当前控制器() || 战士的.visible());
	战士的.绑定角色(nullptr);
	放上英雄("warrior_1", 200);
	tree.step(0.1);
	EXPECT_EQ(战士的.获取当前控制器(), &控制器);

	战士.free_now(); // this frees his core, too
	tree.step(0.1);
	// Whichever controller the panel holds now, it has no chosen core, since only the first
	// warrior was given one.
	战士的.绑定控制器(战士的.获取当前控制器());
	EXPECT_FALSE(战士的.visible());
}
