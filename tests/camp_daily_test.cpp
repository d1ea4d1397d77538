#include "engine/ui/label.h"
#include "objects/组件/营地/货币价格.h"
#include "objects/组件/通用/开合面板.h"
#include "objects/组件/通用/面板开关.h"
#include "tests/camp.h"
#include "tests/panels.h"

namespace {
// What the camp has for the player every day: gifts in the shop, tasks, and the trade cart.

constexpr std::int64_t 小时 = 3600, 午夜 = 1'750'032'000; // in June 2025

// --- Gifts

class CampGifts : public Camp {
protected:
	static constexpr double 开箱 = 2, 关箱 = 0.5; // seconds

	void SetUp() override {
		Camp::SetUp();
		翻到(菜单页::商店);
		点(找("页面/商店/大类/补给"), 0.5);
	}
	Control& 格(std::string_view 名) { return 找("页面/商店/补给货架/内容/" + std::string(名)); }
	Button& 按钮(std::string_view 名) { return *格(名).find<Button>("获得"); }
	std::string 次数(std::string_view 名) { return 格(名).find<Label>("商品/限")->text(); }
	Control& 箱() { return 找("每日宝箱奖励面板"); }
	Button& 收下() { return *箱().find<Button>("中心点/获得"); }
	试广告& 有广告() { return tree.root().make_child<试广告>("广告", 0); }
};

TEST_F(CampGifts, are_given_up_to_the_days_limits) {
	点(按钮("铜币"));
	EXPECT_EQ(按钮("铜币").text(), "已领取");
	点(按钮("铜币"));
	EXPECT_EQ(取提醒(), 文本{"获得40个渡鸦铜币"});
	for (auto 名 : {"宝石", "券广"}) 点(按钮(名));
	EXPECT_EQ(取提醒(), 文本(2, "广告暂时不可用"));

	auto& 广告 = 有广告();
	for (int i = 0; i < 5; i++) {
		EXPECT_EQ(次数("宝石"), "* 每日最多5次（" + std::to_string(i) + "/5）");
		点(按钮("宝石"));
		EXPECT_TRUE(按钮("宝石").disabled());
		广告.失败();
		EXPECT_FALSE(按钮("宝石").disabled());
		点(按钮("宝石"));
		广告.奖励();
	}
	EXPECT_EQ(取提醒(), 文本(5, "获得1个奇迹宝石"));
	EXPECT_EQ(按钮("宝石").text(), "已领取");
	EXPECT_TRUE(按钮("宝石").disabled());
	EXPECT_EQ(玩家->获取奇迹晶石数量(), 5);
	EXPECT_EQ(玩家->获取渡鸦铜币数量(), 40);
}

TEST_F(CampGifts, sell_tickets_for_copper_and_for_advertisements) {
	auto& 价格 = *格("券铜").first<货币价格>();
	点(按钮("券铜"));
	EXPECT_EQ(取提醒(), 文本{"渡鸦铜币不足"});
	EXPECT_EQ(价格.数量标签->color(), 价格.付不起颜色);
	玩家->发放渡鸦铜币(40);
	EXPECT_NE(价格.数量标签->color(), 价格.付不起颜色);
	{
		FullDisk 磁盘(tree);
		点(按钮("券铜"));
		EXPECT_EQ(取提醒(), 文本{"购买失败：长期档案写入失败，未发放刷新券"});
	}
	tree.step(1);
	tree.hasty = true;
	for (int i = 0; i < 2; i++) 点(按钮("券铜"));
	tree.hasty = false;
	EXPECT_EQ(取提醒(), 文本(1, "获得1张商店刷新券"));
	for (int i = 0; i < 2; i++) 点(按钮("券铜"));
	EXPECT_EQ(取提醒(), 文本(1, "获得1张商店刷新券"));
	EXPECT_EQ(按钮("券铜").text(), "已领取");
	EXPECT_FALSE(价格.visible_in_tree());
	EXPECT_EQ(玩家->获取渡鸦铜币数量(), 10);

	EXPECT_EQ(次数("券广"), "* 每日最多2次（0/2）");
	auto& 广告 = 有广告();
	点(按钮("券广"));
	广告.奖励();
	EXPECT_EQ(次数("券广"), "* 每日最多2次（1/2）");
	EXPECT_EQ(玩家->获取商店刷新券数量(), 3);
	EXPECT_EQ(玩家->获取渡鸦铜币数量(), 10);
}

TEST_F(CampGifts, a_chest_is_paid_before_it_opens_and_the_next_waits_until_it_has_gone) {
	点(按钮("宝箱"));
	auto 铜币 = 玩家->获取渡鸦铜币数量();
	EXPECT_GE(铜币, 10);
	EXPECT_EQ(取提醒(), 文本()) << "what lies in it is still a secret";
	tree.step(开箱);
	EXPECT_TRUE(箱().visible());
	EXPECT_EQ(tree.heard("SFX_UI_CHEST_GOLD_OPEN"), 1);
	auto 内容 = 箱().find<Label>("中心点/奖励/描述")->text();
	点(收下());
	EXPECT_EQ(取提醒().at(0).substr(0, 20), 内容.substr(0, 20));

	auto& 广告 = 有广告();
	EXPECT_EQ(次数("宝箱"), "* 每日最多3次（1/3）");
	EXPECT_TRUE(按钮("宝箱").disabled()) << "the other still closes";
	收下().press();
	EXPECT_EQ(玩家->获取渡鸦铜币数量(), 铜币);
	tree.step(关箱);
	EXPECT_FALSE(箱().visible());

	// If the copper can't be saved, the chest doesn't open, and the video doesn't count.
	点(按钮("宝箱"));
	{
		FullDisk 磁盘(tree);
		EXPECT_FALSE(广告.奖励());
		EXPECT_EQ(取提醒(), 文本{"领取失败：长期档案写入失败，未发放渡鸦铜币"});
	}
	tree.step(开箱);
	EXPECT_FALSE(箱().visible());
	// The player has turned the page while he waited for the video.
	点(按钮("宝箱"));
	翻到(菜单页::战斗);
	EXPECT_TRUE(广告.奖励());
	tree.step(开箱);
	点(收下(), 关箱);
	翻到(菜单页::商店);
	// The player has left the camp while the video was shown.
	点(按钮("宝箱"));
	tree.change_scene("objects/screen/main_screen");
	tree.step(0.1);
	取提醒();
	EXPECT_TRUE(广告.奖励());
	EXPECT_EQ(取提醒().size(), 1) << "what it held";
	tree.step(1);
	翻到(菜单页::商店);
	点(找("页面/商店/大类/补给"), 0.5);
	EXPECT_EQ(按钮("宝箱").text(), "已领取");
	EXPECT_GE(玩家->获取渡鸦铜币数量(), 铜币 + 30);
}

TEST_F(CampGifts, begin_anew_at_midnight_with_the_shop_open) {
	tree.clock().replace(午夜 - 10);
	auto& 广告 = 有广告();
	点(按钮("铜币"));
	点(按钮("宝箱"), 开箱);
	点(收下(), 关箱);
	点(按钮("宝箱"));
	tree.clock().replace(午夜);
	auto 之前 = 玩家->获取渡鸦铜币数量();
	广告.奖励(); // this video was started before midnight, but it counts for the new day
	EXPECT_GE(玩家->获取渡鸦铜币数量(), 之前 + 15);
	tree.step(开箱);
	点(收下(), 关箱);
	EXPECT_EQ(次数("宝箱"), "* 每日最多3次（1/3）");
	EXPECT_EQ(按钮("铜币").text(), "获得");
	点(按钮("铜币"));

	// The player sets the clock back to yesterday evening. From there it runs on.
	之前 = 玩家->获取渡鸦铜币数量();
	tree.clock().replace(午夜 - 小时);
	for (int i = 0; i < 2; i++) {
		tree.step(1);
		点(按钮("铜币"));
		EXPECT_EQ(次数("宝箱"), "* 每日最多3次（1/3）");
		tree.clock().advance(2 * 小时);
	}
	EXPECT_EQ(玩家->获取渡鸦铜币数量(), 之前);
	tree.clock().advance(24 * 小时);
	tree.step(1);
	点(按钮("铜币"));
	EXPECT_EQ(玩家->获取渡鸦铜币数量(), 之前 + 40);
}

// --- Tasks

class CampTasks : public Camp {
protected:
	面板开关& 开关() { return 找<面板开关>("右上角/每日任务节点"); }
	开合面板& 界面() { return 找<开合面板>("每日任务界面"); }
	Control& 红点() { return *开关().find<Control>("Button/关/红点"); }
	Button& 领取(std::string_view 任务) { return *界面().find<Button>("面板/" + std::string(任务) + "/领取"); }
	std::string 进度(std::string_view 任务) {
		return 界面().find<Label>("面板/" + std::string(任务) + "/内容/数")->text();
	}
	void 做过(std::array<int, 3> 进度) {
		长期玩家数据改动 改动;
		改动.每日任务 = 每日任务数据::创建(tree.clock().local().date());
		改动.每日任务->进度 = 进度;
		for (int i = 0; i < 进度[1]; i++) 改动.每日任务->Boss键.push_back(std::to_string(i));
		ASSERT_TRUE(singleton<SaveManager>(tree.root())->保存长期玩家数据(改动));
		玩家->发放渡鸦铜币(1); // a gift of copper also makes the game read the stored profile again
	}
};

TEST_F(CampTasks, are_paid_from_their_panel) {
	EXPECT_FALSE(红点().visible());
	做过({1, 2, 1});
	tree.step(1.1);
	EXPECT_TRUE(红点().visible());
	点(开关(), 0.3);
	EXPECT_EQ(进度("首领"), "2/3");
	EXPECT_EQ(领取("首领").text(), "未完成");
	EXPECT_TRUE(领取("首领").disabled());
	{
		FullDisk 磁盘(tree);
		点(领取("通关"));
		EXPECT_EQ(取提醒(), 文本{"领取失败：存档写入失败，奖励仍可领取"});
	}
	for (auto 任务 : {"通关", "通关", "挑战"}) 点(领取(任务));
	EXPECT_EQ(取提醒(), (文本{"每日任务奖励：渡鸦铜币 +30，奇迹宝石 +1", "每日任务奖励：渡鸦铜币 +25"}));
	EXPECT_EQ(领取("通关").text(), "已领取");
	EXPECT_FALSE(红点().visible());
	EXPECT_EQ(玩家->获取渡鸦铜币数量(), 56);

	tree.clock().replace(午夜);
	tree.step(1.1);
	EXPECT_EQ(界面().find<Label>("面板/日")->text(), "2025-06-16 · 每日0点重置");
	EXPECT_EQ(进度("首领") + 领取("通关").text(), "0/3未完成");
}

TEST_F(CampTasks, what_a_full_disk_refused_is_written_later) {
	auto& 存档 = *singleton<SaveManager>(tree.root());
	auto 难度 = tree.resources().load<EventDifficultyProfileData>("objects/event/编排配置/新手难度事件配置");
	ASSERT_TRUE(存档.准备开始新本局(难度.get()));
	存档.确认恢复完成(true);
	{
		FullDisk 磁盘(tree);
		玩家->记录每日任务挑战();
		tree.step(1.1);
		EXPECT_EQ(存档.获取长期玩家数据().每日任务.进度[0], 0);
	}
	tree.step(1.1);
	EXPECT_EQ(存档.获取长期玩家数据().每日任务.进度[0], 1);
}

TEST_F(CampTasks, their_panel_closes_in_every_way) {
	auto 打开 = [&] { return 界面().visible() && 开关().是否已打开面板(); };
	auto& 关闭 = *界面().find<Control>("关闭");
	for (Vec2 处 : {开关().screen_rect().center(), 关闭.screen_rect().center(), Vec2{180, 770}}) {
		点(开关(), 0.4);
		EXPECT_TRUE(打开());
		点(*界面().find<Control>("面板"), 0.4);
		EXPECT_TRUE(打开());
		tree.tap(处);
		tree.step(0.4);
		EXPECT_FALSE(打开() || 界面().visible());
	}
}

// --- The trade cart

class CampCart : public Camp {
protected:
	面板开关& 开关() { return 找<面板开关>("右上角/推车节点"); }
	开合面板& 界面() { return 找<开合面板>("贸易小车界面"); }
	bool 有红点() { return 开关().find<Control>("Button/关/红点")->visible(); }
	Button& 卸货() { return *界面().find<Button>("面板/领取"); }
	std::string 写着(std::string_view 标签) { return 界面().find<Label>("面板/" + std::string(标签))->text(); }
	int 麻袋() {
		int 个数 = 0;
		for (auto 名 : {"袋一", "袋二", "袋三", "袋四"})
			个数 += 界面().find<Control>("面板/景/" + std::string(名))->visible();
		return 个数;
	}
	void 买下() {
		玩家->发放渡鸦铜币(160);
		ASSERT_TRUE(玩家->尝试购买商品(玩家->获取商品("growth_trade_cart")));
	}
	void 过去(double 秒) {
		tree.clock().advance(秒);
		tree.step(1.1);
	}
};

TEST_F(CampCart, pays_what_its_panel_shows) {
	EXPECT_FALSE(开关().visible());
	买下();
	EXPECT_TRUE(开关().visible());
	点(开关(), 0.4);
	EXPECT_TRUE(卸货().disabled());
	EXPECT_EQ(写着("积累"), "已积累 0/4 小时");
	auto 之前 = 写着("倒计时");
	tree.step(1);
	EXPECT_NE(写着("倒计时"), 之前);
	EXPECT_FALSE(有红点());

	过去(2.5 * 小时);
	EXPECT_TRUE(有红点());
	EXPECT_EQ(麻袋(), 2);
	{
		FullDisk 磁盘(tree);
		点(卸货());
		EXPECT_EQ(取提醒(), 文本{"领取失败：长期档案写入失败，成果仍然保留"});
	}
	auto 铜币 = 写着("铜币/行/数"), 晶石 = 写着("晶石/行/数");
	点(卸货());
	EXPECT_EQ(取提醒(), 文本{"贸易小车已送达：渡鸦铜币 " + 铜币 + (晶石 == "+0" ? "" : "，奇迹晶石 " + 晶石)});
	EXPECT_EQ("+" + std::to_string(玩家->获取渡鸦铜币数量()), 铜币);
	EXPECT_EQ(麻袋(), 0);
	EXPECT_EQ(写着("倒计时").substr(0, 24), "距离下次收获 00:29");
}

TEST_F(CampCart, waits_when_it_is_full_and_loses_nothing_by_a_clock_that_is_wrong_for_a_while) {
	买下();
	点(开关(), 0.4);
	过去(5 * 小时);
	EXPECT_EQ(写着("积累"), "已积累 4/4 小时");
	EXPECT_EQ(写着("倒计时"), "已达到4小时上限");
	auto 铜币 = 写着("铜币/行/数");
	过去(-24 * 小时);
	EXPECT_TRUE(卸货().disabled());
	过去(24 * 小时);
	EXPECT_EQ(写着("铜币/行/数"), 铜币);
	点(卸货());
	EXPECT_EQ("+" + std::to_string(玩家->获取渡鸦铜币数量()), 铜币);

	过去(-24 * 小时);
	过去(24 * 小时);
	EXPECT_TRUE(卸货().disabled());
	EXPECT_EQ(写着("积累"), "已积累 0/4 小时");
}

// If the player loads a profile without a cart from the cloud, he loses his cart.
TEST_F(CampCart, goes_with_its_panel_when_the_player_owns_none_any_more) {
	买下();
	点(开关(), 0.4);
	长期玩家数据改动 改动;
	改动.商品等级.emplace();
	ASSERT_TRUE(singleton<SaveManager>(tree.root())->保存长期玩家数据(改动));
	玩家->发放渡鸦铜币(1); // a gift of copper also makes the game read the stored profile again
	tree.step(1.1);
	EXPECT_FALSE(开关().visible() || 界面().visible());
}
}
