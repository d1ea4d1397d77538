#include "code/save_system/save_manager.h"
#include "code/事件系统/encounter_spawn_entry.h"
#include "code/事件系统/event_system.h"
#include "code/事件系统/greeting_text_group_data.h"
#include "code/事件系统/遭遇开关.h"
#include "code/事件系统/遭遇执行.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/永久货币敌人.h"
#include "code/掉落/miracle_crystal_world_item.h"
#include "code/核心/game.h"
#include "code/核心/global_stats.h"
#include "engine/draw/camera.h"
#include "engine/system/json.h"
#include "engine/time/routines.h"
#include "engine/ui/label.h"
#include "tests/kit.h"

namespace {
// An enemy that doesn't move and dies only when a test says so.
class 试敌人 : public Node2D, public 永久货币敌人, public 可结算死亡收益 {
public:
	bool 是Boss = false;
	void 结算排队死亡收益(const Record&) override {}
	bool 死亡收益已结算() const override { return true; }
	永久货币敌人类型枚举 获取永久货币敌人类型() const override {
		return 是Boss ? 永久货币敌人类型枚举::中期Boss : 永久货币敌人类型枚举::普通敌人;
	}
	FIELDS(试敌人, Node2D, 是Boss)
};
DEFINE_FIELDS(试敌人)

class 无遭遇场景 : public Node, public 遭遇开关 {
public:
	bool 是否禁用遭遇事件() const override { return true; }
	FIELDS(无遭遇场景, Node)
};
DEFINE_FIELDS(无遭遇场景)

struct 无引用 : FieldReader {
	Resource* resource(const Value&, const ClassInfo&) override { return nullptr; }
	void node(const Value&, void*, const FieldType&) override {}
	void error(std::string text) override { ADD_FAILURE() << text; }
};
Res<PackedScene> 场景(const char* json) {
	auto 场景 = make_resource<PackedScene>();
	无引用 reader;
	场景.edit().read(*parse_json(json), reader);
	return 场景;
}
constexpr auto 战场 = R"({"类": "Node2D", "子": {"地面": {"类": "Node2D", "position": [0, 300], "子":
	{"战士": {"类": "Node2D", "组": ["主角色"], "position": [100, 90], "子": {"Stats": {"类": "Stats"}}}}}}})";
constexpr auto 敌人 = R"({"类": "试敌人", "子": {"Stats": {"类": "Stats"}}})";

struct 遭遇配置 {
	int 敌人数 = 1;
	bool 通关 = false;
};
Res<EncounterEventResource> 造遭遇(Id 标识, 遭遇配置 配置 = {}) {
	auto 事件 = make_resource<EncounterEventResource>();
	auto& 改 = 事件.edit();
	改.事件标识 = 标识;
	改.是否通关事件 = 配置.通关;
	auto 条目 = make_resource<EncounterSpawnEntry>();
	条目.edit().敌人场景 = 场景(敌人);
	改.敌人生成列表.assign(std::size_t(配置.敌人数), 条目);
	return 事件;
}

class Events : public testing::Test {
protected:
	TestTree tree;
	Game& game = tree.root().make_child<Game>("Game");
	SaveManager& 存档 = tree.root().make_child<SaveManager>("SaveManager");
	Event_system& 系统 = tree.root().make_child<Event_system>("Event_system");
	std::string 经过; // everything reported since it was last read

	Events() {
		系统.启用本局事件编排 = false;
		系统.事件阶段开始.connect(系统, [this](Id 阶段, int) { 记("阶段" + 阶段.str()); });
		系统.事件开始.connect(系统, [this](const EncounterEventResource& 事件) { 记(事件.事件标识.str() + "开始"); });
		系统.敌人交战开始.connect(系统, [this] { 记("交战"); });
		系统.事件完成.connect(系统, [this](const EncounterEventResource& 事件) { 记(事件.事件标识.str() + "完成"); });
		系统.事件阶段完成.connect(系统, [this](Id 阶段, int) { 记("阶段" + 阶段.str() + "完"); });
		系统.事件检查点就绪.connect(系统, [this](const 事件检查点& 点) {
			EXPECT_EQ(系统.状态.下一检查点事件索引, 点.next_event_index);
			记("存" + std::to_string(点.next_event_index));
		});
		game.请求进入结局.connect(系统, [this](结局状态 状态) { 记(状态 == 结局状态::胜利 ? "胜利" : "失败"); });
	}
	void 记(const std::string& 事) { 经过 += (经过.empty() ? "" : " ") + 事; }
	std::string 取经过() { return std::exchange(经过, {}); }

	void 进入(const char* json = 战场) {
		tree.change_scene(场景(json));
		tree.step(1 / 60.0);
	}
	Node2D& 战士() { return *static_cast<Node2D*>(tree.current_scene()->first("战士")); }
	std::vector<Node2D*> 敌人们() {
		std::vector<Node2D*> 列表;
		tree.each_in_group("敌人", [&](Node& 节点) { 列表.push_back(static_cast<Node2D*>(&节点)); });
		return 列表;
	}
	static void 杀(Node2D& 角色) { 角色.child<Stats>("Stats")->设置血量(0); }
	void 全杀() {
		for (auto 敌人 : 敌人们()) 杀(*敌人), 敌人->free_later();
	}
};
}

// --- The run

TEST_F(Events, a_run_plays_its_events_one_after_the_other_and_ends_with_the_clearing_one) {
	系统.开始存档恢复门闩();
	进入();
	auto& 状态 = 系统.状态;
	状态.本局事件序列 = {造遭遇("甲"), 造遭遇("乙", {.敌人数 = 2}), 造遭遇("终", {.通关 = true})};
	for (int i = 0; i < 3; i++)
		状态.本局事件编排条目.push_back({.stage_id = i < 2 ? Id("early") : Id("late"),
		                                 .stage_index = i / 2,
		                                 .global_index = i,
		                                 .event_instance_id = "7:" + std::to_string(i),
		                                 .event_seed = 100 + i});
	tree.step(1);
	EXPECT_EQ(取经过(), "");
	系统.完成存档恢复门闩(true);
	系统.完成存档恢复门闩(true); // the run does not begin a second time
	tree.step(0.1);
	EXPECT_EQ(取经过(), "阶段early 甲开始 交战");
	EXPECT_EQ(系统.获取当前事件运行上下文()->event_seed, 100);
	EXPECT_TRUE(系统.是否处于敌人已参战的事件() && 系统.当前事件允许永久货币掉落());

	全杀();
	tree.step(0.5);
	EXPECT_EQ(取经过(), "甲完成 存1");
	EXPECT_FALSE(系统.获取当前事件运行上下文() || 系统.获取当前事件资源());
	tree.step(6.4);
	EXPECT_EQ(取经过(), "");
	tree.step(0.2);
	EXPECT_EQ(取经过(), "乙开始 交战");
	EXPECT_EQ(敌人们().size(), 1u);
	全杀(); // the fight goes on, because the second enemy hasn't appeared yet
	tree.step(0.9);
	EXPECT_EQ(取经过(), "");
	tree.step(0.2);
	全杀();
	tree.step(8);
	EXPECT_EQ(取经过(), "乙完成 存2 阶段early完 阶段late 终开始 交战");
	全杀();
	tree.step(20);
	EXPECT_EQ(取经过(), "胜利 终完成 存3 阶段late完");
	EXPECT_EQ(存档.获取通关次数(), 1);

	// A run that is continued after its last event only shows the ending again, and isn't counted twice.
	game.重置结局请求状态();
	状态.下一检查点事件索引 = 3;
	系统.完成存档恢复门闩(true);
	tree.step(1);
	EXPECT_EQ(取经过(), "胜利");
	EXPECT_EQ(存档.获取通关次数(), 1);
}

TEST_F(Events, without_a_plan_the_fixed_list_begins_again_and_again) {
	系统.事件序列 = {造遭遇("甲"), nullptr, 造遭遇("无敌人", {.敌人数 = 0}), 造遭遇("乙")};
	系统.事件完成后等待时间 = 0;
	进入();
	for (int i = 0; i < 3; i++) 全杀(), tree.step(0.5);
	EXPECT_EQ(取经过(), "甲开始 交战 甲完成 存1 乙开始 交战 乙完成 存2 甲开始 交战 甲完成 存1 乙开始 交战");
}

TEST_F(Events, a_run_waits_for_its_party_and_an_empty_field) {
	系统.事件序列 = {造遭遇("甲")};
	进入(R"({"类": "Node2D"})");
	tree.step(1);
	auto& 场景 = *tree.current_scene();
	auto& 英雄 = 场景.make_child<Node2D>("战士");
	英雄.make_child<Stats>("Stats").设置血量(0);
	英雄.join_group("主角色");
	auto& 旧敌人 = 场景.make_child<Node2D>("旧敌人");
	旧敌人.join_group("敌人");
	tree.step(1);
	英雄.child<Stats>("Stats")->设置血量(1);
	tree.step(1);
	EXPECT_EQ(取经过(), "");
	旧敌人.free_later();
	tree.step(0.5);
	EXPECT_EQ(取经过(), "甲开始 交战");
}

TEST_F(Events, another_scene_ends_the_event_at_once) {
	系统.事件序列 = {造遭遇("甲")};
	进入();
	tree.step(0.1);
	EXPECT_EQ(取经过(), "甲开始 交战");
	进入(R"({"类": "无遭遇场景"})");
	EXPECT_FALSE(系统.获取当前事件资源() || 系统.获取当前事件运行上下文());
	tree.step(10);
	EXPECT_EQ(取经过(), "");

	// A prepared run begins only when its battle has been set up, not if that has failed.
	ASSERT_TRUE(存档.准备开始新本局(
	    tree.resources().load<EventDifficultyProfileData>("objects/event/编排配置/史莱姆王的踪迹事件配置").get()));
	进入();
	EXPECT_TRUE(系统.是否正在等待存档恢复());
	系统.完成存档恢复门闩(false);
	tree.step(1);
	EXPECT_EQ(取经过(), "");
	系统.完成存档恢复门闩(true);
	tree.step(1);
	EXPECT_EQ(取经过(), "甲开始 交战");
	杀(战士());
	全杀();
	tree.step(10);
	EXPECT_EQ(取经过(), "");
}

// --- Single events

TEST_F(Events, a_single_event_is_started_and_stopped_by_hand) {
	系统.自动开始事件序列 = false;
	auto 甲 = 造遭遇("甲", {.敌人数 = 2});
	EXPECT_EQ(系统.调试启动事件(nullptr).reason, Id("missing_event"));
	EXPECT_EQ(系统.调试启动事件(造遭遇("空", {.敌人数 = 0})).reason, Id("invalid_event"));
	EXPECT_EQ(系统.调试启动事件(甲).reason, Id("missing_scene"));
	进入();
	战士().child<Stats>("Stats")->设置血量(0);
	EXPECT_EQ(系统.调试启动事件(甲).reason, Id("missing_alive_player"));
	战士().child<Stats>("Stats")->设置血量(5);
	auto 结果 = 系统.调试启动事件(甲, "late");
	EXPECT_TRUE(结果.success && 结果.scheduled_count == 2 && 结果.event_name == "甲");
	EXPECT_EQ(系统.调试启动事件(甲).reason, Id("event_running"));
	tree.step(0.1);
	EXPECT_EQ(取经过(), "甲开始 交战");
	EXPECT_TRUE(系统.获取当前事件运行上下文()->is_debug && 系统.获取当前事件运行上下文()->stage_id == "late");
	EXPECT_FALSE(系统.当前事件允许永久货币掉落());

	// One event is stopped, and another one starts at the same moment. The end of the first must not end the second.
	系统.调试停止当前事件();
	EXPECT_TRUE(系统.调试启动事件(造遭遇("乙")));
	tree.step(1);
	EXPECT_EQ(取经过(), "乙开始 交战");
	EXPECT_EQ(敌人们().size(), 1u);
	EXPECT_TRUE(系统.调试事件启动中() && 系统.获取当前事件运行上下文());
	全杀();
	tree.step(1);
	EXPECT_EQ(取经过(), "乙完成");
	EXPECT_FALSE(系统.调试事件启动中() || 系统.获取当前事件运行上下文());
}

// --- Fights

TEST_F(Events, enemies_come_out_of_sight) {
	struct 例 {
		const char* 说明;
		SpawnDirection 方向;
		double 距离;
		Vec2 偏移;
		int 重复;
		Vec2 无镜头, 有镜头; // where the enemy appears without a camera, and with one that shows x from −80 to 280
	};
	constexpr auto 右 = SpawnDirection::USE_SYSTEM_DEFAULT, 左 = SpawnDirection::LEFT;
	系统.自动开始事件序列 = false;
	进入();
	for (bool 有镜头 : {false, true}) {
		if (有镜头) 战士().make_child<Camera>("镜头");
		for (auto& [说明, 方向, 距离, 偏移, 重复, 无, 有] :
		     {例{"as usual", 右, 0, {}, 0, {300, 390}, {300, 390}}, //
		      {"near", 右, 50, {}, 0, {300, 390}, {344, 390}},
		      {"far", 右, 900, {}, 0, {1000, 390}, {1000, 390}},
		      {"beside the usual place", 右, 0, {-50, -30}, 0, {250, 360}, {344, 360}},
		      {"third of its kind", 右, 0, {}, 2, {384, 390}, {384, 390}},
		      {"behind", 左, 0, {}, 1, {-142, 390}, {-142, 390}},
		      {"just behind", 左, 50, {}, 0, {50, 390}, {-144, 390}}}) {
			EncounterSpawnEntry 条目;
			条目.敌人场景 = 场景(敌人);
			条目.出生方向 = 方向;
			条目.出生距离覆盖 = 距离;
			条目.出生位置偏移 = 偏移;
			条目.生成缩放 = {};
			auto 新敌人 = 系统.遭遇->生成敌人(条目, 重复);
			ASSERT_TRUE(新敌人) << 说明;
			EXPECT_EQ(新敌人->world_position(), 有镜头 ? 有 : 无) << 说明;
			EXPECT_EQ(新敌人->scale(), (Vec2{3, 3}));
			EXPECT_TRUE(新敌人->in_group("敌人") && 新敌人->parent() == 战士().parent());
			新敌人->free_now();
		}
	}

	// A summoned enemy doesn't appear inside another one.
	for (double x : {300, 328, 410}) {
		auto& 旁人 = tree.current_scene()->make_child<Node2D>("旁人");
		旁人.join_group("敌人");
		旁人.set_position({x, 380});
	}
	EXPECT_EQ(系统.获取事件敌人生成位置(), (Vec2{356, 390}));
	EXPECT_EQ(系统.获取事件敌人生成位置(0, {0, -80}), (Vec2{300, 310}));
	// Nor does an enemy of the plan, when those who wait for their turn stand as far as its place.
	EncounterSpawnEntry 条目;
	条目.敌人场景 = 场景(敌人);
	EXPECT_EQ(系统.遭遇->生成敌人(条目, 0)->world_position(), (Vec2{356, 390}));
	战士().free_now();
	EXPECT_TRUE(std::isinf(系统.获取事件敌人生成位置().x));
}

TEST_F(Events, a_fight_is_over_when_all_who_joined_it_are_dead_and_paid_for) {
	系统.自动开始事件序列 = false;
	进入();
	系统.调试启动事件(造遭遇("甲"));
	tree.step(0.1);
	取经过();
	EXPECT_EQ(敌人们()[0]->stored(每日任务Boss键), Id("debug:debug:0:0:0"));
	for (int i = 0; i < 50; i++) {
		auto& 召唤 = static_cast<Node2D&>(tree.current_scene()->add(场景(敌人)->make()));
		EXPECT_TRUE(系统.注册当前事件召唤敌人(召唤) && 系统.注册当前事件召唤敌人(召唤));
		EXPECT_EQ(召唤.stored(每日任务Boss键), Id("debug:debug:0:summon:" + std::to_string(i)));
	}
	杀(*敌人们()[0]);
	tree.step(1);
	EXPECT_EQ(取经过(), "");
	// In each frame the game pays the rewards for two kills at most.
	for (auto 敌人 : 敌人们()) 杀(*敌人), game.提交敌人死亡收益结算(*敌人, {});
	tree.step(0.4);
	EXPECT_TRUE(game.是否有待处理死亡收益结算());
	EXPECT_EQ(取经过(), "");
	tree.step(0.2);
	EXPECT_EQ(取经过(), "甲完成");
	EXPECT_FALSE(系统.注册当前事件召唤敌人(*敌人们()[0]));
}

TEST_F(Events, what_a_boss_leaves_is_picked_up_before_the_event_ends) {
	auto& 统计 = tree.root().make_child<Global_stats>("Global_stats");
	统计.战斗场景路径 = {}; // scenes made by a test have no path, so this one counts as the battle
	系统.自动开始事件序列 = false;
	进入();
	系统.调试启动事件(造遭遇("甲", {.敌人数 = 2}));
	tree.step(0.1);
	auto& 王 = static_cast<Node2D&>(tree.current_scene()->add(场景(R"({"类": "试敌人", "是Boss": true})")->make()));
	系统.注册当前事件召唤敌人(王);
	王.free_now(); // the boss is gone before the last enemy
	Ref<Node> 晶石 = tree.current_scene()->add(make_scene<MiracleCrystalWorldItem>(tree, "objects/道具/item/奇迹晶石"));
	tree.step(2);
	全杀();
	取经过();
	tree.step(2.9);
	EXPECT_EQ(取经过(), "");
	EXPECT_TRUE(晶石);
	tree.step(0.5);
	EXPECT_EQ(取经过(), "甲完成");
	EXPECT_FALSE(晶石);
}

// Testers can make another plan between two events.
TEST_F(Events, a_new_plan_goes_on_where_the_old_one_was_or_with_its_last_event) {
	系统.启用本局事件编排 = true;
	auto 计划 = [&](std::initializer_list<Id> 标识列表) {
		系统.事件序列.clear();
		for (Id 标识 : 标识列表) 系统.事件序列.push_back(造遭遇(标识));
	};
	auto 打完后改为 = [&](std::initializer_list<Id> 标识列表) {
		全杀();
		tree.step(1);
		计划(标识列表);
		EXPECT_TRUE(系统.重新生成本局事件序列());
		取经过();
		tree.step(7);
		EXPECT_EQ(系统.导出本局存档().get("next_event_index", -1), 系统.状态.当前事件索引); // begins this event again
		return 取经过();
	};
	计划({"甲", "乙", "丙"});
	进入();
	EXPECT_EQ(打完后改为({"子", "丑", "寅"}), "阶段fallback 丑开始 交战");
	EXPECT_EQ(打完后改为({"末"}), "阶段fallback 末开始 交战");
	全杀();
	tree.step(10);
	EXPECT_EQ(取经过(), "末完成 存1");
}

TEST_F(Events, who_stays_behind_the_party_comes_again_from_the_right) {
	系统.自动开始事件序列 = false;
	进入();
	系统.调试启动事件(造遭遇("甲", {.敌人数 = 1}));
	tree.step(0.1);
	auto& 敌人 = *敌人们()[0];
	敌人.set_world_position({93, 390});
	tree.step(2);
	EXPECT_EQ(敌人.world_position().x, 93);
	敌人.set_world_position({91, 390});
	tree.step(0.9);
	敌人.set_world_position({100, 390}); // the enemy is back in time, before a whole second has passed
	tree.step(0.1);
	敌人.set_world_position({91, 350});
	tree.step(0.9);
	EXPECT_EQ(敌人.world_position().x, 91);
	tree.step(0.2);
	EXPECT_EQ(敌人.world_position(), (Vec2{300, 390}));

	auto& 移动 = 敌人.make_child<BasicMoveNode>("Basic_move_node");
	移动.设置事件锁定(true); // like a charging dragon's
	敌人.set_world_position({0, 390});
	战士().make_child<Camera>("镜头");
	tree.step(1.1);
	EXPECT_EQ(敌人.world_position().x, 0);
	移动.设置事件锁定(false);
	tree.step(0.1);
	EXPECT_EQ(敌人.world_position(), (Vec2{328, 390}));
}

// The leader doesn't turn back. He would walk on alone while the other hero fights whom he has left behind.
TEST_F(Events, who_stays_far_behind_the_leader_comes_again_even_if_another_hero_is_there) {
	系统.自动开始事件序列 = false;
	进入();
	auto& 游侠 = 战士().parent()->make_child<Node2D>("游侠");
	游侠.make_child<Stats>("Stats");
	游侠.join_group("主角色");
	游侠.set_world_position({-500, 390});
	系统.调试启动事件(造遭遇("甲"));
	tree.step(0.1);
	auto& 敌人 = *敌人们()[0];
	敌人.set_world_position({-250, 390});
	tree.step(2);
	EXPECT_EQ(敌人.world_position().x, -250);
	敌人.set_world_position({-350, 390});
	tree.step(1.1);
	EXPECT_EQ(敌人.world_position(), (Vec2{300, 390}));
}

// A routine that opens a panel may go on in the very frame in which the wait before the fight is over.
TEST_F(Events, no_fight_begins_in_a_pause) {
	系统.自动开始事件序列 = false;
	进入();
	auto 事件 = 造遭遇("甲");
	事件.edit().开始前等待 = 0.5;
	bool 已交战 = false;
	auto 开面板 = [&](double 秒数) -> Task<> {
		if (!co_await wait_seconds(秒数)) co_return;
		已交战 = 系统.是否处于敌人已参战的事件();
		tree.pause();
	};
	for (int 帧 = 25; 帧 < 36; 帧++) {
		系统.start(开面板(帧 / 60.0));
		系统.调试启动事件(事件);
		tree.step(1);
		EXPECT_EQ(系统.是否处于敌人已参战的事件(), 已交战) << 帧;
		tree.pause(false);
		系统.调试停止当前事件();
		tree.step(0.1);
	}
}

// --- Banner and greetings

TEST_F(Events, an_event_is_announced_and_greeted) {
	系统.自动开始事件序列 = false;
	进入();
	auto 甲 = 造遭遇("甲");
	甲.edit().事件提示文本 = "两只史莱姆";
	甲.edit().寒暄文本组 = tree.resources().load<GreetingTextGroupData>("objects/event/寒暄文本/greeting_slime");
	甲.edit().寒暄出现概率 = 1;
	std::vector<std::string> 寒暄;
	game.请求播放寒暄文本.connect(game, [&](const std::string& 文本) { 寒暄.push_back(文本); });
	系统.调试启动事件(甲);
	tree.step(0.1);
	auto& 标签 = *系统.first<Label>();
	EXPECT_EQ(标签.text(), "两只史莱姆");
	EXPECT_TRUE(标签.visible_in_tree() && 标签.tint.a > 0 && 标签.tint.a < 1);
	EXPECT_EQ(寒暄.size(), 1u);
	tree.step(0.5);
	EXPECT_EQ(标签.tint.a, 1);
	EXPECT_NEAR(标签.screen_rect().center().x, 180, 0.5);
	EXPECT_EQ(标签.screen_rect().position.y, 64);
	tree.step(1);
	EXPECT_FALSE(标签.visible());

	系统.调试停止当前事件();
	系统.调试启动事件(甲);
	tree.step(0.1);
	EXPECT_TRUE(标签.visible());
	系统.调试停止当前事件();
	EXPECT_FALSE(标签.visible());
}

// --- The game's own settings

TEST_F(Events, the_fixed_list_is_complete_and_ends_with_a_victory) {
	auto 本作 = make_scene<Event_system>(tree, "Event_system");
	ASSERT_FALSE(本作->事件序列.empty());
	for (auto& 事件 : 本作->事件序列) {
		EXPECT_TRUE(事件->是否有效()) << 事件->path().text();
		EXPECT_EQ(事件->是否通关事件, 事件 == 本作->事件序列.back()) << 事件->path().text();
	}
	EXPECT_EQ(本作->可用难度事件配置.size(), tree.resources().paths_in("objects/event/编排配置").size());
	for (auto& 难度 : 本作->可用难度事件配置) EXPECT_TRUE(难度->是否有效()) << 难度->path().text();
}
