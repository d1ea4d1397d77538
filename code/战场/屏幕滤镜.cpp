#include "code/战场/屏幕滤镜.h"
#include "code/核心/game.h"
#include "engine/draw/material.h"
#include "engine/draw/shapes.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(屏幕滤镜, field_property<&屏幕滤镜::效果启用, &屏幕滤镜::设置效果启用>("效果启用"))
DEFINE_FIELDS(crt滤镜, field_range("效果总强度", 0, 1), field_range("色调强度", 0, 1), field_range("亮度", 0, 2),
              field_range("对比度", 0.5, 1.5), field_range("饱和度", 0, 2), field_range("桶形畸变", 0, 0.5),
              field_range("色差强度", 0, 0.02), field_range("扫描线密度", 0, 800), field_range("扫描线粗细", 0.1, 0.9),
              field_range("扫描线强度", 0, 1), field_range("扫描线滚动速度", -10, 10), field_range("格栅强度", 0, 1),
              field_range("格栅像素宽度", 1, 12), field_range("暗角强度", 0, 1), field_range("暗角范围", 0.1, 1),
              field_range("噪点强度", 0, 1), field_range("闪烁强度", 0, 1), field_range("闪烁速度", 0, 30))
DEFINE_FIELDS(轻量crt滤镜, field_range("扫描线强度", 0, 1), field_range("畸变强度", 0, 1),
              field_range("暗角强度", 0, 1), field_range("暗角浓度", 0, 1), field_range("格栅强度", 0, 1),
              field_range("亮度提升", 1, 2))

// --- All filters

void 屏幕滤镜::enter() {
	set_pause_mode(PauseMode::AlwaysRuns);
	pointer_mode = PointerMode::Ignore;
	同步材质();
	刷新启用状态();
}

void 屏幕滤镜::field_changed(Id field) { 同步材质(); }

void 屏幕滤镜::设置效果启用(bool 是否启用) {
	_效果启用 = 是否启用;
	刷新启用状态();
}

void 屏幕滤镜::刷新启用状态() {
	set_visible(_效果启用);
	if (auto 拷贝 = 屏幕拷贝节点.alive()) 拷贝->on = _效果启用;
}

void 屏幕滤镜::同步材质() {
	if (!material || !material->shader) return;
	// The scene's material is shared by all its instances, so only a copy may be changed.
	if (material != _材质) material = _材质 = copy_of(material);
	写入参数(_材质.edit());
}

// --- crt滤镜

void crt滤镜::设置整体色调(const Color& 颜色) {
	整体色调 = 颜色;
	同步材质();
}

void crt滤镜::写入参数(Material& 材质) const {
	static constexpr std::pair<Id, double crt滤镜::*> 参数[] = {
	    {"effect_strength", &crt滤镜::效果总强度},
	    {"tint_strength", &crt滤镜::色调强度},
	    {"brightness", &crt滤镜::亮度},
	    {"contrast", &crt滤镜::对比度},
	    {"saturation", &crt滤镜::饱和度},
	    {"barrel_distortion", &crt滤镜::桶形畸变},
	    {"chromatic_aberration", &crt滤镜::色差强度},
	    {"scanline_density", &crt滤镜::扫描线密度},
	    {"scanline_thickness", &crt滤镜::扫描线粗细},
	    {"scanline_strength", &crt滤镜::扫描线强度},
	    {"scanline_scroll_speed", &crt滤镜::扫描线滚动速度},
	    {"grille_strength", &crt滤镜::格栅强度},
	    {"grille_pixel_width", &crt滤镜::格栅像素宽度},
	    {"vignette_strength", &crt滤镜::暗角强度},
	    {"vignette_extent", &crt滤镜::暗角范围},
	    {"noise_strength", &crt滤镜::噪点强度},
	    {"flicker_strength", &crt滤镜::闪烁强度},
	    {"flicker_speed", &crt滤镜::闪烁速度},
	};
	for (auto& [名称, 字段] : 参数) 材质.set(名称, this->*字段);
	材质.set("tint_color", 整体色调);
}

// --- 轻量crt滤镜

void 轻量crt滤镜::enter() {
	屏幕滤镜::enter();
	defer([this] { 绑定游戏设置(); });
}

void 轻量crt滤镜::绑定游戏设置() {
	auto 游戏 = singleton<Game>(*this);
	if (!游戏) return;
	游戏->轻量crt效果设置变化.connect(*this, &轻量crt滤镜::设置效果启用);
	设置效果启用(游戏->是否启用轻量crt效果());
}

void 轻量crt滤镜::写入参数(Material& 材质) const {
	材质.set("resolution", 虚拟分辨率);
	材质.set("scan_line_amount", 扫描线强度);
	材质.set("warp_amount", 畸变强度);
	材质.set("vignette_amount", 暗角强度);
	材质.set("vignette_intensity", 暗角浓度);
	材质.set("grille_amount", 格栅强度);
	材质.set("brightness_boost", 亮度提升);
}
