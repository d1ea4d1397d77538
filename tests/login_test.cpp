/*
 * Tests the login with the platform, the check of the player's age that follows it, the
 * leaderboards and the way past the title screen. A fake plug-in stands in for the platform: it
 * notes each call as a line of text, and the tests send its answers by hand. A login goes through
 * initialization, login and compliance check, and ends with one signal that carries the reason.
 * The fixture collects these reasons and the messages shown to the player, and each check takes
 * them out so that the next one starts empty. Time passes only when a test lets it.
 */
#include "code/save_system/save_manager.h"
#include "code/singletons.h"
#include "code/前台/title_screen.h"
#include "code/平台服务/taptap_service.h"
#include "code/核心/global_data.h"
#include "code/核心/global_stats.h"
#include "code/玩家数据/player_data.h"
#include "engine/system/device.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "tests/keys.h"
#include "tests/loading.h"
#include "tests/partners.h"

// The player's account with the platform, and the leaderboards there.
namespace {
using 文本 = std::vector<std::string>;

// Takes the place of the cloud save service and only remembers which adapter was registered, so
// that a test can tell whether the service offered one.
struct 试云存档 : Node, 云存档接入 {
	云存档适配器* 适配器 = nullptr;
	操作结果 注册平台适配器(云存档适配器* 新的) override {
		适配器 = 新的;
		return {};
	}
};

class TapTap : public testing::Test {
protected:
	TapTap() {
		give_keys(tree);
		game.TapTap游玩天数排行榜ID = "天数板";
		game.TapTap击败敌人排行榜ID = "击败板";
		game.TapTap单次最高伤害排行榜ID = "伤害板";
		game.消息提醒.connect(game, [this](const std::string& 一句) { 提醒.push_back(一句); });
		服务.登录验证完成.connect(服务, [this](bool 成功, Id 原因) {
			// Success and the reason "verified" must go together; any other reason means failure.
			EXPECT_EQ(成功, 原因 == "verified");
			结束.push_back(原因.str());
		});
		// The first frame makes the service initialize the plug-in with both keys. The check also
		// empties the list of calls for the test itself.
		tree.frame(0);
		EXPECT_EQ(插件.取经过(), 文本{"初始化 key1 key2"});
	}
	~TapTap() override { expect_no_key(tree, 日志); }

	// Cuts a long wait into frames of at most the number of fixed steps that one frame may run, so
	// that physics time keeps up with the time asked for.
	void 过(double 秒) {
		for (; 秒 > 0; 秒 -= Tree::most_fixed_steps * Tree::fixed_step)
			tree.frame(std::min(秒, Tree::most_fixed_steps * Tree::fixed_step));
	}
	文本 取结束() { return std::exchange(结束, {}); }
	文本 取提醒() { return std::exchange(提醒, {}); }

	// The order of these members matters: the log listens before any node exists, and the service
	// comes last, when the plug-in and the nodes it works with are already in the tree.
	LogCapture 日志;
	TestTree tree;
	Game& game = tree.root().make_child<Game>("Game");
	Global_stats& 统计 = tree.root().make_child<Global_stats>("Global_stats");
	GlobalData& 经济 = tree.root().make_child<GlobalData>("GlobalData");
	SaveManager& 存档 = tree.root().make_child<SaveManager>("SaveManager");
	PlayerData& 玩家 = tree.root().make_child<PlayerData>("PlayerData");
	试云存档& 云 = tree.root().make_child<试云存档>("CloudSaveService");
	试TapTap桥接& 插件 = tree.root().make_child<试TapTap桥接>("TapTap");
	TapTapService& 服务 = tree.root().make_child<TapTapService>("TapTapService");
	文本 提醒, 结束;
};
}

// --- The login

TEST_F(TapTap, ends_every_login_once_whatever_is_answered) {
	struct 情形 {
		const char* 名称;
		std::function<void()> 回答;
		const char *结果, *提醒;
	};
	auto 登录 = [this](int 代码, const char* 回复 = "{}") { return [=, this] { 插件.登录结果(代码, 回复); }; };
	auto 验证 = [this](std::initializer_list<int> 代码) {
		// The codes are copied into a vector, because the array behind an initializer_list is gone
		// by the time the answer is sent.
		return [this, 代码 = std::vector(代码)] {
			插件.登录结果(200, "");
			for (int 一个 : 代码) 插件.防沉迷结果(一个);
		};
	};
	constexpr auto 未通过 = "TapTap快捷验证未通过", 通过 = "TapTap登录验证通过", 请重试 = "TapTap登录失败，请重试";
	// Each case names the answers, the reason that must end the login and the last message. Text
	// from the platform is trimmed and its opening brackets become [lb], so it can't act as
	// markup. A reply that isn't an object with a text message falls back to the general request
	// to try again.
	const 情形 全部[] = {
	    {"he may play", 验证({500}), "verified", 通过},
	    {"everything twice",
	     [&] {
		     // An approval takes effect only after a short delay, during which a refusal can still
		     // overrule it. The repeated approval must not start the delay again: 1 + 0.3 seconds
		     // after the first one the login has already ended.
		     登录(200)(), 登录(200)();
		     插件.防沉迷结果(500);
		     过(1);
		     插件.防沉迷结果(500);
		     过(0.3);
		     EXPECT_EQ(结束.size(), 1);
	     },
	     "verified", 通过},
	    {"only that somebody is logged in", [&] { 插件.已登录 = true, 过(0.6), 插件.防沉迷结果(500); }, "verified",
	     通过},
	    {"cancelled", 登录(499), "login_cancelled", "已取消TapTap登录"},
	    {"failed", 登录(7, R"({"message": " [b]忙 "})"), "login_7", "TapTap登录失败：[lb]b]忙"},
	    {"failed, no text", 登录(7, "忙"), "login_7", 请重试},
	    {"failed, a list", 登录(-1, R"(["message"])"), "login_-1", 请重试},
	    {"failed, a message of another kind", 登录(7, R"({"message": {}})"), "login_7", 请重试},
	    {"no login", [] {}, "timeout", "TapTap登录验证超时，请重试"},
	    {"a check that nobody has asked for", [&] { 插件.防沉迷结果(500); }, "timeout", "TapTap登录验证超时，请重试"},
	    {"no check", 登录(200), "compliance_timeout", "TapTap快捷验证无响应，请检查网络或稍后再试"},
	    {"logged out", 验证({1000}), "account_session_ended", "TapTap账号已退出或请求切换账号"},
	    {"left before the login", [&] { 插件.防沉迷结果(1001); }, "account_session_ended",
	     "TapTap账号已退出或请求切换账号"},
	    {"refused", 验证({1030}), "compliance_1030", 未通过},
	    {"refused", 验证({1100}), "compliance_1100", 未通过},
	    {"refused", 验证({1200}), "compliance_1200", 未通过},
	    {"refused", 验证({9002}), "compliance_9002", 未通过},
	    {"refused after all", 验证({500, 1050}), "compliance_1050", 未通过},
	    {"unknown", 验证({7, 500}), "unknown_compliance_7", "TapTap快捷验证返回未知状态"},
	};
	// The login and its time limits must go on while the game is paused.
	tree.pause();
	for (auto& 例 : 全部) {
		SCOPED_TRACE(例.名称);
		// An earlier case may have left the plug-in logged in, which would skip the login step.
		插件.已登录 = false;
		EXPECT_TRUE(服务.请求登录与验证());
		EXPECT_TRUE(服务.请求登录与验证()); // doesn't start a second login, but waits for the one in progress
		EXPECT_EQ(取提醒(), (文本{"正在打开TapTap登录…", "TapTap登录验证正在进行中…"}));
		例.回答();
		// 91 seconds outlast every time limit of the login, so cases without an answer have ended
		// as well.
		过(91);
		EXPECT_EQ(取结束(), 文本{例.结果});
		EXPECT_EQ(取提醒().back(), 例.提醒);
		// Answers that come after the end of the login do nothing.
		验证({500, 1050})();
		插件.初始化结果(0, "");
		过(91);
		EXPECT_EQ(取结束(), 文本());
		EXPECT_EQ(取提醒(), 文本());
	}
}

TEST_F(TapTap, waits_for_the_platform_to_be_ready) {
	struct 情形 {
		int 代码;
		const char *消息, *结果, *提醒;
	};
	for (auto [代码, 消息, 结果, 提示] : std::initializer_list<情形>{
	         {1000, "", "sdk_init_1000", "TapTap初始化参数异常，请核对ClientID与ClientToken"},
	         {1002, "断", "sdk_init_1002", "TapTap初始化失败：网络异常，请稍后重试"},
	         {7, " [i] ", "sdk_init_7", "TapTap初始化失败（7）：[lb]i]"},
	         {7, " ", "sdk_init_7", "TapTap初始化失败（7）"},
	         {0, "", "verified", "TapTap登录验证通过"},
	     }) {
		插件.已初始化 = false;
		// With the player already logged in, only the initialization and the compliance check
		// remain to be answered.
		插件.已登录 = true;
		EXPECT_TRUE(服务.请求登录与验证());
		EXPECT_EQ(取提醒(), 文本{"TapTap SDK正在初始化，请稍候…"});
		插件.初始化结果(代码, 消息);
		// If the initialization failed, the login is already over and this approval must change
		// nothing.
		插件.防沉迷结果(500);
		过(2);
		EXPECT_EQ(取结束(), 文本{结果});
		EXPECT_EQ(取提醒().back(), 提示);
	}
	服务.请求登录与验证();
	过(91);
	EXPECT_EQ(取结束(), 文本{"timeout"});

	// If the platform doesn't know the game, the login fails immediately.
	取提醒();
	插件.初始化结果(1001, "");
	EXPECT_EQ(服务.请求登录与验证().reason, Id("sdk_config_error"));
	EXPECT_EQ(取结束(), 文本{"sdk_config_error"});
	const std::string 不一致 = "TapTap应用配置与开发者中心不一致（包名/签名/ClientID），请核对TapTap后台配置";
	// The message comes twice: once with the answer from the platform and once with the refused
	// request.
	EXPECT_EQ(取提醒(), (文本{不一致, 不一致}));
}

TEST_F(TapTap, may_answer_at_once) {
	// Answers from inside each call, before it returns. The service must therefore have noted its
	// new state before it calls the plug-in, or it would miss the answer.
	struct 快答 : 试TapTap桥接 {
		int 初始化代码 = 0;
		void 初始化(const std::string&, const std::string&) override { 初始化结果(初始化代码, ""); }
		void 开始登录() override { 登录结果(200, ""); }
		void 开始防沉迷快捷验证(const std::string&) override { 防沉迷结果(500); }
	};
	// The old plug-in has to go first, as the new one takes over its name. The fixture's reference
	// 插件 is invalid from here on.
	插件.free_now();
	auto& 快 = tree.root().make_child<快答>("TapTap");
	for (auto [代码, 结果] : {std::pair(0, "verified"), {1002, "sdk_init_1002"}}) {
		快.初始化代码 = 代码;
		EXPECT_TRUE(服务.请求登录与验证());
		过(91);
		EXPECT_EQ(取结束(), 文本{结果});
	}
}

TEST_F(TapTap, checks_the_account_that_the_platform_names) {
	const auto 设备 = tree.device().id(); // may be empty
	插件.已登录 = true;
	// The names are tried in the order open_id, openId, union_id, unionId. Blank and null entries
	// are skipped and a number is used as text, so the second profile gives 3. If none fits, or
	// the profile can't be read, the device's id is used.
	for (auto [档案, 标识] : std::initializer_list<std::pair<const char*, std::string>>{
	         {R"({"unionId": "丁", "union_id": "丙", "openId": "乙", "open_id": " 甲 "})", "甲"},
	         {R"({"unionId": "丁", "union_id": 3, "openId": null, "open_id": " "})", "3"},
	         {R"({"open_id": ["甲"]})", 设备},
	         {R"(["open_id"])", 设备},
	         {"{open_id", 设备},
	     }) {
		插件.取经过();
		插件.档案 = 档案;
		服务.请求登录与验证();
		// Without any id no check is started, so the last call is still the initialization.
		EXPECT_EQ(插件.取经过().back(), 标识.empty() ? "初始化 key1 key2" : "验证 " + 标识) << 档案;
		// Ends the login, so that the next profile starts a new one.
		插件.防沉迷结果(1000);
		EXPECT_EQ(取结束(), 文本{标识.empty() ? "missing_user_id" : "account_session_ended"});
	}
}

TEST_F(TapTap, refuses_where_there_is_no_platform) {
	EXPECT_EQ(云.适配器, &插件);
	auto 被拒 = [&] {
		EXPECT_EQ(服务.请求登录与验证().reason, Id("bridge_unavailable"));
		EXPECT_EQ(取提醒(), 文本{"当前系统没有可用的TapTap Android插件"});
		EXPECT_FALSE(服务.是否已登录() || 服务.提交击败敌人数量(1));
		EXPECT_EQ(服务.获取版本名称(), "");
	};
	EXPECT_EQ(服务.获取版本名称(), "1.0");
	插件.已登录 = true;
	插件.可用 = false;
	被拒();
	插件.可用 = true;

	// Without the game's keys the plug-in isn't even called.
	tree.files().write("platform.json", R"({"TAPTAP_CLIENT_ID": "key1"})");
	云.适配器 = nullptr;
	// Taking the service out and adding it again makes it start anew, now with one key absent.
	auto 移出 = 服务.detach();
	tree.root().add(std::move(移出));
	tree.frame(0);
	被拒();
	EXPECT_EQ(云.适配器, nullptr);
	EXPECT_EQ(插件.取经过(), 文本());
	插件.free_now();
	被拒();
	// These refusals are told by the return value alone; the signal for a finished login is not
	// sent.
	EXPECT_EQ(取结束(), 文本());
}

// --- Leaderboards

TEST_F(TapTap, opens_the_leaderboard_once_the_score_has_arrived) {
	tree.clock().replace(1790812800); // later than the date from which days of play are counted
	玩家.记录今日游玩日期();
	// Nobody is logged in yet, so this starts the login and the leaderboard has to wait for it.
	服务.打开游玩天数排行榜();
	插件.已登录 = true;
	插件.登录结果(200, "");
	插件.取经过();
	插件.防沉迷结果(500);
	过(1.5);
	EXPECT_EQ(插件.取经过(), (文本{"天数 天数板 1", "天数 天数板 1"}));
	取提醒();
	// Even a rejected score lets the leaderboard open, and two answers open it only once.
	插件.成绩结果(false, 5, " [b] ");
	插件.成绩结果(false, 5, "");
	EXPECT_EQ(取提醒(), (文本{"[lb]b]", "排行榜成绩提交失败（5）"}));
	EXPECT_EQ(插件.取经过(), 文本{"排行榜 天数板 public"});

	// When the plug-in doesn't take the score, no leaderboard is left waiting, so a later answer
	// opens nothing.
	插件.接受 = false;
	服务.打开游玩天数排行榜();
	插件.成绩结果(true, 0, "");
	EXPECT_EQ(插件.取经过(), 文本{"天数 天数板 1"});
	game.TapTap游玩天数排行榜ID = " ";
	服务.打开游玩天数排行榜();
	EXPECT_EQ(取提醒(), 文本{"请先在Game中配置TapTap游玩天数排行榜ID"});
	EXPECT_EQ(插件.取经过(), 文本());
}

TEST_F(TapTap, learns_how_each_run_went_once) {
	统计.战斗场景路径 = "试验/战斗/血条"; // any scene can stand in for the battle
	auto 一局 = [&](int 击败, int 伤害) {
		// Leaves the battle first, so that entering its scene again starts a new run with fresh
		// counts.
		tree.change_to<Node>();
		tree.step(0.1);
		tree.change_scene(统计.战斗场景路径);
		tree.step(0.1);
		for (int i = 0; i < 击败; i++) game.提交敌人被击败(tree.root().make_child<Node>("敌人"), {});
		game.我方伤害跳出(伤害);
		插件.取经过();
		game.尝试请求进入结局(结局状态::死亡);
		EXPECT_EQ(经济.获取本局击败敌人数量(), 0);
		game.重置结局请求状态();
		// The same run ends a second time after the reset. Its scores must not be sent again, so
		// the returned list holds the calls of both endings.
		game.尝试请求进入结局(结局状态::死亡);
		return 插件.取经过();
	};
	EXPECT_EQ(一局(2, 30), 文本()); // nothing is sent, because nobody is logged in
	插件.已登录 = true;
	服务.打开游玩天数排行榜();
	EXPECT_EQ(一局(3, 40), (文本{"成绩 伤害板 40", "成绩 击败板 3"}));
	// This is the answer to a score of the run. It must not open the leaderboard that the player requested before the
	// run.
	插件.成绩结果(true, 0, "");
	EXPECT_EQ(插件.取经过(), 文本());
	// A run without damage or kills has no scores to send.
	EXPECT_EQ(一局(0, 0), 文本());
	插件.接受 = false;
	// The second score is sent even though the plug-in turned down the first.
	EXPECT_EQ(一局(1, 20).size(), 2);
	game.TapTap击败敌人排行榜ID = "";
	EXPECT_EQ(一局(1, 20), 文本{"成绩 伤害板 20"});
}

// --- The title

TEST(TapTapLogin, lets_a_tapping_finger_past_the_title) {
	LogCapture 日志;
	TestTree tree;
	give_keys(tree);
	add_singletons(tree.root());
	singleton<SaveManager>(tree.root())->标记序章已播放();
	auto& 插件 = tree.root().make_child<试TapTap桥接>("TapTap");
	插件.可用 = false;
	tree.change_scene("objects/screen/title_screen");
	tree.step(1);
	auto& 页 = static_cast<TitleScreen&>(*tree.current_scene());
	auto 提醒 = [&] { return tree.first_in_group("全局消息提醒")->first<Label>()->text(); };
	auto 点 = [&] {
		tree.tap({180, 400});
		tree.step(0.1);
	};
	点();
	EXPECT_EQ(提醒(), "当前系统没有可用的TapTap Android插件");
	EXPECT_FALSE(页.继续按钮->disabled());

	插件.可用 = true;
	插件.取经过();
	// The second tap comes while the login is under way and must not start another one.
	点(), 点();
	EXPECT_EQ(插件.取经过(), (文本{"初始化 key1 key2", "登录"}));
	插件.登录结果(499, "");
	EXPECT_EQ(提醒(), "已取消TapTap登录");
	点();
	插件.登录结果(200, "{}");
	插件.防沉迷结果(500);
	// Gives the approval time to take effect. It only unlocks the title; loading starts with the
	// next tap.
	tree.step(1.3);
	EXPECT_EQ(提醒(), "验证完成，请再次点击进入游戏");
	EXPECT_FALSE(singleton<LoadingScreen>(tree.root())->加载中());
	点();
	finish_loading(tree);
	EXPECT_EQ(tree.current_scene()->scene_path(), Id("objects/screen/main_screen"));
	expect_no_key(tree, 日志);
}
