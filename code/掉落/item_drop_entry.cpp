/*
 * Draws the number of items in a drop; negative limits count as 0, so -3 to 2 becomes 0 to 2.
 */
#include "code/掉落/item_drop_entry.h"
#include "code/物品/物品定义.h"
#include "engine/system/random.h"

DEFINE_FIELDS(ItemDropEntry, field_range("drop_chance", 0, 1), field_range("min_count", 0, 99),
              field_range("max_count", 0, 99))

int ItemDropEntry::获取数量(Random& 随机) const {
	return int(随机.whole(std::max(min_count, 0), std::max(max_count, 0)));
}
