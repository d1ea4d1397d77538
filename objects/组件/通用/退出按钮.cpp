#include "engine/tree/tree.h"
#include "engine/ui/button.h"

namespace {
// Ends the game.
class 退出按钮 : public Button {
public:
	void ready() override {
		pressed.connect(*this, [this] { tree()->request_quit(); });
	}
	FIELDS(退出按钮, Button)
};
}
DEFINE_FIELDS(退出按钮)
