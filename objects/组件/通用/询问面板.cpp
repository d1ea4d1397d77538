#include "objects/组件/通用/询问面板.h"
#include "engine/ui/button.h"

DEFINE_FIELDS(询问面板)

void 询问面板::ready() {
	开合面板::ready();
	取消按钮->pressed.connect(*this, &询问面板::请求关闭);
	确认按钮->pressed.connect(*this, [this] {
		请求关闭();
		已确认();
	});
}
