#include "objects/组件/通用/返回节点.h"
#include "engine/ui/button.h"

DEFINE_FIELDS(返回节点)

void 返回节点::ready() {
	if (!点击框) return;
	点击框->pressed.connect(*this, [this] {
		if (触发关闭按钮) 触发关闭按钮->pressed();
		返回请求();
	});
}
