#include "code/站点/general_event_data.h"
#include "engine/system/text.h"

DEFINE_FIELDS(GeneralEventData)

bool GeneralEventData::是否有效() const { return !trimmed(事件标题).empty(); }
