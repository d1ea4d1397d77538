#include "code/save_system/save_manager.h"
#include "code/核心/game.h"
#include "engine/system/device.h"
#include "engine/system/json.h"
#include "engine/ui/label.h"
#include "objects/组件/营地/评价提醒界面.h"
#include "tests/camp.h"
#include "tests/keys.h"
#include "tests/partners.h"

// The camp's panels about the app store: one for new versions of the game, one that asks for a rating.

namespace {
using 文本 = std::vector<std::string>;
constexpr const char *记录文件 = "version_update_check.json", *无更新 = R"({"code": "no_update"})";

// The panel alone, on a phone that has version 10.
class Store : public testing::Test {
protected:
	TestTree tree;
	试TapTap桥接& 桥接 = tree.root().make_child<试TapTap桥接>("TapTap");
	开合面板* 面板 = nullptr;
	LogCapture 日志;

	Store() { give_keys(tree); }
	// Whatever else a test does, the keys given in the constructor must not turn up afterwards in
	// the tree or in the log.
	~Store() override { expect_no_key(tree, 日志); }
	// Replaces the panel with a fresh one, as on another visit to the camp. The files stay, so
	// only the record can tell the new panel of an earlier check.
	void 进入() {
		if (面板) 面板->free_now();
		面板 = &tree.add_scene<开合面板>("objects/组件/版本更新界面");
		tree.step(0.2);
	}
	const std::string& 写着(const char* 哪里) { return 面板->find<Label>(std::string("面板/列/") + 哪里)->text(); }
	// A missing or unreadable file gives an empty value, which 已记录 takes as not recorded.
	Value 记录() { return parse_json(tree.files().read(记录文件).bytes).value_or(Value()); }
	bool 已记录() { return 记录() == Value::Dict{{"last_check_date", "2025-06-15"}, {"last_version_code", 10}}; }
	int 查询次数() { return int(桥接.取经过().size()); }
	bool 说过(const char* 文本) { return 日志.has(LogLevel::Info, 文本); }
};
}

TEST_F(Store, is_asked_once_a_day_and_tells_of_a_new_version) {
	struct 情况 {
		int 代码;
		const char *内容, *版本, *说明; // expected texts on the panel; null if the panel stays closed
		bool 失败 = false;
	};
	const char *没有名字 = "游戏已发布新版本，建议尽快更新", *平常说明 = "修复了已知问题，优化了游戏体验。";
	// A name or a text of the wrong type is treated as absent, and so is an empty answer. A 404
	// means that there is no update only if the body is an object with the code no_update;
	// otherwise it is a failure like any other code.
	for (auto& [代码, 内容, 版本, 说明, 失败] : {
	         情况{0, R"({"version_name": " 1.2 ", "whats_new": "[b]多了\n一条龙"})", "游戏已发布新版本 V1.2",
	              "[b]多了\n一条龙"},
	         情况{0, "{}", 没有名字, 平常说明},
	         情况{0, "", 没有名字, 平常说明},
	         情况{0, R"({"version_name": 1.2, "whats_new": ["龙"]})", 没有名字, 平常说明},
	         情况{404, 无更新, nullptr, nullptr},
	         情况{404, R"({"code": 404})", nullptr, nullptr, true},
	         情况{404, R"(["no_update"])", nullptr, nullptr, true},
	         情况{7, R"({"code": "busy", "message": "稍后"})", nullptr, nullptr, true},
	         情况{-1, "not JSON", nullptr, nullptr, true},
	     }) {
		// Without this, the record of the case before would keep the panel from asking.
		tree.files().remove(记录文件);
		进入();
		EXPECT_EQ(桥接.取经过(), 文本{"查询更新"});
		桥接.商店更新结果(代码, 内容);
		// If this answer were accepted, the panel would open even in the cases that have no
		// update.
		桥接.商店更新结果(0, "{}"); // an answer that wasn't requested
		tree.step(0.5);
		EXPECT_EQ(面板->visible(), 版本 != nullptr) << 内容;
		EXPECT_EQ(已记录(), !失败) << 内容;
		if (版本) EXPECT_EQ(写着("版本信息") + 写着("说明栏/卷/更新说明"), std::string(版本) + 说明);
		tree.step(3);
		// A failed check has been repeated once within these 3 s, a successful one hasn't. The
		// bool stands for 1 or 0 queries.
		EXPECT_EQ(查询次数(), 失败) << 内容;
		进入();
		// A failure leaves no record, so the next visit asks again on the same day.
		EXPECT_EQ(查询次数(), 失败) << 内容;
	}
	EXPECT_TRUE(说过("TapTap商店版本查询失败 code=7 reason=busy message=稍后"));
	EXPECT_TRUE(说过("忽略没有对应请求的商店更新回调 code=0"));
}

TEST_F(Store, is_asked_again_on_another_day_and_after_an_update) {
	struct 情况 {
		const char* 记录;
		int 版本代码;
		bool 询问;
	};
	// Only a record with the same day and the same version keeps the panel silent. One without a
	// version matches a phone whose version is -1, and values of the wrong type count as no
	// record.
	for (auto& [记录, 版本代码, 询问] : {
	         情况{R"({"last_check_date": "2025-06-15", "last_version_code": 10})", 10, false},
	         情况{R"({"last_check_date": "2025-06-15", "last_version_code": 10})", 11, true},
	         情况{R"({"last_check_date": "2025-06-15"})", -1, false},
	         情况{R"({"last_check_date": "2025-06-14", "last_version_code": 10})", 10, true},
	         情况{R"({"last_check_date": 20250615, "last_version_code": "10"})", 10, true},
	         情况{"damaged", 10, true},
	     }) {
		tree.files().write(记录文件, 记录);
		桥接.版本代码 = 版本代码;
		进入();
		EXPECT_EQ(查询次数(), 询问) << 记录;
	}
}

TEST_F(Store, that_never_answers_is_asked_three_times) {
	// Neither speed nor pause may change the waiting times: in both rounds the next query comes
	// between 17.2 and 18.2 s later.
	tree.set_speed(3);
	tree.pause();
	进入();
	EXPECT_EQ(查询次数(), 1);
	for (int i = 0; i < 2; i++) {
		tree.step(17.2);
		EXPECT_EQ(查询次数(), 0);
		tree.step(1);
		EXPECT_EQ(查询次数(), 1);
	}
	// The third query was the last. Its timeout ends the check without a record, so a later visit
	// may try again.
	tree.step(60);
	EXPECT_EQ(查询次数(), 0);
	EXPECT_TRUE(说过("更新检查已停止重试：商店版本查询超时；本次未写入每日检查记录"));
	桥接.商店更新结果(0, "{}"); // this answer comes too late and is ignored
	tree.step(1);
	EXPECT_FALSE(面板->visible() || tree.files().exists(记录文件));
}

TEST_F(Store, is_asked_once_the_platform_is_ready) {
	桥接.已初始化 = false;
	进入();
	tree.step(5);
	EXPECT_EQ(查询次数(), 0);
	// The key inside the message must be masked in the log, where the text is expected with * in
	// its place. Neither this failure nor the next ends the wait for the platform.
	桥接.初始化结果(3, " key1没有网络 ");
	桥接.初始化结果(3, "");
	tree.step(3.2);
	桥接.初始化结果(0, "");
	tree.step(0.1);
	EXPECT_EQ(查询次数(), 1);
	桥接.商店更新结果(404, 无更新);
	tree.step(0.1);
	EXPECT_TRUE(已记录());
	EXPECT_TRUE(说过("SDK初始化失败 code=3 message=*没有网络"));

	// The bridge still counts as not initialised, so the new panel waits from the beginning, and
	// this time it gives up without a single query.
	tree.files().remove(记录文件);
	进入();
	tree.step(60);
	EXPECT_EQ(查询次数(), 0);
	EXPECT_TRUE(说过("更新检查已停止重试：SDK初始化等待超时；本次未写入每日检查记录"));
}

TEST_F(Store, that_cant_be_asked_leaves_it_to_what_the_build_knows) {
	struct 情况 {
		int 最新, 已装;
		bool 告知, 记录;
	};
	// Two ways to fail, one at a time: the platform isn't there, or it refuses the request. In
	// both, the panel compares its own latest version with the installed one. With 0 as the latest
	// or -1 as the installed version nothing can be compared, so nothing is recorded.
	for (bool 试TapTap桥接::*没有 : {&试TapTap桥接::可用, &试TapTap桥接::接受})
		for (auto [最新, 已装, 告知, 记录] : {情况{0, 10, false, false}, 情况{11, -1, false, false},
		                                      情况{10, 10, false, true}, 情况{11, 10, true, true}}) {
			tree.files().remove(记录文件);
			桥接.*没有 = false;
			桥接.版本代码 = 已装;
			if (面板) 面板->free_now();
			// Not done through 进入, because the fields below have to be set before the panel's
			// first step.
			面板 = &tree.add_scene<开合面板>("objects/组件/版本更新界面");
			set_field(*面板, "最新版本代码", 最新);
			set_field(*面板, "新版本名称", "1.1");
			tree.step(5);
			EXPECT_EQ(面板->visible(), 告知) << 最新;
			EXPECT_EQ(已记录(), 记录) << 最新;
			if (告知) EXPECT_EQ(写着("版本信息"), "游戏已发布新版本 V1.1");
			// Restored, so that the next round again has just one cause of failure.
			桥接.*没有 = true;
		}
}

// --- In the camp

namespace {
class CampStore : public Camp {
protected:
	void 回营地() {
		tree.change_scene("objects/screen/main_screen");
		tree.step(1);
	}
	void 通关(int 次数) {
		for (int i = 0; i < 次数; i++) singleton<SaveManager>(tree.root())->记录本局通关();
	}
	// Joins the names of the visible panels next to the mask, so a single name also proves that no
	// second panel is open.
	std::string 打开的面板() {
		std::string 名单;
		for (Node* 一个 : 找("遮罩").parent()->children())
			if (auto 面板 = dynamic_cast<开合面板*>(一个); 面板 && 面板->visible()) 名单 += 面板->name().str();
		return 名单;
	}
	LogCapture 日志;
};
}

TEST_F(CampStore, without_the_platform_nothing_pops_up) {
	tree.step(60);
	EXPECT_EQ(打开的面板(), "");
	EXPECT_EQ(取提醒(), 文本());
	EXPECT_EQ(日志.count(LogLevel::Warning), 0);
}

TEST_F(CampStore, the_player_is_told_of_a_new_version_when_nothing_else_is_open) {
	give_keys(tree);
	auto& 桥接 = tree.root().make_child<试TapTap桥接>("TapTap");
	回营地();
	点(找("右上角/设置节点"), 0.5);
	EXPECT_EQ(打开的面板(), "设置界面");
	// The answer arrives while the settings are open. The panel is held back, and the check isn't
	// recorded before the player has seen the news.
	桥接.商店更新结果(0, R"({"version_name": "2.0"})");
	tree.step(5);
	EXPECT_EQ(打开的面板(), "设置界面");
	EXPECT_FALSE(tree.files().exists(记录文件)) << "he doesn't know yet";
	// The second tap on this button closes the settings, which lets the waiting panel open.
	点(找("右上角/设置节点"), 1);
	EXPECT_EQ(打开的面板(), "版本更新界面");
	EXPECT_TRUE(找("遮罩").visible());

	auto& 更新 = 找("版本更新界面/面板/列/按钮栏/立即更新按钮");
	// Drops the calls made so far, so that the next check sees only the tap.
	桥接.取经过();
	点(更新);
	EXPECT_EQ(桥接.取经过(), 文本{"更新"});
	// 499 is reported as cancelled. A blank message is replaced by a general hint, and brackets in
	// a message are escaped so that they appear as written.
	for (auto [代码, 信息] : {std::pair(0, ""), {499, ""}, {5, " "}, {5, "[b]满了"}}) 桥接.更新结果(代码, 信息);
	桥接.接受 = false;
	点(更新);
	桥接.可用 = false;
	点(更新);
	EXPECT_EQ(取提醒(),
	          (文本{"正在唤起TapTap更新…", "已取消更新", "唤起更新失败：请稍后重试",
	                "唤起更新失败：" + as_markup("[b]满了"), "唤起更新失败，请稍后重试", "当前设备不支持TapTap更新"}));
	点(找("版本更新界面/面板/列/按钮栏/下次再说按钮"), 0.5);
	EXPECT_EQ(打开的面板(), "");
	EXPECT_FALSE(找("遮罩").visible());
	回营地();
	EXPECT_EQ(打开的面板(), "");
}

TEST_F(CampStore, after_the_third_victory_the_player_is_asked_for_a_rating_once) {
	通关(2);
	回营地();
	EXPECT_EQ(打开的面板(), "");
	通关(1);
	// The third victory alone opens nothing; the camp has to be entered anew.
	EXPECT_EQ(打开的面板(), "");
	回营地();
	EXPECT_EQ(打开的面板(), "") << "there is nowhere to rate it";
	singleton<Game>(tree.root())->TapTap评价直链 = "https://example.com/评价";
	回营地();
	EXPECT_EQ(打开的面板(), "评价提醒界面");

	auto& 去评价 = 找("评价提醒界面/面板/列/按钮栏/去评价按钮");
	// If the link can't be opened, the panel stays, so the player can try again. Only success
	// closes it.
	tree.device().link_opener = [](const std::string&) { return false; };
	点(去评价, 0.5);
	EXPECT_EQ(取提醒(), 文本{"TapTap评价链接暂未配置，敬请期待"});
	EXPECT_EQ(打开的面板(), "评价提醒界面");
	std::string 链接;
	tree.device().link_opener = [&](const std::string& 新的) {
		链接 = 新的;
		return true;
	};
	点(去评价, 0.5);
	EXPECT_EQ(链接, "https://example.com/评价");
	EXPECT_EQ(打开的面板(), "");

	通关(5);
	回营地();
	EXPECT_EQ(打开的面板(), "");
}

TEST_F(CampStore, a_rating_waits_for_a_visit_without_other_panels) {
	singleton<Game>(tree.root())->TapTap评价直链 = "https://example.com/评价";
	通关(3);
	give_keys(tree);
	auto& 桥接 = tree.root().make_child<试TapTap桥接>("TapTap");
	tree.change_scene("objects/screen/main_screen");
	// Shorter than the full second in 回营地, by the end of which the request for a rating could
	// already be open.
	tree.step(0.2);
	桥接.商店更新结果(0, "{}");
	tree.step(1);
	EXPECT_EQ(打开的面板(), "版本更新界面");
	tree.tap({20, 760}); // a tap outside the panel
	// Closing the update panel doesn't bring up the rating in the same visit, however long the
	// player stays.
	tree.step(2);
	EXPECT_EQ(打开的面板(), "");
	回营地();
	EXPECT_EQ(打开的面板(), "评价提醒界面");
	// Putting it off counts as having been asked: the next visit stays quiet.
	点(找("评价提醒界面/面板/列/按钮栏/以后再说按钮"), 0.5);
	EXPECT_EQ(打开的面板(), "");
	回营地();
	EXPECT_EQ(打开的面板(), "");
}
