#include "code/事件系统/general_choice_event_resource.h"
#include "code/战斗/stats.h"
#include "code/核心/global_data.h"
#include "code/站点/chest_reward_data.h"
#include "code/站点/general_event_controller.h"
#include "code/站点/monster_bounty_event_data.h"
#include "code/站点/站点根节点.h"
#include "engine/time/routines.h"
#include "engine/ui/label.h"
#include "objects/组件/战斗/事件选项.h"
#include "objects/组件/战斗/通用事件界面.h"
#include "tests/panels.h"
#include "tests/partners.h"

namespace {
// Closes by itself after a moment, and tells what was in it.
struct 自关宝箱 : 试弹窗, 宝箱弹窗 {
	int 次数 = 0;
	std::vector<Res<物品定义>> 物品;
	void 打开(const 事件界面宿主::奖励列表& 奖励, 宝箱模式, const 宝箱结算上下文& 上下文) override {
		次数++;
		物品.clear();
		for (auto& 一份 : 奖励) 物品.push_back(一份->物品资源);
		start(关闭(上下文.close_callable));
	}
	Task<> 关闭(std::function<void()> 已关闭) {
		(void)co_await next_frame();
		关上();
		已关闭();
	}
};

class Choices : public Panels {
protected:
	int 完成次数 = 0;
	自关宝箱* 宝箱 = nullptr;

	void SetUp() override {
		Panels::SetUp();
		if (auto 真的 = 界面->child(弹窗名::宝箱开启界面)) 真的->free_now();
		宝箱 = &界面->make_child<自关宝箱>(弹窗名::宝箱开启界面);
		获取<Event_system>().事件完成.connect(tree.root(), [this] { 完成次数++; });
	}

	Res<GeneralChoiceEventResource> 读事件(const char* 名称) {
		return tree.resources().load<GeneralChoiceEventResource>(
		    Id(std::string("objects/event/事件资源/通用选择/") + 名称));
	}
	// With other values in its data.
	Res<GeneralChoiceEventResource> 改(Res<GeneralChoiceEventResource> 原来, const Value::Dict& 数值) {
		auto 事件 = copy_of(原来);
		auto 配置 = copy_of(原来->通用事件配置);
		for (auto& [字段, 值] : 数值) set_field(配置.edit(), Id(字段), 值);
		事件.edit().通用事件配置 = 配置;
		return 事件;
	}
	// Until the party stands before it.
	GeneralEventController* 走到(Res<GeneralChoiceEventResource> 事件) {
		完成次数 = 0;
		EXPECT_TRUE(获取<Event_system>().调试启动事件(事件));
		等到(5, [&] { return 完成次数 || 面板().visible(); });
		return tree.root().first<GeneralEventController>();
	}
	通用事件界面& 面板() { return *界面->first<通用事件界面>(); }
	void 选(GeneralEventController& 事件, Id 选项) {
		事件.选择选项(选项);
		事件.确认当前选项();
		tree.step(0.1);
	}
	void 杀敌() {
		for (auto 敌人 : tree.group("敌人"))
			if (auto 属性 = 敌人->child<Stats>("Stats")) 属性->设置血量(0);
	}
	// Goes on wherever that is possible, and leaves where there is another choice.
	bool 玩到结束() {
		return 等到(20, [&] {
			杀敌();
			auto 事件 = tree.root().first<GeneralEventController>();
			if (事件 && !事件->获取界面状态().options.empty()) 选(*事件, 事件->获取界面状态().options.back().id);
			if (事件) 事件->继续当前结果();
			return 完成次数 > 0;
		});
	}
	void 收拾() {
		if (auto 根 = tree.root().first<站点根节点>()) 根->free_now();
	}
};
}

TEST_F(Choices, every_option_of_every_event_leads_on) {
	获取<GlobalData>().set_coin(100);
	std::vector<Res<GeneralChoiceEventResource>> 各事件;
	for (Id 路径 : tree.resources().paths_in("objects/event/事件资源/通用选择/"))
		各事件.push_back(tree.resources().load<GeneralChoiceEventResource>(路径));
	for (auto 结果 : {"正常宝箱", "伏击", "空箱"})
		各事件.push_back(改(读事件("可疑宝箱事件"), {{"调试固定结果", 结果}}));
	EXPECT_GE(各事件.size(), 7u);
	for (auto& 事件 : 各事件) {
		std::size_t 选项数 = 1;
		for (std::size_t i = 0; i < 选项数; i++) {
			SCOPED_TRACE(事件->事件标识.str() + " " + std::to_string(i));
			LogCapture log;
			auto 控制器 = 走到(事件);
			ASSERT_TRUE(控制器);
			EXPECT_FALSE(走着());
			auto 选项 = 控制器->获取界面状态().options;
			选项数 = 选项.size();
			选(*控制器, 选项[i].id);
			EXPECT_TRUE(玩到结束());
			EXPECT_EQ(log.count(LogLevel::Warning), 0);
			EXPECT_TRUE(等到(1, [&] { return !面板().visible() && 走着(); }));
			收拾();
		}
	}
}

TEST_F(Choices, measure) {
	界面->child("升级请求")->free_now();
	auto 事件 = 改(读事件("可疑宝箱事件"), {{"调试固定结果", "伏击"}});
	属性().设置造成伤害倍率来源("test", 30);
	for (int i = 0; i < 16; i++) {
		if (i == 8) 加入游侠();
		属性().设置血量(属性().最大血量);
		auto 控制器 = 走到(事件);
		选(*控制器, "open");
		控制器->继续当前结果();
		tree.step(1);
		double 最远 = 0;
		等到(60, [&] { 最远 = std::max(最远, 战士().world_position().x - 控制器->world_position().x); return 面板().visible() || 完成次数; });
		std::printf("%d: hero %g past chest, furthest %g, health %g\n", i, 战士().world_position().x - 控制器->world_position().x, 最远, 属性().血量);
		玩到结束();
		tree.step(1);
		收拾();
	}
}
