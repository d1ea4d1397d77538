/*
 * Fills the labels of one option and picks its style.
 */
#include "objects/组件/战斗/事件选项.h"
#include "code/站点/通用事件.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"

DEFINE_FIELDS(事件选项样式)
DEFINE_FIELDS(事件选项)

void 事件选项::显示(const 通用事件选项& 选项, bool 已选中) {
	_标识 = 选项.id;
	标题->set_text(选项.title);
	说明->set_text(选项.description);
	原因->set_text(选项.可选() ? "" : "[" + 选项.disabled_reason + "]");
	// Disabled comes before chosen: an option that is both gets 禁用样式, but still shows its check
	// mark.
	const auto& 样式 = !选项.可选() ? 禁用样式 : 已选中 ? 选中样式 : 普通样式;
	set_look(样式.框);
	标题->set_color(样式.标题颜色);
	说明->set_color(样式.说明颜色);
	对勾->set_visible(已选中);
}
