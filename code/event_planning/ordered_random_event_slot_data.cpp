#include "code/event_planning/ordered_random_event_slot_data.h"
#include "engine/system/text.h"

DEFINE_FIELDS(OrderedRandomEventOptionData, field_range("相对权重", 0, 1000))
DEFINE_FIELDS(OrderedRandomEventSlotData)

std::string OrderedRandomEventSlotData::获取提示文本() const {
	auto 标识 = trimmed(槽位标识.text());
	return 标识.empty() ? "未命名有序随机槽" : "有序随机槽：" + std::string(标识);
}
