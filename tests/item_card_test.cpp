/*
 * These tests check what a card shows for the item or reward it holds, and how taps and presses on
 * it open the shared details panel. The host of the backpack owns that panel and remembers which
 * card it tells of, so a card's details count as shown only if both agree. A first tap arms a card
 * and a second one shows the details, while a long press shows them directly. Times matter
 * throughout: each helper tap is followed by 0.3 s.
 */
#include "code/技能系统/core_data.h"
#include "code/物品/gold_resource.h"
#include "code/物品/relic_resource.h"
#include "engine/ui/label.h"
#include "engine/ui/picture_box.h"
#include "engine/ui/scroll_box.h"
#include "objects/组件/背包/物品详情面板.h"
#include "objects/组件/通用/卡牌容器.h"
#include "tests/backpack.h"

namespace {
class Item_card : public 背包画面 {
protected:
	Layer& 画面 = tree.root().make_child<Layer>("画面");

	卡牌容器& 放上卡牌(Vec2 位置, Node* 到 = nullptr) {
		auto 新的 = tree.resources().load<PackedScene>("objects/组件/卡牌容器")->make<卡牌容器>();
		新的->set_position(位置);
		return (到 ? 到 : &画面)->add(std::move(新的));
	}
	bool 显示详情(卡牌容器& 卡牌) const { return 宿主->详情面板->visible() && 宿主->是当前物品详情来源(卡牌); }
	void 点一下(卡牌容器& 卡牌) {
		tree.tap(卡牌.screen_rect().center());
		tree.step(0.3); // longer than the details take to appear or disappear
	}
	// Joins title and text with "|" and adds "|图" if there is a picture, so that one string pins
	// the whole face of the card.
	static std::string 读出(const 卡牌容器& 卡牌) {
		return 卡牌.title->text() + "|" + 卡牌.text->text() + (卡牌.icon->picture() ? "|图" : "");
	}
};
}

TEST_F(Item_card, tells_what_it_holds) {
	auto& 卡牌 = 放上卡牌({16, 400});
	auto 图 = Value("图片/物品/hunt_core");
	const Value::Dict 剑{{"类", "MainWeaponResource"}, {"title", "剑"}, {"text", "快。"}, {"详细属性文本", "伤害9。"}};
	// A core without a level above 1, whose summary and description can be left blank to see which
	// text takes their place.
	auto 核心 = [](const char* 概括, const char* 描述) {
		const Value::List 等级{Value::Dict{{"等级", 1}, {"描述", "一级。"}}};
		return Value::Dict{
		    {"类", "CoreData"}, {"显示名称", "核"}, {"简要概括", 概括}, {"描述", 描述}, {"等级配置", 等级}};
	};
	const struct {
		Value::Dict 物品;
		int 数量;
		const char *文本, *详细文本;
	} 情况[] = {
	    {剑, 1, "剑|快。", "剑|伤害9。"},
	    {剑, 0, "剑|快。", "剑|伤害9。"},
	    {剑, 3, "剑 ×3|快。", "剑 ×3|伤害9。"},
	    {{{"类", "ConsumableResource"}, {"title", "药"}, {"text", "苦。"}, {"mini_icon", 图}},
	     1,
	     "药|苦。|图",
	     "药|苦。|图"},
	    {{{"类", "GoldResource"}, {"title", "一袋金币"}, {"金币数量", 5}}, 1, "一袋金币|", nullptr},
	    {{{"类", "GoldResource"}, {"title", "一袋金币"}, {"金币数量", 5}}, 3, "金币 ×15|", nullptr},
	    {核心("短。", "长。"), 1, "核|短。", "核|短。"},
	    {核心(" ", "长。"), 1, "核|长。", "核|长。"},
	    {核心("", " "), 1, "核|一级。", "核|一级。"},
	};
	// A quantity of 0 counts as 1. Gold multiplies instead of showing a count: 3 bags of 5 give
	// "金币 ×15". A core falls back from a blank summary to its description and from there to the
	// text of its level.
	for (auto& 一种 : 情况) {
		SCOPED_TRACE(一种.文本);
		卡牌.set_reward_data(tree.define<Resource>(一种.物品), 一种.数量);
		EXPECT_EQ(读出(卡牌), 一种.文本);
		EXPECT_EQ(卡牌.get_reward_quantity(), std::max(一种.数量, 1));
		卡牌.卡牌文本显示详细属性 = true;
		// The brief mode wins over the flag for detailed text, so the card must read as it did
		// before the flag was set.
		卡牌.设置卡面简述模式(true);
		EXPECT_EQ(读出(卡牌), 一种.文本);
		卡牌.设置卡面简述模式(false);
		if (一种.详细文本) EXPECT_EQ(读出(卡牌), 一种.详细文本);
		// The same card serves the next case, which starts without detailed text.
		卡牌.卡牌文本显示详细属性 = false;
	}

	// A relic that was reforged has another text.
	const Value::List 选项{Value::Dict{{"重铸标识", "a"}, {"重铸描述", "更重。"}}};
	// The loop below changes level and reforge, so it works on an instance of its own and not on
	// the defined relic.
	auto 披风 = RelicResource::确保独立实例(tree.define<RelicResource>(
	    {{"title", "披风"}, {"text", "挡。"}, {"详细属性文本", "挡箭。"}, {"重铸选项列表", 选项}}));
	// Level 1 shows the short text, level 2 the detailed one, and a reforge replaces both.
	for (auto [等级, 重铸, 文本] :
	     {std::tuple{1, Id(), "披风|挡。"}, {2, Id(), "披风|挡箭。"}, {2, Id("a"), "披风|更重。"}}) {
		披风.edit().设置当前等级(等级);
		披风.edit().设置当前重铸标识(重铸);
		卡牌.clear_item_resource();
		卡牌.set_item_resource(披风);
		EXPECT_EQ(读出(卡牌), 文本);
	}

	卡牌.set_item_resource(物品("红物", 稀有度::红色));
	EXPECT_EQ(卡牌.title->color(), 卡牌.红色标题颜色);
	卡牌.clear_item_resource();
	EXPECT_EQ(读出(卡牌), "|");
	// An emptied card must also drop the title colour that the red item gave it.
	EXPECT_FALSE(卡牌.title->color());
}

TEST_F(Item_card, a_second_tap_shows_the_details) {
	auto &一 = 放上卡牌({16, 400}), &二 = 放上卡牌({16, 520}), &空的 = 放上卡牌({16, 640});
	一.set_item_resource(物品("甲"));
	二.set_item_resource(物品("乙"));
	int 选中次数 = 0;
	for (auto 卡牌 : {&一, &二, &空的}) 卡牌->card_selected.connect(tree.root(), [&] { 选中次数++; });
	tree.pause(); // all screens with cards pause the game
	点一下(一);
	EXPECT_TRUE(一.是否等待第二次点击() && !显示详情(一));
	点一下(二); // now only this card waits for a second tap; the first card no longer does
	点一下(一);
	EXPECT_FALSE(显示详情(一));
	点一下(一);
	EXPECT_TRUE(显示详情(一));
	// The details are still there 2.3 s after the tap that opened them and are gone after 2.8 s.
	tree.step(2);
	EXPECT_TRUE(显示详情(一));
	tree.step(0.5);
	EXPECT_FALSE(显示详情(一));
	// The card is still armed although its details have timed out, so this tap opens them and the
	// next closes them.
	点一下(一);
	点一下(一);
	EXPECT_FALSE(显示详情(一)) << "a tap on the card that they tell of closes them";
	点一下(一);
	EXPECT_TRUE(显示详情(一));
	一.set_item_resource(物品("丙"));
	tree.step(0.3);
	EXPECT_FALSE(显示详情(一));

	点一下(空的);
	点一下(空的);
	// Six taps on the first card, one on the second and two on the empty one: an empty card can be
	// selected, too.
	EXPECT_EQ(选中次数, 9);
	一.允许显示物品详情 = false;
	点一下(一);
	点一下(一);
	EXPECT_FALSE(宿主->详情面板->visible());
}

TEST_F(Item_card, a_long_press_shows_them_until_a_second_after_it) {
	auto& 列表 = 画面.make_child<ScrollBox>("列表");
	列表.set_rect({{16, 400}, {328, 108}});
	auto& 内容 = 列表.make_child<Control>("内容");
	// Taller than the list's 108, so that there is something to scroll.
	内容.set_size({0, 400});
	auto& 卡牌 = 放上卡牌({}, &内容);
	卡牌.set_item_resource(物品("甲"));
	const Vec2 中间{180, 450};
	tree.press(中间);
	tree.step(0.5);
	EXPECT_FALSE(显示详情(卡牌));
	// The press has lasted 0.8 s now; 0.5 s weren't enough.
	tree.step(0.3);
	EXPECT_TRUE(显示详情(卡牌));
	// While the finger rests, the details outlast the time after which they vanish when opened by
	// a tap.
	tree.step(3);
	tree.release();
	tree.step(0.8);
	EXPECT_TRUE(显示详情(卡牌));
	tree.step(0.5);
	EXPECT_FALSE(显示详情(卡牌));

	tree.press(中间);
	// The finger goes up 60 in three moves, so the list takes the press over, and neither a long
	// press nor a tap may come of it.
	for (double y : {430, 410, 390}) tree.move({180, y});
	tree.step(1);
	tree.release();
	EXPECT_FALSE(显示详情(卡牌) || 卡牌.是否等待第二次点击()) << "the finger has moved the list";

	tree.press({180, 430});
	tree.step(1);
	EXPECT_TRUE(显示详情(卡牌));
	// Hiding the cards in the middle of a press must take the details away as well.
	画面.set_visible(false);
	tree.step(0.3);
	EXPECT_FALSE(显示详情(卡牌));
}
