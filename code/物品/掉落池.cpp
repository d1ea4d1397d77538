#include "code/物品/掉落池.h"

DEFINE_FIELDS(掉落池)
