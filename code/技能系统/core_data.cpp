#include "code/技能系统/core_data.h"
#include "engine/draw/picture.h"

DEFINE_FIELDS(CoreData)
