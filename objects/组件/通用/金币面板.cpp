#include "objects/组件/通用/金币面板.h"
#include "code/save_system/长期档案.h"
#include "code/核心/global_data.h"
#include "engine/tree/tree.h"
#include "engine/ui/label.h"

DEFINE_FIELDS(金币面板)

void 金币面板::ready() {
	auto 全局 = singleton<GlobalData>(*this);
	if (!全局 || !coin_label) return;
	显示(*coin_label, 全局->coin(), false);
	全局->coin_changed.connect(*this, [this](std::int64_t 金币) {
		if (!coin_label) return;
		auto 档案 = singleton<长期档案>(*this);
		档案 && 档案->正在恢复本局() ? 显示(*coin_label, 金币, false) : 更新(*coin_label, 金币);
	});
}
