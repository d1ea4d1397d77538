#include "engine/tree/tree.h"
#include "engine/ui/boxes.h"
#include "engine/ui/button.h"

namespace {
// Keeps a battle paused that a tester has just loaded, until he has looked at it.
class 读取存档提示 : public Panel {
	Ref<Button> 继续按钮;

	void ready() override {
		set_pause_mode(PauseMode::AlwaysRuns);
		继续按钮->pressed.connect(*this, [this] {
			tree()->release_pause(*this);
			free_later();
		});
	}
	FIELDS(读取存档提示, Panel, 继续按钮)
};

DEFINE_FIELDS(读取存档提示)
}
