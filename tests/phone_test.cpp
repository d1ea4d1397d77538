#include "code/save_system/save_manager.h"
#include "code/前台/end_screen.h"
#include "code/平台服务/cloud_save_service.h"
#include "code/平台服务/激励广告.h"
#include "code/战斗/stats.h"
#include "code/战斗/主角色.h"
#include "code/核心/game.h"
#include "code/核心/global_data.h"
#include "code/核心/global_stats.h"
#include "engine/system/device.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "objects/组件/战斗/复活面板.h"
#include "tests/camp.h"
#include "tests/keys.h"
#include "tests/loading.h"
#include "tests/partners.h"

// A phone on which every company's service answers, and a player who logs in, looks around in the camp, and plays.
namespace {
using 文本 = std::vector<std::string>;

class Phone : public Camp {
protected:
	试TapTap桥接* 平台 = nullptr;
	试友盟桥接* 统计 = nullptr;
	试广告桥接* 广告 = nullptr;
	LogCapture 日志;

	void SetUp() override {
		tree.device().pretended_system = "Android";
		give_keys(tree);
		平台 = &tree.root().make_child<试TapTap桥接>("TapTap");
		统计 = &tree.root().make_child<试友盟桥接>("Umeng");
		广告 = &tree.root().make_child<试广告桥接>("AdUp");
		打开程序();
		auto& game = *singleton<Game>(tree.root());
		game.TapTap游玩天数排行榜ID = "天数板";
		game.TapTap击败敌人排行榜ID = "击败板";
		game.TapTap单次最高伤害排行榜ID = "伤害板";
		game.TapTap评价直链 = "https://example.com/评价";
	}
	template <class T> T& 获取() { return *singleton<T>(tree.root()); }
	Id 场景() { return tree.current_scene()->scene_path(); }
	void 点屏幕(double 秒 = 0.1) {
		tree.tap({180, 400});
		tree.step(秒);
	}
	bool 等到(double 秒数, const std::function<bool()>& 条件) {
		for (; 秒数 > 0 && !条件(); 秒数 -= 0.1) tree.step(0.1);
		return 条件();
	}
};
}

TEST_F(Phone, serves_its_player_from_the_title_through_a_run_and_back) {
	获取<SaveManager>().标记序章已播放();
	for (int i = 0; i < 3; i++) 获取<SaveManager>().记录本局通关();
	tree.change_scene("objects/screen/title_screen");
	tree.step(1);
	统计->启动结果(true, "");
	EXPECT_EQ(平台->取经过(), 文本{"初始化 key1 key2"});
	EXPECT_EQ(统计->取经过(), (文本{"预初始化 key3 Umeng", "正式初始化 key3 Umeng"}));

	// The player logs in.
	点屏幕();
	EXPECT_EQ(平台->取经过(), (文本{"初始化 key1 key2", "登录"}));
	平台->已登录 = true;
	平台->登录结果(200, "{}");
	EXPECT_EQ(平台->取经过(), 文本{"验证 甲"});
	平台->防沉迷结果(500);
	tree.step(1.3);
	EXPECT_EQ(取提醒().back(), "验证完成，请再次点击进入游戏");
	EXPECT_EQ(平台->取经过(), 文本{"天数 天数板 0"});
	EXPECT_EQ(统计->取经过(), 文本{"用户 甲"});

	// In the camp the player is told about a new version.
	点屏幕();
	EXPECT_TRUE(等到(10, [&] { return !平台->经过.empty(); }));
	EXPECT_EQ(平台->取经过(), 文本{"查询更新"});
	平台->商店更新结果(0, R"({"version_name": "2.0"})");
	finish_loading(tree);
	EXPECT_TRUE(找("版本更新界面").visible());
	点(找("版本更新界面/面板/列/按钮栏/下次再说按钮"), 0.5);

	// The player uploads his record to the cloud.
	点(找("页签栏/页签/接入"), 1);
	点(找("页面/接入/云存档"), 0.4);
	auto& 上传 = 找("页面/接入/面板层/云存档面板/内容/上传");
	点(上传), 点(上传);
	平台->上传完成(平台->请求序号, true, {});
	EXPECT_EQ(取提醒(), (文本{"请再按一次确认！！", "云存档上传成功"}));
	点(找("页面/接入/面板层/云存档面板/内容/关闭"), 0.4);

	// The player watches a video to get the daily crystal.
	点(找("页签栏/页签/商店"), 1);
	点(找("页面/商店/大类/补给"), 0.5);
	点(找("页面/商店/补给货架/内容/宝石/获得"));
	for (auto 代码 : {"200", "201", "205", "202"}) 广告->回调(代码);
	EXPECT_EQ(玩家->获取奇迹晶石数量(), 1);
	EXPECT_EQ(广告->取经过(), (文本{"初始化 key4 key5", "加载 key6", "播放"}));

	// The player begins a run, his hero falls, and he gives up.
	点(找("页签栏/页签/战斗"), 1);
	平台->取经过(), 取提醒();
	点(找("页面/战斗/按钮/第一次游戏按钮"));
	finish_loading(tree);
	EXPECT_EQ(场景(), Id("objects/screen/battle_screen"));
	EXPECT_TRUE(等到(60, [&] { return 获取<GlobalData>().获取本局击败敌人数量() > 0; }));
	const auto 击败 = 获取<GlobalData>().获取本局击败敌人数量();
	主角色::查找(tree, "warrior_1")->属性节点->设置血量(0);
	tree.step(1);
	点(*tree.current_scene()->first<复活面板>()->放弃按钮);
	const auto 伤害 = 获取<Global_stats>().获取本局最高区间伤害();
	EXPECT_GT(伤害, 0);
	EXPECT_EQ(平台->取经过(), (文本{"成绩 伤害板 " + std::to_string(伤害), "成绩 击败板 " + std::to_string(击败)}));
	for (int i = 0; i < 2; i++) 平台->成绩结果(true, 0, "");
	EXPECT_EQ(统计->取经过(), (文本{"事件 ad_show {}", "事件 run_start {}", R"(事件 game_end {"结果":"死亡"})"}));

	// Back in the camp, nothing is sent a second time, and the player is asked to rate the game.
	EXPECT_TRUE(等到(60, [&] {
		点屏幕();
		return 场景() == Id("objects/screen/main_screen");
	}));
	tree.step(2);
	EXPECT_TRUE(找("评价提醒界面").visible());
	点(找("评价提醒界面/面板/列/按钮栏/以后再说按钮"), 0.5);
	EXPECT_FALSE(找("遮罩").visible());
	EXPECT_EQ(平台->取经过(), 文本());
	EXPECT_EQ(统计->取经过(), 文本());
	EXPECT_EQ(广告->取经过(), 文本());
	EXPECT_EQ(取提醒(), 文本());
	EXPECT_EQ(日志.count(LogLevel::Warning) + 日志.count(LogLevel::Error), 0);
	expect_no_key(tree, 日志);
}

TEST_F(Phone, shows_no_key_that_a_service_says_back) {
	tree.change_scene("objects/screen/main_screen");
	tree.step(1); // in this time the camp asks the store for a new version
	auto& 云 = *singleton<CloudSaveService>(tree.root());
	struct 情况 {
		const char* 名称;
		std::function<void()> 说;
		const char* 提醒;
	};
	for (auto& [名称, 说, 提示] : std::initializer_list<情况>{
	         {"the platform's start", [&] { 平台->初始化结果(7, "key2 [b]坏"); }, "TapTap初始化失败（7）：* [lb]b]坏"},
	         {"a score", [&] { 平台->成绩结果(false, 7, "key1不对"); }, "*不对"},
	         {"an update", [&] { 平台->更新结果(7, "key1"); }, "唤起更新失败：*"},
	         {"the cloud",
	          [&] {
		          云.请求下载玩家数据();
		          平台->下载完成(平台->请求序号, false, std::string("key1过期"));
	          },
	          "*过期"},
	         {"advertisements",
	          [&] {
		          singleton<激励广告>(tree.root())->请求播放激励广告(*玩家, [] { return true; });
		          tree.step(0.1);
		          广告->回调("500, key5");
	          },
	          "广告加载失败：500, *"},
	     }) {
		SCOPED_TRACE(名称);
		取提醒();
		说();
		EXPECT_EQ(取提醒(), 文本{提示});
	}
}
