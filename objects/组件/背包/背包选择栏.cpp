#include "objects/组件/背包/背包选择栏.h"

DEFINE_FIELDS(背包选择栏)

void 背包选择栏::打开(int, 物品格子&) {}
