#include "code/物品/背包.h"
#include "engine/tree/tree.h"

背包* 背包::查找(const Tree& 树) {
	背包* 找到 = nullptr;
	树.each_in_group(组名, [&](Node& 面板) {
		if (!找到) 找到 = dynamic_cast<背包*>(&面板);
	});
	return 找到;
}
