#include "objects/组件/营地/图鉴单格子.h"
#include "code/图鉴/codex_system.h"
#include "engine/ui/label.h"
#include "objects/组件/营地/图鉴画框.h"

DEFINE_FIELDS(图鉴单格子)

void 图鉴单格子::设置图鉴条目(const 图鉴条目& 条目) {
	_标识 = 条目.标识;
	图鉴图像->显示(条目);
	图鉴名称->set_text(条目.可见名称());
	图鉴名称->set_color(条目.已发现 ? std::optional(已知颜色) : std::nullopt);
	set_size({place().size.x, 图鉴名称->place().position.y + 图鉴名称->layout().size().y});
}

void 图鉴单格子::设置选中(bool 选中) { 选中框->set_visible(选中); }
