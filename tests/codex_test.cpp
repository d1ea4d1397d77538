#include "code/save_system/save_manager.h"
#include "code/事件系统/encounter_event_resource.h"
#include "code/事件系统/encounter_spawn_entry.h"
#include "code/图鉴/codex_system.h"
#include "code/物品/item_dic.h"
#include "code/物品/背包.h"
#include "engine/draw/sprite.h"
#include "engine/ui/label.h"
#include "engine/ui/picture_box.h"
#include "engine/ui/scroll_box.h"
#include "objects/组件/营地/图鉴列表.h"
#include "objects/组件/营地/图鉴单格子.h"
#include "objects/组件/营地/图鉴画框.h"
#include "objects/组件/营地/图鉴进度.h"
#include "objects/组件/营地/图鉴面板.h"
#include "objects/组件/通用/返回节点.h"
#include "tests/panels.h"

// Discoveries, and the codex in which the player looks at them.

namespace {
class Codex : public testing::Test {
protected:
	TestTree tree;
	ItemDic& 目录 = tree.add_scene<ItemDic>("ItemDic");
	SaveManager& 存档 = tree.root().make_child<SaveManager>("SaveManager");
	std::vector<std::string> 新发现;

	CodexSystem& 打开图鉴() {
		auto& 图鉴 = tree.root().make_child<CodexSystem>("CodexSystem");
		图鉴.图鉴条目发现.connect(图鉴, [this](const 图鉴条目& 条目) { 新发现.push_back(条目.标识.str()); });
		return 图鉴;
	}
	// An enemy that the game itself doesn't have.
	Res<EncounterSpawnEntry> 造敌人(const std::string& 标识, const std::string& 名称, bool 代表 = false) {
		auto 记录 = make_resource<EncounterSpawnEntry>();
		记录.edit().图鉴显示名称 = 名称;
		记录.edit().图鉴归类代表 = 代表;
		const Id 路径("objects/event/敌人生成条目/" + 标识);
		记录.edit().set_path(路径);
		tree.resources().add(路径, 记录);
		return 记录;
	}
};
using 标识列表 = std::vector<std::string>;
}

TEST_F(Codex, has_what_is_worth_collecting_in_five_categories) {
	auto& 图鉴 = 打开图鉴();
	struct {
		图鉴分类 分类;
		标识列表 有, 没有;
	} 各类[] = {
	    {图鉴分类::奇迹物, {"item:存钱罐", "item:史莱姆王冠"}, {"item:小血瓶", "item:coin"}},
	    {图鉴分类::圣遗物, {"item:回响之石"}, {"item:存钱罐"}},
	    {图鉴分类::武器, {"item:木剑", "item:训练短弓"}, {"item:祭祀法杖", "item:巨人长棍"}},
	    {图鉴分类::防具, {"item:铁头盔", "item:铁护甲"}, {"item:木剑"}},
	    {图鉴分类::敌人, {"enemy:哥布林", "enemy:enemy_slime_king_76aa6167"}, {"enemy:史莱姆王_强化"}},
	};
	for (auto& 类 : 各类) {
		auto 条目列表 = 图鉴.获取分类条目(类.分类);
		auto 有 = [&](auto& 标识) { return std::ranges::find(条目列表, Id(标识), &图鉴条目::标识) != 条目列表.end(); };
		EXPECT_TRUE(std::ranges::all_of(类.有, 有)) << 类.有[0];
		EXPECT_TRUE(std::ranges::none_of(类.没有, 有)) << 类.有[0];
		EXPECT_TRUE(std::ranges::is_sorted(条目列表, {}, &图鉴条目::名称)) << 类.有[0];
		for (auto& 条目 : 条目列表)
			EXPECT_TRUE(!条目.名称.empty() && !条目.详细文本.empty() && 条目.纹理) << 条目.标识.text();
	}
}

TEST_F(Codex, keeps_each_discovery_for_good) {
	auto& 图鉴 = 打开图鉴();
	存档.保存长期图鉴发现标识({"item:来自未来", "item:木剑"});
	EXPECT_TRUE(图鉴.获取条目("item:木剑")->已发现);
	for (int i = 0; i < 2; i++) EXPECT_TRUE(图鉴.发现物品(*目录.获取物品("存钱罐")));
	EXPECT_FALSE(图鉴.发现物品(*目录.获取物品("小血瓶")));
	EXPECT_FALSE(图鉴.发现条目("item:来自未来"));
	EXPECT_EQ(新发现, 标识列表{"item:存钱罐"});
	EXPECT_EQ(图鉴.获取分类发现计数(图鉴分类::奇迹物).已发现, 1);

	tree.frame(0);
	EXPECT_EQ(存档.获取长期图鉴发现标识(), (标识列表{"item:来自未来", "item:木剑", "item:存钱罐"}));
	图鉴.free_now();
	EXPECT_TRUE(打开图鉴().获取条目("item:存钱罐")->已发现);
}

TEST_F(Codex, shows_one_enemy_for_a_group) {
	struct {
		std::string 代表;
		std::vector<Res<EncounterSpawnEntry>> 成员;
	} 各组[] = {
	    {"enemy:甲_000002", {造敌人("甲_000001", "短"), 造敌人("甲_000002", "被标出的长名字", true)}},
	    {"enemy:乙_000002", {造敌人("乙_000001", "乙·王"), 造敌人("乙_000002", "没有间隔号的")}},
	    {"enemy:丙_000002", {造敌人("丙_000001", "长的名字"), 造敌人("丙_000002", "短名字")}},
	    {"enemy:丁_000001", {造敌人("丁_000002", "同名"), 造敌人("丁_000001", "同名")}},
	};
	// An id from an earlier version, in which this enemy belonged to no group.
	存档.保存长期图鉴发现标识({"enemy:甲_000001"});
	auto& 图鉴 = 打开图鉴();
	ASSERT_TRUE(图鉴.获取条目("enemy:甲_000002"));
	EXPECT_TRUE(图鉴.获取条目("enemy:甲_000002")->已发现);
	for (auto& 组 : 各组)
		for (auto& 成员 : 组.成员) {
			EXPECT_TRUE(图鉴.注册敌人发现(*成员));
			auto 条目 = 图鉴.获取条目(Id("enemy:" + 成员->获取有效图鉴标识()));
			ASSERT_TRUE(条目);
			EXPECT_EQ(条目->标识.str(), 组.代表);
		}
	EXPECT_EQ(新发现, (标识列表{"enemy:乙_000002", "enemy:丙_000002", "enemy:丁_000001"}));
	tree.frame(0);
	EXPECT_EQ(存档.获取长期图鉴发现标识()[0], "enemy:甲_000002");
}

TEST_F(Codex, knows_everybody_whom_a_fight_sends) {
	auto& 图鉴 = 打开图鉴();
	int 敌人数 = 0;
	for (Id 路径 : tree.resources().paths_in("objects/event/事件资源"))
		if (auto 遭遇 = tree.resources().load<EncounterEventResource>(路径))
			for (auto& 条目 : 遭遇->获取有效敌人生成列表()) {
				敌人数++;
				EXPECT_TRUE(图鉴.注册敌人发现(*条目)) << 路径.text() << ": " << 条目->获取有效图鉴标识();
			}
	EXPECT_GT(敌人数, 50);
}

TEST_F(Panels, the_codex_hears_of_what_the_party_wears_finds_and_meets) {
	auto 已发现 = [this](Id 标识) { return 获取<CodexSystem>().获取条目(标识)->已发现; };
	EXPECT_TRUE(已发现("item:木剑"));
	EXPECT_FALSE(已发现("item:存钱罐") || 已发现("enemy:蝙蝠"));
	背包::查找(tree)->尝试添加物品(获取<ItemDic>().获取物品("存钱罐"));
	EXPECT_TRUE(已发现("item:存钱罐"));
	auto 遭遇 = tree.define<EncounterEventResource>({{"敌人生成列表", Value::List{"objects/event/敌人生成条目/蝙蝠"}}});
	ASSERT_TRUE(获取<Event_system>().调试启动事件(遭遇));
	EXPECT_TRUE(等到(10, [&] { return 已发现("enemy:蝙蝠"); }));
}

// --- The page in the camp

namespace {
class CodexPage : public Codex {
protected:
	CodexSystem& 图鉴 = 打开图鉴();
	图鉴面板& 面板 = tree.add_scene<图鉴面板>("objects/组件/图鉴面板");
	图鉴列表& 列表 = *面板.列表;

	void SetUp() override { tree.step(0.1); }
	void 点(const Control& 控件, double 等待 = 0.5) {
		tree.tap(控件.screen_rect().center());
		tree.step(等待);
	}
	void 打开(图鉴分类 分类) { 点(*面板.分类格子[std::size_t(分类)]); }
	std::string 计数(图鉴分类 分类) { return 面板.分类格子[std::size_t(分类)]->进度->计数标签->text(); }
	std::vector<图鉴单格子*> 各格子() {
		std::vector<图鉴单格子*> 可见;
		for (Node* 节点 : 列表.列表网格->children())
			if (auto 格子 = dynamic_cast<图鉴单格子*>(节点); 格子->visible()) 可见.push_back(格子);
		return 可见;
	}
	bool 是黑影(const 图鉴画框& 画框) { return 画框.图像->picture() && 画框.图像->tint == Color{0, 0, 0, 1}; }
	std::string 总数(图鉴分类 分类) { return std::to_string(图鉴.获取分类条目(分类).size()) + ")"; }
};
}

TEST_F(CodexPage, shows_a_black_shape_until_its_entry_is_discovered) {
	EXPECT_EQ(计数(图鉴分类::敌人), "(0/" + 总数(图鉴分类::敌人));
	打开(图鉴分类::敌人);
	auto 格子 = 各格子();
	ASSERT_EQ(格子.size(), 图鉴.获取分类条目(图鉴分类::敌人).size());
	for (auto 一格 : 格子) EXPECT_TRUE(一格->图鉴名称->text() == "???" && 是黑影(*一格->图鉴图像));
	点(*格子[4]);
	EXPECT_TRUE(是黑影(*列表.详情图像));
	EXPECT_EQ(列表.详情名称->text() + 列表.详情文本->text(), "???尚未发现该条目。");

	auto& 条目 = 图鉴.获取分类条目(图鉴分类::敌人)[4];
	图鉴.发现条目(条目.标识);
	EXPECT_EQ(计数(图鉴分类::敌人), "(1/" + 总数(图鉴分类::敌人));
	EXPECT_EQ(列表.进度->计数标签->text(), 计数(图鉴分类::敌人));
	EXPECT_EQ(格子[4]->图鉴名称->text(), 条目.名称);
	EXPECT_EQ(列表.详情名称->text() + 列表.详情文本->text(), 条目.名称 + 条目.详细文本);
	EXPECT_FALSE(是黑影(*格子[4]->图鉴图像) || 是黑影(*列表.详情图像));
}

TEST_F(CodexPage, enemies_hold_their_weapons_as_in_a_fight) {
	打开(图鉴分类::敌人);
	图鉴.发现条目("enemy:骷髅"); // shows all cells again
	auto 武器 = [this](Id 标识) {
		std::vector<std::pair<Id, Rect>> 各部分;
		for (auto 格子 : 各格子())
			if (格子->获取图鉴稳定标识() == 标识)
				格子->图鉴图像->图像->each([&](Node& 节点) {
					if (auto 部分 = dynamic_cast<Sprite*>(&节点))
						各部分.emplace_back(部分->picture->path(), 部分->local_transform().bounds(部分->rect()));
				});
		return 各部分;
	};
	using 各部分 = std::vector<std::pair<Id, Rect>>;
	EXPECT_EQ(武器("enemy:骷髅"), (各部分{{"图片/穿戴/铁剑", {{15, 1}, {64, 64}}}}))
	    << "as large as the body's picture";
	EXPECT_EQ(武器("enemy:哥布林巨人"), (各部分{{"图片/穿戴/巨人长棍", {{22, 11}, {64, 64}}}}));
	EXPECT_EQ(武器("enemy:史莱姆"), 各部分());
}

TEST_F(CodexPage, an_opened_entry_pushes_the_list_down) {
	打开(图鉴分类::武器);
	const Rect 原位 = 列表.列表面板->rect();
	auto 格子 = 各格子()[12]; // a cell near the lower edge
	点(*格子);
	EXPECT_TRUE(格子->选中框->visible());
	const Rect 详情 = 列表.详情面板->rect(), 余下 = 列表.列表面板->rect();
	EXPECT_EQ(详情.position.y, 原位.position.y);
	EXPECT_EQ(余下.position.y, 详情.end().y + 列表.间距);
	EXPECT_EQ(余下.end().y, 原位.end().y);
	EXPECT_TRUE(列表.列表内容->screen_rect().contains(格子->screen_rect().center()))
	    << "what was pressed stays in sight";

	// The red cross closes list and details, and the next category opens without details.
	点(*列表.返回按钮);
	EXPECT_FALSE(列表.列表面板->visible() || 列表.详情面板->visible());
	打开(图鉴分类::防具);
	EXPECT_EQ(列表.列表标题->text(), "防具");
	EXPECT_EQ(列表.列表面板->rect(), 原位);
	EXPECT_FALSE(列表.详情面板->visible() || 格子->选中框->visible());
	EXPECT_EQ(各格子().size(), 图鉴.获取分类条目(图鉴分类::防具).size());
}

TEST_F(CodexPage, a_swipe_moves_the_list_and_opens_nothing) {
	打开(图鉴分类::奇迹物);
	auto 格子 = 各格子()[7]->screen_rect().center();
	tree.drag(格子, 格子 - Vec2{0, 120});
	tree.step(0.1);
	EXPECT_GT(列表.列表内容->offset(), 100);
	EXPECT_FALSE(列表.详情面板->visible());
}

TEST_F(CodexPage, can_be_tapped_while_it_moves) {
	打开(图鉴分类::奇迹物);
	const Rect 原位 = 列表.列表面板->rect();
	点(*各格子()[1], 0);
	点(*列表.返回按钮, 0);
	各格子()[4]->press();
	点(*列表.返回按钮, 0);
	tree.step(0.5);
	EXPECT_FALSE(列表.列表面板->visible() || 列表.详情面板->visible()) << "what closes can't be opened any further";

	打开(图鉴分类::奇迹物);
	点(*各格子()[1], 0);
	点(*列表.返回按钮, 0);
	面板.分类格子[0]->press();
	tree.step(0.5);
	EXPECT_TRUE(列表.列表面板->visible() && !列表.详情面板->visible());
	EXPECT_EQ(列表.列表面板->rect(), 原位);
	EXPECT_EQ(列表.列表面板->scale(), (Vec2{1, 1}));
}

TEST_F(CodexPage, a_long_name_takes_a_second_line) {
	打开(图鉴分类::圣遗物);
	auto 格子 = 各格子()[0];
	图鉴条目 条目 = 图鉴.获取分类条目(图鉴分类::圣遗物)[0];
	条目.已发现 = true;
	格子->设置图鉴条目(条目);
	const double 一行 = 格子->size().y;
	条目.名称 = "名字很长很长的一件圣遗物";
	格子->设置图鉴条目(条目);
	EXPECT_GT(格子->size().y, 一行 + 10);
	EXPECT_GE(各格子()[3]->position().y, 格子->rect().end().y);
}
