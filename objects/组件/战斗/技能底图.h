#pragma once
#include "engine/ui/picture_box.h"

// The background of a skill's icon, in the colours of the skill's hero.
class 技能底图 : public PictureBox {
public:
	std::map<Id, Res<Picture>> 各英雄;

	// Sets all 技能底图 below `面板` to the hero's colours.
	static void 设置英雄(const Node& 面板, Id 英雄);
	FIELDS(技能底图, PictureBox, 各英雄)
};
