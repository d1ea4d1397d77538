#include "code/物品/equipment_resource.h"
#include "engine/ui/button.h"
#include "engine/ui/picture_box.h"
#include "objects/组件/战斗/弹窗.h"
#include "objects/组件/背包/物品格子.h"
#include "objects/组件/背包/物品详情面板.h"
#include "objects/组件/背包/背包面板节点.h"
#include "tests/kit.h"

namespace {
struct 试技能面板 : Control, 背包让位 {
	bool 让开 = true;
	void 设置背包展开状态(bool 背包已展开) override { 让开 = 背包已展开; }
	double 获取收回时长() const override { return 0.8; }
};

class Backpack_host : public testing::Test {
protected:
	TestTree tree;
	Control& 技能面板节点 = tree.root().make_child<Control>("技能面板节点");
	试技能面板& 战士面板 = 技能面板节点.make_child<试技能面板>("技能面板1");
	试技能面板& 游侠面板 = 技能面板节点.make_child<试技能面板>("技能面板2");
	Button& 别的按钮 = tree.root().make_child<Button>("别的按钮");
	int 按下次数 = 0;
	背包面板节点& 宿主 = tree.add_scene<背包面板节点>("objects/组件/背包面板节点");
	Res<物品定义> 剑 = make_resource<EquipmentResource>(), 盔 = make_resource<HelmetResource>();
	物品格子 &甲格 = 放格子(20), &乙格 = 放格子(100);

	void SetUp() override {
		别的按钮.set_rect({{200, 400}, {60, 44}});
		别的按钮.pressed.connect(宿主, [this] { 按下次数++; });
	}
	物品格子& 放格子(double x) {
		auto& 格 = tree.add_scene<物品格子>("objects/组件/物品格子");
		格.set_position({x, 400});
		return 格;
	}
	void 点(const Control& 控件) { tree.tap(控件.screen_rect().center()); }
	bool 已打开() const {
		const bool 打开 = 宿主.主面板->visible();
		EXPECT_NE(打开, 宿主.背包主格子->visible());
		EXPECT_EQ(宿主.主面板->shift(), Vec2());
		EXPECT_EQ(宿主.主面板->tint.a, 1);
		return 打开;
	}
	// Returns "详情" if the details are open, followed by the names of the highlighted cells.
	std::string 详情() {
		std::string 来源 = 宿主.详情面板->visible() ? "详情" : "";
		for (auto [格, 名] : {std::pair{&甲格, "甲"}, std::pair{&乙格, "乙"}})
			if (格->选中框->visible()) 来源 += 名;
		return 来源;
	}
	bool 有详情() const { return 宿主.详情面板->visible(); }
};
}

TEST_F(Backpack_host, opens_and_closes_the_backpack_also_in_a_pause) {
	for (bool 暂停 : {false, true}) {
		tree.pause(暂停);
		点(*宿主.背包主格子);
		点(*宿主.背包主格子); // ignored, because the backpack is still opening
		宿主.请求切换背包();
		tree.step(0.6);
		EXPECT_TRUE(已打开());
		EXPECT_TRUE(战士面板.让开 && 游侠面板.让开);
		宿主.请求打开背包(); // must do nothing, since the backpack is already open
		tree.step(0.6);
		EXPECT_TRUE(已打开());
		点(*宿主.关闭按钮);
		tree.step(0.6);
		EXPECT_FALSE(已打开());
		EXPECT_FALSE(战士面板.让开 || 游侠面板.让开);
	}
}

TEST_F(Backpack_host, details_asked_for_while_the_backpack_moves_wait_for_it) {
	宿主.请求切换背包();
	tree.step(0.1);
	宿主.更新物品详情面板(剑, &甲格);
	tree.step(0.1);
	EXPECT_FALSE(有详情());
	tree.step(0.5);
	EXPECT_TRUE(有详情());
	EXPECT_TRUE(已打开());

	// Closing the backpack first closes the item details. Details requested meanwhile appear once the backpack is
	// closed.
	宿主.请求切换背包();
	宿主.更新物品详情面板(盔, &乙格);
	tree.step(1);
	EXPECT_FALSE(已打开());
	EXPECT_EQ(详情(), "详情乙");
}

TEST_F(Backpack_host, a_source_opens_its_details_and_closes_them_again) {
	宿主.更新物品详情面板(剑, &甲格);
	tree.step(0.3);
	EXPECT_EQ(详情(), "详情甲");
	宿主.更新物品详情面板(盔, &乙格);
	tree.step(0.4);
	EXPECT_EQ(详情(), "详情乙");
	宿主.关闭指定来源物品详情(甲格);
	宿主.显示外部物品详情(nullptr, &甲格);
	tree.step(0.4);
	EXPECT_EQ(详情(), "详情乙");
	宿主.更新物品详情面板(盔, &乙格);
	tree.step(0.4);
	EXPECT_EQ(详情(), "");
}

TEST_F(Backpack_host, details_of_cells_close_by_themselves_and_those_of_cards_stay) {
	宿主.更新物品详情面板(剑, &甲格);
	tree.step(7);
	宿主.更新物品详情面板(盔, &乙格); // restarts the countdown after which the details close by themselves
	tree.step(7.5);
	EXPECT_EQ(详情(), "详情乙");
	tree.step(1);
	EXPECT_EQ(详情(), "");
	宿主.显示外部物品详情(剑, &甲格);
	tree.step(20);
	EXPECT_EQ(详情(), "详情甲");
}

TEST_F(Backpack_host, a_press_elsewhere_closes_the_details) {
	auto& 地面 = tree.root().make_child<Panel>("地面", 0);
	地面.set_rect({{0, 380}, {360, 400}});
	int 地面按下次数 = 0;
	地面.pointed.connect(宿主, [&] { 地面按下次数++; });
	struct {
		const char* 哪里;
		Vec2 位置;
		bool 留下;
		int 按下次数;
	} 情况[] = {{"field", {300, 420}, false, 0},
	            {"another button", 别的按钮.screen_rect().center(), false, 1},
	            {"cell", 甲格.screen_rect().center(), true, 0},
	            {"the details themselves", {180, 340}, false, 0}};
	for (auto& 一种 : 情况) {
		SCOPED_TRACE(一种.哪里);
		按下次数 = 0;
		宿主.显示外部物品详情(剑, &甲格);
		tree.step(0.4);
		tree.tap(一种.位置);
		tree.step(0.4);
		EXPECT_EQ(有详情(), 一种.留下);
		EXPECT_EQ(按下次数, 一种.按下次数);
	}
	EXPECT_EQ(地面按下次数, 0);
}

TEST_F(Backpack_host, its_button_keeps_clear_of_what_would_cover_it_and_the_quick_bar_with_it) {
	auto& 快捷栏 = *dynamic_cast<Control*>(宿主.child("快捷栏面板"));
	auto 位置 = [&] {
		tree.step(0.4);
		return 宿主.背包主格子->screen_rect().position;
	};
	EXPECT_EQ(位置(), Vec2(300, 540)); // the backpack's button is above the second hero's skill board
	游侠面板.set_visible(false);
	tree.step(0.1);
	EXPECT_GT(快捷栏.screen_rect().position.y, 540);
	EXPECT_EQ(快捷栏.screen_rect().position.y, 宿主.背包主格子->screen_rect().position.y) << "on their way";
	EXPECT_EQ(位置(), Vec2(300, 624));
	EXPECT_EQ(快捷栏.screen_rect().position, Vec2(188, 624));
	auto& 营地 = tree.root().make_child<Control>("营地");
	营地.set_rect({{8, 500}, {344, 272}});
	宿主.占位面板 = {营地};
	EXPECT_EQ(位置(), Vec2(294, 470));
	营地.set_visible(false);
	EXPECT_EQ(位置(), Vec2(300, 624));
}

TEST_F(Backpack_host, items_fly_to_their_cell_or_to_the_button) {
	auto& 格 = 宿主.主面板->make_child<Control>("格");
	EXPECT_EQ(宿主.获取场景物品飞行目标(&格), 宿主.背包主格子.get());
	宿主.请求打开背包();
	tree.step(0.5);
	EXPECT_EQ(宿主.获取场景物品飞行目标(&格), &格);
}
