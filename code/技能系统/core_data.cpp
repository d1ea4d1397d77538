#include "code/技能系统/core_data.h"

DEFINE_FIELDS(CoreData)
