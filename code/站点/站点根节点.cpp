#include "code/站点/站点根节点.h"

DEFINE_FIELDS(站点根节点, field_range("主角后方释放距离", 0, 5000))
