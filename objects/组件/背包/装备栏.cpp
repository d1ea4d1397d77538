#include "objects/组件/背包/装备栏.h"

DEFINE_FIELDS(装备栏)

装备栏* 装备栏::查找(const Tree&, const EquipNode&) { return nullptr; }
void 装备栏::bind_equip_node(EquipNode*) {}
操作结果 装备栏::脱下装备到背包(物品格子&) { return 失败("missing_item"); }
投放物 装备栏::获取投放物(物品格子&) { return {}; }
std::span<const Id> 装备栏::投放次序() const { return {}; }
bool 装备栏::交出(物品格子&, const 投放物&, const 投放结果&) { return false; }
主角色* 装备栏::投放目标角色() { return nullptr; }
