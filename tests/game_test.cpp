/*
 * Exercises the game's central node through a simulated tree with its own files, clock and device.
 * Most cases call start(), connect listeners that append to a list, then act, advance time and
 * compare the list, so the order of signals is checked along with their values. Enemies that queue
 * rewards pay them when a frame runs and report their defeat back to the game. The last part
 * drives the developer switch, which hands out items and unlocks difficulties once the nodes it
 * needs are in the tree.
 */
#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/save_system/save_manager.h"
#include "code/事件系统/encounter_event_resource.h"
#include "code/事件系统/事件进程.h"
#include "code/平台服务/平台凭据.h"
#include "code/核心/game.h"
#include "code/核心/调试开关.h"
#include "code/物品/item_resource.h"
#include "code/物品/main_weapon_resource.h"
#include "engine/system/device.h"
#include "engine/system/json.h"
#include "engine/tree/canvas_node.h"
#include "tests/kit.h"
#include "tests/partners.h"
#include <numeric>

namespace {
using 文本 = std::vector<std::string>;

class GameTest : public testing::Test {
protected:
	TestTree tree;
	Game* game = nullptr;
	文本 消息;

	void start() {
		game = &tree.root().make_child<Game>("Game");
		game->消息提醒.connect(*game, [this](const std::string& 内容) { 消息.push_back(内容); });
	}
	// Gives a default Value if the text can't be parsed, so a broken file shows up as a failed
	// comparison instead of a crash.
	Value 文件内容() { return parse_json(tree.files().read("config.json").bytes).value_or(Value()); }
};

// Replaces Event_system in the tests that need one.
struct 进程节点 : Node, 事件进程 {
	std::vector<Res<EventDifficultyProfileData>> 难度;
	Id 获取当前编排阶段标识() const override { return {}; }
	Res<EncounterEventResource> 获取当前事件资源() const override { return nullptr; }
	bool 当前事件允许永久货币掉落() const override { return true; }
	bool 是否处于敌人已参战的事件() const override { return false; }
	Res<EventDifficultyProfileData> 获取当前难度事件配置() const override { return nullptr; }
	// The span looks into 难度, so a push_back that makes the vector grow invalidates a span taken
	// earlier.
	std::span<const Res<EventDifficultyProfileData>> 获取可用难度事件配置() const override { return 难度; }
};
}

// --- Settings

TEST_F(GameTest, the_first_start_writes_the_default_settings) {
	start();
	tree.step(0.1);
	EXPECT_EQ(文件内容(), Value(Value::Dict{{"schema_version", 1},
	                                        {"music_volume", 0.6},
	                                        {"sfx_volume", 1.0},
	                                        {"auto_speed_enabled", true},
	                                        {"base_speed_enabled", false},
	                                        {"light_crt_enabled", false},
	                                        {"auto_rest_enabled", false},
	                                        {"auto_equip_relic_enabled", true},
	                                        {"vibrate_enabled", true},
	                                        {"rear_mirror_enabled", true}}));
	// The parsed comparison above says nothing about the layout of the text. This line fixes tabs,
	// line breaks and the first key.
	EXPECT_TRUE(tree.files().read("config.json").bytes.starts_with("{\n\t\"auto_equip_relic_enabled\": true,\n"));
}

TEST_F(GameTest, reads_what_is_usable_of_its_settings) {
	struct Case {
		const char* 文件;
		// Names only the fields that differ from the defaults; the others keep the default values
		// of the struct.
		设置配置 结果;
		bool 是否损坏 = false;
	};
	for (
	    auto& 例 : {
	        // A volume of 3 is limited to 1. In the next case the text "loud" leaves its volume at
	        // the default, and the number 0 counts as off.
	        Case{R"({"music_volume": 3})", {.音乐音量 = 1}},
	        Case{
	            R"({"sfx_volume": "loud", "vibrate_enabled": 0, "auto_rest_enabled": null, "light_crt_enabled": true})",
	            {.轻量crt效果启用 = true, .震动开关 = false}},
	        Case{"[1, 2]", {}, true},
	        Case{"{\"music_volume\": 0.", {}, true},
	        Case{"", {}, true},
	    }) {
		LogCapture log;
		tree.files().write("config.json", 例.文件);
		start();
		EXPECT_EQ(game->获取设置配置(), 例.结果) << 例.文件;
		tree.step(0.1);
		// The bool serves as a count: exactly one warning for a damaged file, none for a usable
		// one.
		EXPECT_EQ(log.count(LogLevel::Warning), 例.是否损坏) << 例.文件;
		// A damaged file is kept byte for byte under another name before the defaults replace it.
		// A usable one isn't rewritten, so even the 3 that was read as 1 still stands in the file.
		auto 保留 = tree.files().read(例.是否损坏 ? "config.damaged.json" : "config.json");
		EXPECT_EQ(保留.bytes, 例.文件);
		if (例.是否损坏) EXPECT_EQ(文件内容()["music_volume"], Value(0.6));
		// The next round calls start() again, so the old game must have left the tree by then.
		game->free_now();
	}
}

TEST_F(GameTest, a_dragged_slider_writes_once_a_frame_even_in_a_pause) {
	start();
	tree.step(0.1);
	int 写入 = 0, 变化 = 0;
	// Returning None lets every operation go through; the hook is used only to count the writes.
	tree.files().fault = [&](Files::Operation 操作, std::string_view) {
		写入 += 操作 == Files::Operation::Write;
		return FileError::None;
	};
	game->设置配置变化.connect(*game, [&] { 变化++; });
	// Both values are the ones already set, so neither a signal nor a write may follow.
	game->设置音乐音量(0.6);
	game->设置自动倍速启用(true);
	tree.step(0.1);
	EXPECT_EQ(写入 + 变化, 0);

	tree.pause();
	// Three changes within one frame give three signals but a single write of the last value, and
	// -1 is limited to 0.
	for (double 音量 : {0.5, 0.3, -1.0}) game->设置音乐音量(音量);
	tree.frame(0.01);
	EXPECT_EQ(写入, 1);
	EXPECT_EQ(变化, 3);
	EXPECT_EQ(文件内容()["music_volume"], Value(0.0));

	// While the write fails, the new volume still holds in memory and the file keeps its earlier
	// content.
	FullDisk full(tree);
	game->设置音乐音量(0.9);
	tree.frame(0.01);
	EXPECT_EQ(game->获取设置配置().音乐音量, 0.9);
	EXPECT_EQ(文件内容()["music_volume"], Value(0.0));
}

TEST_F(GameTest, switches_tell_first_their_own_listeners) {
	start();
	文本 信号;
	auto 记下 = [&](const char* 名称) {
		// 信号 is held by reference, but 名称 must be copied, because the parameter is gone when the
		// listener runs.
		return [&信号, 名称](bool 启用) { 信号.push_back(名称 + std::to_string(启用)); };
	};
	game->自动倍速设置变化.connect(*game, 记下("自动倍速"));
	game->基础倍率设置变化.connect(*game, 记下("基础倍率"));
	game->轻量crt效果设置变化.connect(*game, 记下("crt"));
	game->后排视野镜开关变化.connect(*game, 记下("视野镜"));
	game->请求设置倍速.connect(*game, 记下("倍速"));
	game->设置配置变化.connect(*game, [&] { 信号.push_back("配置"); });
	game->设置自动倍速启用(false);
	// Switching on also asks for speed, after both change signals. Switching off in the line
	// before asks for nothing.
	game->设置自动倍速启用(true);
	game->设置基础倍率启用(true);
	game->设置轻量crt效果启用(true);
	game->设置后排视野镜启用(false);
	// Of the next four calls, the first three announce only the general change. The fourth repeats
	// a value and announces nothing, which is why the list ends with four "配置", the first of them
	// from the mirror.
	game->设置自动休整启用(true);
	game->设置自动装备圣遗物启用(false);
	game->设置震动开关(false);
	game->设置震动开关(false);
	EXPECT_EQ(信号, (文本{"自动倍速0", "配置", "自动倍速1", "配置", "倍速1", "基础倍率1", "配置", "crt1", "配置",
	                      "视野镜0", "配置", "配置", "配置", "配置"}));
	EXPECT_EQ(game->获取设置配置(), (设置配置{.基础倍率启用 = true,
	                                          .轻量crt效果启用 = true,
	                                          .自动休整启用 = true,
	                                          .自动装备圣遗物启用 = false,
	                                          .震动开关 = false,
	                                          .启用后排视野镜 = false}));
}

TEST_F(GameTest, a_run_ends_once) {
	start();
	std::vector<结局状态> 结局;
	game->请求进入结局.connect(*game, [&](结局状态 状态) {
		结局.push_back(状态);
		// The request is refused while the accepted one is still being announced, so the game has
		// to note the ending before it sends the signal.
		EXPECT_FALSE(game->尝试请求进入结局(结局状态::死亡));
	});
	EXPECT_TRUE(game->尝试请求进入结局(结局状态::胜利));
	EXPECT_FALSE(game->尝试请求进入结局(结局状态::死亡));
	game->重置结局请求状态();
	EXPECT_TRUE(game->尝试请求进入结局(结局状态::死亡));
	EXPECT_EQ(结局, (std::vector{结局状态::胜利, 结局状态::死亡}));
}

// --- Dead enemies

namespace {
// Carries the number of an enemy through its attack data, so that the listeners can tell in which
// order the deaths arrive.
constexpr Key<int> 编号键{"编号"};

struct 敌人节点 : Node, 可结算死亡收益 {
	std::vector<int>* 已结算 = nullptr;
	double 耗时 = 0;
	void 结算排队死亡收益(const Record& 攻击数据) override {
		已结算->push_back(攻击数据.get(编号键));
		// Moves the clock forward as if the payment had taken this long. The queue then sees its
		// time for the frame used up.
		tree()->clock().advance(耗时);
		// Reports the defeat from within the payment, so a defeat signal comes only once the queue
		// has reached this enemy.
		if (auto game = singleton<Game>(*this)) game->提交敌人被击败(*this, 攻击数据);
	}
	bool 死亡收益已结算() const override { return true; }
};

class DeathRewardTest : public GameTest {
protected:
	std::vector<int> 已结算;
	std::vector<敌人节点*> 敌人;

	DeathRewardTest() { start(); }
	// Numbers start at 0 in each call, while 敌人 and 已结算 go on growing. The tree owns the nodes,
	// and a pointer in 敌人 dangles once its node is freed.
	void 杀死(int 数量, double 耗时 = 0) {
		for (int i = 0; i < 数量; i++) {
			auto& 节点 = tree.root().make_child<敌人节点>("敌人");
			节点.已结算 = &已结算;
			节点.耗时 = 耗时;
			敌人.push_back(&节点);
			Record 攻击数据;
			攻击数据.set(编号键, i);
			EXPECT_TRUE(game->提交敌人死亡收益结算(节点, 攻击数据));
		}
	}
	// Gives 0 if nothing is waiting. The loop has no other end than an empty queue, so a queue
	// that stops paying would hang the test.
	int 几帧后结清() {
		int 帧数 = 0;
		for (; game->是否有待处理死亡收益结算(); 帧数++) tree.frame(0.01);
		return 帧数;
	}
};
}

TEST_F(DeathRewardTest, many_deaths_pay_over_several_frames_in_their_order) {
	杀死(20);
	// At two rewards a frame, 20 deaths need 10 frames.
	EXPECT_EQ(几帧后结清(), 10);
	std::vector<int> 顺序(20);
	std::iota(顺序.begin(), 顺序.end(), 0);
	EXPECT_EQ(已结算, 顺序);

	// A reward that takes long to pay makes the next one wait for another frame. Each frame pays at least 1 reward and
	// at most 2, whatever the setting says.
	杀死(4, 0.001);
	// With 1 ms for each reward, 4 deaths take 4 frames. Without that cost they take 2 even at a
	// setting of 5, and 4 again at a setting of 0.
	EXPECT_EQ(几帧后结清(), 4);
	game->每帧死亡收益最大结算数 = 5;
	杀死(4);
	EXPECT_EQ(几帧后结清(), 2);
	game->每帧死亡收益最大结算数 = 0;
	杀死(4);
	EXPECT_EQ(几帧后结清(), 4);
}

TEST_F(DeathRewardTest, counts_what_it_does) {
	Node 石头;
	// A plain node has no reward to pay, so it isn't queued.
	EXPECT_FALSE(game->提交敌人死亡收益结算(石头, {}));
	杀死(3, 0.002);
	// Enemy 0 is freed while it waits. Its entry stays in the queue and is counted as processed,
	// though nothing is paid for it.
	敌人[0]->free_now();
	// The statistics can't be reset while rewards are pending; the same call succeeds once the
	// queue is empty.
	EXPECT_FALSE(game->重置死亡收益队列调试统计());
	EXPECT_EQ(game->获取死亡收益队列调试统计().pending_count, 3);
	几帧后结清();
	EXPECT_EQ(已结算, (std::vector{1, 2}));
	auto 统计 = game->获取死亡收益队列调试统计();
	EXPECT_EQ(统计.total_processed, 3);
	EXPECT_EQ(统计.max_queue_depth, 3);
	// The entry of the freed enemy takes no time, so enemy 1 is paid in the same frame, which
	// makes 2 entries. Enemy 2 follows in the next frame, and the dearest frame costs the 2 ms of
	// one reward.
	EXPECT_EQ(统计.max_processed_per_frame, 2);
	EXPECT_EQ(统计.max_frame_cost_ms, 2);
	EXPECT_TRUE(game->重置死亡收益队列调试统计());
	EXPECT_EQ(game->获取死亡收益队列调试统计().total_processed, 0);
}

TEST_F(DeathRewardTest, defeats_of_a_frame_come_singly_and_then_together) {
	文本 记录;
	game->敌人被击败.connect(*game, [&](Node&, const Record& 攻击数据) {
		EXPECT_TRUE(game->是否有待处理敌人击败批次());
		记录.push_back(std::to_string(攻击数据.get(编号键)));
	});
	game->敌人被击败批次.connect(*game, [&](std::span<const 击败条目> 批次) {
		std::string 编号 = "批次";
		for (auto& 条目 : 批次) 编号 += std::to_string(条目.攻击数据.get(编号键));
		记录.push_back(编号);
		// Submits a defeat while the batch is being delivered. It is announced singly at once and
		// comes in a second batch within the same frame. That batch has size 1, so the condition
		// ends the chain.
		if (批次.size() == 2) game->提交敌人被击败(*批次[0].敌人, 批次[1].攻击数据);
	});
	杀死(2);
	tree.frame(0.01);
	EXPECT_EQ(记录, (文本{"0", "1", "批次01", "1", "批次1"}));
	EXPECT_FALSE(game->是否有待处理敌人击败批次());
}

// --- Feedback

TEST_F(GameTest, vibrates_by_strength_and_not_too_often) {
	start();
	std::vector<int> 震动;
	tree.device().vibrator = [&](int 毫秒, double) { 震动.push_back(毫秒); };
	struct Case {
		double 强度;
		std::vector<int> 结果;
	};
	// Strength sets both the length and the number of pulses: 1 gives three of 88 ms, 0.5 two of
	// 53 and 0.35 one of 42. Above 1 nothing grows, and a tiny strength or NaN gives none.
	for (auto& 例 : {Case{1, {88, 88, 88}}, Case{3, {88, 88, 88}}, Case{0.5, {53, 53}}, Case{0.35, {42}},
	                 Case{0.005, {}}, Case{std::nan(""), {}}}) {
		// Keeps the cases apart in time, so that the limit on frequent vibrations doesn't swallow
		// the next one.
		tree.step(0.2);
		震动.clear();
		game->触发手机震动(例.强度);
		tree.pause(); // a pause doesn't make the vibration longer
		tree.step(0.2);
		tree.pause(false);
		EXPECT_EQ(震动, 例.结果) << 例.强度;
	}
	震动.clear();
	game->触发裂地斩震动();
	tree.clock().advance(0.02);
	game->触发裂地斩震动();
	tree.clock().advance(0.02);
	game->触发裂地斩震动();
	// Calls at 0, 20 and 40 ms give two vibrations in all. After another second the interval no
	// longer matters, so only the switch can hold back the last call.
	EXPECT_EQ(震动.size(), 2u);
	tree.clock().advance(1);
	game->设置震动开关(false);
	game->触发裂地斩震动();
	EXPECT_EQ(震动.size(), 2u);
}

TEST_F(GameTest, the_third_kill_within_a_second_shakes) {
	start();
	std::vector<double> 震动;
	game->相机震动.connect(*game, [&](double 强度) { 震动.push_back(强度); });
	// Waits for each interval before the kill that belongs to it and returns how many shakes this
	// series caused. The time runs on between the series.
	auto 杀 = [&](std::initializer_list<double> 间隔) {
		震动.clear();
		for (double 秒 : 间隔) {
			tree.step(秒);
			game->敌人死亡(*game, {});
		}
		return 震动.size();
	};
	// The kills fall at 0, 0.3, 0.6 and 0.8 s. The third one shakes, and the fourth doesn't shake
	// again.
	EXPECT_EQ(杀({0, 0.3, 0.3, 0.2}), 1u);
	EXPECT_EQ(震动[0], 1.2);
	// The second is counted from the first kill of a group and doesn't slide. These kills fall at
	// 1.8, 2.3, 2.9 and 3.0 s; the one at 2.9 is too late for the first group and begins a new
	// one, whose third kill comes at 3.1 s below.
	EXPECT_EQ(杀({1, 0.5, 0.6, 0.1}), 0u);
	EXPECT_EQ(杀({0.1}), 1u);
}

TEST_F(GameTest, asks_for_speed_between_fights) {
	start();
	auto& 进程 = tree.root().make_child<进程节点>("Event_system");
	std::vector<bool> 请求;
	game->请求设置倍速.connect(*game, [&](bool 启用) { 请求.push_back(启用); });
	tree.step(0.1);
	EXPECT_EQ(std::exchange(请求, {}), std::vector{true});
	EncounterEventResource 战斗, 商店;
	商店.事件类型 = EventType::SHOP;
	进程.事件开始(战斗);
	进程.敌人交战开始(战斗);
	进程.事件完成(战斗);
	进程.事件开始(商店);
	game->同步自动倍速请求();
	game->设置自动倍速启用(false);
	进程.事件完成(商店);
	// The fight asks for speed when it starts, gives it up when the enemies engage and asks again
	// when it is completed. The shop gives it up, and the synchronisation repeats that. With the
	// switch off, completing the shop asks for nothing.
	EXPECT_EQ(std::exchange(请求, {}), (std::vector{true, false, true, false, false}));
	game->设置自动倍速启用(true);
	EXPECT_EQ(请求, std::vector{true});
}

TEST_F(GameTest, passes_on_greetings_and_the_link_for_reviews) {
	start();
	文本 寒暄, 链接;
	game->请求播放寒暄文本.connect(*game, [&](const std::string& 内容) { 寒暄.push_back(内容); });
	// The comma expression records the address first and then reports success for the first call
	// only.
	tree.device().link_opener = [&](const std::string& 地址) { return 链接.push_back(地址), 链接.size() < 2; };
	game->播放寒暄文本("  ");
	game->播放寒暄文本(" 你好 ");
	EXPECT_EQ(寒暄, 文本{"你好"});
	game->TapTap评价直链 = "  ";
	// A link of blanks fails before the device is asked, so 链接 later holds just the two real
	// attempts.
	EXPECT_FALSE(game->打开TapTap评价());
	game->TapTap评价直链 = " https://example.org/app ";
	EXPECT_TRUE(game->打开TapTap评价());
	EXPECT_FALSE(game->打开TapTap评价());
	EXPECT_EQ(链接, (文本{"https://example.org/app", "https://example.org/app"}));
}

TEST_F(GameTest, keys_of_services_come_from_a_local_file_or_the_environment) {
	EXPECT_EQ(平台凭据::读取(tree.files()).UMENG_APPKEY, "");
	tree.files().write("platform.json", R"({"UMENG_APPKEY": " a ", "ADUP_APP_ID": "b", "ADUP_APP_KEY": 5})");
	// The environment takes precedence over the file, so "c" replaces "b".
	setenv("ADUP_APP_ID", "c", 1);
	auto 凭据 = 平台凭据::读取(tree.files());
	// The environment belongs to the whole process, so a variable left behind would reach the
	// tests that run later.
	unsetenv("ADUP_APP_ID");
	EXPECT_EQ(凭据.UMENG_APPKEY, "a");
	EXPECT_EQ(凭据.ADUP_APP_ID, "c");
	EXPECT_EQ(凭据.ADUP_APP_KEY, "");
}

// --- For developers

class 测试主菜单 : public Node, public 不发调试物品 {
	FIELDS(测试主菜单, Node)
};
DEFINE_FIELDS(测试主菜单)

namespace {
// Records the equipment that a hero was given.
struct 装备节点 : Node, 安静装备 {
	文本 物品;
	操作结果 设置装备资源(Id 槽位名, const Res<物品定义>& 新装备) override {
		// Refusing the main weapon forces the sword into the backpack, while the helmet can be
		// worn.
		if (槽位名 == "主武器") return 失败("main_weapon_category_not_allowed");
		物品.push_back(新装备->title);
		return {};
	}
};

template <class T> Res<物品定义> 物品(const char* 名称) {
	auto 物品 = make_resource<T>();
	物品.edit().title = 名称;
	return 物品;
}

class DebugTest : public GameTest {
protected:
	调试开关* 开关 = nullptr;
	Res<物品定义> 头盔 = 物品<HelmetResource>("头盔"), 药水 = 物品<ItemResource>("药水"),
	              剑 = 物品<MainWeaponResource>("剑");

	DebugTest() {
		start();
		// As a child of the game, the switch is freed together with it, and 开关 then dangles.
		开关 = &game->make_child<调试开关>("调试开关");
	}
	装备节点& 加入英雄() {
		// The hero gets his group and his equipment before he enters the tree, so whoever notices
		// him there finds him complete.
		auto 英雄 = std::make_unique<Node2D>();
		英雄->join_group("主角色");
		auto& 装备 = 英雄->make_child<装备节点>("Equip_node");
		tree.root().add(std::move(英雄));
		return 装备;
	}
	文本 取出消息() { return std::exchange(消息, {}); }
};
}

TEST_F(DebugTest, every_scene_gives_the_items_once) {
	开关->调试获得物品 = 头盔;
	// The list holds an empty entry and the helmet a second time. The empty one is skipped and the
	// helmet is given once.
	开关->调试获得物品列表 = {药水, nullptr, 头盔, 剑};
	tree.change_scene("试验/画面/形状");
	tree.step(0.1);
	auto& 装备 = 加入英雄();
	tree.step(0.1);
	EXPECT_EQ(装备.物品, 文本());
	game->设置调试模式(true);
	tree.step(0.1);
	EXPECT_EQ(装备.物品, 文本{"头盔"});
	EXPECT_EQ(取出消息(), 文本{"调试装备：头盔"});

	// The other items wait until there is a backpack, and room in it.
	auto& 包 = tree.root().make_child<背包>("背包");
	装满(包);
	tree.step(0.1);
	EXPECT_EQ(取出消息(), 文本());
	腾空(包);
	// The arrival of a node gives the switch an occasion to try again after the backpack has room.
	// The same step further down shows that items already given don't come twice.
	tree.root().make_child<Node>("新来的");
	tree.step(0.1);
	EXPECT_EQ(包.获取全部背包物品列表(), (std::vector{药水, 剑}));
	EXPECT_EQ(取出消息(), (文本{"调试获得：药水", "调试获得：剑"}));
	tree.root().make_child<Node>("新来的");
	tree.step(0.1);
	EXPECT_EQ(包.获取物品总数量(*药水), 1);

	// A new scene starts the handing out afresh. The hero and the backpack hang on the root and
	// outlive the change, so their counts go up to 2.
	tree.change_scene("试验/画面/形状");
	tree.step(0.1);
	EXPECT_EQ(装备.物品, (文本{"头盔", "头盔"}));
	EXPECT_EQ(包.获取物品总数量(*药水), 2);
}

TEST_F(DebugTest, gives_an_item_on_request) {
	auto 获得 = [&](const Res<物品定义>& 物品, bool 显示消息 = true) {
		return 开关->调试获得指定物品(物品, 显示消息).reason;
	};
	EXPECT_EQ(获得(药水, false), Id("debug_disabled"));
	EXPECT_EQ(取出消息(), 文本());
	EXPECT_EQ(获得(药水), Id("debug_disabled"));
	// Turns off the automatic gifts, so that only the requests below can hand out anything.
	开关->调试自动获得物品 = false;
	game->设置调试模式(true);
	// Without an item, the request falls back on 调试获得物品, which is still unset here. Further down
	// it is set, and the same call yields the potion.
	EXPECT_EQ(获得(nullptr), Id("empty_item"));
	EXPECT_EQ(获得(药水), Id("inventory_not_found"));
	EXPECT_EQ(取出消息(), (文本{"调试模式未开启，不能直接获得物品", "请先在 Game 的调试获得物品里指定资源",
	                            "未找到背包面板，无法加入调试物品"}));
	auto& 包 = tree.root().make_child<背包>("背包");
	装满(包);
	EXPECT_EQ(获得(药水), Id("inventory_full"));
	腾空(包);
	开关->调试获得物品 = 药水;
	获得(nullptr);
	auto& 装备 = 加入英雄();
	EXPECT_EQ(获得(头盔), Id("equip_helmet"));
	EXPECT_EQ(获得(头盔), Id("equip_helmet"));
	EXPECT_EQ(装备.物品.size(), 2u);
	EXPECT_EQ(取出消息(), (文本{"背包已满，无法加入调试物品", "调试获得：药水", "调试装备：头盔", "调试装备：头盔"}));
}

TEST_F(DebugTest, the_menu_gives_no_items) {
	开关->调试获得物品 = 药水;
	tree.change_to<测试主菜单>();
	game->设置调试模式(true);
	auto& 包 = tree.root().make_child<背包>("背包");
	tree.step(0.1);
	EXPECT_EQ(开关->调试获得指定物品().reason, Id("debug_equip_disabled_in_scene"));
	EXPECT_TRUE(包.获取全部背包物品列表().empty());
	// Leaving the menu delivers the withheld item during the change itself, without a further
	// step.
	tree.change_to<Node>();
	EXPECT_EQ(包.获取全部背包物品列表(), std::vector{药水});
}

TEST_F(DebugTest, unlocks_all_difficulties_once) {
	LogCapture log;
	auto 解锁 = [&] {
		set_field(*开关, "调试解锁全部地图关卡", true);
		tree.step(0.1);
		// The field works like a push button: it returns to false after each attempt, whether that
		// succeeded or not.
		EXPECT_FALSE(开关->调试解锁全部地图关卡);
	};
	解锁();
	auto& 存档 = tree.root().make_child<SaveManager>("SaveManager");
	解锁();
	auto& 进程 = tree.root().make_child<进程节点>("Event_system");
	解锁();
	// Blanks around an identifier are cut off, and the repeated and the empty one don't count,
	// which leaves 3 difficulties. One of them is marked beforehand, so 2 are new.
	for (auto 标识 : {"普通", " 困难 ", "普通", "", "地狱"}) {
		auto 难度 = make_resource<EventDifficultyProfileData>();
		难度.edit().难度标识 = Id(std::string(标识));
		进程.难度.push_back(难度);
	}
	存档.标记事件难度已通关("普通");
	解锁();
	EXPECT_TRUE(存档.是否已通关事件难度("困难") && 存档.是否已通关事件难度("地狱"));
	文本 日志;
	for (auto& 行 : log.lines()) 日志.push_back(行.text);
	EXPECT_EQ(日志,
	          (文本{"调试解锁全部地图关卡失败：找不到 SaveManager", "调试解锁全部地图关卡失败：找不到 Event_system",
	                "调试解锁全部地图关卡失败：没有已注册的难度配置",
	                "调试解锁全部地图关卡：共3个难度，本次新标记2个，主菜单已开放最高等级关卡"}));
}

TEST_F(DebugTest, starts_in_the_test_screen) {
	game->free_now();
	auto 新开关 = std::make_unique<调试开关>();
	新开关->启动直接进入测试场景 = true;
	auto 新游戏 = std::make_unique<Game>();
	// The switch is in place before the game enters the tree, so its setting is already there when
	// the game starts.
	新游戏->add(std::move(新开关));
	LogCapture log;
	tree.root().add(std::move(新游戏));
	// The program requests its own first scene before `Game` can open the test scene.
	tree.change_scene("试验/画面/形状");
	tree.step(0.1);
	// The test screen may be absent from the resources. Then a warning is due and the requested
	// scene stays; otherwise the test screen wins over that request.
	bool 存在 = tree.resources().exists("objects/screen/test_screen");
	EXPECT_EQ(log.has(LogLevel::Warning, "[Game] 测试场景不存在，跳过启动直进：objects/screen/test_screen"), !存在);
	ASSERT_TRUE(tree.current_scene());
	EXPECT_EQ(tree.current_scene()->scene_path(), 存在 ? Id("objects/screen/test_screen") : Id("试验/画面/形状"));
}
