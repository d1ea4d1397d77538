#include "objects/组件/背包/快捷栏.h"

DEFINE_FIELDS(快捷栏)

void 快捷栏::打开装备外部选择栏(装备栏&, 物品格子&) {}
void 快捷栏::关闭外部选择栏(bool) {}
void 快捷栏::播放滑出() {}
void 快捷栏::播放滑入() {}
void 快捷栏::设置弹出遮挡来源(bool) {}
