#pragma once
#include "engine/ui/boxes.h"

// Says what an item or a core is and does. It grows upward with its text; who shows it is its host.
class 物品详情面板 : public Panel {
public:
	void show_item_details(const Res<Resource>& 物品, bool 显示简短描述 = false);
	std::string 获取物品详细属性文本(const Res<Resource>& 物品) const;
	FIELDS(物品详情面板, Panel)
};
