#include "objects/组件/背包/选中格子.h"

DEFINE_FIELDS(选中格子)

选中格子* 选中格子::查找(const Tree&) { return nullptr; }
void 选中格子::开始拖拽(拖拽来源&, 物品格子&) {}
bool 选中格子::快速投放(拖拽来源&, 物品格子&, Id) { return false; }
