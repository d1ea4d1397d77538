#pragma once
#include "engine/ui/picture_box.h"

// The ground behind a skill's sign, in the colours of the hero whose skill it is.
class 技能底图 : public PictureBox {
public:
	std::map<Id, Res<Picture>> 各英雄;

	// All that lie below a panel.
	static void 设置英雄(const Node& 面板, Id 英雄);
	FIELDS(技能底图, PictureBox, 各英雄)
};
