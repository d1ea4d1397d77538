#include "code/事件系统/core_altar_event_resource.h"
#include "code/事件系统/当前事件.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/skill_charge_profile_data.h"
#include "code/技能系统/skill_data.h"
#include "code/技能系统/核心/core_controller.h"
#include "code/站点/core_altar_controller.h"
#include "code/站点/站点根节点.h"
#include "objects/组件/战斗/核心选择界面.h"
#include "objects/组件/通用/卡牌容器.h"
#include "tests/fighters.h"
#include "tests/panels.h"

namespace {
using D = Value::Dict;
using L = Value::List;

class Core_altar : public 战场 {
protected:
	主角色 &战士 = 放上英雄("warrior_1", 0), &游侠 = 放上英雄("ranger_1", -60);
	Res<CoreData> a = 核心("a"), b = 核心("b"), c = 核心("c"), d = 核心("d");
	Ref<Node> 站点;
	std::string 经过;

	Core_altar() {
		战士.set_name("战士1");
		游侠.set_name("游侠2");
		for (auto 英雄 : {&战士, &游侠}) 他的(*英雄).角色允许核心列表.clear();
	}
	void TearDown() override { // free the altar first: its signals write to `经过`
		if (站点) 站点->free_now();
	}
	static CoreController& 他的(主角色& 英雄) { return *英雄.child<CoreController>("CoreController"); }
	Res<CoreData> 核心(const char* 标识) {
		return tree.define<CoreData>({{"标识", 标识}, {"等级配置", L{D{{"等级", 1}}}}});
	}

	// The party walks up to an altar that offers these cores.
	CoreAltarController& 走到祭坛(std::vector<Res<CoreData>> 核心列表, int 候选数量 = 2, std::int64_t 种子 = 1) {
		if (站点) 站点->free_now();
		经过.clear();
		auto 配置 = make_resource<CoreAltarProfileData>();
		配置.edit().候选核心列表 = std::move(核心列表);
		配置.edit().候选数量 = 候选数量;
		CoreAltarEventResource 事件;
		事件.核心祭坛场景 = tree.resources().load<PackedScene>("objects/event/物件/核心祭坛");
		事件.核心祭坛选择配置 = 配置;
		auto 根 = 事件.创建站点(战士, {.event_seed = 种子});
		根->set_position({战士.position().x + 300, 0});
		auto& 放好的 = tree.root().add(std::move(根));
		站点 = 放好的;
		auto& 祭坛 = dynamic_cast<CoreAltarController&>(*放好的.获取控制器());
		祭坛.请求打开界面.connect(放好的, [this] { 经过 += "open "; });
		祭坛.核心选择状态变化.connect(放好的, [this](const 核心祭坛状态& 状态) { 经过 += 写出(状态); });
		祭坛.站点完成.connect(放好的, [this] { 经过 += "over"; });
		for (double x = 放好的.position().x - 200; 战士.position().x < x;) tree.step(0.1);
		tree.step(0.5);
		return 祭坛;
	}
	static std::string 写出(const 核心祭坛状态& 状态) {
		std::string 全部 = 状态.role_name + ":";
		for (auto& 核心 : 状态.candidates) 全部 += 核心->标识.str();
		return 状态.waiting_close ? "all " : 全部 + " ";
	}
	std::string 取经过() { return std::exchange(经过, {}); }
	bool 走着(主角色& 英雄) {
		const double x = 英雄.position().x;
		tree.step(0.3);
		return 英雄.position().x > x + 1;
	}
};
}

TEST_F(Core_altar, holds_the_party_until_everybody_has_chosen) {
	auto& 倒下的 = 放上英雄("ranger_1", -300);
	倒下的.进入等待休息站复活状态();
	auto& 祭坛 = 走到祭坛({a, b});
	EXPECT_TRUE(经过.starts_with("open 游侠:")) << 经过;
	EXPECT_FALSE(走着(战士) || 走着(游侠));
	取经过();

	EXPECT_EQ(祭坛.尝试确认核心(c).reason, Id("invalid_core"));
	EXPECT_EQ(祭坛.尝试确认核心(nullptr).reason, Id("invalid_core"));
	祭坛.确认核心界面已关闭(); // must do nothing, since no hero has chosen yet
	EXPECT_EQ(取经过(), "");
	auto 结果 = 祭坛.尝试确认核心(b);
	EXPECT_TRUE(结果 && !结果.finished);
	EXPECT_EQ(他的(游侠).当前核心, b);
	EXPECT_TRUE(取经过().starts_with("战士:"));
	EXPECT_TRUE(祭坛.尝试确认核心(a).finished);
	EXPECT_EQ(祭坛.尝试确认核心(b).reason, Id("busy"));
	EXPECT_EQ(他的(战士).当前核心, a);
	EXPECT_EQ(取经过(), "all ");
	EXPECT_FALSE(走着(战士) || 走着(游侠)); // the panel is still closing
	祭坛.确认核心界面已关闭();
	祭坛.结束站点();
	EXPECT_EQ(取经过(), "over");
	EXPECT_TRUE(走着(战士) && 走着(游侠));

	走到祭坛({a, b}); // this event ends immediately, since every hero who hasn't fallen has a core already
	EXPECT_EQ(取经过(), "over");
	EXPECT_TRUE(走着(战士) && 走着(游侠));
	EXPECT_FALSE(他的(倒下的).当前核心);
}

TEST_F(Core_altar, passes_over_who_cannot_choose) {
	走到祭坛({});
	EXPECT_EQ(取经过(), "over");

	他的(战士).角色允许核心列表 = {c};
	auto& 祭坛 = 走到祭坛({});
	EXPECT_EQ(取经过(), "open 战士:c ");
	祭坛.结束站点();

	他的(战士).角色允许核心列表 = {d, a};
	auto 三人 = &放上英雄("ranger_1", 游侠.position().x - 30);
	三人->存档角色标识 = "z";
	他的(*三人).角色允许核心列表 = {b};
	他的(游侠).角色允许核心列表 = {b};
	auto& 有变化 = 走到祭坛({a, b});
	EXPECT_EQ(取经过(), "open 游侠:b ");
	他的(游侠).选择核心(c); // a debug tool can do this while the panel is open
	auto 结果 = 有变化.尝试确认核心(b);
	EXPECT_EQ(结果.reason, Id("already_selected"));
	EXPECT_FALSE(结果.finished);
	EXPECT_EQ(取经过(), "战士:a ");
	三人->free_now();
	EXPECT_TRUE(有变化.尝试确认核心(a).finished);
	EXPECT_EQ(取经过(), "all ");
}

TEST_F(Core_altar, lets_everybody_go_when_it_ends_without_a_choice) {
	走到祭坛({a, b}).结束站点();
	EXPECT_TRUE(经过.ends_with("over"));
	EXPECT_TRUE(走着(战士) && 走着(游侠));

	走到祭坛({a, b});
	EXPECT_FALSE(走着(战士) || 走着(游侠));
	站点->free_now();
	EXPECT_TRUE(走着(战士) && 走着(游侠));
	EXPECT_FALSE(他的(战士).当前核心);
}

TEST_F(Core_altar, offers_what_a_heros_skills_would_fill) {
	// A skill: the core that it charges, and how much energy the core gets.
	struct 招 {
		Res<CoreData> 核心;
		ChargeRole 角色 = ChargeRole::主标签;
		double 能量 = 10;
	};
	constexpr auto 主 = ChargeRole::主标签, 副 = ChargeRole::副标签;
	struct 例子 {
		std::vector<招> 各招;
		const char* 候选;
	};
	他的(游侠).选择核心(a);
	for (auto& 例 : {
	         // More skills charge c than d.
	         例子{{{d}, {c}, {c}}, "战士:cd"},
	         // Two minor tags of b count as much as one main tag of c. In such a tie, the main tag wins.
	         例子{{{b, 副}, {b, 副}, {c}}, "战士:cb"},
	         // b and c are charged by one skill each, but c gets more energy.
	         例子{{{b}, {c, 主, 10.5}}, "战士:cb"},
	         // a and b get the same energy, apart from a rounding error.
	         例子{{{b, 副, 0.1}, {b, 副, 0.2}, {a, 副, 0.3}, {a, 副, 0}}, "战士:ab"},
	         // b and d are equal, so the order of the altar's list decides.
	         例子{{{d}, {b}}, "战士:bd"},
	         // This altar doesn't offer e.
	         例子{{{核心("e")}, {b}, {a}}, "战士:ab"},
	     }) {
		SCOPED_TRACE(例.候选);
		std::vector<Res<SkillData>> 技能列表;
		for (auto& 一招 : 例.各招) {
			const Id 标识 = 一招.核心->标识;
			auto 充能 = make_resource<SkillChargeProfileData>();
			充能.edit().充能规则 = {{.标签 = tree.define<SkillTagData>({{"标识", 标识}, {"关联核心标识", 标识}}),
			                         .充能角色 = 一招.角色,
			                         .事实标识 = "f",
			                         .能量值 = 一招.能量}};
			auto 技能 = tree.define<SkillData>({{"标识", "s" + std::to_string(技能列表.size())}});
			技能.edit().核心充能配置 = 充能;
			技能列表.push_back(技能);
		}
		战士.child<SkillCaster>("SkillCaster")->设置技能列表(技能列表);
		走到祭坛({a, b, c, d}).结束站点();
		EXPECT_EQ(经过, std::string("open ") + 例.候选 + " over");
	}
}

TEST_F(Core_altar, draws_the_others_by_the_seed_of_the_event) {
	他的(游侠).选择核心(a);
	auto 候选 = [&](std::int64_t 种子) {
		走到祭坛({a, b, c, d, a}, 3, 种子).结束站点();
		return 取经过();
	};
	std::set<std::string> 各种;
	for (int 种子 = 1; 种子 <= 12; 种子++) 各种.insert(候选(种子));
	EXPECT_GT(各种.size(), 6u);
	EXPECT_EQ(候选(3), 候选(3));
	for (auto& 一种 : 各种) EXPECT_EQ(一种.size(), std::string("open 战士:abc over").size());
}

// --- With the real panels

TEST_F(Panels, a_core_altar_is_walked_up_to_used_and_left_behind) {
	auto& 游侠 = 加入游侠();
	auto& 选择 = *界面->first<核心选择界面>();
	auto 有核心 = [](主角色& 英雄) { return bool(英雄.child<CoreController>("CoreController")->当前核心); };
	int 完成 = 0;
	获取<Event_system>().事件完成.connect(*界面, [&] { 完成++; });
	ASSERT_TRUE(获取<Event_system>().调试启动事件(
	    tree.resources().load<EncounterEventResource>("objects/event/事件资源/核心祭坛/核心祭坛事件")));
	ASSERT_TRUE(等到(5, [&] { return 选择.visible(); }));
	EXPECT_TRUE(tree.paused());
	for (int 次 = 0; 次 < 2; 次++) {
		tree.step(0.5);
		tree.tap(选择.第一核心卡牌->screen_rect().center());
		tree.step(0.5);
		tree.tap(选择.选择核心按钮->screen_rect().center());
	}
	tree.step(0.5);
	EXPECT_TRUE(有核心(战士()) && 有核心(游侠));
	EXPECT_FALSE(选择.visible() || tree.paused());
	EXPECT_EQ(完成, 1);
	EXPECT_TRUE(走着());
	EXPECT_TRUE(tree.root().first<CoreAltarController>());
	EXPECT_TRUE(等到(8, [&] { return !tree.root().first<CoreAltarController>(); }));
}
