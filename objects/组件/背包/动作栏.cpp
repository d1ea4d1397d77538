#include "objects/组件/背包/动作栏.h"

DEFINE_FIELDS(动作栏)

void 动作栏::弹出(Vec2) {}
void 动作栏::收回(bool) {}
