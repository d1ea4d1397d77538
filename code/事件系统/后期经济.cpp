#include "code/事件系统/后期经济.h"
#include "code/事件系统/encounter_event_resource.h"

bool 后期经济::准备后期经济额外事件(int 下一事件索引) { return false; }
Res<EncounterEventResource> 后期经济::加载待执行后期经济事件资源() const { return nullptr; }
事件运行上下文 后期经济::创建后期经济额外事件上下文(int 目标索引) const { return {}; }
void 后期经济::清除待执行后期经济事件() {}
void 后期经济::关闭并清除待执行后期经济事件() {}
