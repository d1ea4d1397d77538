#include "objects/组件/营地/图鉴画框.h"
#include "code/图鉴/codex_system.h"
#include "code/战场/精灵镜像.h"
#include "code/武器/武器摆位.h"
#include "engine/draw/sprite.h"
#include "engine/tree/packed_scene.h"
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
	if (_武器) _武器->free_now();
	if (条目.敌人场景) 画武器(*条目.敌人场景);
}

// Draws an enemy's weapon over his body, in the place where he holds it in a fight.
void 图鉴画框::画武器(const PackedScene& 敌人场景) {
	auto 敌人 = 敌人场景.make();
	auto 摆位 = 敌人 ? 敌人->first<武器摆位>() : nullptr;
	auto 武器 = 摆位 ? dynamic_cast<Node2D*>(摆位->parent()) : nullptr;
	auto 身体 = 武器 ? 武器->parent()->first<Sprite>() : nullptr;
	if (!身体) return;
	武器->set_position(摆位->固定偏移);
	const double 比例 = 图像->zoom() / 身体->scale().x;
	const Vec2 中心 = 绘制变换(*身体) * 身体->rect().center();
	_武器 = 图像->make_child<Node2D>("武器");
	照抄精灵(*武器, {{比例, 0}, {0, 比例}, 图像->place().size * 0.5 - 中心 * 比例}, *_武器);
}

double 图鉴画框::倍数(Vec2 大小) const {
	const Vec2 余地 = 图像->place().size;
	double 倍数 = 最大倍数;
	while (大小.x * 倍数 > 余地.x || 大小.y * 倍数 > 余地.y) 倍数 /= 2;
	return 倍数;
}
