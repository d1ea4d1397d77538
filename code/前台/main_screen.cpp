#include "code/audio/sound_manager.h"
#include "code/事件系统/遭遇开关.h"
#include "code/核心/调试开关.h"
#include "code/玩家数据/玩家数据状态.h"
#include "engine/tree/canvas_node.h"

namespace {
// The camp between two runs. Nobody fights there, and the player gets no debug items there. Its pages are panels in
// objects/组件/营地. This class only plays the sound of payments.
class MainScreen : public Node2D, public 遭遇开关, public 不发调试物品 {
public:
	bool 是否禁用遭遇事件() const override { return true; }
	void enter() override {
		if (auto 声音 = singleton<SoundManager>(*this)) 声音->退出战斗场景();
	}
	void ready() override {
		auto 玩家 = singleton<玩家数据状态>(*this);
		if (!玩家) return;
		玩家->渡鸦铜币变化.connect(*this, &MainScreen::付账声);
		玩家->奇迹晶石变化.connect(*this, &MainScreen::付账声);
	}
	FIELDS(MainScreen, Node2D)

private:
	// Plays when something is bought, given or earned. If both currencies change together, the minimum interval lets
	// only one sound play.
	void 付账声(std::int64_t, std::int64_t 变化) {
		if (变化 != 0) 播放音效(*this, "SFX_UI_SHOP_TRANSACTION", 0, 0.03, 100);
	}
};

DEFINE_FIELDS(MainScreen)
}
