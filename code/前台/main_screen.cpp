#include "code/audio/sound_manager.h"
#include "code/事件系统/遭遇开关.h"
#include "code/核心/调试开关.h"
#include "engine/tree/canvas_node.h"

namespace {
// The camp between two runs. Nobody fights there, and no items are given away for tests. What happens on its pages is
// the work of the panels in objects/组件/营地.
class MainScreen : public Node2D, public 遭遇开关, public 不发调试物品 {
public:
	bool 是否禁用遭遇事件() const override { return true; }
	void enter() override {
		if (auto 声音 = singleton<SoundManager>(*this)) 声音->退出战斗场景();
	}
	FIELDS(MainScreen, Node2D)
};

DEFINE_FIELDS(MainScreen)
}
