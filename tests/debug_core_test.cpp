#include "code/技能系统/核心/core_controller.h"
#include "code/掉落/world_item_base.h"
#include "code/物品/relic_resource.h"
#include "code/调试/调试分类.h"
#include "engine/draw/camera.h"
#include "engine/ui/label.h"
#include "engine/ui/option_list.h"
#include "engine/ui/text_field.h"
#include "tests/debug_tools.h"
#include "tests/miracles.h"
#include "tests/stops.h"

// The debug panel's tools for cores, items and events.

namespace {
// One category of the panel's tools, without the panel's page around it.
class 工具 {
public:
	工具(TestTree& tree, Id 类) {
		auto& 面板 = tree.root().make_child<战斗调试面板>("战斗调试面板");
		_分类 = &面板.add(tree.define<PackedScene>({{"类", 类}, {"标题", 类}})->make<调试分类>());
	}

	std::string 按(Id 名称) { return ::按(控件<Button>(名称), LogLevel::Info); }
	void 选(Id 名称, int 位置) {
		控件<OptionList>(名称).set_index(位置);
		控件<OptionList>(名称).chosen(位置);
	}
	template <class T> T& 控件(Id 名称) { return ::控件<T>(*_分类, 名称); }
	std::vector<Button*> 按钮() { return 各按钮(*_分类); }

private:
	调试分类* _分类;
};

bool 含(std::string_view 文本, std::string_view 部分) { return 文本.find(部分) != 文本.npos; }

// A run without a battle's scene: heroes, a backpack, the catalogue, and the miracle system.
class CoreAndItemTools : public 奇迹战场 {
protected:
	static std::size_t 件数(const 背包& 包) { return 包.获取全部背包物品列表().size(); }
	const WorldItemBase& 掉落物() { return *tree.root().first<WorldItemBase>(); }
};
// A run with heroes only: everything else that the tools need is missing.
class ToolsAlone : public 战场 {};
}

// --- Cores

TEST_F(CoreAndItemTools, give_a_core_and_take_it_through_its_cycle) {
	auto& 英雄 = 放上英雄("warrior_1", 0);
	工具 页(tree, "核心系统工具");
	auto 状态 = [&] { return 页.控件<Label>("核心状态").text(); };
	auto 显示 = [&](std::string_view 文字) { return 含(状态(), 文字); };
	auto 过 = [&](double 秒数) { tree.step(秒数); };

	// The core's state is updated only while the debug panel is visible.
	tree.root().first<战斗调试面板>()->设置强制调试显示(true, false);
	EXPECT_EQ(状态(), "核心状态：未选择");
	EXPECT_EQ(页.按("能量+10"), "增加能量失败：请先应用核心");
	EXPECT_EQ(页.按("充满并尝试触发"), "充满核心失败：请先应用核心");
	EXPECT_EQ(页.按("快速结束效果"), "快速结束失败：当前没有生效中的核心效果");
	EXPECT_EQ(页.按("验证重显周期"), "重显验证失败：请先应用核心");

	页.选("核心选择", 3);
	EXPECT_EQ(页.按("应用所选核心"), "已应用不屈核心 1级");
	EXPECT_TRUE(显示("不屈核心 Lv1 · 未进阶") && 显示("充能中") && 显示("真实 0.0")) << 状态();
	for (int i = 0; i < 10; i++) 页.按("能量+10");
	EXPECT_TRUE(显示("准备完成") && 显示("真实 100.0")) << 状态(); // the full core waits for a fight
	for (int i = 0; i < 10; i++) 页.按("能量+10");
	EXPECT_TRUE(显示("真实 150.0")) << 状态();

	开战();
	过(1.5);
	EXPECT_TRUE(显示("效果生效中") && 显示("运行状态 1项")) << 状态();
	EXPECT_EQ(页.按("快速结束效果"), "");
	EXPECT_TRUE(显示("结算缓冲") && 显示("运行状态 0项")) << 状态();
	过(1.3);
	EXPECT_TRUE(显示("展示新能量")) << 状态();
	过(0.8);
	EXPECT_TRUE(显示("充能中")) << 状态();
	EXPECT_EQ(页.按("验证重显周期"), "");
	EXPECT_TRUE(显示("结算缓冲")) << 状态();

	EXPECT_EQ(页.按("不屈核心·回气"), "已应用不屈核心·回气");
	EXPECT_TRUE(显示("不屈核心 Lv2 · 回气") && 显示("真实 0.0")) << 状态();
	页.选("核心等级", 1);
	EXPECT_EQ(页.按("应用所选核心"), "已应用不屈核心 2级");
	EXPECT_TRUE(显示("Lv2 · 死守")) << 状态();
	页.按("重置核心");
	EXPECT_EQ(状态(), "核心状态：未选择");

	英雄.free_now();
	过(0.3);
	EXPECT_EQ(状态(), "核心状态：未找到主角色");
	EXPECT_EQ(页.按("应用所选核心"), "应用核心失败：找不到主角 CoreController");
	EXPECT_EQ(页.按("不屈核心·死守"), "应用核心分支失败：找不到主角核心控制器");
	EXPECT_EQ(页.按("重置核心"), "");
}

// --- Items

TEST_F(CoreAndItemTools, put_each_item_into_the_backpack_while_there_is_room) {
	工具 页(tree, "物品发放工具");
	int 指定 = 0;
	for (auto 按钮 : 页.按钮()) {
		auto 标识 = 按钮->text().substr(std::string("获得").size());
		auto 物品 = 目录.获取物品(Id(标识));
		if (!物品 || 标识 == "魔法锻砂") continue;
		SCOPED_TRACE(标识);
		指定++;
		腾空(包);
		EXPECT_TRUE(页.按(按钮->name()).starts_with("已获得" + 标识));
		ASSERT_EQ(件数(包), 1u);
		EXPECT_EQ(目录.获取物品标识(*包.获取全部背包物品列表()[0]), Id(标识));
		装满(包);
		EXPECT_TRUE(页.按(按钮->name()).starts_with("获得" + 标识 + "失败：背包"));
	}
	EXPECT_EQ(指定, 16);
	腾空(包);
	EXPECT_EQ(页.按("获得斩马剑"), "已获得斩马剑（蓝色圣遗物，普攻命中削减目标10%防御（Boss "
	                               "5%）；调试直接发放会打上本局获取标记，概率回落）");

	腾空(包);
	EXPECT_TRUE(页.按("随机获取奇迹物").starts_with("已获得随机奇迹物："));
	EXPECT_TRUE(页.按("获得随机消耗品").starts_with("已获得随机消耗品："));
	EXPECT_EQ(件数(包), 2u);
	装满(包);
	EXPECT_TRUE(页.按("获得随机消耗品").starts_with("获得随机消耗品失败："));

	腾空(包);
	页.控件<NumberField>("魔法锻砂数量").set_value(50);
	EXPECT_EQ(页.按("获得魔法锻砂"), "已获得 20 份魔法锻砂");
	EXPECT_EQ(包.获取物品总数量(*目录.获取物品("魔法锻砂")), 20);
	装满(包);
	包.放入格子(0, {目录.获取物品("魔法锻砂"), 84}); // there is room for only 15 more
	EXPECT_EQ(页.按("获得魔法锻砂"), "获得魔法锻砂失败");
	EXPECT_EQ(包.获取物品总数量(*目录.获取物品("魔法锻砂")), 84);

	// Gives out more items than there is room for.
	腾空(包);
	auto 全部 = 目录.获取全部物品();
	auto 奇迹物 = std::ranges::count_if(全部, [](auto& 物品) { return 物品->是否为奇迹物; });
	auto 答 = 页.按("一键获取奇迹物");
	EXPECT_EQ(答, "一键获取奇迹物：获得 " + std::to_string(件数(包)) + " 件，" +
	                  std::to_string(std::size_t(奇迹物) - 件数(包)) + " 件失败（背包可能已满）");
}

TEST_F(CoreAndItemTools, let_items_fall_at_the_right_edge) {
	auto& 英雄 = 放上英雄("warrior_1", 100);
	工具 页(tree, "物品发放工具");
	EXPECT_TRUE(页.按("右侧随机掉落圣遗物").starts_with("已在右侧随机掉落圣遗物："));
	EXPECT_EQ(掉落物().world_position(), 英雄.world_position() + Vec2(280, -140));
	EXPECT_TRUE(掉落物().获取物品资源().as<RelicResource>());
	for (double 秒数 = 0; 秒数 < 10 && tree.root().first<WorldItemBase>(); 秒数 += 0.1) tree.step(0.1);
	EXPECT_FALSE(tree.root().first<WorldItemBase>()); // the hero has picked the item up

	auto& 相机 = tree.root().make_child<Camera>("相机");
	相机.set_position({500, -100});
	相机.zoom = {2, 2};
	EXPECT_TRUE(页.按("右侧生成随机经济物").starts_with("已在右侧生成随机经济物："));
	EXPECT_EQ(掉落物().world_position(), Vec2(500 + 360 / 4.0 - 24, -100 - 140));
	EXPECT_TRUE(目录.是经济物品(*掉落物().获取物品资源()));
}

TEST_F(Panels, show_an_item_that_testers_let_fall_and_how_it_is_picked_up) {
	工具 页(tree, "物品发放工具");
	EXPECT_TRUE(页.按("右侧生成随机经济物").starts_with("已在右侧生成随机经济物："));
	tree.step(0.1);
	auto 掉落物 = tree.root().first<WorldItemBase>();
	ASSERT_TRUE(掉落物);
	EXPECT_TRUE(Camera::of(tree)->visible_area().contains(掉落物->world_position()));
	EXPECT_TRUE(等到(5, [this] { return 背包::查找(tree)->获取普通背包经济物总数量() == 1; }));
}

TEST_F(CoreAndItemTools, give_locks_and_gold) {
	工具 页(tree, "物品发放工具");
	EXPECT_EQ(页.按("获得2个锁头"), "已设置本局锁头数：2（当前可用 2，原有锁定与消耗记录已清空）");
	EXPECT_TRUE(目录.尝试锁定本局商品({.item_id = "铁剑"}));
	EXPECT_EQ(页.按("获得1个锁头"), "已设置本局锁头数：1（当前可用 1，原有锁定与消耗记录已清空）");
	EXPECT_TRUE(目录.获取本局锁定商品条目().empty());

	装上({"旅商赊账簿"});
	ASSERT_TRUE(奇迹.尝试赊购(80, "店")); // for goods worth 80 the party now owes 100
	EXPECT_EQ(页.按("获得9999金币"), "已获得金币：9999（实际到账 9899，偿还旅商欠款 100）");
	EXPECT_EQ(经济.coin(), 9899);
}

TEST_F(ToolsAlone, say_what_is_missing) {
	{
		工具 页(tree, "物品发放工具");
		struct 一种 {
			Id 按钮;
			const char* 答;
		};
		for (auto& [按钮, 答] : {
		         一种{"获得魔法锻砂", "获得魔法锻砂失败：找不到背包面板"},
		         {"一键获取奇迹物", "一键获取奇迹物失败：找不到背包面板"},
		         {"随机获取奇迹物", "随机获取奇迹物失败：找不到背包面板"},
		         {"获得随机消耗品", "获得随机消耗品失败：找不到背包面板"},
		         {"获得长枪", "获得长枪失败：找不到背包面板"},
		         {"获得曜日长弓", "获得曜日长弓失败：背包或物品字典未就绪"},
		         {"右侧生成随机经济物", "右侧生成经济物失败：ItemDic 中没有经济物"},
		         {"右侧随机掉落圣遗物", "右侧随机掉落圣遗物失败：ItemDic 中没有圣遗物"},
		         {"获得2个锁头", "获得锁头失败：找不到 ItemDic"},
		         {"获得9999金币", "获得金币失败：找不到 GlobalData"},
		     })
			EXPECT_EQ(页.按(按钮), 答);
		tree.root().make_child<背包>("背包");
		EXPECT_EQ(页.按("一键获取奇迹物"), "一键获取奇迹物失败：ItemDic 中没有奇迹物");
		EXPECT_EQ(页.按("随机获取奇迹物"), "随机获取奇迹物失败：ItemDic 中没有奇迹物");
		EXPECT_EQ(页.按("获得长枪"), "获得长枪失败：找不到 ItemDic");
	}
	工具 页(tree, "事件测试工具");
	EXPECT_EQ(页.按("遭遇商店事件"), "找不到事件系统");
	EXPECT_EQ(页.按("重新生成"), "找不到事件编排接口");
	EXPECT_EQ(页.按("查看序列"), "找不到事件编排快照");
	EXPECT_EQ(页.按("模拟1000局"), "找不到事件模拟接口");
	EXPECT_EQ(页.按("前"), "");
	auto& 难度 = 页.控件<OptionList>("事件难度选择");
	EXPECT_TRUE(难度.disabled());
	EXPECT_EQ(难度.option()->text, "无可用配置");
}

// --- Events

namespace {
class EventTools : public Stops {
protected:
	std::unique_ptr<工具> 页;
	Event_system* 系统 = nullptr;
	void SetUp() override {
		Stops::SetUp();
		页.reset(new 工具(tree, "事件测试工具"));
		系统 = &获取<Event_system>();
	}
	std::vector<Id> 事件按钮() {
		std::vector<Id> 全部;
		for (auto 按钮 : 页->按钮())
			if (按钮->name() == Id("事件难度选择"))
				break;
			else
				全部.push_back(按钮->name());
		return 全部;
	}
};
}

TEST_F(EventTools, each_button_starts_another_one) {
	std::set<std::pair<Id, Id>> 见过; // the id of each event and of its stage
	for (Id 按钮 : 事件按钮()) {
		SCOPED_TRACE(按钮.str());
		EXPECT_EQ(页->按(按钮), "");
		tree.step(0.1);
		ASSERT_TRUE(系统->获取当前事件资源());
		EXPECT_TRUE(见过.emplace(系统->获取当前事件资源()->path(), 系统->获取当前事件运行上下文()->stage_id).second);
	}
	EXPECT_EQ(见过.size(), 24u);
	EXPECT_TRUE(见过.contains({"objects/event/事件资源/通用选择/许愿池事件", "late"}));
}

// The test of all event buttons is split into parts that run in parallel.
class AllEventTools : public EventTools, public testing::WithParamInterface<std::size_t> {
public:
	static constexpr std::size_t 份数 = 4;
};
INSTANTIATE_TEST_SUITE_P(Data, AllEventTools, testing::Range(std::size_t(0), AllEventTools::份数));

TEST_P(AllEventTools, end_the_one_before_and_lead_on) {
	const auto 全部 = 事件按钮();
	for (std::size_t i = GetParam(); i < 全部.size(); i += 份数) {
		const Id 按钮 = 全部[i], 另一个 = 全部[(i + 1) % 全部.size()];
		SCOPED_TRACE(按钮.str());
		页->按(另一个);
		EXPECT_TRUE(等到(20, [this] { return 有界面开着(); }));
		Ref<Node> 它的场景 = 系统->状态.当前事件场景节点.alive();
		EXPECT_TRUE(它的场景.alive());

		完成次数 = 0;
		页->按(按钮);
		tree.step(0.1);
		EXPECT_FALSE(它的场景.alive());
		EXPECT_TRUE(等到(20, [this] { return 有界面开着(); }));
		EXPECT_EQ(开着的界面(), 1);
		玩到结束(0);
		都走着();
		腾空(*背包::查找(tree)); // some events don't end while the backpack is full
	}
}

TEST_F(EventTools, show_and_steer_the_plan) {
	auto 再来 = [&](int 种子) {
		页->控件<NumberField>("事件随机种子").set_value(种子);
		return 页->按("重新生成");
	};
	auto 七 = 再来(7);
	EXPECT_TRUE(七.starts_with("已生成") && 七.ends_with("种子7")) << 七;
	auto 序列 = 页->按("查看序列");
	EXPECT_TRUE(含(序列, "：") && 含(序列, " → ") && 含(序列, "[随机]")) << 序列;
	EXPECT_TRUE(再来(8).ends_with("种子8"));
	EXPECT_NE(页->按("查看序列"), 序列);
	EXPECT_EQ(再来(7), 七);
	EXPECT_EQ(页->按("查看序列"), 序列);
	EXPECT_FALSE(再来(0).ends_with("种子0")); // 0 means that the seed comes from the clock

	EXPECT_TRUE(页->按("模拟1000局").starts_with("1000局：平均"));
	EXPECT_EQ(页->按("中前"), "已将下一事件跳转到阶段：early_mid");
	const auto 下一个 = 系统->导出本局存档().get("next_event_index", 0);
	EXPECT_EQ(系统->状态.本局事件编排条目.at(std::size_t(下一个)).stage_id, Id("early_mid"));

	// Another difficulty can be chosen, but not while an event runs.
	auto 当前 = [&] { return 系统->获取当前难度事件配置()->难度显示名称; };
	auto& 难度 = 页->控件<OptionList>("事件难度选择");
	EXPECT_EQ(难度.option()->text, 当前());
	页->选("事件难度选择", 2);
	EXPECT_EQ(难度.option()->text, 当前());
	EXPECT_TRUE(系统->验证本局存档(系统->导出本局存档())); // a run can't be loaded without a plan
	页->按("遭遇商店事件");
	tree.step(0.1);
	LogCapture log;
	页->选("事件难度选择", 1);
	EXPECT_TRUE(log.has(LogLevel::Info, "切换事件难度失败：event_running"));
	EXPECT_EQ(当前(), 难度.options[2].text);
	EXPECT_EQ(页->按("重新生成"), "重新生成失败：event_running");
}
