#include "engine/tree/canvas_node.h"
#include "objects/组件/营地/每日宝箱奖励面板.h"
#include "objects/组件/通用/开合面板.h"
#include "objects/组件/通用/自行弹出.h"

namespace {
// The interface over the picture of the camp. While one of its panels is open, no other panel opens by itself.
class 营地界面 : public Layer, public 弹出场所 {
	bool 被占用(const Node&) const override {
		return first([](Node& 一个) {
			auto 控件 = dynamic_cast<Control*>(&一个);
			bool 是面板 = dynamic_cast<开合面板*>(控件) || dynamic_cast<每日宝箱奖励面板*>(控件);
			return 是面板 && 控件->visible_in_tree();
		});
	}
	FIELDS(营地界面, Layer)
};

DEFINE_FIELDS(营地界面)
}
