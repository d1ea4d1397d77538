#pragma once
#include "code/event_planning/event_difficulty_profile_data.h"
#include "code/save_system/battle_save_bridge.h"
#include "code/save_system/save_manager.h"
#include "code/singletons.h"
#include "code/事件系统/event_system.h"
#include "code/核心/game.h"
#include "tests/kit.h"
#include "外部资源/伤害跳字.h"

// Begins and continues runs in the battle scene. As in the game, the singletons survive a change of scene.
class 战斗开局 : public testing::Test {
protected:
	TestTree tree;
	SaveManager* 存档;
	Event_system* 事件系统;
	std::vector<std::string> 提醒;

	战斗开局() {
		add_singletons(tree.root());
		存档 = &取<SaveManager>();
		事件系统 = &取<Event_system>();
		取<Game>().消息提醒.connect(*存档, [this](const std::string& 文本) { 提醒.push_back(文本); });
	}
	template <class 类> 类& 取() { return *singleton<类>(tree.root()); }

	// Changes to the battle scene. Returns null if there was no run to play, so that the game went back to the camp.
	BattleSaveBridge* 进入战场() {
		tree.change_scene("objects/screen/battle_screen");
		tree.step(0.1);
		return tree.current_scene()->first<BattleSaveBridge>();
	}
	BattleSaveBridge& 开始新局(const char* 难度 = "史莱姆王的踪迹事件配置", std::vector<Id> 队伍 = {"warrior_1"}) {
		auto 配置 =
		    tree.resources().load<EventDifficultyProfileData>(Id("objects/event/编排配置/" + std::string(难度)));
		事件系统->设置当前难度配置(配置);
		EXPECT_TRUE(存档->准备开始新本局(配置.get(), 队伍));
		auto 桥 = 进入战场();
		if (!桥) throw std::runtime_error("the run did not begin");
		return *桥;
	}
	Node* 世界() { return tree.current_scene()->find("中心点/物理中心点"); }
	int 飘着的数字() { return 世界()->child<伤害跳字>("伤害跳字容器")->获取对象池统计().播放中; }
};
