#include "objects/组件/营地/图鉴进度.h"
#include "code/图鉴/codex_system.h"
#include "engine/ui/label.h"
#include "engine/ui/range.h"

DEFINE_FIELDS(图鉴进度)

void 图鉴进度::显示(const 图鉴计数& 计数) {
	计数标签->set_text("(" + std::to_string(计数.已发现) + "/" + std::to_string(计数.总数) + ")");
	进度条->set_highest(计数.总数);
	进度条->set_value(计数.已发现);
}
