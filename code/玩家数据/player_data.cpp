#include "code/玩家数据/player_data.h"

DEFINE_FIELDS(PlayerData)

void PlayerData::enter() { 读取(商品目录); }
