/*
 * These tests compare the text of the details panel for each kind of item: title, description,
 * reforge and category, joined line by line as the player sees them. Most cases define an item
 * from data, show it and read the labels back. The brief form, chosen by a second argument,
 * prefers the item's short text to its detailed properties. The last two tests look at the panel's
 * place on the screen instead of its words.
 */
#include "code/奇迹系统/miracle_item_resource.h"
#include "code/技能系统/core_data.h"
#include "code/核心/global_data.h"
#include "code/物品/item_dic.h"
#include "code/物品/relic_resource.h"
#include "engine/ui/label.h"
#include "objects/组件/背包/物品详情面板.h"
#include "tests/partners.h"

namespace {
struct 试奇迹栏 : Node, 安静奇迹栏 {
	std::vector<奇迹参数变化> 变化;
	std::vector<std::string> 积累;

	// The panel asks for these when it describes a miracle item; a test sets both lists and then
	// announces the change with 说明变化.
	std::vector<奇迹参数变化> 获取奇迹物编排参数变化(const MiracleItemResource&) const override { return 变化; }
	std::vector<std::string> 获取当前积累提示(const MiracleItemResource&) const override { return 积累; }
};

class Item_details : public testing::Test {
protected:
	TestTree tree;
	试奇迹栏& 奇迹 = tree.root().make_child<试奇迹栏>("奇迹");
	物品详情面板& 面板 = tree.add_scene<物品详情面板>("objects/组件/物品详情面板");

	// The visible texts, line by line.
	std::string 读出() const {
		std::string 全文;
		// Hidden labels are skipped. The text comes from the layout, which no longer has the
		// colour markup that 说明->text() still contains.
		for (auto& 标签 : {面板.标题, 面板.说明, 面板.重铸, 面板.类别})
			if (标签->visible()) 全文 += (全文.empty() ? "" : "\n") + 标签->layout().text().text();
		return 全文;
	}
};
}

TEST_F(Item_details, tell_what_an_item_is_and_does) {
	// The interval of 0.25 is shown as 0.3 with one decimal, and a critical multiplier that isn't
	// given appears as 2.
	const Value::Dict 剑{{"类", "武器"}, {"基础伤害", 9}, {"击退值", 120.5}, {"攻击频率", 0.25}};
	const Value::Dict 弓{{"类", "武器"}, {"暴击伤害倍率", 1.5}, {"射击延迟", 0.4}};
	// The mode decides the wording: 倍率 0.15 becomes "+15%", 加法 2.5 becomes "+2.5", and 覆盖 1
	// becomes "设为 1". A change of 0 is still listed.
	auto 修正 = [](const char* 属性名, const char* 模式, double 数值) {
		return Value::Dict{{"属性名", 属性名}, {"修正模式", 模式}, {"数值", 数值}};
	};
	struct {
		Value::Dict 物品;
		const char *说明, *简短说明;
	} 情况[] = {
	    {{{"类", "HelmetResource"}, {"title", "铁盔"}, {"text", "能戴。"}, {"详细属性文本", "  防御+1。\n"}},
	     "铁盔\n防御+1。\n头盔",
	     "铁盔\n能戴。\n头盔"},
	    {{{"类", "MainWeaponResource"}, {"title", "剑"}, {"对应节点", 剑}},
	     "剑\n武器类型：单手剑\n基础伤害：9\n击退值：120.5\n暴击伤害：2倍\n攻击间隔：0.3秒\n主武器",
	     "剑\n这里没有东西。。\n主武器"},
	    {{{"类", "MainWeaponResource"}, {"title", "弓"}, {"武器大类", "远程"}, {"对应节点", 弓}},
	     "弓\n武器类型：弓\n基础伤害：1\n击退值：0\n暴击伤害：1.5倍\n射击延迟：0.4秒\n主武器",
	     "弓\n这里没有东西。。\n主武器"},
	    {{{"类", "ArmorResource"},
	      {"title", "甲"},
	      {"数值修正列表",
	       Value::List{修正("最大血量", "倍率", 0.15), 修正("敏捷", "倍率", -0.1), 修正("防御", "加法", 2.5),
	                   修正("闪避值", "加法", 0), 修正("破甲率", "覆盖", 1)}}},
	     "甲\n最大血量 +15%\n敏捷 -10%\n防御 +2.5\n闪避值 +0\n破甲率 设为 1\n护甲",
	     "甲\n这里没有东西。。\n护甲"},
	    {{{"类", "ConsumableResource"}, {"title", "药"}, {"text", " 苦。"}}, "药\n苦。\n消耗品", "药\n苦。\n消耗品"},
	    {{{"类", "EquipmentResource"}}, "空\n这里没有东西。。\n未分类", "空\n这里没有东西。。\n未分类"},
	};
	for (auto& 一种 : 情况) {
		SCOPED_TRACE(一种.说明);
		auto 物品 = tree.define<物品定义>(一种.物品);
		面板.show_item_details(物品);
		EXPECT_EQ(读出(), 一种.说明);
		面板.show_item_details(物品, true);
		EXPECT_EQ(读出(), 一种.简短说明);
	}
	// Without an item the panel shows the same placeholders as for a nameless one, but the last
	// line says that there are no details.
	面板.show_item_details(nullptr);
	EXPECT_EQ(读出(), "空\n这里没有东西。。\n没有详细属性。");
}

// For items on sale, the details name the shop's category.
TEST_F(Item_details, tell_the_kind_of_goods) {
	auto& 目录 = tree.add_scene<ItemDic>("ItemDic");
	面板.show_item_details(目录.获取物品("大血瓶"), true);
	EXPECT_EQ(面板.类别->text(), "药水");
	面板.show_item_details(目录.获取物品("远古宝石"), true);
	EXPECT_EQ(面板.类别->text(), "经济物");
}

TEST_F(Item_details, tell_the_level_and_the_reforge_of_a_relic) {
	auto 圣遗物 = RelicResource::确保独立实例(tree.define<RelicResource>({
	    {"title", "披风"},
	    {"text", "挡。"},
	    {"详细属性文本", "挡箭。"},
	    {"等级上限", 4},
	    {"等级配置列表", Value::List{Value::Dict{{"等级", 4}, {"详细属性文本", "挡更多箭。"}}}},
	    {"重铸选项列表", Value::List{Value::Dict{{"重铸标识", "a"}, {"重铸名称", "加厚"}, {"重铸描述", " 更重。"}},
	                                 Value::Dict{{"重铸标识", "b"}, {"重铸名称", "加厚"}},
	                                 Value::Dict{{"重铸标识", "c"}, {"重铸描述", "更重。"}}}},
	}));
	面板.show_item_details(圣遗物);
	EXPECT_EQ(读出(), "披风\n挡箭。\nLevel I    圣遗物");
	面板.show_item_details(圣遗物, true);
	EXPECT_EQ(读出(), "披风\n挡。\nLevel I    圣遗物");
	// Level 4 has a text of its own, which replaces the relic's text in the brief form as well.
	圣遗物.edit().设置当前等级(4);
	面板.show_item_details(圣遗物, true);
	EXPECT_EQ(读出(), "披风\n挡更多箭。\nLevel IV    圣遗物");
	// With name and description both appear, and the blank before "更重。" is trimmed. A name alone
	// gets no colon, and a description alone gets no heading.
	for (auto [标识, 文本] :
	     {std::pair{Id("a"), "【重铸】加厚：更重。"}, {Id("b"), "【重铸】加厚"}, {Id("c"), "更重。"}}) {
		圣遗物.edit().设置当前重铸标识(标识);
		面板.show_item_details(圣遗物);
		EXPECT_EQ(读出(), "披风\n挡更多箭。\n" + std::string(文本) + "\nLevel IV    圣遗物");
	}
	// A core has no reforge, so the line left over from the relic must disappear.
	面板.show_item_details(make_resource<CoreData>());
	EXPECT_FALSE(面板.重铸->visible());
}

TEST_F(Item_details, tell_what_a_core_does) {
	auto 核心 = make_resource<CoreData>();
	核心.edit().显示名称 = "风暴核心";
	核心.edit().简要概括 = "刮风。";
	// Without a description the summary has to do. Once there is a description, it takes the
	// summary's place.
	面板.show_item_details(核心);
	EXPECT_EQ(读出(), "风暴核心\n刮风。\n核心");
	核心.edit().描述 = "到处刮风。";
	核心.edit().充能标签 = tree.define<SkillTagData>({{"显示名称", "横扫"}});
	面板.show_item_details(核心);
	EXPECT_EQ(读出(), "风暴核心\n到处刮风。\n核心 · 横扫");
}

TEST_F(Item_details, keep_up_with_what_a_miracle_item_does_now) {
	auto 物品 = make_resource<MiracleItemResource>();
	物品.edit().title = "存钱罐";
	物品.edit().text = "存钱。";
	面板.set_visible(true);
	面板.show_item_details(物品);
	EXPECT_EQ(读出(), "存钱罐\n存钱。\n奇迹物");
	奇迹.变化 = {{"存入", "3", "[b]6"}, {"次数", "1", "2"}};
	// The empty entry is left out. Square brackets in values become full-width ones, so that they
	// can't be taken for markup.
	奇迹.积累 = {"", "已存12", "已碎[1]"};
	// The open panel has to follow this by itself, since the item isn't shown a second time.
	奇迹.说明变化();
	EXPECT_EQ(读出(),
	          "存钱罐\n没有详细属性。\n当前生效：存入：3 → ［b］6；次数：1 → 2\n当前积累：已存12；已碎［1］\n奇迹物");
	EXPECT_NE(面板.说明->text().find("[color=#ffd13d]"), std::string::npos);
}

TEST_F(Item_details, grow_upwards_with_their_text) {
	auto& 宿主 = tree.add_scene("objects/组件/背包面板节点");
	auto& 详情 = *宿主.first<物品详情面板>();
	auto 物品 = make_resource<HelmetResource>();
	详情.show_item_details(物品);
	const Rect 短 = 详情.screen_rect();
	// About 150 more characters on the same item, enough to need many more lines.
	for (int i = 0; i < 30; i++) 物品.edit().text += "越说越长。";
	详情.show_item_details(物品);
	const Rect 长 = 详情.screen_rect();
	// The lower right corner stays where it is, so all the extra height goes upwards.
	EXPECT_EQ(长.end(), 短.end());
	EXPECT_GT(长.size.y, 短.size.y + 100);
	EXPECT_EQ(长.size.x, 短.size.x);
}

TEST(Item_details_in_a_battle, cover_no_money_at_the_top_of_the_screen) {
	TestTree tree;
	auto& 目录 = tree.add_scene<ItemDic>("ItemDic");
	tree.root().make_child<GlobalData>("GlobalData");
	auto& 窗 = tree.add_scene("objects/组件/主视口窗");
	auto& 详情 = *窗.first<物品详情面板>();
	const Rect 铜币 = dynamic_cast<Control&>(*窗.first("渡鸦铜币面板")).screen_rect();
	// Goes through the whole catalogue, so an item whose text grows too long fails here under its
	// own title.
	for (auto& 物品 : 目录.获取全部物品()) {
		详情.show_item_details(物品);
		EXPECT_GE(详情.screen_rect().position.y, 铜币.end().y) << 物品->title;
	}
}
