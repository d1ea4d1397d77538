#include "code/前台/end_text_entry.h"
#include "engine/system/text.h"

DEFINE_FIELDS(EndTextEntry)

bool EndTextEntry::是否匹配结局(结局状态 状态, Id 难度标识) const {
	return 结局类型 == 状态 && !trimmed(文本).empty() && (适用难度标识.empty() || 适用难度标识 == 难度标识);
}
