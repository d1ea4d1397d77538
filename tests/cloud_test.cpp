#include "code/save_system/save_manager.h"
#include "code/平台服务/cloud_save_service.h"
#include "code/核心/game.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "tests/camp.h"
#include "tests/partners.h"

// The player's record goes to a platform's cloud and comes back.
namespace {
using namespace std::string_literals;
using 文本 = std::vector<std::string>;

std::string 读(const 云传输结果& 结果) {
	return 结果.reason.str() + " " + 结果.message + (结果.cloud.is_null() ? "" : write_json(结果.cloud));
}

// A phone with the game on it and a platform's plug-in.
struct 手机 {
	TestTree tree;
	SaveManager& 档案 = tree.root().make_child<SaveManager>("SaveManager");
	PlayerData& 玩家 = tree.root().make_child<PlayerData>("PlayerData");
	CloudSaveService& 云 = tree.root().make_child<CloudSaveService>("CloudSaveService");
	试TapTap桥接& 桥接 = tree.root().make_child<试TapTap桥接>("TapTap");
	文本 上传, 下载; // the results of all uploads, and of all downloads

	手机() {
		云.注册平台适配器(&桥接);
		云.云存档上传完成.connect(tree.root(), [this](const 云传输结果& 结果) { 上传.push_back(读(结果)); });
		云.云存档下载完成.connect(tree.root(), [this](const 云传输结果& 结果) { 下载.push_back(读(结果)); });
	}
	std::string 文件(std::string_view 路径) { return tree.files().read(路径).bytes; }
	文本 存档() {
		文本 名单;
		tree.files().list("saves", 名单);
		for (auto& 名 : 名单) 名 += 文件("saves/" + 名);
		return 名单;
	}
	std::string 记录() { return write_json(玩家.导出云存档数据()); }
	// Uploads the record and returns what the cloud now contains.
	std::string 传上云() {
		EXPECT_TRUE(云.请求上传玩家数据());
		桥接.上传完成(桥接.请求序号, true, {});
		return 文件("cloud_save/player_data.json");
	}
	void 从云取(const 云端数据& 数据) {
		EXPECT_TRUE(云.请求下载玩家数据());
		桥接.下载完成(桥接.请求序号, true, 数据);
	}
};

std::string 换(std::string 文本, std::string_view 旧, std::string_view 新) {
	return 文本.replace(文本.find(旧), 旧.size(), 新);
}
}

TEST(Cloud, one_phone_uploads_and_another_has_its_currencies_and_goods) {
	手机 旧机, 新机;
	旧机.玩家.发放渡鸦铜币(5000);
	旧机.玩家.发放奇迹晶石(50);
	ASSERT_TRUE(旧机.玩家.尝试购买商品(旧机.玩家.获取商品("growth_trade_cart")));
	ASSERT_TRUE(旧机.云.请求上传玩家数据());
	const std::string 路径 = 旧机.tree.files().absolute("cloud_save/player_data.json");
	EXPECT_EQ(旧机.桥接.取经过(), (文本{"上传 " + 路径 + R"( {"name":"player_data","summary":"玩家长期数据","extra":)" +
	                                    R"("{\"schema_version\":6,\"saved_unix_time\":1750000000}","playtime":0})"}));
	旧机.桥接.上传完成(旧机.桥接.请求序号, true, {});

	新机.从云取(云端文件{路径});
	EXPECT_EQ(新机.桥接.取经过(), 文本{"下载 player_data"});
	EXPECT_EQ(新机.下载, 文本{"downloaded_and_applied "});
	EXPECT_EQ(新机.玩家.获取渡鸦铜币数量(), 旧机.玩家.获取渡鸦铜币数量());
	EXPECT_EQ(新机.玩家.获取奇迹晶石数量(), 旧机.玩家.获取奇迹晶石数量());
	EXPECT_EQ(新机.玩家.获取商品等级("growth_trade_cart"), 1);
	EXPECT_EQ(新机.记录(), 旧机.记录());
}

TEST(Cloud, every_request_ends_once_whatever_the_platform_says) {
	手机 机;
	using 字典 = Value::Dict;
	struct 例子 {
		std::optional<bool> 成功; // empty if the platform never answers
		Value 内容;
		std::string 结果;
		int 旧序号 = 0; // if not 0, the answer belongs to this older request
	};
	for (auto& [成功, 内容, 结果, 旧序号] : std::initializer_list<例子>{
	         {true, 字典{{"id", "甲"}}, R"(uploaded {"id":"甲"})"},
	         {true, "甲", "uploaded "},
	         {false, 字典{{"code", 300001}, {"message", "没有登录"}}, "300001 没有登录"},
	         {false, 字典{{"code", "not_logged_in"}}, "not_logged_in "},
	         {false, "断网了", "request_failed 断网了"},
	         {false, {}, "request_failed "},
	         {false, Value::List{1}, "request_failed "},
	         {false, 字典{{"code", 字典()}, {"message", true}}, "request_failed "},
	         {{}, {}, "request_timeout TapTap 云存档上传超时"},
	         {true, {}, "request_timeout TapTap 云存档上传超时", 1},
	     }) {
		SCOPED_TRACE(结果);
		auto 答复 = [&](int 序号) {
			if (成功) 机.桥接.上传完成(序号, *成功, 内容);
		};
		ASSERT_TRUE(机.云.请求上传玩家数据());
		机.tree.pause();
		机.tree.step(29.9);
		EXPECT_EQ(机.上传, 文本());
		答复(机.桥接.请求序号 - 旧序号);
		机.tree.step(0.2);
		EXPECT_EQ(std::exchange(机.上传, {}), 文本{结果});
		答复(机.桥接.请求序号);
		机.tree.step(40);
		ASSERT_TRUE(机.云.请求下载玩家数据());
		答复(机.桥接.请求序号);
		EXPECT_EQ(机.上传, 文本()) << "it was over";
		机.桥接.下载完成(机.桥接.请求序号, false, "断网了"s);
		EXPECT_EQ(std::exchange(机.下载, {}), 文本{"request_failed 断网了"});
	}
	ASSERT_TRUE(机.云.请求下载玩家数据());
	机.tree.step(30.1);
	机.桥接.下载完成(机.桥接.请求序号, true, 机.记录());
	EXPECT_EQ(机.下载, 文本{"request_timeout TapTap 云存档下载超时"});
}

TEST(Cloud, what_cannot_be_used_changes_no_byte) {
	手机 机;
	机.玩家.发放渡鸦铜币(7);
	const std::string 好 = 换(机.传上云(), R"("raven_copper":7)", R"("raven_copper":8)");
	const std::string 未改 = " 下载成功，但本地玩家数据未被修改", 不能解析 = " 云存档数据无法解析";
	机.tree.files().write("云端.json", 好.substr(1));
	struct 例子 {
		云端数据 数据;
		std::string 结果;
	};
	for (auto& [数据, 结果] : std::initializer_list<例子>{
	         {好.substr(0, 好.size() / 2), "invalid_cloud_json" + 不能解析},
	         {"[" + 好 + "]", "invalid_cloud_json" + 不能解析},
	         {""s, "invalid_cloud_json" + 不能解析},
	         // A path instead of the record itself.
	         {机.tree.files().absolute("cloud_save/player_data.json"), "invalid_cloud_json" + 不能解析},
	         {云端文件{"云端.json"}, "invalid_cloud_json" + 不能解析},
	         {云端文件{"没有.json"}, "open_download_file_failed" + 不能解析},
	         {Value(), "unsupported_download_data" + 不能解析},
	         {Value(5), "unsupported_download_data" + 不能解析},
	         {Value(Value::Dict{}), "wrong_schema" + 未改},
	         {换(好, "tolvane_player_data", "别的游戏"), "wrong_schema" + 未改},
	         {换(好, R"("schema_version":6)", R"("schema_version":7)"), "unsupported_schema_version" + 未改},
	         {换(好, R"("raven_copper":8)", R"("raven_copper":"8")"), "invalid_numeric_value" + 未改},
	     }) {
		SCOPED_TRACE(结果);
		const auto 之前 = 机.存档();
		机.从云取(数据);
		EXPECT_EQ(std::exchange(机.下载, {}), 文本{结果});
		EXPECT_EQ(机.存档(), 之前);
		EXPECT_EQ(机.玩家.获取渡鸦铜币数量(), 7);
	}
	{
		FullDisk 磁盘(机.tree);
		机.从云取(好);
		EXPECT_EQ(std::exchange(机.下载, {}), 文本{"save_failed" + 未改});
	}
	机.从云取(*parse_json(好));
	EXPECT_EQ(机.玩家.获取渡鸦铜币数量(), 8);
}

TEST(Cloud, is_asked_for_one_thing_at_a_time) {
	手机 机;
	ASSERT_TRUE(机.云.请求下载玩家数据());
	for (auto 请求 : {&CloudSaveService::请求上传玩家数据, &CloudSaveService::请求下载玩家数据})
		EXPECT_EQ((机.云.*请求)().reason, Id("busy"));
	EXPECT_FALSE(机.tree.files().exists("cloud_save"));
	EXPECT_EQ(机.上传.size() + 机.下载.size(), 0);
}

TEST(Cloud, an_upload_fails_where_the_record_cannot_be_written) {
	手机 机;
	for (auto [什么, 原因] : {std::pair(Files::Operation::MakeFolder, "create_directory_failed"),
	                          {Files::Operation::Write, "open_upload_file_failed"}}) {
		机.tree.files().fault = [什么](Files::Operation 操作, std::string_view) {
			return 操作 == 什么 ? FileError::Full : FileError::None;
		};
		EXPECT_EQ(机.云.请求上传玩家数据().reason.text(), 原因);
		EXPECT_EQ(std::exchange(机.上传, {}), 文本{原因 + " 无法生成云存档上传文件"s});
	}
	EXPECT_EQ(机.桥接.取经过(), 文本());
	机.tree.files().fault = nullptr;
	机.玩家.free_now();
	EXPECT_EQ(机.云.请求上传玩家数据().reason, Id("missing_player_data"));
	机.从云取("{}"s);
	EXPECT_EQ(机.下载, 文本{"missing_player_data PlayerData 云存档应用接口不可用"});
}

TEST(Cloud, asks_whoever_serves_the_platform) {
	手机 机;
	struct 试原生桥 : Node, 云存档原生桥 {
		int 次数 = 0;
		void 请求上传(int, const std::string&, const std::string&) override { 次数++; }
		void 请求下载(int 序号, Id) override { 次数++, 下载完成(序号, false, ""s); }
	};
	EXPECT_EQ(机.云.注册平台适配器(nullptr).reason, Id("invalid_adapter"));
	auto& 原生桥 = 机.tree.root().make_child<试原生桥>("原生桥");
	机.传上云();
	EXPECT_EQ(原生桥.次数, 0) << "the registered one comes first";
	机.桥接.free_now();
	EXPECT_TRUE(机.云.请求下载玩家数据());
	EXPECT_EQ(原生桥.次数, 1);
	EXPECT_EQ(机.下载, 文本{"request_failed "}) << "an answer within the request counts";
	EXPECT_TRUE(机.云.获取平台接入状态().native_bridge);

	原生桥.free_now();
	EXPECT_FALSE(机.云.获取平台接入状态().available);
	机.上传.clear(), 机.下载.clear();
	机.tree.files().remove("cloud_save/player_data.json");
	EXPECT_FALSE(机.云.请求上传玩家数据());
	EXPECT_FALSE(机.云.请求下载玩家数据());
	const 文本 没有{"bridge_unavailable TapTap 云存档原生桥尚未接入"};
	EXPECT_EQ(std::exchange(机.上传, {}), 没有);
	EXPECT_EQ(std::exchange(机.下载, {}), 没有);
	EXPECT_EQ(机.文件("cloud_save/player_data.json"), 机.记录());

	机.云.平台上传请求.connect(机.tree.root(),
	                           [](int, const std::string&, const std::string&, const CloudSaveService::上传回调& 答复) {
		                           答复(true, {}), 答复(true, {});
	                           });
	机.云.平台下载请求.connect(机.tree.root(),
	                           [&](int, Id, const CloudSaveService::下载回调& 答复) { 答复(true, 机.记录()); });
	EXPECT_TRUE(机.云.请求上传玩家数据());
	EXPECT_TRUE(机.云.请求下载玩家数据());
	EXPECT_EQ(机.上传, 文本{"uploaded "});
	EXPECT_EQ(机.下载, 文本{"downloaded_and_applied "});
}

// --- The panel in the camp, as a player taps it

namespace {
class CloudPanel : public Camp {
protected:
	试TapTap桥接* 桥接 = nullptr;
	Control* 面板 = nullptr;

	void SetUp() override {
		Camp::SetUp();
		翻到(菜单页::接入);
		面板 = &找("页面/接入/面板层/云存档面板");
	}
	void 接上() {
		桥接 = &tree.root().make_child<试TapTap桥接>("TapTap");
		singleton<CloudSaveService>(tree.root())->注册平台适配器(桥接);
	}
	void 点入口() { 点(找("页面/接入/云存档"), 0.4); }
	Button& 按钮(const char* 名) { return *面板->find<Button>("内容/" + std::string(名)); }
	void 点按钮(const char* 名, int 次数 = 1) {
		while (次数--) 点(按钮(名));
	}
};
constexpr const char* 再按一次 = "请再按一次确认！！";
constexpr const char* 请稍候 = "云存档正在处理中，请稍候";
}

TEST_F(CloudPanel, says_why_nothing_can_be_done_without_a_platform) {
	点(找("页面/接入/排行榜"));
	EXPECT_EQ(取提醒().size(), 1);
	点入口();
	for (auto 名 : {"上传", "下载"}) {
		tree.step(0.5);
		tree.hasty = true;
		点按钮(名, 2); // the second tap of a double tap doesn't count as the confirmation
		tree.hasty = false;
		点按钮(名);
		EXPECT_EQ(取提醒(), (文本{再按一次, "TapTap云存档尚未接入原生桥接"}));
		EXPECT_FALSE(按钮(名).disabled());
	}
	点(按钮("关闭"), 0.4);
	EXPECT_FALSE(面板->visible());
}

TEST_F(CloudPanel, uploads_after_a_second_tap_and_stays_open_meanwhile) {
	接上();
	点入口();
	tree.pause(); // the panel works even in a pause
	点按钮("上传", 2);
	EXPECT_EQ(取提醒(), 文本{再按一次});
	EXPECT_EQ(桥接->取经过().size(), 1);
	EXPECT_TRUE(按钮("上传").disabled() && 按钮("下载").disabled());
	点按钮("下载", 2);
	点(按钮("关闭"), 0.4);
	tree.tap({180, 740});
	tree.step(0.4);
	EXPECT_EQ(取提醒(), (文本{请稍候, 请稍候}));
	EXPECT_TRUE(面板->visible());

	桥接->上传完成(桥接->请求序号, true, {});
	EXPECT_EQ(取提醒(), 文本{"云存档上传成功"});
	EXPECT_FALSE(按钮("上传").disabled() || 按钮("下载").disabled());
	tree.tap({180, 740});
	tree.step(0.15);
	tree.tap({180, 740}); // the panel is already closing, so this tap does nothing
	tree.step(0.2);
	EXPECT_FALSE(面板->visible());
	EXPECT_EQ(取提醒(), 文本());
}

TEST_F(CloudPanel, the_second_tap_must_follow_soon_and_on_the_same_button) {
	接上();
	点入口();
	点按钮("上传");
	tree.step(4.1);
	点按钮("上传");
	点按钮("下载");
	点按钮("上传");
	点(按钮("关闭"), 0.4);
	点入口();
	点按钮("上传");
	EXPECT_EQ(取提醒(), 文本(5, 再按一次));
	EXPECT_EQ(桥接->取经过(), 文本());
	tree.step(3.7);
	点按钮("上传");
	EXPECT_EQ(桥接->取经过().size(), 1);
}

TEST_F(CloudPanel, a_download_is_seen_in_the_camp) {
	接上();
	玩家->发放渡鸦铜币(7654);
	auto 记录 = 玩家->导出云存档数据();
	(*记录.as_dict())["player_data"].as_dict()->set("cleared_difficulty_ids", Value::List{"slime_king_trace"});
	ASSERT_TRUE(玩家->尝试购买商品(玩家->获取商品("growth_trade_cart")));
	tree.step(1);
	const auto 铜币 = [&] { return 找("货币/铜币").first<Label>()->text(); };
	EXPECT_NE(铜币(), "7654");
	点入口();
	点按钮("下载", 2);
	取提醒();
	桥接->下载完成(桥接->请求序号, true, 记录);
	EXPECT_EQ(取提醒(), 文本{"云存档下载成功，玩家数据已更新"});
	tree.step(2);
	EXPECT_EQ(铜币(), "7654");
	EXPECT_EQ(找<Label>("页面/战斗/选择难度按钮/名").text(), "野生的小龙") << "the first one has been won elsewhere";
}

TEST_F(CloudPanel, tells_of_a_failure_once_and_in_the_players_words) {
	接上();
	点入口();
	struct 例子 {
		Value 代码, 消息;
		const char* 提醒;
	};
	for (auto& [代码, 消息, 提醒] : std::initializer_list<例子>{
	         {300001, "unauthorized", "请先登录TapTap账号"},
	         {"not_logged_in", {}, "请先登录TapTap账号"},
	         {"busy", {}, 请稍候},
	         {"save_failed", {}, "云存档已下载，但本地存档写入失败"},
	         {"wrong_schema", {}, "云存档格式不兼容，未覆盖本地数据"},
	         {500, " 服务器[b]忙 ", "服务器[lb]b]忙"},
	         {500, " ", "云存档操作失败，请稍后重试"},
	     }) {
		点按钮("下载", 2);
		取提醒();
		桥接->下载完成(桥接->请求序号, false, Value(Value::Dict{{"code", 代码}, {"message", 消息}}));
		EXPECT_EQ(取提醒(), 文本{提醒});
	}
	// A download that wasn't started by the panel.
	ASSERT_TRUE(singleton<CloudSaveService>(tree.root())->请求下载玩家数据());
	点按钮("上传", 2);
	EXPECT_EQ(取提醒(), (文本{再按一次, 请稍候}));
	EXPECT_FALSE(按钮("上传").disabled());
}

TEST_F(CloudPanel, a_page_that_is_turned_by_another_finger_closes_it) {
	接上();
	auto& 页签 = 找("页签栏/页签/战斗");
	tree.press(页签.screen_rect().center(), 1);
	点入口();
	EXPECT_TRUE(面板->visible());
	点按钮("上传", 2);
	tree.release(1);
	tree.step(1);
	EXPECT_FALSE(找("页面/接入").visible());
	取提醒();
	桥接->上传完成(桥接->请求序号, true, {});
	EXPECT_EQ(取提醒(), 文本{"云存档上传成功"});

	点(找("页签栏/页签/接入"), 1);
	EXPECT_TRUE(找("页面/接入").visible());
	EXPECT_FALSE(面板->visible());
	点入口();
	EXPECT_TRUE(面板->visible());
	EXPECT_FALSE(按钮("上传").disabled());
}

TEST_F(CloudPanel, its_cloud_comes_to_the_front_and_talks_when_it_is_teased) {
	auto& 云 = *面板->find<Button>("云");
	auto& 气泡 = *面板->find<Control>("内容/气泡");
	点入口();
	EXPECT_EQ(云.z, 0);
	tree.step(1.8);
	EXPECT_EQ(云.z, 1);
	EXPECT_EQ(云.tint.a, 1);
	点(云), 点(云);
	EXPECT_FALSE(气泡.visible());
	点(云, 0.6);
	EXPECT_TRUE(气泡.visible());
	面板->each([&](Node& 节点) {
		auto 别的 = dynamic_cast<Button*>(&节点);
		if (!别的 || 别的 == &云) return;
		for (auto 谁 : {static_cast<Control*>(&云), &气泡})
			EXPECT_FALSE(谁->screen_rect().intersects(别的->screen_rect())) << 别的->path();
	});
	点(按钮("关闭"));
	EXPECT_EQ(云.z, 0);
	tree.step(2);
	EXPECT_EQ(云.z, 0);
	EXPECT_FALSE(气泡.visible());
}

TEST(CloudPage, leads_to_the_leaderboard_and_says_which_services_are_missing) {
	TestTree tree;
	文本 提醒;
	tree.root().make_child<Game>("Game").消息提醒.connect(tree.root(),
	                                                      [&](const std::string& 新的) { 提醒.push_back(新的); });
	auto& 页 = tree.add_scene("objects/组件/接入页面");
	auto 按 = [&](const char* 路径) { 页.find<Button>(路径)->press(); };
	按("排行榜");
	for (int i = 0; i < 2; i++) 按("面板层/云存档面板/内容/上传");
	EXPECT_EQ(提醒, (文本{"TapTap排行榜服务尚未就绪", 再按一次, "云存档服务尚未就绪"}));

	struct 试排行榜 : Node, 排行榜 {
		int 次数 = 0;
		void 打开游玩天数排行榜() override { 次数++; }
	};
	auto& 榜 = tree.root().make_child<试排行榜>("榜");
	按("排行榜");
	EXPECT_EQ(榜.次数, 1);
}
