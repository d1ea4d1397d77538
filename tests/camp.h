#pragma once
#include "code/singletons.h"
#include "code/核心/玩家提醒.h"
#include "code/玩家数据/player_data.h"
#include "objects/组件/营地/菜单页签.h"
#include "tests/kit.h"

// The camp of a new player. Tests tap its controls.
class Camp : public testing::Test {
protected:
	using 文本 = std::vector<std::string>;

	TestTree tree;
	PlayerData* 玩家 = nullptr;

	void SetUp() override {
		打开程序();
		tree.change_scene("objects/screen/main_screen");
		tree.step(0.1);
	}
	void 打开程序() {
		add_singletons(tree.root());
		玩家 = singleton<PlayerData>(tree.root());
		singleton<玩家提醒>(tree.root())->消息提醒.connect(tree.root(), [this](const std::string& 新的) {
			_提醒.push_back(新的);
		});
	}
	void 翻到(菜单页 页) {
		找<菜单页签>("页签栏/页签").选择菜单页签(页);
		tree.step(1);
	}
	文本 取提醒() { return std::exchange(_提醒, {}); } // the messages shown since the last call
	template <class T = Control> T& 找(std::string_view 路径) {
		auto 找到 = tree.current_scene()->find<T>("界面/" + std::string(路径));
		if (!找到) throw std::runtime_error("there is no " + std::string(路径));
		return *找到;
	}
	void 点(Control& 控件, double 秒 = 0.1) {
		tree.tap(控件.screen_rect().center());
		tree.step(秒);
	}

private:
	文本 _提醒;
};
