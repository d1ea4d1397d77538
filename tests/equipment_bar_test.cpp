#include "code/战斗/stats.h"
#include "code/核心/game.h"
#include "code/核心/玩家提醒.h"
#include "code/物品/consumable_resource.h"
#include "code/物品/equip_node.h"
#include "code/物品/main_weapon_resource.h"
#include "code/物品/relic_floater.h"
#include "code/物品/relic_resource.h"
#include "engine/draw/camera.h"
#include "engine/draw/sprite.h"
#include "engine/ui/button.h"
#include "objects/组件/战斗/人物头像框.h"
#include "objects/组件/背包/物品格子.h"
#include "objects/组件/背包/背包主面板.h"
#include "objects/组件/背包/背包面板节点.h"
#include "objects/组件/背包/装备栏.h"
#include "tests/kit.h"
#include "tests/partners.h"

namespace {
template <class T> Res<T> 新物品(std::string 名称) {
	auto 物品 = make_resource<T>();
	物品.edit().title = std::move(名称);
	return 物品;
}

struct 测试对局 : Node, 安静进程, 玩家提醒 {
	bool 是否处于敌人已参战的事件() const override { return 参战; }
	bool 参战 = false;
};

// A panel that accepts equipment, like the panels of the shop and the forge.
struct 测试收购 : Control, 投放目标 {
	Rect 获取拖拽判定矩形() const override { return screen_rect(); }
	bool 可以接收(const 投放物& 物) override { return bool(物.穿着者); }
	投放结果 尝试接收(const 投放物& 物) override {
		if (已满) return 失败<投放结果>("full");
		收下 += 物.内容.物品->title;
		投放结果 答;
		答.接收数量 = 1;
		return 答;
	}
	std::string 收下;
	bool 已满 = false;
};

struct EquipmentBar : testing::Test {
	TestTree tree;
	测试对局& 对局 = tree.root().make_child<测试对局>("对局");
	std::string 提醒;
	背包面板节点& 主节点 = tree.add_scene<背包面板节点>("objects/组件/背包面板节点");
	背包& 包 = *背包::查找(tree);
	主角色& 英雄 = tree.root().add(造英雄());
	EquipNode& 装备 = *英雄.child<EquipNode>("Equip_node");
	装备栏& 栏 = tree.add_scene<装备栏>("objects/组件/装备栏");
	Res<物品定义> 剑 = 新物品<MainWeaponResource>("剑"), 盔 = 新物品<HelmetResource>("盔"),
	              铃 = 新物品<RelicResource>("铃"), 章 = 新物品<RelicResource>("章"), 灯 = 新物品<RelicResource>("灯");

	EquipmentBar() {
		栏.set_position({66, 28});
		对局.消息提醒.connect(对局, [this](const std::string& 文本) { 提醒 += 文本; });
		tree.step(0.02);
	}
	static std::unique_ptr<主角色> 造英雄() {
		auto 新的 = std::make_unique<主角色>();
		新的->存档角色标识 = "ranger_1";
		新的->join_group("主角色");
		新的->make_child<Stats>("Stats");
		新的->make_child<EquipNode>("Equip_node").主武器允许大类 = {"近战"};
		return 新的;
	}
	void 穿上(Id 槽位, const Res<物品定义>& 物品) { ASSERT_TRUE(装备.设置装备资源(槽位, 物品)); }
	std::vector<物品格子*> 各格() const {
		std::vector<物品格子*> 全部;
		for (Node* 子 : 栏.槽位容器->children())
			if (auto 格子 = static_cast<物品格子*>(子); 格子->visible()) 全部.push_back(格子);
		return 全部;
	}
	std::string 显示() const {
		std::string 名称;
		for (auto 格子 : 各格()) 名称 += 格子->获取内容() ? 格子->获取内容().物品->title : "-";
		return 名称;
	}
	Vec2 处(std::size_t 第几格) const { return 各格()[第几格]->screen_rect().center(); }
	测试收购& 打开(Id 组) {
		auto& 面板 = tree.root().make_child<测试收购>("收购");
		面板.set_rect({{100, 300}, {100, 100}});
		面板.join_group(组);
		return 面板;
	}
	std::string 取提醒() { return std::exchange(提醒, {}); }
};
}

TEST_F(EquipmentBar, shows_what_its_hero_wears) {
	EXPECT_EQ(栏.当前监听装备节点(), &装备) << "nobody was given to it";
	EXPECT_EQ(显示(), "");
	穿上("圣遗物2", 铃);
	穿上("主武器", 剑);
	穿上("圣遗物3", 章);
	EXPECT_EQ(显示(), "剑铃") << "his third place for relics is closed";
	穿上("头盔", 盔);
	EXPECT_EQ(显示(), "剑盔铃");
	栏.最小格子数 = 4;
	穿上("主武器", nullptr);
	EXPECT_EQ(显示(), "盔铃--");

	auto& 另一位 = tree.root().add(造英雄());
	auto& 她的 = *另一位.child<EquipNode>("Equip_node");
	她的.设置装备资源("头盔", 盔);
	栏.bind_equip_node(&她的);
	穿上("主武器", 剑);
	EXPECT_EQ(显示(), "盔---");
	EXPECT_EQ(装备栏::查找(tree, 她的), &栏);
	EXPECT_FALSE(装备栏::查找(tree, 装备));
	另一位.free_now();
	tree.step(0.02);
	EXPECT_EQ(显示(), "剑盔铃-") << "it goes back to who is left";
}

TEST_F(EquipmentBar, takes_equipment_in_exchange_for_what_was_worn) {
	auto 放下 = [&](Res<物品定义> 物品, Vec2 位置 = {}) {
		auto 结果 = 栏.尝试接收({物品, 位置});
		EXPECT_EQ(结果.接收数量, int(结果.success));
		return 结果 ? "得" + (结果.换回 ? 结果.换回.物品->title : "") : 取提醒();
	};
	EXPECT_EQ(放下(盔), "得");
	EXPECT_EQ(放下(新物品<HelmetResource>("帽")), "得盔");
	EXPECT_EQ(放下(铃), "得");
	EXPECT_EQ(放下(章), "得");
	EXPECT_EQ(显示(), "帽铃章");
	EXPECT_EQ(放下(新物品<RelicResource>("铃"), 处(2)), 装备栏::重复圣遗物提示);
	EXPECT_EQ(放下(新物品<RelicResource>("铃"), 处(1)), "得铃");
	EXPECT_EQ(放下(灯, 处(2)), "得章") << "the one under the finger";
	EXPECT_EQ(放下(章), "得铃") << "else the first";
	EXPECT_EQ(显示(), "帽章灯");

	auto 战士的 = 新物品<RelicResource>("旗");
	战士的.edit().专属职业标识 = "warrior_1";
	EXPECT_EQ(放下(战士的), 装备栏::职业不符圣遗物提示);
	对局.参战 = true;
	EXPECT_EQ(放下(铃), 背包::战斗取下限制提示);
	EXPECT_EQ(放下(盔), "得帽");
	穿上("圣遗物", nullptr);
	EXPECT_EQ(放下(铃), "得") << "a free place can be filled in a fight";
	EXPECT_EQ(显示(), "盔铃灯");
	EXPECT_FALSE(栏.可以接收({make_resource<ItemResource>()}));

	auto 药水 = make_resource<ConsumableResource>();
	EXPECT_EQ(放下(药水), "状态已经是满的");
	药水.edit().允许满状态使用 = true;
	EXPECT_EQ(放下(药水), "得") << "he drinks it";
}

TEST_F(EquipmentBar, puts_on_what_is_dropped_on_the_portrait_also_while_it_is_hidden) {
	auto& 头像 = tree.add_scene<人物头像框>("objects/组件/人物头像框");
	穿上("头盔", 盔);
	栏.set_visible(false);
	auto 新盔 = 新物品<HelmetResource>("新");
	投放物 物{.内容 = 新盔, .位置 = 头像.screen_rect().center()};
	auto 目标 = 投放目标::查找(tree, 投放组::消耗品, 物);
	ASSERT_TRUE(目标);
	EXPECT_EQ(目标->尝试接收(物).换回, 物品堆(盔));
	EXPECT_EQ(显示(), "新");
}

TEST_F(EquipmentBar, takes_a_piece_off_into_the_backpack) {
	tree.root().make_child<Game>("Game");
	tree.root().add(造英雄()); // a second hero with a free relic slot, who must not get the relic
	穿上("主武器", 剑);
	穿上("圣遗物", 铃);
	装满(包);
	EXPECT_EQ(栏.脱下装备到背包(*各格()[0]).message, "背包已满");
	腾空(包);
	EXPECT_TRUE(栏.脱下装备到背包(*各格()[0]));
	EXPECT_EQ(包.格子(0).物品, 剑);
	对局.参战 = true;
	EXPECT_EQ(栏.脱下装备到背包(*各格()[0]).message, 背包::战斗取下限制提示);
	EXPECT_EQ(显示(), "铃");
	对局.参战 = false;
	EXPECT_TRUE(栏.脱下装备到背包(*各格()[0]));
	EXPECT_EQ(包.格子(1).物品->title, "铃");
	EXPECT_EQ(显示(), "");
}

TEST_F(EquipmentBar, a_tap_tells_what_a_piece_is_and_lets_it_be_taken_off) {
	穿上("主武器", 剑);
	穿上("头盔", 盔);
	for (bool 打开 : {true, false, true}) {
		tree.tap(处(1));
		EXPECT_EQ(主节点.是当前物品详情来源(*各格()[1]), 打开);
		tree.step(0.5);
	}
	tree.tap(主节点.find<Button>("外部选择栏/行/物品/外部脱下装备按钮")->screen_rect().center());
	EXPECT_EQ(显示(), "剑");
	EXPECT_EQ(包.格子(0).物品, 盔);
}

TEST_F(EquipmentBar, hands_a_piece_over_after_a_double_tap) {
	穿上("主武器", 剑);
	穿上("头盔", 盔);
	auto& 商店 = 打开(投放组::售出栏);
	tree.tap(处(1));
	tree.step(0.4);
	tree.tap(处(1));
	EXPECT_EQ(商店.收下, "");
	tree.tap(处(1));
	EXPECT_EQ(商店.收下, "盔");
	EXPECT_EQ(显示(), "剑");
	商店.已满 = true;
	for (int i = 0; i < 2; i++) tree.tap(处(0));
	EXPECT_EQ(显示(), "剑");
}

TEST_F(EquipmentBar, lets_a_piece_be_carried_away) {
	穿上("主武器", 剑);
	穿上("头盔", 盔);
	auto 拖 = [&](std::size_t 第几格, Vec2 到) {
		tree.press(处(第几格));
		tree.step(0.25);
		tree.move(到);
		tree.release();
		return 显示();
	};
	auto& 熔炉 = 打开(投放组::熔炉);
	EXPECT_EQ(拖(1, {20, 250}), "剑盔");
	EXPECT_EQ(拖(1, {150, 350}), "剑");
	EXPECT_EQ(熔炉.收下, "盔");

	// If the item given in exchange doesn't suit the hero, nothing changes.
	auto 弓 = 新物品<MainWeaponResource>("弓");
	弓.edit().武器大类 = 武器大类枚举::远程;
	包.放入格子(0, Res<物品定义>(弓));
	包.放入格子(1, Res<物品定义>(新物品<MainWeaponResource>("斧")));
	主节点.请求打开背包();
	tree.step(1);
	auto 格处 = [&](int 格号) { return 主节点.first<背包主面板>()->获取格子控件(格号)->screen_rect().center(); };
	EXPECT_EQ(拖(0, 格处(0)), "剑");
	EXPECT_EQ(包.格子(0).物品, 弓);
	EXPECT_EQ(拖(0, 格处(1)), "斧");
	EXPECT_EQ(包.格子(1).物品, 剑);
	EXPECT_EQ(拖(0, 格处(4)), "");
	EXPECT_TRUE(包.格子(4) && !包.格子(2));
}

TEST_F(EquipmentBar, swings_a_piece_that_acts) {
	穿上("头盔", 盔);
	穿上("圣遗物", 铃);
	auto 触发 = [&](Id 槽位) { 装备.装备视觉触发(槽位, *装备.获取装备资源(槽位), "受击"); };
	触发("圣遗物");
	tree.step(0.05);
	触发("圣遗物"); // while the icon still swings from the first time
	double 幅度 = 0;
	for (int i = 0; i < 12; i++, tree.step(1.0 / 60)) 幅度 = std::max(幅度, 各格()[1]->rotation());
	EXPECT_NEAR(幅度 * 180 / std::numbers::pi, 4, 0.5);
	EXPECT_EQ(各格()[0]->rotation(), 0);
	tree.step(0.6);
	装备.装备视觉触发("圣遗物", *make_resource<RelicResource>(), "受击"); // a relic that he no longer wears
	tree.step(0.05);
	EXPECT_EQ(各格()[1]->scale(), Vec2(1, 1));
}

// --- Relics that have acted

TEST(RelicFloater, shows_each_relic_that_acts_for_a_moment) {
	TestTree tree;
	auto& 浮标 = tree.add_scene<RelicFloater>("objects/特效/圣遗物浮标");
	auto 图 = [&](Id 名称) { return tree.resources().load<Picture>(Id("图片/物品/" + 名称.str())); };
	// The x positions of all visible icons, relative to the hero.
	auto 可见 = [&] {
		std::vector<double> 各处;
		for (Node* 子 : 浮标.children())
			if (auto& 图标 = static_cast<Sprite&>(*子); 图标.visible() && 图标.tint.a > 0)
				各处.push_back(图标.position().x - 浮标.前上方偏移.x);
		return 各处;
	};
	auto 图标数 = [&] { return int(浮标.children().size()) - 1; };
	using 各处 = std::vector<double>;

	浮标.设置触发位置({100, 0});
	浮标.接收圣遗物触发(图("狮家护章"), "受击");
	浮标.接收圣遗物触发(图("狮家护章"), "受击");
	浮标.接收圣遗物触发(图("狮家护章"), "击杀");
	EXPECT_EQ(图标数(), 2);
	浮标.设置触发位置({500, 0}); // the hero has walked on
	tree.step(0.15);
	EXPECT_EQ(可见(), 各处{100});
	tree.step(0.11);
	EXPECT_EQ(可见(), (各处{100, 100 - 浮标.并排左移距离}));
	浮标.接收圣遗物触发(图("狮家护章"), "受击");
	EXPECT_EQ(图标数(), 3) << "dropped repeats don't make it wait longer";
	tree.step(1.2);
	EXPECT_EQ(图标数(), 0);

	for (Id 触发 : {Id("一"), Id("二"), Id("三"), Id("四"), Id("五")}) 浮标.接收圣遗物触发(图("回声骨铃"), 触发);
	tree.step(0.02);
	EXPECT_EQ(图标数(), 4) << "the oldest makes room";
}

TEST(RelicFloater, keeps_the_icons_of_a_hero_at_the_edge_in_the_picture) {
	TestTree tree;
	auto& 相机 = tree.root().make_child<Camera>("相机");
	auto& 浮标 = tree.add_scene<RelicFloater>("objects/特效/圣遗物浮标");
	auto 图标 = tree.resources().load<Picture>("图片/物品/狮家护章");
	for (double x : {-40, 20}) {
		浮标.设置触发位置({相机.visible_area().position.x + x, 0});
		for (Id 触发 : {Id("一"), Id("二"), Id("三")}) 浮标.接收圣遗物触发(图标, Id(触发.str() + std::to_string(x)));
		std::vector<double> 各处;
		for (Node* 子 : 浮标.children())
			if (auto& 一个 = static_cast<Sprite&>(*子); 一个.visible()) 各处.push_back(一个.position().x);
		ASSERT_EQ(各处.size(), 3u);
		EXPECT_GE(各处[0], 相机.visible_area().position.x + 浮标.并排左移距离 / 2);
		EXPECT_EQ(各处[2] - 各处[0], 2 * 浮标.并排左移距离);
		tree.step(2);
	}
}
