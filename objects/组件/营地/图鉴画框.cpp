#include "objects/组件/营地/图鉴画框.h"
#include "code/图鉴/codex_system.h"
#include "engine/ui/picture_box.h"

DEFINE_FIELDS(图鉴画框, field_range("最大倍数", 0.5, 4))

void 图鉴画框::显示(const 图鉴条目& 条目) {
	const bool 见品质 = 条目.已发现 && 条目.品质;
	set_look(见品质 ? 品质外观.at(std::size_t(*条目.品质)) : 普通外观);
	背景->set_picture(条目.已发现 ? 已知背景 : 未知背景);
	背景->set_visible(!见品质);
	图像->tint = 条目.已发现 ? Color() : Color{0, 0, 0, 1};
	图像->set_picture(条目.纹理);
	if (条目.纹理) 图像->set_zoom(倍数(条目.纹理->size()));
}

double 图鉴画框::倍数(Vec2 大小) const {
	const Vec2 余地 = 图像->place().size;
	double 倍数 = 最大倍数;
	while (大小.x * 倍数 > 余地.x || 大小.y * 倍数 > 余地.y) 倍数 /= 2;
	return 倍数;
}
