/*
 * Tests the events that a party meets on its way: chests, stations, choice events and monster
 * bounties. The fixture starts an event in Event_system, lets the tree run, and then looks at the
 * recorded panel calls, the count of completed events, the warnings and whether the hero walks.
 * The fakes for panel, rewards and station take the place of the game's own, so a test decides
 * itself when a panel refuses, when rewards are dealt with and when a station ends.
 */
#include "code/audio/sound_manager.h"
#include "code/事件系统/core_altar_event_resource.h"
#include "code/事件系统/encounter_spawn_entry.h"
#include "code/事件系统/event_system.h"
#include "code/事件系统/general_choice_event_resource.h"
#include "code/事件系统/magic_forge_event_resource.h"
#include "code/事件系统/rest_station_event_resource.h"
#include "code/事件系统/shop_event_resource.h"
#include "code/事件系统/treasure_chest_event_resource.h"
#include "code/物品/item_resource.h"
#include "code/物品/物品目录.h"
#include "code/站点/chest_reward_data.h"
#include "code/站点/chest_reward_profile_data.h"
#include "code/站点/monster_bounty_event_data.h"
#include "code/站点/station_runtime_root.h"
#include "code/站点/事件界面宿主.h"
#include "code/站点/宝箱奖励控制器.h"
#include "code/站点/站点控制器.h"
#include "code/站点/站点根节点.h"
#include "engine/draw/camera.h"
#include "engine/draw/sprite.h"
#include "engine/time/routines.h"
#include "engine/ui/label.h"
#include "tests/fighters.h"
#include "tests/partners.h"

namespace {
// Records which panel was opened. The test itself closes the panel.
class 试界面 : public Node, public 事件界面宿主 {
public:
	// If false, each request to open a panel is refused: it returns false and leaves no trace in
	// 经过.
	bool 有界面 = true;
	std::string 经过;
	奖励列表 奖励;
	// Kept so that the test can close the chest through close_callable, as the real panel would.
	宝箱结算上下文 结算;

	bool 播放宝箱开启界面(const 奖励列表& 列表, const 宝箱结算上下文& 上下文) override {
		return 打开宝箱("宝箱", 列表, 上下文);
	}
	bool 播放事件奖励三选一(const 奖励列表& 列表, const 宝箱结算上下文& 上下文) override {
		return 打开宝箱("三选一", 列表, 上下文);
	}
	void 结束宝箱事件暂停() override { 经过 += "续"; }
	void 结束通用事件宝箱暂停() override { 经过 += "通用续"; }
	bool 播放整顿状态界面(Node2D&, 站点控制器&) override { return 记("整顿"); }
	bool 播放商店购买界面(Node2D&, 站点控制器&) override { return 记("商店"); }
	bool 播放魔法治炼界面(Node2D&, 站点控制器&) override { return 记("熔炉"); }
	bool 播放核心选择界面(Node2D&, 站点控制器&) override { return 记("核心"); }
	bool 播放通用事件界面(Node2D&, 站点控制器&) override { return 记("通用"); }
	void 关闭通用事件界面() override { 经过 += "关"; }
	// Empties the record, so each check sees only the calls since the last one.
	std::string 取经过() { return std::exchange(经过, {}); }

private:
	bool 记(const char* 界面) {
		if (有界面) 经过 += 界面;
		return 有界面;
	}
	bool 打开宝箱(const char* 界面, const 奖励列表& 列表, const 宝箱结算上下文& 上下文) {
		奖励 = 列表;
		结算 = 上下文;
		return 记(界面);
	}
};

struct 试奖励控制器 : 宝箱奖励控制器 {
	int 数量 = 0;
	// Stays -1 unless the chest is set up with an event context, which shows whether the seed was
	// handed on.
	std::int64_t 种子 = -1;
	bool 已处理 = false;
	void 配置宝箱(Res<ChestRewardProfileData>, const std::optional<事件运行上下文>& 上下文, bool) override {
		if (上下文) 种子 = 上下文->event_seed;
	}
	std::vector<Res<ChestRewardData>> 获取奖励列表() const override {
		// All entries share one and the same resource. The tests only count them.
		return std::vector<Res<ChestRewardData>>(std::size_t(数量), make_resource<ChestRewardData>());
	}
	std::vector<Res<ChestRewardData>> 重新生成奖励() override { return {}; }
	操作结果 尝试领取奖励(const Res<ChestRewardData>&) override { return {}; }
	操作结果 放弃奖励(const Res<ChestRewardData>&) override { return {}; }
	bool 是否全部处理() const override { return 已处理; }
};
struct 试奖励配置 : ChestRewardProfileData {
	int 数量;
	explicit 试奖励配置(int 数量) : 数量(数量) { 宝箱标识 = "Chest_Silver"; }
	std::unique_ptr<宝箱奖励控制器> 创建控制器() const override {
		auto 控制器 = std::make_unique<试奖励控制器>();
		控制器->数量 = 数量;
		return 控制器;
	}
};

struct 试站点 : 站点根节点, 站点控制器 {
	bool 已结束 = false;
	// The station is its own controller. The cast is needed because this const method must hand
	// out a controller that can be changed.
	站点控制器* 获取控制器() const override { return const_cast<试站点*>(this); }
	void 结束站点() override {
		// However often the station is ended, it reports its completion once.
		if (!std::exchange(已结束, true)) 站点完成();
	}
};
// Turns any kind of station event into one that is valid and makes a 试站点, so no scene has to be
// loaded.
template <class 种类> struct 试站点事件 : 种类 {
	bool 是否有效() const override { return true; }
	std::unique_ptr<站点根节点> 创建站点(Node2D&, const 事件运行上下文&) const override {
		return std::make_unique<试站点>();
	}
};

class Stations : public 战场 {
protected:
	Event_system& 系统 = tree.root().make_child<Event_system>("Event_system");
	试界面& 界面 = tree.root().make_child<试界面>("主视口窗");
	主角色& 战士 = 放上英雄("warrior_1", 0);
	int 完成次数 = 0;

	Stations() {
		// Only events that a test starts itself may run, or the counts of completed events would
		// be wrong.
		系统.自动开始事件序列 = false;
		系统.事件完成.connect(系统, [this] { 完成次数++; });
		tree.change_to<Node2D>();
		tree.step(0.05);
	}

	void 开始(Res<EncounterEventResource> 事件) {
		EXPECT_TRUE(系统.调试启动事件(事件)) << 事件->获取提示文本();
		tree.step(0.1);
	}
	// Returns how many events have been completed since the last call.
	int 取完成次数() { return std::exchange(完成次数, 0); }
	// Asking costs 0.2 s of game time, which also moves the event on. The hero counts as walking
	// if he gets more than 1 unit ahead.
	bool 走着() {
		double x = 战士.position().x;
		tree.step(0.2);
		return 战士.position().x > x + 1;
	}
	template <class T> T* 场上() { return tree.root().first<T>(); }

	Res<TreasureChestEventResource> 造宝箱(Res<ChestRewardProfileData> 奖励配置 = nullptr) {
		auto 事件 = make_resource<TreasureChestEventResource>();
		事件.edit().宝箱场景 = tree.resources().load<PackedScene>("objects/event/物件/宝箱");
		事件.edit().宝箱奖励配置 = 奖励配置;
		return 事件;
	}
	Res<EncounterSpawnEntry> 造敌人() {
		auto 场景 = make_resource<PackedScene>();
		fields_detail::ValueOnly reader;
		// The smallest enemy that will do here: a plain Node2D with a child named Stats.
		场景.edit().read(Value::Dict{{"类", "Node2D"}, {"子", Value::Dict{{"Stats", Value::Dict{{"类", "Stats"}}}}}},
		                 reader);
		auto 条目 = make_resource<EncounterSpawnEntry>();
		条目.edit().敌人场景 = 场景;
		return 条目;
	}
	Res<EncounterEventResource> 造遭遇() {
		auto 事件 = make_resource<EncounterEventResource>();
		事件.edit().敌人生成列表 = {造敌人()};
		return 事件;
	}
	std::vector<double> 敌人位置() {
		std::vector<double> 各位置;
		for (auto 敌人 : tree.group("敌人")) 各位置.push_back(static_cast<Node2D*>(敌人)->world_position().x);
		return 各位置;
	}
	// Removes the enemies without a fight and leaves the event 0.3 s to notice that the field is
	// empty.
	void 清场() {
		for (auto 敌人 : tree.group("敌人")) 敌人->free_later();
		tree.step(0.3);
	}
	std::string 提示() { return 系统.first<Label>()->text(); }
};
}

// --- Chests

TEST_F(Stations, a_chest_waits_ahead_opens_before_the_party_and_goes_later) {
	tree.root().make_child<SoundManager>("SoundManager");
	auto& 镜头 = tree.root().make_child<Camera>("镜头");
	镜头.set_position({150, 0}); // the camera now shows x = −30 to 330
	auto 事件 = 造宝箱();
	事件.edit().生成后节点名 = "木箱";
	事件.edit().宝箱自定义物品列表 = {make_resource<ItemResource>()};
	开始(事件);
	auto& 宝箱 = *static_cast<Node2D*>(tree.root().first("木箱"));
	EXPECT_NEAR(宝箱.world_position().x, 330 - 64, 0.01);
	EXPECT_LT(宝箱.index(), 战士.index()); // the chest is drawn behind the hero
	tree.step(0.3);
	EXPECT_EQ(tree.heard("SFX_UI_CHEST_WOOD_OPEN"), 0);

	镜头.set_position({210, 0}); // now the chest, which opens at two thirds of the screen's width, is near enough
	tree.step(0.1);
	// The camera now shows x = 30 to 390, so two thirds of the width lie at 270, just past the
	// chest at 266. Before, they lay at 210.
	EXPECT_EQ(tree.heard("SFX_UI_CHEST_WOOD_OPEN"), 1);
	EXPECT_EQ(界面.取经过(), "");
	tree.step(0.7);
	EXPECT_TRUE(宝箱.find<Sprite>("开")->visible());
	EXPECT_FALSE(宝箱.find<Sprite>("开/空")->visible());
	EXPECT_EQ(界面.取经过(), "宝箱");
	EXPECT_EQ(界面.奖励.size(), 1u);
	// A chest with a plain item list gets no function to close it. It goes on by itself within the
	// 3 s below.
	EXPECT_TRUE(界面.结算.事件 && !界面.结算.close_callable);
	EXPECT_FALSE(走着());
	tree.step(3);
	EXPECT_EQ(界面.取经过(), "续");
	EXPECT_EQ(取完成次数(), 1);
	EXPECT_TRUE(走着());
	EXPECT_TRUE(宝箱.find<Sprite>("开/空")->visible());

	// The time until the chest is removed runs on during a pause.
	tree.pause();
	tree.step(14);
	EXPECT_TRUE(tree.root().first("木箱"));
	tree.step(1.5);
	EXPECT_FALSE(tree.root().first("木箱"));
}

TEST_F(Stations, what_was_drawn_for_a_chest_must_be_taken_or_thrown_away) {
	// The flag sets two things: which of the two panels opens, and whether the controller says
	// that all rewards are dealt with.
	for (bool 处理 : {true, false}) {
		LogCapture log;
		auto 事件 = 造宝箱(make_resource<试奖励配置>(3));
		事件.edit().宝箱奖励三选一 = 处理;
		开始(事件);
		tree.step(1);
		EXPECT_EQ(界面.取经过(), 处理 ? "三选一" : "宝箱");
		EXPECT_EQ(界面.奖励.size(), 3u);
		EXPECT_EQ(界面.结算.source, Id("tiered_chest"));
		auto 控制器 = static_cast<试奖励控制器*>(界面.结算.chest_controller.get());
		EXPECT_EQ(控制器->种子, 系统.获取当前事件运行上下文()->event_seed);
		EXPECT_FALSE(走着());
		tree.pause();
		控制器->已处理 = 处理;
		界面.结算.close_callable();
		tree.step(0.1);
		tree.pause(false);
		// The panel's copy of the context does not keep the controller alive. The pointer taken
		// above is dead from here on.
		EXPECT_FALSE(界面.结算.chest_controller);
		EXPECT_TRUE(走着());
		EXPECT_EQ(取完成次数(), 1); // the event ends even if rewards are left, but then with a warning
		EXPECT_EQ(log.count(LogLevel::Warning), !处理);
		EXPECT_EQ(界面.取经过(), 处理 ? "" : "续");
	}
}

TEST_F(Stations, a_chest_without_rewards_or_panel_only_opens) {
	LogCapture log;
	开始(造宝箱(make_resource<试奖励配置>(0)));
	tree.step(1);
	EXPECT_TRUE(log.has(LogLevel::Warning, "宝箱奖励配置没有生成有效奖励：宝箱事件"));
	界面.有界面 = false;
	开始(造宝箱(make_resource<试奖励配置>(1)));
	tree.step(1);
	EXPECT_TRUE(log.has(LogLevel::Warning, "配置宝箱找不到主视口窗宝箱界面"));
	EXPECT_EQ(取完成次数(), 2);
	EXPECT_EQ(log.count(LogLevel::Warning), 2);
	EXPECT_FALSE(场上<宝箱奖励控制器>());
	EXPECT_TRUE(走着());

	界面.有界面 = true;
	开始(造宝箱(make_resource<试奖励配置>(1)));
	tree.step(1);
	EXPECT_TRUE(场上<宝箱奖励控制器>()); // the test ends while this chest is still open
}

// --- Stations

TEST_F(Stations, each_kind_opens_its_panel_and_ends_with_its_controller) {
	struct 一种 {
		Res<EncounterEventResource> 事件;
		// What two requests in a row must record. The first three kinds ignore the second request,
		// while the last two open their panel again.
		const char* 打开两次;
	};
	for (auto& 例 : {
	         一种{make_resource<试站点事件<RestStationEventResource>>(), "整顿"},
	         一种{make_resource<试站点事件<ShopEventResource>>(), "商店"},
	         一种{make_resource<试站点事件<MagicForgeEventResource>>(), "熔炉"},
	         一种{make_resource<试站点事件<CoreAltarEventResource>>(), "核心核心"},
	         一种{make_resource<试站点事件<GeneralChoiceEventResource>>(), "通用通用"},
	     }) {
		SCOPED_TRACE(例.打开两次);
		开始(例.事件);
		auto 站点 = 场上<试站点>();
		ASSERT_TRUE(站点);
		EXPECT_NEAR(站点->position().x - 战士.position().x, 200, 20);
		站点->请求打开界面(战士);
		站点->请求打开界面(战士);
		EXPECT_EQ(界面.取经过(), 例.打开两次);
		tree.step(1);
		EXPECT_EQ(取完成次数(), 0);
		站点->结束站点();
		tree.step(0.1);
		EXPECT_EQ(取完成次数(), 1);
		// The station must go, or 场上 would find this one instead of the next.
		站点->free_now();

		// If the panel refuses, nobody could ever end the station, so the event must complete by
		// itself.
		界面.有界面 = false;
		开始(例.事件);
		场上<试站点>()->请求打开界面(战士);
		tree.step(0.1);
		EXPECT_EQ(取完成次数(), 1);
		场上<试站点>()->free_now();
		界面.有界面 = true;
	}
	// A station whose scene cannot be made.
	struct 无站点 : RestStationEventResource {
		bool 是否有效() const override { return true; }
	};
	开始(make_resource<无站点>());
	EXPECT_EQ(取完成次数(), 1);
}

// A shop may be passed by without a word, but a lost core altar leaves a warning. Both events
// complete, so the run goes on.
TEST_F(Stations, a_lost_station_does_not_stop_the_run) {
	LogCapture log;
	开始(make_resource<试站点事件<ShopEventResource>>());
	场上<试站点>()->free_now(); // happens when the party has walked past
	tree.step(0.1);
	EXPECT_EQ(log.count(LogLevel::Warning), 0);
	开始(make_resource<试站点事件<CoreAltarEventResource>>());
	场上<试站点>()->free_now();
	tree.step(0.1);
	EXPECT_EQ(log.count(LogLevel::Warning), 1);
	EXPECT_EQ(取完成次数(), 2);

	// If the scene changes, its station no longer stops the party.
	开始(make_resource<试站点事件<GeneralChoiceEventResource>>());
	tree.change_to<Node2D>();
	tree.step(0.1);
	// The old station is told to end, but its event does not count as completed.
	EXPECT_TRUE(场上<试站点>()->已结束);
	EXPECT_EQ(取完成次数(), 0);
}

TEST_F(Stations, a_camp_goes_when_it_is_left_behind_even_by_one_hero_alone) {
	auto& 营地 = tree.root().make_child<StationRuntimeRoot>("营地");
	营地.set_position({100, 0});
	auto& 游侠 = 放上英雄("ranger_1", 900);
	tree.step(0.3);
	EXPECT_TRUE(场上<StationRuntimeRoot>());
	// At 900 the ranger was about 800 past the camp, and it stayed. About 900 is far enough,
	// although the other hero started near it.
	游侠.set_position({1000, 0});
	tree.step(0.3);
	EXPECT_FALSE(场上<StationRuntimeRoot>());
}

namespace {
// Each awaited step adds 好 or 坏. The host and the record are references held across the waits, so
// both must outlive the task.
Task<> 选择(通用事件宿主& 宿主, Res<EncounterSpawnEntry> 敌人, std::string& 经过) {
	auto 记 = [&](bool 成功) { 经过 += 成功 ? "好" : "坏"; };
	// The null entry is skipped, so two enemies appear.
	记(co_await 宿主.执行通用事件伏击({nullptr, 敌人, 敌人}));
	记(co_await 宿主.播放并等待通用事件普通宝箱({make_resource<ItemResource>()}, true));
	事件运行上下文 上下文;
	上下文.event_seed = 77;
	记(co_await 宿主.播放并等待通用事件宝箱配置(make_resource<试奖励配置>(2), 上下文));
	// Without a configuration no chest opens and the answer is 坏 at once.
	记(co_await 宿主.播放并等待通用事件宝箱配置(nullptr));
	宿主.关闭通用事件界面();
}
}

TEST_F(Stations, a_choice_event_has_fights_and_chests_of_its_own) {
	开始(make_resource<试站点事件<GeneralChoiceEventResource>>());
	std::string 经过;
	场上<试站点>()->start(选择(系统, 造敌人(), 经过));
	EXPECT_EQ(敌人位置().size(), 2u);
	tree.step(0.5);
	EXPECT_EQ(经过, "");
	清场();
	EXPECT_EQ(经过, "好");

	// The hero is halted by hand. He must still stand when the first chest closes, because the
	// second one follows, and walk after the last.
	战士.开始事件停留状态(0, true);
	EXPECT_EQ(界面.取经过(), "宝箱");
	EXPECT_EQ(界面.结算.source, Id("general_event"));
	界面.结算.close_callable();
	EXPECT_FALSE(走着());
	EXPECT_EQ(经过, "好好");
	EXPECT_EQ(界面.取经过(), "通用续宝箱");
	EXPECT_EQ(static_cast<试奖励控制器&>(*界面.结算.chest_controller).种子, 77);
	界面.结算.close_callable(); // the player closes the chest without taking anything
	EXPECT_TRUE(走着());
	EXPECT_EQ(经过, "好好好坏");
	EXPECT_EQ(界面.取经过(), "通用续关");
	EXPECT_FALSE(场上<宝箱奖励控制器>());
	场上<试站点>()->结束站点();
	tree.step(0.1);
	EXPECT_EQ(取完成次数(), 1);
}

// --- Bounties

TEST_F(Stations, a_bounty_makes_the_next_fight_harder_once) {
	auto 配置 = make_resource<MonsterBountyEventData>();
	EXPECT_EQ(系统.设置下一场战斗悬赏("swift_hunt", nullptr).reason, Id("missing_config"));
	EXPECT_EQ(系统.设置下一场战斗悬赏("迅捷", 配置).reason, Id("invalid_bounty"));
	EXPECT_TRUE(系统.设置下一场战斗悬赏("armored_hunt", 配置));
	// A new bounty replaces the one that was waiting: the fight below gets the faster attacks of
	// swift_hunt.
	EXPECT_EQ(系统.设置下一场战斗悬赏("swift_hunt", 配置).message, "下一场敌人遭遇将应用悬赏");

	开始(造遭遇());
	auto& 敌 = 放上敌人(500);
	系统.注册当前事件召唤敌人(敌);
	// Registering the same enemy twice must not apply the bounty twice. The interval is divided by
	// 1.2 once, and the extra gold stays at 2.
	系统.注册当前事件召唤敌人(敌);
	EXPECT_DOUBLE_EQ(敌.child<Stats>("Stats")->获取攻击间隔倍率(), 1 / 1.2);
	EXPECT_EQ(敌.额外金币, 2);
	清场();
	EXPECT_EQ(取完成次数(), 1);

	开始(造遭遇());
	auto& 普通敌 = 放上敌人(500);
	系统.注册当前事件召唤敌人(普通敌);
	EXPECT_EQ(普通敌.额外金币, 0);
}

TEST_F(Stations, magic_sand_waits_for_room_in_the_backpack) {
	auto 配置 = make_resource<MonsterBountyEventData>();
	系统.设置下一场战斗悬赏("armored_hunt", 配置);
	开始(造遭遇());
	auto& 敌 = 放上敌人(500);
	auto& 属性 = *敌.child<Stats>("Stats");
	const double 血量 = 属性.最大血量;
	属性.设置血量(血量 / 2);
	系统.注册当前事件召唤敌人(敌);
	EXPECT_NEAR(属性.最大血量, 血量 * 1.2, 0.01);
	// Health grows with its maximum, so half of it stays half: 0.5 × 1.2 = 0.6 of the old maximum.
	EXPECT_NEAR(属性.血量, 血量 * 0.6, 0.01);

	tree.root().make_child<试目录>("ItemDic").加入("魔法锻砂");
	auto& 包 = tree.root().make_child<背包>("背包");
	装满(包);
	清场();
	// However long the backpack stays full, the reward is kept and the event stays open.
	tree.step(30);
	EXPECT_EQ(取完成次数(), 0);
	EXPECT_EQ(提示(), "背包空间不足，整理后自动领取悬赏锻砂");
	EXPECT_TRUE(系统.first<Label>()->visible_in_tree() && 系统.first<Label>()->tint.a == 1) << "as long as it waits";
	腾空(包);
	tree.step(0.5);
	EXPECT_EQ(包.格子(0).数量, 4);
	EXPECT_EQ(提示(), "悬赏完成：获得4锻砂");
	EXPECT_EQ(取完成次数(), 1);

	// If the reward can never be paid, the run goes on without it.
	LogCapture log;
	// The backpack is looked up by its group, so outside of it the system cannot find it.
	包.leave_group(背包::组名);
	系统.设置下一场战斗悬赏("armored_hunt", 配置);
	开始(造遭遇());
	清场();
	EXPECT_TRUE(log.has(LogLevel::Warning, "找不到背包"));
	EXPECT_EQ(取完成次数(), 1);
}

TEST_F(Stations, a_cleared_nest_leaves_a_chest) {
	auto 配置 = make_resource<MonsterBountyEventData>();
	配置.edit().巢穴敌人数量倍率 = 3;
	配置.edit().后期奖励宝箱配置 = make_resource<试奖励配置>(2);
	系统.设置下一场战斗悬赏("nest_clear", 配置);
	// The first fight has no enemies, so the bounty is kept for the next one.
	auto 空的 = 造遭遇();
	auto 条目 = make_resource<EncounterSpawnEntry>();
	条目.edit().敌人场景 = make_resource<PackedScene>();
	空的.edit().敌人生成列表 = {条目};
	开始(空的);
	EXPECT_EQ(取完成次数(), 1);

	for (Id 阶段 : {Id("late"), Id("early")}) {
		系统.状态.当前编排阶段标识 = 阶段;
		开始(造遭遇());
		auto 各位置 = 敌人位置();
		// One enemy times 3. The positions below are indexed, so the test must stop if the count
		// is wrong.
		ASSERT_EQ(各位置.size(), 3u);
		EXPECT_NEAR(各位置[2] - 各位置[0], 84, 5);
		清场();
		tree.step(1.5);
		EXPECT_EQ(界面.取经过(), "");
		tree.step(0.5);
		EXPECT_EQ(界面.取经过(), "宝箱");
		EXPECT_EQ(提示(), 阶段 == "late" ? "悬赏完成：获得宝箱" : "悬赏完成：获得金宝箱");
		// Only the late stage uses the configured chest with its two rewards. The early one opens
		// the panel with an empty list.
		EXPECT_EQ(界面.奖励.size(), 阶段 == "late" ? 2u : 0u);
		EXPECT_EQ(取完成次数(), 0);
		界面.结算.close_callable();
		tree.step(0.1);
		EXPECT_EQ(取完成次数(), 1);
		// Each bounty is used up by its fight. The one set in the last round is cleared below, so
		// the final fight has a single enemy again.
		系统.设置下一场战斗悬赏("nest_clear", 配置);
	}
	系统.清除下一场战斗悬赏();
	开始(造遭遇());
	EXPECT_EQ(敌人位置().size(), 1u);
}
