#include "code/save_system/save_manager.h"
#include "code/事件系统/encounter_spawn_entry.h"
#include "code/事件系统/event_system.h"
#include "code/事件系统/遭遇开关.h"
#include "code/事件系统/遭遇执行.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/永久货币敌人.h"
#include "code/核心/game.h"
#include "code/物品/miracle_crystal_world_item.h"
#include "engine/draw/camera.h"
#include "engine/system/json.h"
#include "engine/ui/label.h"
#include "tests/kit.h"

namespace {
// An enemy that stands where it was put and dies when a test says so.
class 试敌人 : public Node2D, public 永久货币敌人 {
public:
	bool 是Boss = false;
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
	std::string 经过; // what was told since it was last read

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
	系统.完成存档恢复门闩(true); // does not begin a second time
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
	全杀(); // but the second one is still to come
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

	// Put back, there is nothing left but the end, which does not count again.
	game.重置结局请求状态();
	状态.恢复下一事件索引 = 3;
	系统.完成存档恢复门闩(true);
	tree.step(1);
	EXPECT_EQ(取经过(), "胜利");
	EXPECT_EQ(存档.获取通关次数(), 1);
}
