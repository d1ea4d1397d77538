#pragma once
#include "code/物品/物品定义.h"
#include "engine/tree/node.h"

struct 试验物品 {
	Res<物品定义> 物品;
	int 数量 = 1;
	STRUCT_FIELDS(试验物品, 物品, 数量)
};

// Fills the backpack of a scene with items, so that panels can be tried out with them.
class 背包内容 : public Node {
public:
	std::vector<试验物品> 内容; // an empty entry leaves a cell free
	std::vector<Res<物品定义>> 奇迹栏;
	bool 打开背包 = true;

	void ready() override;
	FIELDS(背包内容, Node, 内容, 奇迹栏, 打开背包)
};
