#include "code/事件系统/general_choice_event_resource.h"
#include "code/站点/general_event_data.h"
#include "engine/tree/packed_scene.h"

DEFINE_FIELDS(GeneralChoiceEventResource)

bool GeneralChoiceEventResource::是否有效() const { return 通用事件场景 && 通用事件配置 && 通用事件配置->是否有效(); }
