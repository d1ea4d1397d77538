#include "code/战斗/level_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/物品/equip_node.h"
#include "code/调试/调试分类.h"
#include "engine/ui/layout.h"
#include "engine/ui/option_list.h"
#include "engine/ui/pointer.h"
#include "engine/ui/scroll_box.h"
#include "engine/ui/text_field.h"
#include "tests/debug_tools.h"

// --- The panel by itself

namespace {
class DebugPanel : public testing::Test {
protected:
	TestTree tree;
	Game& game = tree.root().make_child<Game>("Game");
	战斗调试面板& 面板 = tree.add_scene<战斗调试面板>("objects/调试/战斗调试面板");
	static constexpr double 边距 = 8;

	Rect 小球() { return 面板.小球按钮->screen_rect(); }
	Rect 页面() { return 面板.first<Panel>()->screen_rect(); }
	void 检查在视口内(const Rect& 区域) {
		EXPECT_GE(区域.position.x, 边距 - 0.01);
		EXPECT_GE(区域.position.y, 边距 - 0.01);
		EXPECT_LE(区域.end().x, tree.view_size().x - 边距 + 0.01);
		EXPECT_LE(区域.end().y, tree.view_size().y - 边距 + 0.01);
	}
};
}

TEST_F(DebugPanel, is_there_in_debug_mode_or_by_force) {
	auto 看到 = [this] { return std::pair(面板.visible(), 面板.已展开()); };
	const std::pair 藏着(false, false), 只有小球(true, false), 展开(true, true);
	EXPECT_EQ(看到(), 藏着);
	EXPECT_FALSE(面板.first<Panel>()); // the page isn't even created before it is opened

	game.设置调试模式(true);
	EXPECT_EQ(看到(), 只有小球);
	EXPECT_FALSE(面板.first<Panel>());
	面板.展开页面(true);
	EXPECT_EQ(看到(), 展开);
	game.设置调试模式(false);
	EXPECT_EQ(看到(), 藏着);
	game.设置调试模式(true);
	EXPECT_EQ(看到(), 只有小球);

	面板.设置强制调试显示(true, true);
	game.设置调试模式(false);
	EXPECT_EQ(看到(), 展开);
	面板.设置强制调试显示(true, false);
	EXPECT_EQ(看到(), 只有小球);
	面板.设置强制调试显示(false);
	EXPECT_EQ(看到(), 藏着);

	面板.设置强制调试显示(true);
	game.设置调试模式(true);
	面板.设置强制调试显示(false);
	EXPECT_EQ(看到(), 展开);
}

TEST_F(DebugPanel, opens_by_a_tap_on_the_ball_and_not_by_a_drag) {
	tree.pause(); // the panel also works in a pause
	面板.设置强制调试显示(true, false);
	EXPECT_EQ(小球().position, Vec2(310, 214));
	struct {
		double 最远, 放开;
		bool 展开;
	} const 手势[] = {{0, 0, true}, {7, 7, false}, {8, 8, false}, {-30, -30, false}, {40, 2, false}, {5, 0, true}};
	for (auto& [最远, 放开, 展开] : 手势) {
		SCOPED_TRACE(最远);
		const Vec2 原来 = 小球().position, 这里 = 小球().center();
		tree.press(这里);
		tree.move(这里 + Vec2{0, 最远});
		tree.move(这里 + Vec2{0, 放开});
		tree.release();
		EXPECT_EQ(面板.已展开(), 展开);
		EXPECT_EQ(小球().position, 原来 + (std::abs(最远) < 8 ? Vec2{} : Vec2{0, 放开}));
	}
	tree.tap(dynamic_cast<Button&>(*面板.first("关闭按钮")).screen_rect().center());
	EXPECT_FALSE(面板.已展开());
}

TEST_F(DebugPanel, keeps_ball_and_page_inside_of_any_view) {
	面板.设置强制调试显示(true, true);
	for (Vec2 视口 : {Vec2{360, 780}, Vec2{800, 1280}, Vec2{780, 360}}) {
		tree.set_view_size(视口);
		tree.step(0.1);
		for (double x : {0.0, 0.5, 1.0})
			for (double y : {0.0, 0.5, 1.0}) {
				SCOPED_TRACE(testing::Message() << 视口.x << " x " << 视口.y << ": " << x << ", " << y);
				const Vec2 到 = 视口 * Vec2{x, y};
				tree.drag(小球().center(), 到);
				EXPECT_TRUE(面板.已展开());
				检查在视口内(小球());
				检查在视口内(页面());
				if (x != 0.5) EXPECT_FALSE(小球().intersects(页面()));
				EXPECT_EQ(tree.layout().pointer().controls_at(小球().center()).front(), 面板.小球按钮.get());
			}
	}
	// The view shrinks while the ball is in its lower right corner.
	tree.set_view_size({360, 300});
	检查在视口内(小球());
	检查在视口内(页面());
}

TEST_F(DebugPanel, shows_one_category_alone) {
	Value::Dict 全部{{"目录", Value::Dict{{"类", "调试目录"}}},
	                 {"甲", Value::Dict{{"类", "怪物生成工具"}, {"标题", "甲"}}},
	                 {"乙", Value::Dict{{"类", "怪物生成工具"}, {"标题", "乙"}}}};
	auto& 列表 = tree.root().add(
	    tree.define<PackedScene>({{"类", "ScrollBox"},
	                              {"size", Value::List{300, 400}},
	                              {"子", Value::Dict{{"列", Value::Dict{{"类", "Column"}, {"子", 全部}}}}}})
	        ->make<ScrollBox>());
	auto 分类 = [&](Id 名称) -> 调试分类& { return *列表.child("列")->child<调试分类>(名称); };
	auto 按 = [&](Id 名称) { dynamic_cast<Button&>(*分类("目录").first(名称)).press(); };
	auto 看到 = [&] { return std::pair(分类("甲").visible(), 分类("乙").visible()); };
	EXPECT_EQ(看到(), std::pair(true, true));
	for (int 次数 = 0; 次数 < 2; 次数++) {
		按("乙");
		EXPECT_EQ(看到(), std::pair(false, true));
		EXPECT_NEAR(列表.offset(), 分类("乙").position().y, 20);
	}
	按("展开全部");
	EXPECT_EQ(看到(), std::pair(true, true));
	EXPECT_GT(列表.offset(), 0);
}

// --- The panel above a battle

TEST_F(DebugTools, are_for_the_first_hero) {
	auto& 游侠 = 加入游侠();
	EXPECT_EQ(面板->目标角色(), &战士());
	EXPECT_EQ(面板->目标属性()->parent(), &战士());
	EXPECT_EQ(面板->目标技能释放器()->parent(), &战士());
	auto 等级节点 = 战士().child("Level_node")->detach();
	EXPECT_EQ(面板->目标等级节点()->parent(), &游侠); // the warrior has no level node any more
	面板->目标角色路径 = 游侠.path();
	EXPECT_EQ(面板->目标属性()->parent(), &游侠);
	EXPECT_EQ(面板->目标装备节点()->parent(), &游侠);
}

TEST_F(DebugTools, send_one_group_of_enemies) {
	EXPECT_EQ(按("遭遇紫菱龙强化"), "已启动强化紫菱龙事件");
	tree.step(0.5);
	auto 龙 = dynamic_cast<Node2D*>(tree.first_in_group("敌人"));
	ASSERT_TRUE(龙);
	EXPECT_EQ(龙->scale(), Vec2(1, 1));
	EXPECT_EQ(按("遭遇史莱姆王"), "已有事件在运行，跳过");
	EXPECT_EQ(面板->调试生成怪物军团2(false), 0);
	获取<Event_system>().调试停止当前事件();
	EXPECT_GT(面板->调试生成怪物军团2(), 1);
	获取<Event_system>().调试停止当前事件();
	属性().设置致死保留(false);
	属性().设置血量(0);
	EXPECT_EQ(按("遭遇史莱姆王"), "角色已死亡，跳过事件");
	EXPECT_EQ(听([&] { EXPECT_EQ(面板->调试生成怪物军团2(false), 0); }), "生成怪物失败：missing_alive_player");
	获取<Event_system>().free_now();
	EXPECT_EQ(按("遭遇史莱姆王"), "找不到事件系统");
}

TEST_F(DebugTools, put_archers_beside_the_hero) {
	tree.step(0.1); // removes the enemies of the run's first event
	EXPECT_EQ(面板->调试生成哥布林弓箭手(), 2);
	std::vector<double> 距离;
	for (Node* 敌人 : tree.group("敌人")) {
		auto& 弓手 = dynamic_cast<Node2D&>(*敌人);
		EXPECT_EQ(弓手.scale(), Vec2(3, 3));
		距离.push_back(std::round(弓手.position().x - 战士().position().x));
	}
	EXPECT_EQ(距离, (std::vector<double>{220, 262}));
}

TEST_F(DebugTools, send_enemies_again_and_again) {
	int 开始次数 = 0;
	auto& 事件系统 = 获取<Event_system>();
	事件系统.事件开始.connect(tree.root(), [&] { 开始次数++; });
	auto 过 = [&](double 秒数) {
		开始次数 = 0;
		tree.step(秒数);
		return 开始次数;
	};

	EXPECT_EQ(按("持续生成哥布林盗贼"), "持续生成哥布林盗贼：开启");
	EXPECT_EQ(控件(*面板, "持续生成哥布林盗贼").text(), "持续生成\n哥布林盗贼：开");
	EXPECT_EQ(过(1), 1);
	EXPECT_EQ(过(5), 0); // no second group comes as long as the first one is alive
	事件系统.调试停止当前事件();
	EXPECT_EQ(过(3.5), 0);
	tree.pause();
	EXPECT_EQ(过(6), 0);
	tree.pause(false);
	EXPECT_EQ(过(1), 1);

	// If the tool is switched on during a fight, it gives no message. Its first group comes 10 s after the end of the
	// fight.
	EXPECT_EQ(按("持续生成弓手"), "");
	EXPECT_EQ(按("持续生成哥布林盗贼"), "持续生成哥布林盗贼：关闭");
	事件系统.调试停止当前事件();
	EXPECT_EQ(过(9.5), 0);
	EXPECT_EQ(过(1), 1);
	EXPECT_EQ(事件系统.获取当前事件资源()->获取提示文本(), "调试弓手");
}

// --- All tools of all categories

namespace {
// Warnings that the tools are meant to give.
constexpr std::string_view 应有的警告[] = {"没有可读取的本局存档", "槽位 "};

// Presses one control after the other in a running fight, and taps through whatever panel opens.
class EveryDebugTool : public DebugTools, public testing::WithParamInterface<std::size_t> {
public:
	static constexpr std::size_t 最多分类 = 12; // each category is a test of its own, so that they run in parallel

protected:
	Ref<调试分类> _分类;
	std::set<std::string> 已按;

	void SetUp() override {
		DebugTools::SetUp();
		获取<Game>().设置调试模式(true); // also opens the panels in scenes that tools load
	}

	// Shows only this category on the page. Returns null if the panel has fewer categories.
	调试分类* 打开(std::size_t 第几类) {
		if (面板 && _分类) {
			面板->展开页面(true);
			return _分类.get();
		}
		面板 = tree.current_scene()->first<战斗调试面板>(); // a tool may have loaded another battle
		if (!面板) throw std::runtime_error("the battle is over");
		面板->展开页面(true);
		auto 全部 = 面板->first("内容容器")->children();
		EXPECT_LE(全部.size(), 最多分类);
		if (第几类 >= 全部.size()) return nullptr;
		_分类 = dynamic_cast<调试分类&>(*全部[第几类]);
		auto 跳转按钮 = dynamic_cast<Button*>(全部[0]->first(Id(_分类->标题)));
		if (跳转按钮) 跳转按钮->press(); // every category has such a button, except the directory
		return _分类.get();
	}
	// The next control to press. Some appear only after others have been pressed.
	Control* 下一个(const 调试分类& 分类) {
		Control* 找到 = nullptr;
		分类.each([&](Node& 节点) {
			if (找到 || !(dynamic_cast<Button*>(&节点) || dynamic_cast<NumberField*>(&节点))) return;
			if (已按.insert(节点.path().substr(面板->path().size())).second) 找到 = dynamic_cast<Control*>(&节点);
		});
		return 找到;
	}
	void 按下(Ref<Control> 控件) {
		面板->first<ScrollBox>()->show(*控件);
		const Rect 位置 = 控件->screen_rect();
		EXPECT_EQ(tree.layout().pointer().controls_at(位置.center()).front(), 控件.get());
		const bool 加一 = dynamic_cast<NumberField*>(控件.get());
		tree.tap(加一 ? 位置.end() - Vec2{8, 8} : 位置.center());
		auto 选择 = dynamic_cast<OptionList*>(控件.get()); // null if the tool has replaced the battle
		if (!选择 || !选择->is_open()) return;
		各按钮(*选择).back()->press();
	}

	// Plays a second in few frames, since drawing them takes most of the time.
	void 玩一秒() {
		constexpr int 帧数 = 15;
		for (int i = 0; i < 帧数; i++) {
			tree.clock().advance(1.0 / 帧数);
			tree.frame(1.0 / 帧数);
		}
	}
	void 开战() {
		// A fallen hero would end the run.
		for (主角色& 英雄 : 全队(tree)) 英雄.属性节点->设置血量(英雄.属性节点->最大血量);
		auto& 系统 = 获取<Event_system>();
		if (系统.是否处于敌人已参战的事件()) return;
		系统.调试停止当前事件();
		EXPECT_GT(面板->调试生成怪物军团2(), 0);
		tree.step(0.1);
		EXPECT_TRUE(系统.是否处于敌人已参战的事件());
	}
	// Closes the panel that has paused the game, by tapping the panel's golden button. As long as there is no golden
	// button, taps the panel's other controls in turn.
	bool 走出暂停() {
		std::size_t 次数 = 0;
		return 等到(20, [&] {
			if (!tree.paused()) return true;
			auto 界面 = tree.current_scene()->first<主视口窗>();
			if (!界面) return false;
			std::vector<Control*> 可点{界面->点击按钮.get()};
			for (Node* 弹窗 : 界面->children())
				if (tree.holds_pause(*弹窗)) 可点 = 各可点(*弹窗);
			if (!可点.empty()) tree.tap(可点[次数++ % 可点.size()]->screen_rect().center());
			return false;
		});
	}
	static std::vector<Control*> 各可点(Node& 弹窗) {
		std::vector<Control*> 可点;
		Control* 金色 = nullptr;
		弹窗.each(
		    [&](Node& 节点) {
			    auto 控件 = dynamic_cast<Control*>(&节点);
			    auto 按钮 = dynamic_cast<Button*>(&节点);
			    if (!控件 || 控件->pointer_mode != PointerMode::Stop || !控件->visible_in_tree()) return;
			    if (按钮 && 按钮->disabled()) return;
			    可点.push_back(控件);
			    if (按钮 && 按钮->look() && 按钮->look()->path() == Id("主题/按钮_主要")) 金色 = 按钮;
		    },
		    true);
		return 金色 ? std::vector{金色} : 可点;
	}
};
INSTANTIATE_TEST_SUITE_P(Data, EveryDebugTool, testing::Range(std::size_t(0), EveryDebugTool::最多分类));
}

TEST_P(EveryDebugTool, can_be_pressed_in_a_fight) {
	while (auto 分类 = 打开(GetParam())) {
		开战();
		auto 控件 = 下一个(*分类);
		if (!控件) break;
		SCOPED_TRACE(分类->标题 + ": " + 控件->name().str());
		LogCapture log;
		按下(控件);
		if (面板) 面板->展开页面(false); // null if the tool has replaced the battle
		玩一秒();
		EXPECT_TRUE(走出暂停());
		for (auto& 行 : log.lines())
			if (行.level != LogLevel::Info &&
			    std::ranges::none_of(应有的警告, [&](auto 开头) { return 行.text.starts_with(开头); }))
				ADD_FAILURE() << 行.text;
	}
}
