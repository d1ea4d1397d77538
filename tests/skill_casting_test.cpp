#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/技能系统/runtime/技能姿势.h"
#include "code/核心/玩家提醒.h"
#include "code/玩家数据/player_data.h"
#include "tests/fighters.h"

using D = Value::Dict;
using L = Value::List;

namespace {
class 听提醒 : public Node, public 玩家提醒 {};
}

// The game's heroes with their own weapons, and enemies to strike.
class 施法战场 : public 战场 {
protected:
	施法战场() : 英雄(放上("warrior_1")), 释放器(*英雄.child<SkillCaster>("SkillCaster")) {
		tree.root().make_child<听提醒>("提醒").消息提醒.connect(英雄, [this](auto& 文本) { 提醒 = 文本; });
		释放器.skill_failed.connect(英雄, [this](auto&, Id 原因) { 拒绝 = 原因; });
		释放器.skill_cast.connect(英雄, [this](auto&, auto&) { 次数++; });
	}
	主角色& 放上(Id 标识) {
		auto 新的 = tree.resources().load<PackedScene>(Id("objects/角色/" + 标识.str()))->make<主角色>();
		新的->set_position({0, -0.05});
		新的->set_scale({3, 3});
		return tree.root().add(std::move(新的));
	}
	Res<SkillData> 技能(const char* 名称, D 补充 = {}) {
		补充.set("标识", 名称);
		补充.set("技能名称", 名称);
		补充.set("冷却时间", 0);
		return tree.define<SkillData>(std::move(补充));
	}
	static Transform 姿势(const 战斗者& 角色, std::string_view 路径) { return 角色.find<姿势图形>(路径)->姿势; }
	static bool 站直(const 战斗者& 角色) {
		Node& 武器 = *角色.first<::武器>();
		auto 光 = 角色.find<CanvasNode>("刀光/斩");
		return 姿势(角色, "graphics") == Transform() && 武器.child<姿势图形>("graphics")->姿势 == Transform() &&
		       武器.index() == int(武器.parent()->children().size()) - 1 && (!光 || !光->visible());
	}

	主角色& 英雄;
	SkillCaster& 释放器;
	std::string 提醒;
	Id 拒绝;
	int 次数 = 0;
};

TEST_F(施法战场, the_player_is_told_why_he_cannot_cast) {
	auto& 祈福 = tree.root().make_child<PlayerData>("PlayerData");
	int 祈福次数 = 0;
	祈福.圣女祈福请求.connect(英雄, [&](auto&, int 槽, auto&, auto&) { 祈福次数 += 槽; });
	释放器.添加技能(技能("heal", {{"禁止满血释放", true}}));
	释放器.添加技能(技能("slash", {{"精力消耗表", L{12}}}));
	EXPECT_FALSE(释放器.cast_skill(0, true));
	EXPECT_EQ(拒绝, Id("full_health"));
	EXPECT_EQ(提醒, "生命已满，无法使用heal");

	英雄.属性节点->设置精力(7.5);
	EXPECT_FALSE(释放器.cast_skill(1));
	EXPECT_EQ(祈福次数, 0); // no blessing is offered, because this cast didn't come from the player
	EXPECT_FALSE(释放器.cast_skill(1, true));
	EXPECT_EQ(祈福次数, 1);
	EXPECT_EQ(拒绝, Id("not_enough_energy"));
	EXPECT_EQ(提醒, "slash精力不足：需要12，当前7.5");
	EXPECT_EQ(英雄.属性节点->精力, 7.5);
}

TEST_F(施法战场, a_request_that_must_wait_comes_once) {
	释放器.添加技能(技能("s"));
	bool 忙 = true;
	释放器.设置手动施法延后条件(英雄, [&] { return 忙; });
	EXPECT_TRUE(释放器.cast_skill(0, true));
	EXPECT_TRUE(释放器.cast_skill(0, true));
	tree.step(2);
	EXPECT_EQ(次数, 0);
	忙 = false;
	释放器.排空延后手动施法();
	tree.step(2);
	EXPECT_EQ(次数, 1);
}

TEST_F(施法战场, a_request_that_waits_goes_with_its_skill) {
	释放器.添加技能(技能("s"));
	bool 忙 = true;
	释放器.设置手动施法延后条件(英雄, [&] { return 忙; });
	EXPECT_TRUE(释放器.cast_skill(0, true));
	释放器.替换技能(0, 技能("t"));
	忙 = false;
	释放器.排空延后手动施法();
	tree.step(2);
	EXPECT_EQ(次数, 0) << "nobody has asked for the new one";
}

TEST_F(施法战场, a_request_waits_for_everybody_who_holds_it_back) {
	释放器.添加技能(技能("s"));
	bool 忙 = true;
	释放器.设置手动施法延后条件(英雄, [&] { return 忙; });
	释放器.设置手动施法延后条件(释放器, [] { return true; });
	EXPECT_TRUE(释放器.cast_skill(0, true));
	释放器.排空延后手动施法();
	释放器.清除手动施法延后条件(释放器);
	tree.step(2);
	EXPECT_EQ(次数, 0);
	忙 = false;
	释放器.排空延后手动施法();
	tree.step(2);
	EXPECT_EQ(次数, 1);
}

// --- Clips

TEST_F(施法战场, every_skill_has_its_clip) {
	auto& 游侠 = 放上("ranger_1");
	int 数量 = 0;
	for (Id 路径 : tree.resources().paths_in("objects/技能")) {
		auto 技能 = tree.resources().load<SkillData>(路径);
		if (!技能 || 技能->禁用武器技能动画 || 技能->动画匹配名.empty()) continue;
		SCOPED_TRACE(路径.str());
		数量++;
		bool 弓技能 = 技能->动画匹配名.text().starts_with("弓_");
		auto 播放器 =
		    弓技能 ? 游侠.child<AnimationPlayer>("游侠技能动画") : 英雄.child<AnimationPlayer>("通用近战技能动画");
		auto 生效 = 播放器->time_of_call(技能->动画匹配名, "take_effect");
		EXPECT_TRUE(生效 && *生效 < 播放器->length(技能->动画匹配名));
	}
	EXPECT_GT(数量, 30);
}

TEST_F(施法战场, whatever_breaks_off_a_clip_leaves_him_straight) {
	auto 裂地斩 = tree.resources().load<SkillData>("objects/技能/战士/裂地斩");
	struct {
		const char* 经过;
		std::function<void()> 打断;
		int 次数;
	} const 各种[] = {
	    {"nothing", [] {}, 1},
	    {"a hit", [&] { 打(英雄, 5); }, 1}, // hurts the hero, but doesn't stop his cast
	    {"a stun", [&] { 英雄.设置控制状态来源("stunned", true); }, 0},
	    {"an exchange", [&] { 释放器.替换技能(0, 技能("t")); }, 0},
	    {"death", [&] { 英雄.属性节点->设置血量(0); }, 0},
	};
	释放器.添加技能(裂地斩);
	for (auto& 一种 : 各种) {
		SCOPED_TRACE(一种.经过);
		次数 = 0;
		auto& 对手 = 放上敌人(200);
		释放器.替换技能(0, 裂地斩);
		释放器.设置技能冷却(0, 0);
		英雄.属性节点->设置精力(10);
		ASSERT_TRUE(释放器.cast_skill(0));
		tree.step(0.4);
		EXPECT_FALSE(站直(英雄));
		一种.打断();
		tree.step(一种.次数 ? 1 : 0.15);
		EXPECT_TRUE(站直(英雄));
		英雄.设置控制状态来源("stunned", false);
		tree.step(1);
		EXPECT_EQ(次数, 一种.次数);
		对手.free_now();
	}
}

TEST_F(施法战场, another_skill_in_a_slot_ends_only_the_cast_of_that_slot) {
	auto 取 = [&](const char* 名称) {
		return tree.resources().load<SkillData>(Id("objects/技能/战士/" + std::string(名称)));
	};
	auto 进阶 = [&](int 槽) {
		auto 来源 = 释放器.获取技能实例(槽)->data;
		return bool(释放器.尝试应用技能进阶(来源->获取skill_id(), 来源->获取合法进阶选项().front()));
	};
	const std::pair<const char*, std::function<bool(int)>> 各种[] = {
	    {"an exchange", [&](int 槽) { return 释放器.替换技能(槽, 取("战吼")); }},
	    {"an evolution", 进阶},
	};
	英雄.移动节点->移动速度 = 0;
	for (auto& [经过, 换] : 各种)
		for (int 槽 : {0, 1}) {
			SCOPED_TRACE(经过 + std::to_string(槽));
			释放器.设置技能列表({});
			释放器.添加技能(取("破甲重击"), 2);
			释放器.添加技能(取("裂地斩"), 2);
			英雄.属性节点->设置精力(5);
			次数 = 0;
			auto& 对手 = 放上敌人(100);
			ASSERT_TRUE(释放器.cast_skill(0));
			const double 剩余 = 英雄.属性节点->精力;
			ASSERT_LT(剩余, 5);
			tree.step(0.2);
			ASSERT_TRUE(换(槽));
			EXPECT_EQ(英雄.属性节点->精力, 槽 == 0 ? 5 : 剩余);
			EXPECT_EQ(释放器.获取技能实例(0)->can_cast(), 槽 == 0);
			tree.step(1);
			EXPECT_EQ(次数, 槽);
			对手.free_now();
		}
}

TEST_F(施法战场, a_blow_that_finds_nobody_costs_nothing) {
	释放器.添加技能(tree.resources().load<SkillData>("objects/技能/战士/破甲重击"));
	英雄.移动节点->移动速度 = 0;
	struct {
		const char* 谁;
		std::vector<double> 敌人;
		int 倒下, 次数; // how many enemies die before the blow, and how often the skill takes effect
	} const 各种[] = {
	    {"the last one", {100}, 1, 0},       {"all of them", {100, 130}, 2, 0},
	    {"one of two", {100, 130}, 1, 1},    {"the other one is out of reach", {100, 400}, 1, 0},
	    {"nobody is in reach", {400}, 0, 0}, {"nobody is there", {}, 0, 0},
	};
	for (auto& 一种 : 各种) {
		SCOPED_TRACE(一种.谁);
		次数 = 0;
		释放器.设置技能冷却(0, 0);
		英雄.属性节点->设置精力(3);
		std::vector<敌人*> 全部;
		for (double x : 一种.敌人) 全部.push_back(&放上敌人(x));
		ASSERT_TRUE(释放器.cast_skill(0));
		EXPECT_EQ(英雄.属性节点->精力, 1);
		tree.step(0.3);
		for (int i = 0; i < 一种.倒下; i++) 全部[std::size_t(i)]->属性节点->设置血量(0);
		tree.step(0.2);
		EXPECT_EQ(次数, 一种.次数);
		EXPECT_EQ(英雄.属性节点->精力, 一种.次数 ? 1 : 3);
		EXPECT_EQ(释放器.获取技能实例(0)->can_cast(), !一种.次数);
		// After a blow, the hero is still busy with lowering his sword.
		EXPECT_EQ(释放器.是否处于武器技能动作中(), 一种.次数 == 1);
		tree.step(1);
		for (auto 敌人 : 全部) 敌人->free_now();
	}
}

TEST_F(施法战场, a_stop_gives_back_what_has_not_struck_yet) {
	释放器.添加技能(tree.resources().load<SkillData>("objects/技能/战士/破甲重击"));
	英雄.移动节点->移动速度 = 0;
	放上敌人(100);
	for (bool 已生效 : {false, true}) {
		英雄.属性节点->设置精力(3);
		ASSERT_TRUE(释放器.cast_skill(0));
		tree.step(已生效 ? 0.5 : 0.2);
		英雄.开始事件停留状态(0, true);
		EXPECT_EQ(英雄.属性节点->精力, 已生效 ? 1 : 3);
		EXPECT_EQ(释放器.获取技能实例(0)->can_cast(), !已生效);
		英雄.结束事件停留状态();
		tree.step(1);
		EXPECT_EQ(次数, 已生效);
	}
}

// If a skill's clip is interrupted, the cast takes effect a moment later. By then another cast may have begun.
TEST_F(施法战场, a_second_try_that_finds_nobody_leaves_the_next_cast_alone) {
	for (auto 名称 : {"破甲重击", "战吼"})
		释放器.添加技能(tree.resources().load<SkillData>(Id("objects/技能/战士/" + std::string(名称))));
	释放器.技能释放重试延迟 = 0.1;
	英雄.属性节点->设置精力(10);
	ASSERT_TRUE(释放器.cast_skill(0));
	tree.step(0.2);
	英雄.child<AnimationPlayer>("通用近战技能动画")->stop();
	tree.step(0.05);
	ASSERT_TRUE(释放器.cast_skill(1));
	tree.step(2);
	EXPECT_EQ(次数, 1);
}

TEST_F(施法战场, what_also_helps_without_a_target_is_cast_as_long_as_there_is_an_enemy) {
	英雄.移动节点->移动速度 = 0;
	struct {
		const char* 技能;
		bool 有敌人, 生效;
	} const 各种[] = {
	    {"铁壁反击", true, true},
	    {"铁壁反击", false, false},
	    {"进阶/旋风斩_剑气", true, true},
	    {"战吼", false, true},
	};
	for (auto& 一种 : 各种) {
		SCOPED_TRACE(一种.技能);
		释放器.设置技能列表({});
		释放器.添加技能(tree.resources().load<SkillData>(Id("objects/技能/战士/" + std::string(一种.技能))));
		英雄.属性节点->设置精力(5);
		次数 = 0;
		敌人* 远处 = 一种.有敌人 ? &放上敌人(600) : nullptr;
		ASSERT_TRUE(释放器.cast_skill(0));
		tree.step(1.5);
		EXPECT_EQ(次数, 一种.生效);
		EXPECT_EQ(英雄.属性节点->精力 < 5, 一种.生效);
		if (远处) 远处->free_now();
	}
}

// Archers shoot from up to 300 px. From where the farthest of these enemies stands, nobody can hurt the hero.
TEST_F(施法战场, a_dodge_strikes_back_or_costs_nothing) {
	英雄.移动节点->移动速度 = 0;
	for (auto [名称, 等级] : {std::pair("战术闪身", 1), {"进阶/战术闪身_残影", 3}, {"进阶/战术闪身_借势", 3}})
		for (int x : {100, 250, 300, 390}) {
			SCOPED_TRACE(名称 + std::to_string(x));
			英雄.set_position({0, -0.05});
			释放器.设置技能列表({});
			释放器.添加技能(tree.resources().load<SkillData>(Id("objects/技能/战士/" + std::string(名称))), 等级);
			英雄.属性节点->设置精力(5);
			auto& 对手 = 放上敌人(x);
			对手.属性节点->闪避值 = 0;
			ASSERT_TRUE(释放器.cast_skill(0));
			tree.step(1.5);
			EXPECT_EQ(对手.属性节点->血量 < 对手.属性节点->最大血量, x < 390);
			EXPECT_EQ(英雄.属性节点->精力 < 5, x < 390);
			对手.free_now();
		}
}

TEST_F(施法战场, a_sound_that_comes_later_goes_with_its_cast) {
	tree.add_scene("SoundManager");
	释放器.添加技能(技能("裂地斩"));
	ASSERT_TRUE(释放器.cast_skill(0));
	tree.step(0.6);
	EXPECT_EQ(tree.heard("SFX_SKILL_LIEDI_WINDUP"), 1);
	EXPECT_EQ(tree.heard("SFX_SKILL_LIEDI_GROUND"), 0);
	tree.step(0.6);
	EXPECT_EQ(tree.heard("SFX_SKILL_LIEDI_GROUND"), 1);
	ASSERT_TRUE(释放器.cast_skill(0));
	释放器.设置施法锁定来源("stunned", true);
	tree.step(1);
	EXPECT_EQ(tree.heard("SFX_SKILL_LIEDI_WINDUP"), 2);
	EXPECT_EQ(tree.heard("SFX_SKILL_LIEDI_GROUND"), 1);
}

TEST_F(施法战场, without_a_bow_no_arrow_is_paid_for) {
	auto& 游侠 = 放上("ranger_1");
	auto& 她的 = *游侠.child<SkillCaster>("SkillCaster");
	她的.添加技能(tree.resources().load<SkillData>("objects/技能/游侠/贯穿箭"));
	游侠.child<EquipNode>("Equip_node")->设置装备资源("主武器", nullptr);
	放上敌人(100);
	tree.step(0.1);
	const double 精力 = 游侠.属性节点->精力;
	EXPECT_FALSE(她的.cast_skill(0, true));
	EXPECT_EQ(提醒, "没拿弓，射不了箭");
	EXPECT_EQ(游侠.属性节点->精力, 精力);
}

TEST_F(施法战场, the_ranger_draws_and_lets_go) {
	auto& 游侠 = 放上("ranger_1");
	auto& 她的 = *游侠.child<SkillCaster>("SkillCaster");
	她的.添加技能(技能("s", {{"动画匹配名", "弓_狙击箭"}}));
	auto& 箭 = *游侠.first<::武器>()->find<CanvasNode>("graphics/箭");
	ASSERT_TRUE(她的.cast_skill(0));
	tree.step(0.5);
	EXPECT_TRUE(箭.visible());
	tree.step(0.15);
	EXPECT_FALSE(箭.visible());
	tree.step(0.5);
	ASSERT_TRUE(她的.cast_skill(0));
	tree.step(0.5);
	她的.设置事件暂停(true);
	tree.step(0.15);
	EXPECT_FALSE(箭.visible());
	EXPECT_TRUE(站直(游侠));
}

TEST_F(施法战场, an_echo_that_is_broken_off_leaves_the_cool_down_of_its_cast) {
	auto& 她的 = *放上("ranger_1").child<SkillCaster>("SkillCaster");
	她的.添加技能(技能("s", {{"动画匹配名", "弓_狙击箭"}}));
	她的.设置技能冷却(0, 10);
	她的.请求圣遗物回声施法(0, 她的.获取技能实例(0)->data, 1, 0);
	tree.step(0.1);
	ASSERT_TRUE(她的.是否处于武器技能动作中());
	她的.取消职业技能动作(); // happens when the fight ends
	EXPECT_NEAR(她的.获取技能实例(0)->cooldown_left, 9.9, 0.02);
}

// --- Follow-ups

TEST_F(施法战场, who_kills_may_strike_again_in_the_same_cast) {
	auto 连斩 = [&](int 最大追加次数) {
		return 技能("k", {{"效果列表", L{D{{"类", "DamageEffectData"}, {"基础伤害", 500}},
		                                 D{{"类", "RepeatWeaponSkillOnKillEffectData"},
		                                   {"最大追加次数", 最大追加次数},
		                                   {"击杀恢复生命比例", 0.1}}}},
		                  {"目标规则", D{{"目标类型", "最近敌人"}, {"范围", 300}}}});
	};
	释放器.添加技能(连斩(2), 3);
	for (int i = 0; i < 5; i++) 放上敌人(60 + 20 * i);
	英雄.属性节点->设置血量(英雄.属性节点->最大血量 * 0.5);
	ASSERT_TRUE(释放器.cast_skill(0));
	bool 拒绝过 = false;
	for (int i = 0; i < 600; i++) {
		tree.step(Tree::fixed_step);
		if (释放器.是否处于武器技能动作中()) 拒绝过 |= !释放器.cast_skill(0);
	}
	EXPECT_TRUE(拒绝过);
	EXPECT_EQ(次数, 3);
	EXPECT_NEAR(英雄.属性节点->血量, 英雄.属性节点->最大血量 * 0.8, 0.01);
	EXPECT_EQ(释放器.获取施法记录(2), nullptr); // there was no second cast, only follow-ups of the first
}
