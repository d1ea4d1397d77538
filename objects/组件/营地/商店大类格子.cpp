#include "objects/组件/营地/商店大类格子.h"
#include "engine/time/animation_player.h"
#include "engine/ui/input_event.h"
#include "engine/ui/label.h"
#include "engine/ui/picture_box.h"
#include "objects/组件/通用/动效.h"
#include "objects/组件/通用/返回节点.h"

DEFINE_FIELDS(ShopCategoryEntryData)
DEFINE_FIELDS(商店大类格子, field_range("滑动取消阈值像素", 4, 64))

void 商店大类格子::ready() {
	if (大类资源) {
		图标节点->set_picture(大类资源->图标);
		for (auto& 标题 : {标题节点, 面板标题})
			if (标题) 标题->set_text(大类资源->标题);
		for (auto& 描述 : {描述节点, 面板描述})
			if (描述) 描述->set_text(大类资源->描述文字);
	}
	if (!目标面板) return;
	pressed.connect(*this, &商店大类格子::打开目标面板);
	if (auto 返回 = 目标面板->first<返回节点>()) 返回->返回请求.connect(*this, &商店大类格子::关闭目标面板);
}

void 商店大类格子::打开目标面板() { 动效::开合(*目标面板, 目标面板->child<AnimationPlayer>("动画"), "打开", true); }

void 商店大类格子::关闭目标面板() {
	if (目标面板->visible()) 动效::开合(*目标面板, 目标面板->child<AnimationPlayer>("动画"), "关闭", false);
}

void 商店大类格子::pointer(InputEvent& event) {
	if (event.kind == InputEvent::Kind::Press) _按下位置 = event.position;
	bool 滑动 = held() && (event.position - _按下位置).length() >= 滑动取消阈值像素;
	if (滑动) event.handle();
	Button::pointer(event);
}
