#include "objects/screen/试验/背包内容.h"
#include "code/物品/背包.h"
#include "engine/tree/tree.h"
#include "objects/组件/背包/背包面板节点.h"

DEFINE_FIELDS(试验物品)
DEFINE_FIELDS(背包内容)

void 背包内容::ready() {
	auto 包 = 背包::查找(*tree());
	for (int 格号 = 0; auto& 格 : 内容) 包->放入格子(格号++, {格.物品, 格.数量});
	for (int 格号 = 背包::普通格数; auto& 物品 : 奇迹栏) 包->放入格子(格号++, 物品);
	if (auto 主节点 = 背包面板节点::查找(*tree()); 主节点 && 打开背包) 主节点->请求打开背包();
}
