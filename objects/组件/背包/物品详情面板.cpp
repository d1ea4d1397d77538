#include "objects/组件/背包/物品详情面板.h"

DEFINE_FIELDS(物品详情面板)

void 物品详情面板::show_item_details(const Res<Resource>&, bool) {}
std::string 物品详情面板::获取物品详细属性文本(const Res<Resource>&) const { return {}; }
