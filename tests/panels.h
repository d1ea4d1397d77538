#pragma once
#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/save_system/save_manager.h"
#include "code/singletons.h"
#include "code/事件系统/event_system.h"
#include "code/平台服务/激励广告.h"
#include "code/战斗/主角色.h"
#include "code/核心/game.h"
#include "engine/ui/button.h"
#include "objects/组件/战斗/主视口窗.h"
#include "tests/kit.h"

// Replaces the service that shows advertisements. It shows nothing; the test itself calls the callbacks. It must be the
// first child of the root, so that it is found before the real service.
struct 试广告 : Node, 激励广告 {
	bool 可用 = true, 有广告 = true;
	领奖 奖励;
	回调 失败;
	bool 是否可用() override { return 可用; }
	bool 排队(请求 新的) override {
		奖励 = std::move(新的.奖励回调), 失败 = std::move(新的.失败回调);
		return 有广告;
	}
};

// A real battle with its panels, which the test taps.
class Panels : public testing::Test {
protected:
	TestTree tree;
	std::vector<std::string> 提醒;
	主视口窗* 界面 = nullptr;

	void SetUp() override {
		add_singletons(tree.root());
		获取<Game>().消息提醒.connect(tree.root(), [this](const std::string& 文本) { 提醒.push_back(文本); });
		auto 难度 = tree.resources().load<EventDifficultyProfileData>("objects/event/编排配置/新手难度事件配置");
		ASSERT_TRUE(获取<SaveManager>().准备开始新本局(难度.get()));
		tree.change_scene("objects/screen/battle_screen");
		tree.step(0.2);
		获取<Event_system>().调试停止当前事件();
		界面 = tree.current_scene()->first<主视口窗>();
	}
	template <class T> T& 获取() { return *singleton<T>(tree.root()); }
	主角色& 战士() { return *主角色::查找(tree, "warrior_1"); }
	主角色& 加入游侠() {
		auto 新的 = tree.resources().load<PackedScene>("objects/角色/ranger_1")->make<主角色>();
		新的->set_name("游侠1");
		新的->set_position(战士().position() - Vec2{130, 0});
		新的->set_scale({3, 3});
		auto& 游侠 = 战士().parent()->add(std::move(新的));
		tree.step(0.1);
		return 游侠;
	}
	Stats& 属性() { return *战士().属性节点; }
	std::vector<std::string> 取提醒() { return std::exchange(提醒, {}); }
	Button& 按钮(std::string_view 路径) { return *界面->find<Button>(路径); }
	void 点(std::string_view 路径) { tree.tap(按钮(路径).screen_rect().center()); }
	void 点控件(Control& 控件) {
		tree.tap(控件.screen_rect().center());
		tree.step(0.1);
	}
	// Steps until the condition holds. Returns false if it still doesn't hold after `秒数` seconds.
	bool 等到(double 秒数, const std::function<bool()>& 条件) {
		for (; 秒数 > 0 && !条件(); 秒数 -= 0.1) tree.step(0.1);
		return 条件();
	}
	bool 走着() {
		double x = 战士().position().x;
		tree.step(0.2);
		return 战士().position().x > x + 1;
	}
};
