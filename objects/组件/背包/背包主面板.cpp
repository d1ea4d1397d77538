#include "objects/组件/背包/背包主面板.h"

DEFINE_FIELDS(背包主面板)

物品格子* 背包主面板::获取格子控件(int) const { return nullptr; }
int 背包主面板::获取格号(const 物品格子&) const { return -1; }
Control* 背包主面板::获取场景物品飞行目标(int) { return this; }
void 背包主面板::播放场景物品格子弹跳(int) {}
bool 背包主面板::可以接收(const 投放物&) { return false; }
投放结果 背包主面板::尝试接收(const 投放物&) { return 失败<投放结果>("not_accepted"); }
投放物 背包主面板::获取投放物(物品格子&) { return {}; }
std::span<const Id> 背包主面板::投放次序() const { return {}; }
bool 背包主面板::交出(物品格子&, const 投放物&, const 投放结果&) { return false; }
