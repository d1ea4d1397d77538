#pragma once
#include "code/核心/玩家提醒.h"
#include "code/物品/consumable_resource.h"
#include "engine/ui/button.h"
#include "objects/组件/背包/背包主面板.h"
#include "objects/组件/背包/背包面板节点.h"
#include "tests/fighters.h"
#include "tests/partners.h"

// Heroes, and a backpack with its panels as they are shown above a battle.
class 背包画面 : public 战场 {
protected:
	struct 提醒处 : Node, 玩家提醒 {};
	背包面板节点* 宿主 = nullptr;
	背包* 包 = nullptr;

	背包画面() {
		auto& 提醒 = tree.root().make_child<提醒处>("提醒");
		提醒.消息提醒.connect(提醒, [this](const std::string& 文本) { _消息.push_back(文本); });
		auto scene = tree.resources().load<PackedScene>("objects/组件/背包面板节点");
		auto& 界面 = tree.root().make_child<Layer>("界面");
		// The backpack works even while the fight is paused, like all panels above a battle.
		界面.set_pause_mode(PauseMode::AlwaysRuns);
		宿主 = &界面.add(scene->make<背包面板节点>());
		包 = 背包::查找(tree);
	}

	// A new item of class T, registered under its name so that saves can find it. Items of the default class heal, so
	// only a wounded hero can use them.
	template <class T = ConsumableResource> Res<T> 物品(Id 名称, 稀有度 品质 = 稀有度::白色) {
		auto 新的 = make_resource<T>();
		if constexpr (std::same_as<T, ConsumableResource>) 新的.edit().恢复血量值 = 10000;
		新的.edit().稀有度等级 = 品质;
		新的.edit().set_path(名称);
		tree.resources().add(名称, 新的);
		return 新的;
	}
	static void 受伤(主角色& 角色) { 角色.属性节点->设置血量(角色.属性节点->最大血量 / 2); }
	static bool 满血(主角色& 角色) { return 角色.属性节点->血量 == 角色.属性节点->最大血量; }
	std::vector<std::string> 取消息() { return std::exchange(_消息, {}); }

	// The texts on a bar's visible buttons; empty while the bar is closed.
	static std::string 动作(Node& 栏) {
		std::string 全部;
		栏.each([&](Node& 节点) {
			auto 按钮 = dynamic_cast<Button*>(&节点);
			if (按钮 && 按钮->visible_in_tree()) 全部 += (全部.empty() ? "" : " ") + 按钮->text();
		});
		return 全部;
	}
	// Taps the button with this text.
	void 点(Node& 栏, std::string_view 文字) {
		auto 按钮 = dynamic_cast<Button*>(栏.first([&](Node& 节点) {
			auto 这个 = dynamic_cast<Button*>(&节点);
			return 这个 && 这个->visible_in_tree() && 这个->text() == 文字;
		}));
		ASSERT_TRUE(按钮) << 文字;
		tree.tap(按钮->screen_rect().center());
		tree.step(0.3);
	}

private:
	std::vector<std::string> _消息;
};
