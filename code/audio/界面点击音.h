#pragma once
#include "engine/tree/node.h"

class Button;
class Control;
class InputEvent;
class SoundManager;

// Plays a click for every button and a tick for every slider. Screens needn't do anything for it, because this node
// watches which controls enter the tree.
class 界面点击音 : public Node {
public:
	explicit 界面点击音(SoundManager& 声音) : _声音(声音) {}
	void ready() override;

private:
	void 记下新节点(Node& 节点);
	void 接上(Node& 节点);
	void 按下(Button* 按钮);
	void 触碰(InputEvent& 事件, Button* 按钮);
	void 滑动();

	SoundManager& _声音;
	std::vector<Ref<Control>> _新控件; // controls that have entered the tree in this frame
};
