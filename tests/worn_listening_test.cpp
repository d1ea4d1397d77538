#include "code/事件系统/encounter_event_resource.h"
#include "code/事件系统/event_system.h"
#include "code/事件系统/treasure_chest_event_resource.h"
#include "code/技能系统/runtime/skill_instance.h"
#include "code/物品/relic_resource.h"
#include "code/状态系统/status_data.h"
#include "tests/skills.h"

// Relics that react to events around their wearer: two-faced icon, echo bone bell, hungry chalice.
class ListeningRelics : public 效果战场 {
protected:
	ListeningRelics() {
		装备.记录当前属性为基础属性();
		装备.装备视觉触发.connect(装备, [this](Id, auto&, Id 触发类型) { 触发 += 触发类型.str() + " "; });
	}
	void 戴上(const char* 名称, int 等级 = 1, Id 重铸 = {}, Id 槽位 = "圣遗物") {
		auto 路径 = Id("objects/装备/item/圣遗物/" + std::string(名称) + "_equip_item");
		auto 圣遗物 = tree.resources().load<RelicResource>(路径)->创建独立实例();
		ASSERT_TRUE(圣遗物.edit().设置当前等级(等级) && 圣遗物.edit().设置当前重铸标识(重铸));
		ASSERT_TRUE(装备.设置装备资源(槽位, 圣遗物));
	}
	void 取下() { 装备.设置装备资源("圣遗物", {}); }

	void 开始(Res<EncounterEventResource> 事件) {
		事件系统.状态.当前事件 = 事件;
		事件系统.状态.当前事件运行序号++;
		事件系统.事件开始(*事件);
	}
	void 开战() { 开始(make_resource<EncounterEventResource>()); }
	void 结束() {
		事件系统.事件完成(*事件系统.状态.当前事件);
		事件系统.状态.当前事件 = nullptr;
	}
	std::string 取触发() { return std::exchange(触发, {}); }

	Event_system& 事件系统 = tree.root().make_child<Event_system>("Event_system");
	EquipNode& 装备 = *英雄.child<EquipNode>("Equip_node");
	std::string 触发; // all relic effects that were reported
};

// --- Two-faced icon

class TwoFacedIcon : public ListeningRelics {
protected:
	// Begins a fight. The random draw decides which face the icon shows: below 0.5 the holy one.
	void 开战(std::optional<double> 抽签 = {}) {
		if (抽签) tree.random().script({*抽签});
		ListeningRelics::开战();
	}
	std::string 面相() {
		std::string 全部;
		for (auto& 状态 : 英雄.child<StatusController>("StatusController")->获取状态列表()) 全部 += 状态.data->显示名称;
		return 全部;
	}
};

TEST_F(TwoFacedIcon, every_fight_has_the_face_that_its_card_tells) {
	struct {
		int 等级;
		Id 重铸;
		std::optional<double> 抽签;
		double 造成伤害, 承受伤害, 治疗;
	} const 各种[] = {
	    {1, {}, 0.2, 1, 0.88, 1.2},
	    {1, {}, 0.8, 1.18, 1.04, 1},
	    {2, {}, 0.2, 1, 0.84, 1.2},
	    {2, {}, 0.8, 1.23, 1.04, 1},
	    {2, "icon_fixed_holy", {}, 1, 0.84, 1.2},
	    {2, "icon_fixed_demon", {}, 1.23, 1.04, 1},
	    {2, "icon_dual_faces", {}, 1.13, 0.89, 1},
	};
	for (auto& 这个 : 各种) {
		SCOPED_TRACE(std::to_string(这个.等级) + 这个.重铸.str() + std::to_string(这个.抽签.value_or(0)));
		戴上("双面圣像", 这个.等级, 这个.重铸);
		EXPECT_EQ(面相(), "");
		开战(这个.抽签);
		EXPECT_DOUBLE_EQ(属性.获取造成伤害倍率(), 这个.造成伤害);
		EXPECT_DOUBLE_EQ(属性.获取伤害承受倍率(), 这个.承受伤害);
		EXPECT_DOUBLE_EQ(属性.获取受到治疗倍率(), 这个.治疗);
		EXPECT_EQ(取触发(), "遭遇面相 ");
		结束();
		EXPECT_EQ(面相(), "");
	}
}

TEST_F(TwoFacedIcon, nobody_draws_twice_in_a_fight) {
	戴上("双面圣像");
	开战(0.8);
	tree.random().script({0.2}); // this draw is for the next fight
	取下();
	EXPECT_EQ(面相(), "");
	戴上("双面圣像", 1, {}, "圣遗物2");
	EXPECT_EQ(面相(), "魔面");
	结束();
	开战();
	EXPECT_EQ(面相(), "圣面");
}

TEST_F(TwoFacedIcon, only_fights_and_the_living_have_a_face) {
	戴上("双面圣像");
	开始(make_resource<TreasureChestEventResource>());
	EXPECT_EQ(面相(), "");
	结束();
	开战(0.2);
	EXPECT_EQ(面相(), "圣面");
	结束();
	属性.设置等待休息站复活(true);
	取触发();
	开战();
	EXPECT_EQ(面相() + 触发, "");
	属性.设置等待休息站复活(false);
	开战(0.2);
	EXPECT_EQ(面相(), "圣面");
	属性.设置致死保留(false);
	属性.设置血量(0);
	EXPECT_EQ(面相(), "");
}

// --- Echo bone bell

class EchoBoneBell : public ListeningRelics {
protected:
	EchoBoneBell() {
		放(60, 100000);
		释放器.添加技能(造技能("s"));
		释放器.拥有者攻击有效命中.connect(英雄, [this](auto&, auto&, auto& 结果) { 各击.push_back(结果.最终伤害); });
	}
	Res<SkillData> 造技能(const char* 标识, D 补充 = {}) {
		补充.set("标识", 标识);
		补充.set("冷却时间", 10);
		补充.set("目标规则", D{});
		补充.set("效果列表", L{伤害(100)});
		return tree.define<SkillData>(std::move(补充));
	}
	void 施放(int 次数, int 槽 = 0) {
		for (int i = 0; i < 次数; i++) {
			释放器.设置技能冷却(槽, 0);
			属性.设置精力(属性.最大精力);
			ASSERT_TRUE(释放器.cast_skill(槽));
			冷却 = 释放器.获取技能实例(槽)->cooldown_left;
			tree.step(0.25); // waits until the enemy is no longer invincible
		}
	}
	// Waits for a second and returns all hits since the last call.
	std::vector<double> 取各击() {
		tree.step(1);
		return std::exchange(各击, {});
	}
	std::vector<double> 各击;
	double 冷却 = 0; // the cool-down after the last cast
};

TEST_F(EchoBoneBell, every_third_skill_is_cast_once_more) {
	struct {
		int 等级;
		Id 重铸;
		int 次数;
		double 威力, 冷却倍率;
	} const 各种[] = {
	    {1, {}, 3, 0.45, 1.2}, {2, {}, 3, 0.55, 1.2}, {2, "bell_echo", 3, 0.65, 1.4}, {2, "bell_haste", 2, 0.35, 1.1}};
	for (auto& 这个 : 各种) {
		SCOPED_TRACE(std::to_string(这个.等级) + 这个.重铸.str());
		戴上("回声骨铃", 这个.等级, 这个.重铸);
		// The second round needs as many casts as the first, because the echo itself doesn't count.
		for (int 轮 = 0; 轮 < 2; 轮++) {
			施放(这个.次数 - 1);
			EXPECT_DOUBLE_EQ(冷却, 10);
			EXPECT_EQ(取各击(), std::vector<double>(std::size_t(这个.次数) - 1, 100));
			EXPECT_EQ(取触发(), "");
			施放(1);
			EXPECT_DOUBLE_EQ(冷却, 10 * 这个.冷却倍率);
			EXPECT_EQ(取触发(), "技能回声 ");
			EXPECT_EQ(取各击(), (std::vector<double>{100, std::round(100 * 这个.威力)}));
		}
	}
}

TEST_F(EchoBoneBell, the_end_of_a_fight_or_taking_it_off_ends_the_count_and_the_echo) {
	const std::function<void()> 各种[] = {[this] { 开战(), 结束(); }, [this] { 取下(), 戴上("回声骨铃"); }};
	戴上("回声骨铃");
	for (auto& 中断 : 各种) {
		施放(2);
		中断();
		施放(3);
		中断();
		EXPECT_EQ(取各击(), std::vector<double>(5, 100));
	}
	施放(2);
	开始(make_resource<TreasureChestEventResource>()), 结束();
	施放(1);
	EXPECT_EQ(取各击().size(), 4);
}

TEST_F(EchoBoneBell, a_skill_that_cannot_echo_leaves_that_to_the_next) {
	释放器.添加技能(造技能("t", {{"开关型技能", true}}));
	戴上("回声骨铃");
	施放(2);
	施放(1, 1);
	EXPECT_EQ(触发, "");
	施放(1);
	EXPECT_EQ(触发, "技能回声 ");
}

// --- Hungry chalice

struct HungryChalice : ListeningRelics {};

TEST_F(HungryChalice, part_of_each_heal_becomes_armour_that_bursts) {
	struct {
		int 等级;
		Id 重铸;
		double 治疗, 护甲, 上限, 时间, 爆发;
	} const 各种[] = {{1, {}, 0.75, 0.25, 0.25, 6, 4},
	                  {2, {}, 0.8, 0.25, 0.25, 6, 5},
	                  {2, "chalice_overflow", 0.65, 0.35, 0.35, 6, 5},
	                  {2, "chalice_revenge", 0.8, 0.25, 0.25, 4, 6}};
	// The burst reaches 125 px. The enemies' centres are 20 px higher than the hero's, so 124 px to the side is too
	// far.
	auto &近 = 放(123, 100000), &左 = 放(-123, 100000), &远 = 放(124, 100000);
	for (auto& 这个 : 各种) {
		SCOPED_TRACE(std::to_string(这个.等级) + 这个.重铸.str());
		for (auto 敌人 : {&近, &左, &远}) 敌人->属性节点->设置血量(100000);
		戴上("饥饿圣杯", 这个.等级, 这个.重铸);
		属性.设置血量(1);
		EXPECT_DOUBLE_EQ(属性.恢复血量(20), 20 * 这个.治疗);
		EXPECT_DOUBLE_EQ(属性.护甲值, 20 * 这个.护甲);
		EXPECT_EQ(取触发(), "治疗转护甲 ");
		属性.设置血量(属性.最大血量);
		tree.step(这个.时间 - 0.1);
		// The hero's health is full, but this heal still adds armour and makes the armour last longer.
		属性.恢复血量(500);
		EXPECT_DOUBLE_EQ(属性.护甲值, 属性.最大血量 * 这个.上限);
		const double 爆发 = std::round(属性.护甲值 * 这个.爆发);
		tree.step(这个.时间 - 0.1);
		EXPECT_EQ(失血(近), 0);
		取触发();
		打(左, 1); // this enemy is invincible for a moment, but that doesn't protect him from the burst
		tree.step(0.2);
		EXPECT_EQ(属性.护甲值, 0);
		EXPECT_EQ(属性.最大护甲值, 0);
		EXPECT_DOUBLE_EQ(失血(近), 爆发);
		EXPECT_DOUBLE_EQ(失血(左), 爆发 + 1);
		EXPECT_EQ(失血(远), 0);
		EXPECT_EQ(取触发(), "护甲爆发 ");
	}
	取下();
	EXPECT_EQ(属性.获取受到治疗倍率(), 1);
	属性.恢复血量(20);
	EXPECT_EQ(属性.护甲值, 0);
}

TEST_F(HungryChalice, only_armour_that_runs_out_on_the_living_bursts) {
	auto& 敌人 = 放(50, 100000);
	const std::pair<const char*, std::function<void()>> 各种[] = {
	    {"used up", [this] { 打(英雄, 属性.护甲值, [](Record& 攻击) { 攻击.set(攻击键::攻击类型, "近战"); }); }},
	    {"taken off", [this] { 取下(), 戴上("饥饿圣杯"); }},
	    {"down", [this] { 属性.设置等待休息站复活(true); }},
	};
	戴上("饥饿圣杯");
	for (auto& [名称, 失去] : 各种) {
		SCOPED_TRACE(名称);
		属性.恢复血量(40);
		EXPECT_DOUBLE_EQ(属性.护甲值, 10);
		失去();
		EXPECT_EQ(属性.护甲值, 0);
		tree.step(7);
		EXPECT_EQ(失血(敌人), 0);
	}
	属性.恢复血量(40); // a heal doesn't revive the fallen hero
	EXPECT_EQ(属性.护甲值, 0);
	英雄.尝试休息站复活();
	属性.设置护甲值来源("x", 3);
	属性.自然到期护甲值来源("x");
	EXPECT_EQ(失血(敌人), 12);
}

TEST_F(HungryChalice, its_time_is_the_fight_s_and_stands_still_in_events) {
	戴上("饥饿圣杯");
	auto 步数 = [this] {
		属性.恢复血量(40);
		const auto 开始 = tree.fixed_number();
		while (属性.护甲值 > 0) tree.frame(1 / 50.0);
		return tree.fixed_number() - 开始;
	};
	const auto 原速 = 步数();
	tree.set_speed(1.5);
	EXPECT_EQ(步数(), 原速);
	tree.set_speed(1);

	属性.恢复血量(40);
	tree.step(3);
	释放器.设置事件暂停(true);
	取下(), 戴上("饥饿圣杯"); // changes the relic while an event stops the party, as players do
	属性.恢复血量(40);
	tree.step(20);
	EXPECT_EQ(属性.护甲值, 10);
	释放器.设置事件暂停(false);
	tree.step(5.9);
	EXPECT_EQ(属性.护甲值, 10);
	tree.step(0.2);
	EXPECT_EQ(属性.护甲值, 0);
}
