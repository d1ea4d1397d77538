#include "code/武器/死灵黑烟.h"
#include "code/武器/necro_smoke_vfx_pool.h"
#include "engine/draw/material.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(死灵黑烟, field_range("粒子数量", 1, 64), field_range("粒子寿命", 0.05, 1),
              field_range("最小像素尺寸", 1, 12), field_range("最大像素尺寸", 1, 16), field_range("上浮速度", 0, 120),
              field_range("像素切片", 1, 12), field_range("像素消散强度", 0, 1), field_range("总体透明度", 0, 1))

void 死灵黑烟::ready() {
	one_shot = true;
	at_once = 1;
	randomness = 0.72;
	应用粒子设置();
	应用像素消散材质();
	if (!池托管) 激活(world_position());
}

void 死灵黑烟::设置黑烟配置(const 黑烟配置& 配置) {
	起始颜色 = 配置.起始颜色.value_or(起始颜色);
	中段颜色 = 配置.中段颜色.value_or(中段颜色);
	末尾颜色 = 配置.末尾颜色.value_or(末尾颜色);
	if (is_ready()) 应用粒子设置();
}

void 死灵黑烟::应用粒子设置() {
	amount = 粒子数量;
	life = 粒子寿命;
	黑烟形态 形态{生成区域, 最小像素尺寸, 最大像素尺寸, 上浮速度, 起始颜色, 中段颜色, 末尾颜色};
	auto 池 = singleton<NecroSmokeVfxPool>(*this);
	flight = 池 ? 池->获取飞行方式(形态) : 形态.创建飞行方式();
}

void 死灵黑烟::应用像素消散材质() {
	if (!material || !material->shader) return;
	黑烟消散 消散{material, 像素切片, 像素消散强度, 总体透明度};
	auto 池 = singleton<NecroSmokeVfxPool>(*this);
	material = 池 ? 池->获取材质(消散) : 消散.创建材质();
}

void 死灵黑烟::激活(Vec2 全局位置) {
	if (!in_tree()) return;
	set_world_position(全局位置);
	set_visible(true);
	reset_interpolation();
	_激活中 = true;
	restart();
	constexpr double 回收余量秒 = 0.2;
	after(*this, life + 回收余量秒, [this, 代次 = ++_回收代次] { 定时回收(代次); });
}

void 死灵黑烟::定时回收(int 代次) {
	if (代次 != _回收代次 || !_激活中) return;
	_激活中 = false;
	set_emitting(false);
	set_visible(false);
	池托管 ? 需要回收(*this) : free_later();
}

Res<ParticleFlight> 黑烟形态::创建飞行方式() const {
	auto 资源 = make_resource<ParticleFlight>();
	auto& 飞行 = 资源.edit();
	飞行.shape = EmissionShape::Box;
	飞行.box = 生成区域 * 0.5;
	飞行.spread = 55;
	飞行.speed = {std::max(上浮速度 * 0.35, 1.0), std::max(上浮速度, 1.0)};
	飞行.gravity = {0, 上浮速度 * -0.24};
	飞行.damping = {10, 20};
	飞行.size = {最小像素尺寸, std::max(最小像素尺寸, 最大像素尺寸)};
	飞行.size_over_life.points = {{0, 0.72}, {0.2, 1}, {0.68, 0.68}, {1, 0}};
	飞行.color_over_life.stops = {{0, 起始颜色}, {0.45, 中段颜色}, {1, 末尾颜色}};
	return 资源;
}

Res<Material> 黑烟消散::创建材质() const {
	auto 副本 = copy_of(原材质);
	副本.edit().set("pixel_grid", 像素切片);
	副本.edit().set("dissolve_strength", 像素消散强度);
	副本.edit().set("opacity", 总体透明度);
	return 副本;
}
