#include "code/audio/界面点击音.h"
#include "code/audio/sound_manager.h"
#include "engine/tree/tree.h"
#include "engine/ui/button.h"
#include "engine/ui/input_event.h"
#include "engine/ui/range.h"

void 界面点击音::ready() {
	tree()->node_added.connect(*this, &界面点击音::记下新节点);
	tree()->root().each([this](Node& 节点) { 接上(节点); });
}

// Connects new controls at the end of the frame. By then their screen has connected itself to them. So the screen
// handles a press first, and the click sounds afterwards.
void 界面点击音::记下新节点(Node& 节点) {
	auto 控件 = dynamic_cast<Control*>(&节点);
	if (!控件) return;
	_新控件.push_back(控件);
	if (_新控件.size() > 1) return;
	defer([this] {
		for (auto& 新控件 : std::exchange(_新控件, {}))
			if (新控件) 接上(*新控件);
	});
}

// A node that gets another parent is connected again. That is harmless, because a signal keeps each listener only once.
void 界面点击音::接上(Node& 节点) {
	if (auto 按钮 = dynamic_cast<Button*>(&节点)) {
		按钮->pressed.connect(*this, &界面点击音::按下, 按钮);
		按钮->pointed.connect(*this, &界面点击音::触碰, 按钮);
	} else if (auto 滑条 = dynamic_cast<Slider*>(&节点)) {
		滑条->changed.connect(*this, &界面点击音::滑动);
	}
}

void 界面点击音::按下(Button* 按钮) {
	for (Node* 节点 = 按钮; 节点; 节点 = 节点->parent())
		if (节点->stored(按钮静音)) return;
	_声音.play_通用按钮音效();
}

// A disabled button doesn't emit `pressed`, so its sound is played here.
void 界面点击音::触碰(InputEvent& 事件, Button* 按钮) {
	if (按钮->disabled() && 事件.kind == InputEvent::Kind::Press && 事件.main_button())
		_声音.play_sfx("SFX_UI_DISABLED", -4, 0, 80);
}

void 界面点击音::滑动() { _声音.play_sfx("SFX_UI_BUTTON", -8, 0, 45); }
