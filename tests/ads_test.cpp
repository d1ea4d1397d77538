#include "code/audio/sound_manager.h"
#include "code/平台服务/ad_up_service.h"
#include "code/战斗/level_node.h"
#include "code/战斗/stats.h"
#include "code/核心/global_stats.h"
#include "code/物品/item_dic.h"
#include "code/站点/chest_reward_data.h"
#include "engine/system/device.h"
#include "objects/组件/战斗/刷新栏.h"
#include "objects/组件/战斗/复活面板.h"
#include "objects/组件/战斗/宝箱开启界面.h"
#include "objects/组件/战斗/获取技能界面.h"
#include "tests/camp.h"
#include "tests/keys.h"
#include "tests/panels.h"
#include "tests/partners.h"

// Videos that the player watches for a reward. A stand-in replaces the plug-in that plays them.

namespace {
using 文本 = std::vector<std::string>;

试广告桥接& 装上广告(TestTree& tree) {
	tree.device().pretended_system = "Android";
	give_keys(tree);
	return tree.root().make_child<试广告桥接>("AdUp");
}

struct 试广告上报 : Node, 广告上报 {
	std::string 经过;
	void 上报广告展示() override { 经过 += "展示 "; }
	void 上报广告点击() override { 经过 += "点击 "; }
};

// A phone whose player asks for videos.
struct 手机 {
	TestTree tree;
	Game& game = tree.root().make_child<Game>("Game");
	SoundManager& 声音 = tree.add_scene<SoundManager>("SoundManager");
	试广告上报& 统计 = tree.root().make_child<试广告上报>("统计");
	AdUpService& 服务 = tree.root().make_child<AdUpService>("AdUpService");
	试广告桥接& 桥接 = 装上广告(tree);
	文本 提醒;
	std::string 经过; // the result of each request (得奖 or 落空), in the order in which they ended

	手机() {
		game.消息提醒.connect(game, [this](const std::string& 新的) { 提醒.push_back(新的); });
	}
	// Requests a video for the given node, or for a new node.
	bool 请求(const std::string& 谁 = "", Node* 请求者 = nullptr) {
		return 服务.请求播放激励广告(
		    请求者 ? *请求者 : tree.root().make_child<Node>("谁"),
		    [this, 谁] {
			    经过 += 谁 + "得奖 ";
			    return true;
		    },
		    [this, 谁] { 经过 += 谁 + "落空 "; });
	}
	// Sends these notices, as the plug-in would. A frame passes before each, because the service requests the next
	// video only in a later frame.
	void 回调(const 文本& 代码) {
		for (auto& 一个 : 代码) {
			tree.step(0.1);
			桥接.回调(一个);
		}
		tree.step(0.1);
	}
	文本 取提醒() { return std::exchange(提醒, {}); }
	std::string 取经过() { return std::exchange(经过, {}); }
};
}

TEST(Ads, pay_once_for_a_video_that_was_watched) {
	struct 情况 {
		文本 代码;
		const char* 结果;
		文本 提醒;
		bool 还在忙 = false;
	};
	for (auto& [代码, 结果, 提醒, 还在忙] : {
	         情况{{"200", "201", "205", "202"}, "得奖 ", {"成功领取奖励"}},
	         情况{{" 200 , 好 ", "201,", "206", "205, 金币", "202"}, "得奖 ", {"成功领取奖励"}},
	         情况{{"200", "200", "201", "201", "205", "205", "202", "202", "205"}, "得奖 ", {"成功领取奖励"}},
	         情况{{"200", "201", "202"}, "落空 ", {"广告已关闭，未获得奖励"}},
	         情况{{"200", "201", "202", "205"}, "落空 ", {"广告已关闭，未获得奖励"}},
	         情况{{"200", "201", "204"}, "落空 ", {"广告播放出错"}},
	         情况{{"200", "204", "204"}, "落空 ", {"广告播放出错"}},
	         情况{{"200", "201", "205", "204"}, "得奖 ", {"广告播放出错"}},
	         情况{{"500, [b]没网"}, "落空 ", {"广告加载失败：" + as_markup("500, [b]没网")}},
	         情况{{"500", "500", "200", "201", "205"}, "落空 ", {"广告加载失败：500"}},
	         情况{{"205", "202", "201", "204"}, "", {}, true},
	         情况{{"200", "205", "202", "500"}, "得奖 ", {"成功领取奖励"}},
	         情况{{"200", "201", "500", "203", "207"}, "", {}, true},
	         情况{{"", ",", "好", "200x", "2 00", "{\"code\": 200}", "99999999999999999999"}, "", {}, true},
	     }) {
		LogCapture 日志;
		手机 这部;
		文本 听到;
		这部.服务.激励广告回调.connect(这部.服务, [&](const std::string& 新的) { 听到.push_back(新的); });
		EXPECT_TRUE(这部.请求());
		EXPECT_EQ(这部.经过, "");
		这部.回调(代码);
		std::string 名称;
		for (auto& 一个 : 代码) 名称 += 一个 + " ";
		EXPECT_EQ(这部.经过, 结果) << 名称;
		EXPECT_EQ(这部.提醒, 提醒) << 名称;
		EXPECT_EQ(这部.服务.是否忙碌(), 还在忙) << 名称;
		EXPECT_EQ(听到.size(), 代码.size()) << 名称;
		EXPECT_EQ(这部.tree.heard("SFX_AD_REWARD"), 提醒 == 文本{"成功领取奖励"}) << 名称;
		EXPECT_TRUE(日志.lines().empty()) << "keys least of all";
	}
}

TEST(Ads, say_what_the_plug_in_refuses_and_go_on) {
	struct 情况 {
		bool 试广告桥接::*接受;
		文本 提醒;
	};
	for (auto& [接受, 提醒] : {情况{&试广告桥接::接受初始化, {}}, 情况{&试广告桥接::接受加载, {"广告加载请求失败"}},
	                           情况{&试广告桥接::接受播放, {"广告播放请求失败"}}}) {
		手机 这部;
		这部.桥接.*接受 = false;
		EXPECT_TRUE(这部.请求());
		EXPECT_EQ(这部.经过, "") << "who asks hears the answer first";
		这部.回调({"200"});
		EXPECT_EQ(这部.取经过(), "落空 ");
		EXPECT_EQ(这部.取提醒(), 提醒);
		这部.桥接.*接受 = true;
		这部.请求();
		这部.回调({"200", "201", "205", "202"});
		EXPECT_EQ(这部.取经过(), "得奖 ");
	}
	手机 没有位置;
	没有位置.tree.files().write("platform.json", R"({"ADUP_APP_ID": "key4", "ADUP_APP_KEY": "key5"})");
	EXPECT_TRUE(没有位置.请求());
	没有位置.tree.step(0.1);
	EXPECT_EQ(没有位置.经过, "落空 ");
	EXPECT_EQ(没有位置.提醒, 文本{"广告位ID未配置"});
}

TEST(Ads, are_not_to_be_had_everywhere) {
	手机 这部;
	auto 没有 = [&] {
		bool 拒绝 = !这部.服务.是否可用() && !这部.请求();
		这部.tree.step(0.1);
		return 拒绝 && 这部.经过.empty() && 这部.提醒.empty() && 这部.桥接.经过.empty();
	};
	这部.game.启用AdUp广告 = false;
	EXPECT_TRUE(没有());
	这部.game.启用AdUp广告 = true;
	这部.tree.device().pretended_system = "Linux";
	EXPECT_TRUE(没有());
	这部.tree.device().pretended_system = "Android";
	EXPECT_FALSE(没有());
	这部.桥接.free_now();
	EXPECT_FALSE(这部.服务.是否可用());

	for (auto 凭据 : {"", "[]", R"({"ADUP_APP_ID": "key4"})", R"({"ADUP_APP_ID": 5, "ADUP_APP_KEY": "key5"})"}) {
		手机 没有钥匙;
		没有钥匙.tree.files().write("platform.json", 凭据);
		EXPECT_FALSE(没有钥匙.服务.是否可用()) << 凭据;
	}
}

TEST(Ads, come_one_after_the_other_to_those_who_still_wait) {
	手机 这部;
	auto& 走了的 = 这部.tree.root().make_child<Node>("走了的");
	auto& 将走的 = 这部.tree.root().make_child<Node>("将走的");
	这部.请求("甲");
	这部.请求("乙", &走了的);
	这部.请求("丙", &将走的);
	这部.请求("丁");
	EXPECT_EQ(这部.取提醒(),
	          (文本{"广告已加入队列，前方还有1个", "广告已加入队列，前方还有2个", "广告已加入队列，前方还有3个"}));
	走了的.free_now();
	这部.回调({"200", "201"});
	这部.请求("戊");
	EXPECT_EQ(这部.取提醒(), 文本{"广告已加入队列，前方还有4个"});
	这部.回调({"205", "202"});
	EXPECT_EQ(这部.取经过(), "甲得奖 ");
	这部.回调({"205", "202"}); // the plug-in repeats both notices, which must change nothing
	EXPECT_EQ(这部.取经过(), "");
	EXPECT_EQ(这部.桥接.取经过(), (文本{"初始化 key4 key5", "加载 key6", "播放", "加载 key6"}));

	// If the node that requested a video is freed while the video loads, the next request gets this video.
	将走的.free_now();
	这部.回调({"200"});
	EXPECT_EQ(这部.桥接.取经过(), 文本{"播放"});
	这部.回调({"201", "206", "205", "202"});
	EXPECT_EQ(这部.取经过(), "丁得奖 ");
	这部.回调({"500"});
	EXPECT_EQ(这部.取经过(), "戊落空 ");
	EXPECT_EQ(这部.桥接.取经过(), 文本{"加载 key6"});
	EXPECT_EQ(这部.统计.经过, "展示 展示 点击 ");
	EXPECT_FALSE(这部.服务.是否忙碌());

	// If the node is freed while its video is playing, the reward is still paid.
	auto& 看着的 = 这部.tree.root().make_child<Node>("看着的");
	这部.请求("己", &看着的);
	这部.回调({"200", "201"});
	看着的.free_now();
	这部.回调({"205", "202"});
	EXPECT_EQ(这部.取经过(), "己得奖 ");
}

TEST(Ads, are_not_ordered_twice_by_who_already_waits_for_one) {
	手机 这部;
	auto& 急的 = 这部.tree.root().make_child<Node>("急的");
	const 文本 正在加载{"广告正在加载，请稍候"};
	auto 再点 = [&] {
		这部.取提醒();
		EXPECT_TRUE(这部.请求("再", &急的));
		EXPECT_EQ(这部.取提醒(), 正在加载);
	};
	这部.请求("甲");
	EXPECT_TRUE(这部.请求("乙", &急的));
	再点(); // the request of 乙 is still waiting behind that of 甲
	这部.回调({"200", "201", "205", "202"});
	再点(); // now the video for 乙 is loading
	这部.回调({"200", "201", "205"});
	EXPECT_EQ(这部.取经过(), "甲得奖 乙得奖 ");
	EXPECT_TRUE(这部.请求("丙", &急的)) << "he has got that one";
	这部.回调({"202", "200", "201", "205", "202"});
	EXPECT_EQ(这部.取经过(), "丙得奖 ");
	EXPECT_FALSE(这部.服务.是否忙碌());
}

TEST(Ads, that_never_come_are_given_up_also_in_a_pause) {
	手机 这部;
	这部.tree.pause();
	这部.tree.set_speed(3);
	这部.请求("甲");
	这部.请求("乙");
	这部.tree.step(29.9);
	EXPECT_EQ(这部.取经过(), "");
	这部.tree.step(0.2);
	EXPECT_EQ(这部.取经过(), "甲落空 ");
	EXPECT_EQ(这部.取提醒().back(), "广告加载失败：500");
	这部.回调({"200"}); // the video for 甲 has loaded too late, so 乙 gets it
	EXPECT_EQ(这部.桥接.取经过().back(), "播放");
	这部.tree.step(30);
	EXPECT_EQ(这部.取经过(), "乙落空 ");
	EXPECT_EQ(这部.取提醒(), 文本{"广告播放出错"});
	这部.请求("丙");
	这部.回调({"200", "201"});
	这部.tree.step(90); // a long video
	这部.回调({"205", "202"});
	EXPECT_EQ(这部.取经过(), "丙得奖 ");
	// If the end of a video is never reported, the next video is still shown.
	这部.请求("丁");
	这部.请求("戊");
	这部.回调({"200", "201"});
	这部.tree.step(301);
	EXPECT_EQ(这部.取经过(), "丁落空 ");
	这部.回调({"200", "201", "205", "202"});
	EXPECT_EQ(这部.取经过(), "戊得奖 ");
}

TEST(Ads, that_were_loaded_before_are_shown_at_once) {
	手机 这部;
	这部.服务.加载广告();
	这部.请求();
	EXPECT_EQ(这部.取提醒(), 文本{"广告已加入队列，前方还有1个"});
	这部.回调({"200", "201"});
	EXPECT_EQ(这部.桥接.取经过(), (文本{"初始化 key4 key5", "加载 key6", "播放"}));
	这部.服务.播放广告();
	这部.回调({"205", "202"});
	EXPECT_EQ(这部.取经过(), "得奖 ");
	EXPECT_EQ(这部.桥接.取经过(), 文本());
}

// --- The places in the game that offer videos

namespace {
void 看完(TestTree& tree, 试广告桥接& 桥接) {
	tree.step(0.1);
	EXPECT_EQ(桥接.取经过().back(), "加载 key6");
	for (auto 代码 : {"200", "201", "205", "202"}) 桥接.回调(代码);
	tree.step(0.5);
}
}

TEST_F(Panels, a_video_brings_three_refreshes_of_skills_and_of_chests) {
	auto& 桥接 = 装上广告(tree);
	auto 换 = [&](刷新栏& 刷新) {
		刷新.重置(0);
		点控件(*刷新.广告获取刷新按钮);
		EXPECT_EQ(刷新.剩余次数(), 0);
		看完(tree, 桥接);
		EXPECT_EQ(刷新.剩余次数(), 3);
		while (获取<PlayerData>().尝试消耗积累刷新次数()) {
		}
	};
	auto 物品 = [&](const std::string& 名称) {
		return make_resource<ChestRewardData>(获取<ItemDic>().获取物品(Id(名称)));
	};
	界面->播放事件奖励三选一({物品("铁剑"), 物品("木剑")}, {});
	tree.step(1);
	换(*界面->child<宝箱开启界面>("宝箱开启界面")->刷新);
	界面->child<宝箱开启界面>("宝箱开启界面")->free_now();
	战士().child<LevelNode>("Level_node")->调试强制升级一级();
	tree.step(3);
	换(*界面->child<获取技能界面>("获取技能界面")->刷新);
	EXPECT_EQ(取提醒(), 文本(2, "成功领取奖励"));
}

TEST_F(Panels, a_video_revives_a_hero_while_the_game_stands_still) {
	auto& 桥接 = 装上广告(tree);
	获取<Global_stats>().消耗免费复活();
	属性().设置血量(0);
	tree.step(1);
	EXPECT_TRUE(tree.paused());
	点控件(*界面->find<复活面板>("复活界面")->广告复活按钮);
	看完(tree, 桥接);
	EXPECT_EQ(属性().血量, 属性().最大血量);
	EXPECT_FALSE(tree.paused() || 获取<Global_stats>().是否还有复活机会());
}

TEST_F(Panels, who_gives_up_while_his_video_is_loaded_need_not_watch_it) {
	auto& 桥接 = 装上广告(tree);
	获取<Global_stats>().消耗免费复活();
	属性().设置血量(0);
	tree.step(1);
	auto& 面板 = *界面->find<复活面板>("复活界面");
	点控件(*面板.广告复活按钮);
	点控件(*面板.放弃按钮);
	桥接.取经过();
	桥接.回调("200");
	tree.step(0.1);
	EXPECT_EQ(桥接.取经过(), 文本());
}

TEST_F(Camp, a_video_pays_for_the_crystal_of_the_day) {
	auto& 桥接 = 装上广告(tree);
	翻到(菜单页::商店);
	点(找("页面/商店/大类/补给"), 0.5);
	auto& 宝石 = 找<Button>("页面/商店/补给货架/内容/宝石/获得");
	点(宝石);
	桥接.回调("500");
	EXPECT_FALSE(宝石.disabled());
	{
		FullDisk 磁盘(tree);
		点(宝石);
		看完(tree, 桥接);
		EXPECT_EQ(取提醒(), (文本{"广告加载失败：500", "领取失败：长期档案写入失败，未发放奇迹宝石"}));
	}
	点(宝石);
	看完(tree, 桥接);
	EXPECT_EQ(玩家->获取奇迹晶石数量(), 1);
	EXPECT_EQ(取提醒(), (文本{"获得1个奇迹宝石", "成功领取奖励"}));
}
