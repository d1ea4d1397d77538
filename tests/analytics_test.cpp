#include "code/save_system/save_manager.h"
#include "code/平台服务/umeng_service.h"
#include "code/平台服务/登录验证.h"
#include "code/核心/game.h"
#include "tests/keys.h"
#include "tests/partners.h"

// Which events the game reports to the analytics service, and when.
namespace {
using 文本 = std::vector<std::string>;

struct 试登录 : Node, 登录验证 {
	bool 有平台() const override { return true; }
	操作结果 请求登录与验证() override { return {}; }
	std::string 获取版本名称() const override { return {}; }
};

// A game with the analytics service and its plug-in. The service starts in the first frame.
struct 有统计 {
	有统计() { give_keys(tree); }
	~有统计() { expect_no_key(tree, 日志); }
	文本 开始() {
		tree.frame(0);
		return 插件.取经过();
	}

	LogCapture 日志;
	TestTree tree;
	Game& game = tree.root().make_child<Game>("Game");
	试登录& 登录 = tree.root().make_child<试登录>("TapTapService");
	试TapTap桥接& 平台 = tree.root().make_child<试TapTap桥接>("TapTap");
	试友盟桥接& 插件 = tree.root().make_child<试友盟桥接>("Umeng");
	UmengService& 服务 = tree.root().make_child<UmengService>("UmengService");
};

class Umeng : public testing::Test, protected 有统计 {};

const std::string 预启动 = "预初始化 key3 Umeng", 启动 = "正式初始化 key3 Umeng";
}

TEST_F(Umeng, hears_everything_in_its_order_once_it_has_started) {
	服务.上报广告展示();
	EXPECT_EQ(开始(), (文本{预启动, 启动}));
	服务.页面开始("营地"); // page views are lost until the service is ready
	服务.设置用户属性("甲", "乙");
	服务.设置用户标识(" ");
	服务.设置用户标识(" 我 ");
	服务.上报关卡结算("森林", false, 60);
	EXPECT_EQ(服务.设备标识(), "设备");
	插件.启动结果(false, "key3 is unknown");
	EXPECT_TRUE(日志.has(LogLevel::Warning, "[友盟统计] 初始化失败：* is unknown"));
	EXPECT_EQ(插件.取经过(), 文本());
	EXPECT_FALSE(服务.是否已就绪());

	插件.启动结果(true, "");
	EXPECT_EQ(插件.取经过(),
	          (文本{"事件 ad_show {}", "用户 我", R"(数值 level_result {"关卡":"森林","结果":"失败"} 60)"}));
	插件.启动结果(true, "");
	插件.启动结果(false, "");
	EXPECT_TRUE(服务.是否已就绪());
	EXPECT_EQ(插件.取经过(), 文本());

	服务.页面开始("营地");
	服务.页面结束("营地");
	服务.设置用户属性("甲", "乙");
	服务.上报广告点击();
	服务.上报玩家升级(3);
	服务.上报技能选择("冲撞");
	服务.上报宝箱开启("木箱");
	EXPECT_EQ(插件.取经过(),
	          (文本{"页面开始 营地", "页面结束 营地", "属性 甲 乙", "事件 ad_click {}", "数值 player_level_up {} 3",
	                R"(事件 skill_pick {"技能":"冲撞"})", R"(事件 chest_open {"宝箱":"木箱"})"}));
}

TEST_F(Umeng, keeps_the_oldest_reports_until_then) {
	开始();
	文本 前六十四;
	for (int i = 0; i < 70; i++) {
		服务.上报事件(std::to_string(i));
		if (i < 64) 前六十四.push_back("事件 " + std::to_string(i) + " {}");
	}
	插件.启动结果(true, "");
	EXPECT_EQ(插件.取经过(), 前六十四);
}

TEST_F(Umeng, hears_of_runs_and_of_who_plays) {
	auto& 存档 = tree.root().make_child<SaveManager>("SaveManager");
	开始();
	插件.启动结果(true, "");
	EventDifficultyProfileData 难度;
	难度.set_path("objects/难度/x");
	ASSERT_TRUE(存档.准备开始新本局(&难度));
	for (auto 状态 : {结局状态::胜利, 结局状态::死亡}) {
		game.尝试请求进入结局(状态);
		game.重置结局请求状态();
	}
	EXPECT_EQ(插件.取经过(),
	          (文本{"事件 run_start {}", R"(事件 game_end {"结果":"胜利"})", R"(事件 game_end {"结果":"死亡"})"}));

	for (auto [档案, 上报] : std::initializer_list<std::pair<const char*, 文本>>{
	         {R"({"open_id": "甲", "unionId": "乙", "union_id": " "})", {"用户 乙"}},
	         {R"({"openId": "丙"})", {"用户 丙"}},
	         {R"({"union_id": {}})", {}},
	         {"[]", {}},
	         {"union_id", {}},
	     }) {
		平台.档案 = 档案;
		登录.登录验证完成(false, "timeout");
		登录.登录验证完成(true, "verified");
		EXPECT_EQ(插件.取经过(), 上报) << 档案;
	}
}

TEST(UmengStart, comes_when_the_settings_and_the_player_allow_it) {
	struct 情形 {
		bool 启用, 自动, 有凭据;
		文本 开始, 结局; // reports expected when the game starts (开始), and when a run ends after the player has
		                 // allowed reports (结局)
	};
	const std::string 死亡 = R"(事件 game_end {"结果":"死亡"})";
	for (auto& 例 : {
	         情形{true, true, true, {预启动, 启动}, {启动, 死亡}},
	         情形{true, false, true, {预启动}, {启动, 死亡}},
	         情形{false, true, true, {}, {启动}},
	         情形{true, true, false, {}, {}},
	     }) {
		有统计 场;
		if (!例.有凭据) 场.tree.files().write("platform.json", "{}");
		场.game.启用友盟统计 = 例.启用;
		场.game.友盟自动正式初始化 = 例.自动;
		EXPECT_EQ(场.开始(), 例.开始);
		场.game.尝试请求进入结局(结局状态::死亡);
		EXPECT_EQ(场.服务.同意隐私协议后初始化(), 例.有凭据);
		场.插件.启动结果(true, "");
		EXPECT_EQ(场.插件.取经过(), 例.结局);
	}
}
