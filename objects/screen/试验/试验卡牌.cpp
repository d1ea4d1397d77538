#include "objects/screen/试验/试验卡牌.h"

DEFINE_FIELDS(试验卡牌)
