/*
 * Plays the way from the logo through title, login, prologue and loading page to the camp or the
 * first battle. The shared fixture adds the singletons and collects messages to the player and
 * failed scenes from their signals. A test changes scenes, taps, steps the time and then checks
 * the current scene, the page's text or the collected lists. A substitute source of resources can
 * hold a load at a chosen fraction. The title fixture marks the prologue as played and the
 * prologue fixture doesn't, which decides where a tap on the title leads.
 */
#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/save_system/save_manager.h"
#include "code/singletons.h"
#include "code/事件系统/event_system.h"
#include "code/前台/end_screen.h"
#include "code/前台/title_screen.h"
#include "code/前台/战斗预热.h"
#include "code/平台服务/taptap_service.h"
#include "code/核心/game.h"
#include "engine/draw/particles.h"
#include "engine/draw/view.h"
#include "engine/system/device.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "tests/loading.h"

// From the program's start to the camp, or to the very first fight.
namespace {
constexpr Id 标志 = "objects/screen/logo演示", 标题 = "objects/screen/title_screen",
             营地 = "objects/screen/main_screen", 战斗 = "objects/screen/battle_screen";

// Loads the resources in `进度` only as far as the test says, and all others immediately.
struct 慢资源 : 资源来源 {
	std::map<Id, double> 进度;
	std::vector<Id> 请求;
	void request(Id 路径) override { 请求.push_back(路径); }
	LoadState state(Id 路径) const override {
		auto 找到 = 进度.find(路径);
		return 找到 == 进度.end() || 找到->second >= 1 ? LoadState::Done : LoadState::Loading;
	}
	// Throws for a path that isn't in the map, although state() calls such a path done, so this
	// may be asked only about listed paths.
	double fraction(Id 路径) const override { return 进度.at(路径); }
};

class 进门 : public testing::Test {
protected:
	进门() {
		add_singletons(tree.root());
		获取<Game>().消息提醒.connect(tree.root(), [this](const std::string& 文本) { 提醒.push_back(文本); });
		获取<场景加载>().场景加载失败.connect(tree.root(), [this](Id 路径, SceneError) { 失败.push_back(路径); });
	}
	template <class T> T& 获取() { return *singleton<T>(tree.root()); }
	LoadingScreen& 加载页() { return 获取<LoadingScreen>(); }
	慢资源& 放慢(std::map<Id, double> 进度) {
		auto 来源 = std::make_unique<慢资源>();
		来源->进度 = std::move(进度);
		加载页().来源 = std::move(来源);
		return static_cast<慢资源&>(*加载页().来源);
	}
	void 去(Id 场景, double 秒 = 0.1) {
		tree.change_scene(场景);
		tree.step(秒);
	}
	Id 场景() { return tree.current_scene() ? tree.current_scene()->scene_path() : Id(); }
	std::string 百分比() { return 加载页().进度百分比->text(); }
	// Empties the list too, so the next check sees only newer messages.
	std::vector<std::string> 取提醒() { return std::exchange(提醒, {}); }

	TestTree tree;
	std::vector<std::string> 提醒;
	std::vector<Id> 失败;
};

// --- The loading page

TEST_F(进门, a_page_with_a_map_lies_between_two_scenes) {
	去(标题, 1);
	提醒玩家(tree.root(), "已经保存");
	tree.step(0.3);
	Node& 旧场景 = *tree.current_scene();
	// From here on, the old scene is still shown at 0.2 s and hidden at 0.7 s. The text stands at
	// 99% from about 1 s to 5 s and reaches 100% by 5.3 s, and the camp replaces the title by 5.5
	// s.
	加载页().加载并切换场景(营地);
	tree.step(0.2);
	加载页().加载并切换场景(战斗); // ignored, because a load is already in progress
	EXPECT_FALSE(tree.first_in_group("全局消息提醒")->first<Label>()->visible_in_tree());
	EXPECT_TRUE(static_cast<Layer&>(旧场景).visible());
	tree.step(0.5);
	EXPECT_FALSE(static_cast<Layer&>(旧场景).visible());
	EXPECT_TRUE(加载页().进度百分比->visible_in_tree());
	tree.step(0.3);
	EXPECT_EQ(百分比(), "99%");
	EXPECT_FALSE(加载页().提示文本条->text().empty() || 加载页().进度文本条->text().empty());
	// Taps don't reach the old scene.
	tree.tap({180, 700});
	EXPECT_EQ(获取<EndScreen>().获取当前阶段(), EndScreen::展示阶段::隐藏);

	tree.step(4); // 0.9 s of curtains and 4 s of the page have passed, so the last curtain is closing
	EXPECT_EQ(百分比(), "99%");
	EXPECT_EQ(场景(), 标题);
	tree.step(0.3);
	EXPECT_EQ(百分比(), "100%");
	tree.step(0.2);
	EXPECT_EQ(场景(), 营地);
	tree.step(0.5);
	EXPECT_FALSE(加载页().加载中());
	EXPECT_TRUE(失败.empty());
}

TEST_F(进门, testers_wait_for_nothing) {
	获取<Game>().设置调试模式(true);
	去(标志);
	EXPECT_EQ(场景(), 标题);
	加载页().加载并切换场景(营地);
	// Without debug mode, a change of scene takes more than 5 s. Here it is complete after 0.3 s,
	// and the logo was skipped as well.
	tree.step(0.3);
	EXPECT_EQ(场景(), 营地);
	EXPECT_FALSE(加载页().加载中());
}

TEST_F(进门, the_page_tells_how_much_is_there) {
	auto& 来源 = 放慢({{营地, 0.5}, {"乙", 0}, {"丙", 0}});
	加载页().额外预加载资源 = {"甲", "乙", "丙", "甲"};
	加载页().加载并切换场景(营地);
	tree.step(1.2);
	EXPECT_EQ(来源.请求, (std::vector<Id>{营地, "甲", "乙", "丙"}));
	// The second "甲" is dropped. "甲" isn't in the map, so it counts as done: (0.5 + 1 + 0 + 0) / 4
	// = 37.5 %, shown as 38%.
	EXPECT_EQ(百分比(), "38%");
	// A load may take a long time if it makes progress. A resource without progress for too long is skipped.
	for (int 秒 = 0; 秒 < 16; 秒++) {
		EXPECT_NE(百分比(), "99%");
		// After 16 rounds, "乙" stands at 0.8 and the camp at 0.98, so neither is complete, while
		// "丙" doesn't move at all.
		来源.进度["乙"] += 0.05;
		来源.进度[营地] += 0.03;
		tree.step(1);
	}
	EXPECT_EQ(场景(), Id());
	LogCapture 日志;
	来源.进度[营地] = 来源.进度["乙"] = 1;
	finish_loading(tree);
	EXPECT_TRUE(日志.has(LogLevel::Warning, "按缺失继续：丙"));
	EXPECT_EQ(场景(), 营地);
}

TEST_F(进门, what_cannot_be_loaded_leads_back_to_the_old_scene) {
	去(标题, 1);
	auto& 版本号 = *static_cast<TitleScreen&>(*tree.current_scene()).版本号;
	LogCapture 日志;
	加载页().加载并切换场景("没有的场景");
	finish_loading(tree);
	EXPECT_EQ(失败, std::vector<Id>{"没有的场景"});

	// Unlike an extra resource, the target scene can't be skipped. Stuck at 0.2, it is still
	// awaited after 10 s but given up by 18 s, and the title is shown again.
	放慢({{营地, 0.2}});
	加载页().加载并切换场景(营地);
	tree.step(10);
	EXPECT_FALSE(版本号.visible_in_tree());
	tree.step(8);
	EXPECT_EQ(失败, (std::vector<Id>{"没有的场景", 营地}));
	EXPECT_TRUE(日志.has(LogLevel::Error, "目标场景线程加载停滞"));
	EXPECT_EQ(场景(), 标题);
	EXPECT_TRUE(版本号.visible_in_tree());
}

TEST_F(进门, a_battle_is_hidden_too_but_not_shown_where_it_was_hidden_before) {
	// The root is a plain node without a visibility of its own, so the page has to hide the
	// children and remember which of them were hidden already.
	tree.change_scene(tree.define<PackedScene>({{"类", "Node"},
	                                            {"子", Value::Dict{{"世界", Value::Dict{{"类", "Node2D"}}},
	                                                               {"界面", Value::Dict{{"类", "Layer"}}},
	                                                               {"暗", Value::Dict{{"类", "Layer"}}}}}}));
	tree.step(0.1);
	auto 层 = [&](const char* 名) -> Layer& { return *tree.current_scene()->find<Layer>(名); };
	auto& 世界 = *tree.current_scene()->find<Node2D>("世界");
	层("暗").set_visible(false);
	放慢({{营地, 0}});
	加载页().加载停滞超时秒 = 加载页().最大加载秒 = 100; // a load that never ends
	加载页().加载并切换场景(营地);
	tree.step(2);
	EXPECT_FALSE(世界.visible() || 层("界面").visible());
	// If a load has taken far too long, a request for another scene cancels it.
	加载页().最大加载秒 = 45;
	tree.clock().advance(65);
	LogCapture 日志;
	加载页().加载并切换场景("没有的场景");
	EXPECT_TRUE(日志.has(LogLevel::Warning, "作废超时未收尾的加载流程"));
	// This check comes right after the cancelled load, the one below after the new load has
	// failed. Both times the two children that were visible must be back, but not 暗.
	EXPECT_TRUE(世界.visible() && 层("界面").visible() && !层("暗").visible());
	finish_loading(tree);
	EXPECT_TRUE(世界.visible() && 层("界面").visible() && !层("暗").visible());
}

TEST_F(进门, some_phones_load_at_once_behind_the_covered_screen) {
	LogCapture 日志;
	struct 手机 {
		const char *系统, *机型;
		bool 后台;
	};
	for (auto [系统, 机型, 后台] : std::initializer_list<手机>{{"Android", "huawei aln-al00 ", false},
	                                                           {"Android", "Pixel 9", true},
	                                                           {"Android", "", true},
	                                                           {"Linux", "ALN-AL00", true}}) {
		tree.device().pretended_system = 系统;
		tree.device().pretended_model = 机型;
		auto& 来源 = 放慢({});
		加载页().加载并切换场景(标题);
		finish_loading(tree);
		// A recorded request means that the load ran in the background. The first phone is
		// recognised in spite of the brand, the small letters and the space at the end. The same
		// model on Linux, or a phone without a model name, loads in the background.
		EXPECT_EQ(!来源.请求.empty(), 后台) << 机型;
		EXPECT_EQ(场景(), 标题);
	}
}

TEST_F(进门, effects_of_a_battle_are_shown_once_before_it_and_on_android_some_stay) {
	auto& 预热 = *加载页().预热;
	auto 视口 = [&] { return 预热.child<View>("战斗场景预热视口"); };
	auto 加载 = [&] {
		int 最多 = 0;
		加载页().加载并切换场景(战斗);
		while (加载页().加载中()) {
			// Counts the effects after each fixed step, so that one which exists only briefly
			// isn't missing from the maximum.
			tree.step(Tree::fixed_step);
			std::size_t 全部 = 0;
			for (Node* 一个 : 预热.children()) 全部 += 一个->children().size();
			最多 = std::max(最多, int(全部));
		}
		return 最多;
	};
	LogCapture 日志;
	const int 过客 = int(预热.战斗预热场景路径.size()), 驻留 = int(预热.安卓粒子驻留场景.size());
	EXPECT_EQ(加载(), 过客);
	EXPECT_FALSE(视口());
	tree.device().pretended_system = "Android";
	EXPECT_EQ(加载(), 过客 + 驻留);
	ASSERT_TRUE(视口());
	EXPECT_EQ(int(视口()->children().size()), 驻留);
	EXPECT_FALSE(视口()->first<Particles>()->emitting() || 视口()->runs());
	EXPECT_EQ(加载(), 过客 + 驻留); // the second time, the same number of effects is loaded
	EXPECT_EQ(int(预热.children().size()), 1);
}

TEST(LoadingTexts, come_by_their_weight_and_not_twice_in_a_row) {
	LoadingTextPool 池;
	Random 随机(1);
	EXPECT_FALSE(池.pick_random_excluding({}, 随机));
	池.entries = {{"甲", "甲", 3}, {"乙", "乙", 1}, {"空", "  ", 100}, {"", "丙", 0}};
	std::map<std::string, int> 次数;
	for (int i = 0; i < 4000; i++) 次数[池.pick_random_excluding("别的", 随机)->text]++;
	// Weights of 3 and 1 share 4000 draws as 3000 to 1000. A blank text is passed over even with a
	// weight of 100, and so is a weight of 0 as long as another entry can be chosen.
	EXPECT_NEAR(次数["甲"], 3000, 150);
	EXPECT_EQ(次数["甲"] + 次数["乙"], 4000);
	EXPECT_EQ(池.pick_random_excluding("甲", 随机)->text, "乙");
	池.entries = {{"甲", "甲", 0}, {"", "丙", 0}};
	EXPECT_EQ(池.pick_random_excluding("甲", 随机)->text, "丙"); // an entry without an id is identified by its text
	EXPECT_EQ(池.pick_random_excluding("丙", 随机)->text, "甲");
	// With a single entry left, the excluded text comes again instead of nothing.
	池.entries.pop_back();
	EXPECT_EQ(池.pick_random_excluding("甲", 随机)->text, "甲");
}

// --- Logo and title

struct 试登录 : Node, 登录验证 {
	int 次数 = 0;
	bool 可用 = true;
	std::string 版本;
	bool 有平台() const override { return true; }
	// Success only means that the request has started. The result comes later through 登录验证完成,
	// which the tests emit themselves.
	操作结果 请求登录与验证() override {
		次数++;
		return 可用 ? 操作结果{} : ::失败("bridge_unavailable");
	}
	std::string 获取版本名称() const override { return 版本; }
};

class 标题页 : public 进门 {
protected:
	// Without this, the first tap would start the prologue instead of leading to the camp.
	标题页() { 获取<SaveManager>().标记序章已播放(); }
	TitleScreen& 页() { return static_cast<TitleScreen&>(*tree.current_scene()); }
	void 点(double 秒 = 0.1) {
		tree.tap({180, 400});
		tree.step(秒);
	}
	void 按键(bool 重复) {
		auto 事件 = std::make_unique<InputEvent>();
		事件->kind = InputEvent::Kind::KeyDown;
		事件->repeat = 重复;
		tree.push_input(std::move(事件));
		tree.step(0.1);
	}
};

TEST_F(标题页, follows_the_logo_and_leads_to_the_camp) {
	去(标志, 1);
	EXPECT_EQ(场景(), 标志);
	tree.step(1.4);
	ASSERT_EQ(场景(), 标题);
	点();
	按键(false);
	EXPECT_FALSE(加载页().加载中()); // the logo is still fading in
	tree.step(0.8);
	// A key that is held down repeats, and a repeat must not count as a new press.
	按键(true);
	EXPECT_FALSE(加载页().加载中());
	int 声音 = tree.heard("SFX_UI_BUTTON");
	点();
	EXPECT_EQ(tree.heard("SFX_UI_BUTTON"), 声音 + 1);
	EXPECT_TRUE(加载页().加载中() && 页().继续按钮->disabled());
	finish_loading(tree);
	EXPECT_EQ(场景(), 营地);
}

TEST_F(标题页, can_be_tapped_again_when_the_camp_cannot_be_loaded) {
	LogCapture 日志;
	去(标题, 1);
	页().目标场景路径 = "没有的场景";
	点();
	加载页().场景加载失败("别的场景", SceneError::NotFound);
	EXPECT_TRUE(页().继续按钮->disabled());
	finish_loading(tree);
	EXPECT_FALSE(页().继续按钮->disabled());
	页().目标场景路径 = 营地;
	按键(false);
	finish_loading(tree);
	EXPECT_EQ(场景(), 营地);
}

TEST_F(标题页, asks_for_a_login_before_the_second_tap_leads_on) {
	获取<TapTapService>().free_now();
	去(标题, 1);
	点();
	EXPECT_EQ(取提醒(), std::vector<std::string>{"TapTap登录服务尚未就绪"});

	auto& 登录 = tree.root().make_child<试登录>("TapTapService");
	去(标题, 1);
	登录.登录验证完成(true, "verified"); // this login wasn't requested on this page
	登录.可用 = false;
	// This request fails at once, so the next tap may ask again. That second request stays open
	// and the third tap is ignored, which makes two requests in all.
	点();
	登录.可用 = true;
	点();
	点();
	EXPECT_EQ(登录.次数, 2); // taps do nothing while the login is being checked
	登录.登录验证完成(false, "timeout");
	点();
	EXPECT_EQ(登录.次数, 3);
	登录.登录验证完成(true, "verified");
	EXPECT_EQ(取提醒(), std::vector<std::string>{"验证完成，请再次点击进入游戏"});
	EXPECT_FALSE(加载页().加载中());
	点();
	EXPECT_EQ(登录.次数, 3);
	EXPECT_TRUE(加载页().加载中());
}

TEST_F(标题页, shows_the_version_that_the_platform_knows) {
	获取<TapTapService>().free_now();
	auto& 登录 = tree.root().make_child<试登录>("TapTapService");
	// Spaces are cut off, a missing "v" is added, an existing one keeps its case, and an empty
	// name gives the text for a local version.
	for (auto [名称, 文本] : {std::pair("", "本地版本"), {" 1.2 ", "v1.2"}, {"V3", "V3"}, {"v4", "v4"}}) {
		登录.版本 = 名称;
		去(标题);
		EXPECT_EQ(页().版本号->text(), 文本);
	}
}

// --- The prologue

class 序章 : public 进门 {
protected:
	using 阶段 = EndScreen::展示阶段;
	EndScreen& 画面() { return 获取<EndScreen>(); }
	SaveManager& 存档() { return 获取<SaveManager>(); }
	// Taps once and then waits up to 12 s for the stage. A failed ASSERT ends only this function,
	// so the test that called it goes on.
	void 点到(阶段 下一阶段) {
		tree.tap({180, 400});
		for (int 秒 = 0; 秒 < 12 && 画面().获取当前阶段() != 下一阶段; 秒++) tree.step(1);
		ASSERT_EQ(画面().获取当前阶段(), 下一阶段);
	}
	void 看完() {
		点到(阶段::序章第一幕可继续);
		点到(阶段::序章第二幕可继续);
	}
	void 进标题() { 去(标题, 1); }
};

TEST_F(序章, comes_once_and_ends_in_the_first_fight) {
	进标题();
	tree.set_speed(1.5);
	tree.tap({180, 400});
	// The prologue pauses the tree and sets the speed back from 1.5 to 1.
	EXPECT_TRUE(tree.paused() && tree.speed() == 1);
	tree.tap({180, 400}); // ignored, because the tap comes too early
	EXPECT_EQ(画面().获取当前阶段(), 阶段::序章第一幕播放中);
	看完();
	点到(阶段::隐藏);
	EXPECT_EQ(场景(), 战斗);
	finish_loading(tree);
	tree.step(0.5);
	EXPECT_FALSE(tree.paused() || 画面().visible() || 获取<Event_system>().是否正在等待存档恢复());
	EXPECT_EQ(获取<Event_system>().获取当前难度事件配置()->难度标识, Id("novice"));
	EXPECT_TRUE(存档().是否已播放序章() && 存档().是否存在可继续本局());

	进标题();
	tree.tap({180, 400});
	finish_loading(tree);
	EXPECT_EQ(场景(), 营地);
}

TEST_F(序章, leads_back_to_the_title_when_its_fight_cannot_be_loaded) {
	LogCapture 日志;
	进标题();
	画面().序章战斗场景路径 = "没有的场景";
	看完();
	点到(阶段::隐藏);
	EXPECT_EQ(取提醒(), std::vector<std::string>{"战斗场景加载失败，请重试"});
	EXPECT_FALSE(存档().是否已播放序章() || 获取<Event_system>().是否正在等待存档恢复());
	EXPECT_EQ(存档().获取本次进入模式(), Id());
	画面().序章战斗场景路径 = 战斗;
	看完(); // the prologue plays again from its beginning
	点到(阶段::隐藏);
	EXPECT_EQ(场景(), 战斗);
}

TEST_F(序章, is_not_over_when_the_run_cannot_begin) {
	LogCapture 日志;
	进标题();
	看完();
	// The disk is full only from here on, so the failure hits the saving at the start of the run.
	// The player lands in the camp, and the prologue isn't marked as played.
	FullDisk 磁盘(tree);
	点到(阶段::隐藏);
	finish_loading(tree);
	EXPECT_EQ(场景(), 营地);
	EXPECT_FALSE(画面().visible() || 存档().是否已播放序章());
	EXPECT_EQ(取提醒(), std::vector<std::string>{"冒险没能开始：进度无法保存，请检查存储空间"});
}

TEST_F(序章, a_call_while_its_fight_is_loaded_ends_nothing) {
	进标题();
	看完();
	auto& 来源 = 放慢({{战斗, 0.1}});
	tree.tap({180, 400});
	tree.step(3);
	tree.clock().advance(75); // the phone puts the game to sleep
	// A single frame of 75 s must not count as 75 s of waiting. The next test shows that 76 s in
	// ordinary steps do end the wait.
	tree.frame(75);
	tree.step(1);
	EXPECT_EQ(画面().获取当前阶段(), 阶段::正在进入序章战斗);
	来源.进度[战斗] = 1;
	finish_loading(tree);
	EXPECT_EQ(场景(), 战斗);
	EXPECT_EQ(取提醒(), std::vector<std::string>());
}

TEST_F(序章, waits_for_a_run_that_can_be_prepared_and_for_its_battle_but_not_forever) {
	LogCapture 日志;
	进标题();
	auto 难度 = 画面().序章难度配置;
	画面().序章难度配置 = tree.resources().load<EventDifficultyProfileData>("objects/event/编排配置/深入腹地事件编排");
	看完();
	// The stage is the one already reached, so 点到 doesn't wait, and the failure must come straight
	// from the tap.
	点到(阶段::序章第二幕可继续);
	EXPECT_EQ(取提醒(), std::vector<std::string>{"序章关卡准备失败，请重试"});
	画面().序章难度配置 = 难度;
	放慢({{战斗, 0}});
	// With the page's own limits at 100 s, it has to be the prologue that gives up, between 70 s
	// and 76 s after the tap.
	加载页().加载停滞超时秒 = 加载页().最大加载秒 = 100;
	tree.tap({180, 400});
	tree.step(70);
	EXPECT_EQ(画面().获取当前阶段(), 阶段::正在进入序章战斗);
	tree.step(6);
	EXPECT_EQ(画面().获取当前阶段(), 阶段::隐藏);
	EXPECT_EQ(取提醒(), std::vector<std::string>{"战斗场景加载失败，请重试"});
}
}
