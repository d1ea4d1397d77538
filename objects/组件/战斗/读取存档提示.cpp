#include "engine/tree/tree.h"
#include "engine/ui/boxes.h"
#include "engine/ui/button.h"

namespace {
// For testers: keeps a battle that was just loaded paused until the button is pressed.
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
