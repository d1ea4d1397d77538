#include "code/save_system/save_manager.h"
#include "code/singletons.h"
#include "code/玩家数据/player_data.h"
#include "objects/组件/营地/菜单页签.h"
#include "objects/组件/通用/遮罩.h"
#include "tests/kit.h"

// The camp between two runs: its pages, and the way into a run.
namespace {
class 营地 : public testing::Test {
protected:
	void 进营地() {
		tree.change_scene("objects/screen/main_screen");
		tree.step(0.1);
	}
	template <class T = Control> T& 找(std::string_view 路径) {
		auto 找到 = tree.current_scene()->find<T>("界面/" + std::string(路径));
		if (!找到) throw std::runtime_error("there is no " + std::string(路径));
		return *找到;
	}
	菜单页签& 页签() { return 找<菜单页签>("页签栏/页签"); }
	void 点(const char* 路径, double 秒 = 1) {
		tree.tap(找(路径).screen_rect().center());
		tree.step(秒);
	}
	void 点页签(const char* 名, double 秒 = 1) { 点(("页签栏/页签/" + std::string(名)).c_str(), 秒); }
	std::string 可见页面() {
		std::string 名单;
		for (Node* 页 : 找("页面").children())
			if (dynamic_cast<Control*>(页)->visible()) 名单 += 页->name().str();
		return 名单;
	}

	TestTree tree;
};

TEST_F(营地, opens_at_the_battle_page_and_turns_to_others) {
	进营地();
	EXPECT_EQ(可见页面(), "战斗");
	std::vector<菜单页> 变化;
	页签().菜单页签变化.connect(页签(), [&](菜单页 页) { 变化.push_back(页); });
	点页签("战斗");
	EXPECT_TRUE(变化.empty());

	点页签("商店", 0.1);
	EXPECT_TRUE(页签().是否正在切换菜单页面());
	EXPECT_EQ(可见页面(), "战斗商店");
	tree.step(1);
	EXPECT_EQ(可见页面(), "商店");
	EXPECT_EQ(变化, std::vector{菜单页::商店});
	EXPECT_TRUE(找<遮罩>("营地幕").visible());
	auto& 页面 = 找("页面/商店");
	EXPECT_EQ(页面.shift(), Vec2());
	EXPECT_NEAR(页面.scale().x, 1, 1e-9);
	EXPECT_EQ(页面.tint.a, 1);
	点页签("战斗");
	EXPECT_FALSE(找<遮罩>("营地幕").visible());
	EXPECT_EQ(找("页面/战斗").tint.a, 1);
}

TEST_F(营地, of_tabs_that_are_tapped_while_a_page_turns_the_last_one_counts) {
	进营地();
	点页签("接入", 0.05);
	点页签("商店", 0.05);
	点页签("整备", 0.05);
	EXPECT_EQ(页签().获取当前菜单页签(), 菜单页::接入);
	tree.step(1.5);
	EXPECT_EQ(可见页面(), "整备");
	点页签("图鉴", 0.05);
	点页签("战斗", 0.05);
	点页签("图鉴"); // it is on its way there
	EXPECT_EQ(可见页面(), "图鉴");
}

TEST_F(营地, the_shops_red_dot_goes_until_the_next_day_once_the_player_has_looked) {
	add_singletons(tree.root());
	进营地();
	auto 有红点 = [&] { return 找("页签栏/页签/商店/红点").visible(); };
	EXPECT_TRUE(有红点());
	{
		FullDisk 磁盘(tree);
		点页签("商店");
		EXPECT_TRUE(有红点());
	}
	点页签("商店");
	EXPECT_FALSE(有红点());
	进营地();
	EXPECT_FALSE(有红点());
	tree.clock().replace(tree.clock().unix_seconds() + 86400);
	进营地();
	EXPECT_TRUE(有红点());
}
}
