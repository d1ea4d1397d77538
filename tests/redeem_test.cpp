/*
 * Redeems codes in two ways: by calling the player's 兑换, which returns a message and a success
 * flag, and through the panel, with taps and key events pushed into the tree. The results are
 * judged by the two currency balances, the shown text and the collected notices. Within a test the
 * state carries on, so a step depends on the codes used, the balances and the field text that
 * earlier steps left.
 */
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/text_field.h"
#include "objects/组件/营地/兑换码界面.h"
#include "tests/camp.h"

namespace {
class Redeem : public Camp {
protected:
	std::pair<std::int64_t, std::int64_t> 货币() { return {玩家->获取渡鸦铜币数量(), 玩家->获取奇迹晶石数量()}; }
	void 点入口() { 点(找("页面/接入/兑换码"), 0.4); }
	// Without a key this sends one Text event, with a key a KeyDown, which 还按着 marks as a repeat.
	// The step then lets the tree handle the event before the test looks.
	void 输入(std::string 文字, Id 键 = {}, bool 还按着 = false) {
		auto 事件 = std::make_unique<InputEvent>();
		事件->kind = 键.empty() ? InputEvent::Kind::Text : InputEvent::Kind::KeyDown;
		事件->text = std::move(文字);
		事件->key = 键;
		事件->repeat = 还按着;
		tree.push_input(std::move(事件));
		tree.step(0.1);
	}
};
}

TEST_F(Redeem, a_code_brings_its_reward_once) {
	struct 例子 {
		const char *输入, *答复;
		std::pair<std::int64_t, std::int64_t> 货币;
	};
	// The rows share one player, so their order matters and the amounts are running totals:
	// 273905164 adds 300 and 1 to {200, 1}, which gives {500, 2}.
	for (auto& [输入, 答复, 数量] : std::initializer_list<例子>{
	         {" \n", "请输入兑换码", {0, 0}},
	         {"123456789", "兑换码无效", {0, 0}},
	         {"0120573948", "兑换码无效", {0, 0}},
	         {"120573948", "兑换成功：渡鸦铜币+200", {200, 0}},
	         {" 120573948\n", "该兑换码已使用", {200, 0}},
	         {"786350214", "兑换成功：奇迹晶石+1", {200, 1}},
	         {"\t273905164 ", "兑换成功：渡鸦铜币+300，奇迹晶石+1", {500, 2}},
	         {"273905164", "该兑换码已使用", {500, 2}},
	         {"648012357", "兑换成功：渡鸦铜币+9999，奇迹晶石+999", {10499, 1001}},
	     }) {
		SCOPED_TRACE(输入);
		auto 结果 = 玩家->兑换(输入);
		EXPECT_EQ(结果.message, 答复);
		EXPECT_EQ(结果.success, 结果.message.starts_with("兑换成功"));
		EXPECT_EQ(货币(), 数量);
	}
}

TEST_F(Redeem, a_reward_that_fails_is_not_given_in_part_and_leaves_the_code_usable) {
	{
		FullDisk 磁盘(tree);
		EXPECT_EQ(玩家->兑换("273905164").message, "奖励发放失败");
		EXPECT_EQ(货币(), (std::pair<std::int64_t, std::int64_t>{0, 0}));
	}
	constexpr auto 最多 = std::numeric_limits<std::int64_t>::max();
	玩家->发放奇迹晶石(最多);
	// One more crystal would overflow, so the code's 300 copper must be held back too.
	EXPECT_EQ(玩家->兑换("273905164").message, "奖励发放失败");
	EXPECT_EQ(货币(), (std::pair<std::int64_t, std::int64_t>{0, 最多}));
	EXPECT_FALSE(玩家->是否已使用("273905164"));
	EXPECT_TRUE(玩家->兑换("120573948"));
}

TEST_F(Redeem, the_panel_takes_codes_until_it_is_closed) {
	翻到(菜单页::接入);
	auto 界面 = tree.current_scene()->first<兑换码界面>();
	EXPECT_FALSE(界面->visible());
	点入口();
	ASSERT_TRUE(界面->visible());
	tree.pause(); // the panel also works in a pause
	auto& 输入框 = *界面->输入框;
	EXPECT_TRUE(输入框.has_focus());
	输入("12");
	点(*界面->兑换按钮);
	EXPECT_EQ(界面->结果提示->text(), "兑换码无效");
	EXPECT_EQ(界面->结果提示->color(), 界面->失败提示颜色);
	EXPECT_EQ(输入框.text(), "12");
	EXPECT_FALSE(输入框.has_focus());

	点(*界面->结果提示);
	EXPECT_TRUE(界面->visible());
	点(*界面->关闭按钮, 0.4);
	EXPECT_FALSE(界面->visible());
	tree.pause(false);
	点入口();
	EXPECT_EQ(界面->结果提示->text(), "");
	EXPECT_EQ(输入框.selected(), "12");
	输入("13");
	输入({}, "Return");
	EXPECT_EQ(界面->结果提示->text(), "兑换码无效");
	输入("120573948"); // this text replaces the wrong code
	tree.hasty = true;
	for (int 次 = 0; 次 < 2; 次++) 点(*界面->兑换按钮);
	tree.hasty = false;
	// Had the second tap redeemed the code again, this would read 该兑换码已使用.
	EXPECT_EQ(界面->结果提示->text(), "兑换成功：渡鸦铜币+200");
	点(输入框);
	输入("786350214");
	for (bool 还按着 : {false, true}) 输入({}, "Return", 还按着);
	EXPECT_EQ(界面->结果提示->text(), "兑换成功：奇迹晶石+1");
	EXPECT_EQ(界面->结果提示->color(), 界面->成功提示颜色);
	EXPECT_EQ(输入框.text(), "");
	EXPECT_EQ(取提醒(), (文本{"兑换码无效", "兑换码无效", "兑换成功：渡鸦铜币+200", "兑换成功：奇迹晶石+1"}));

	点(输入框);
	tree.tap({180, 700});
	tree.step(0.4);
	EXPECT_FALSE(界面->visible());
	EXPECT_FALSE(输入框.has_focus());
	点入口();
	EXPECT_TRUE(界面->visible()) << "its button knows that it was closed";
}
