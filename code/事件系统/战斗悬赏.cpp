#include "code/事件系统/战斗悬赏.h"
#include "engine/time/routines.h"

void 战斗悬赏::开始当前战斗悬赏() {}
int 战斗悬赏::获取当前悬赏敌人生成次数() const { return 1; }
void 战斗悬赏::应用当前战斗悬赏到敌人(Node2D& 敌人) {}
void 战斗悬赏::恢复当前悬赏到下一场战斗() {}
Task<bool> 战斗悬赏::结算当前战斗悬赏(std::uint64_t 场景令牌) { co_return true; }
void 战斗悬赏::清除当前战斗悬赏() {}
void 战斗悬赏::清除全部战斗悬赏状态() {}
