#pragma once
#include "engine/ui/boxes.h"

class PackedScene;
class PictureBox;
struct 图鉴条目;

// The picture of a codex entry: an enemy in front of a landscape, an item in front of the colour of its rarity. Entries
// that aren't discovered yet are black shapes in the dark.
class 图鉴画框 : public Panel {
public:
	void 显示(const 图鉴条目& 条目);

	Ref<PictureBox> 背景, 图像;
	Res<Picture> 已知背景, 未知背景;
	Res<FrameLook> 普通外观;
	std::vector<Res<FrameLook>> 品质外观; // one frame for each rarity, from white to red
	double 最大倍数 = 1;                  // largest scale of the picture; it is halved until the picture fits

	FIELDS(图鉴画框, Panel, 背景, 图像, 已知背景, 未知背景, 普通外观, 品质外观, 最大倍数)

private:
	double 倍数(Vec2 大小) const;
	void 画武器(const PackedScene& 敌人场景);

	Ref<Node2D> _武器;
};
