#pragma once
#include "engine/ui/picture_box.h"

class ScreenCopy;

// Covers the whole screen and shows what has been drawn beneath it, changed by its material. The material reads a copy
// of the screen, 屏幕拷贝节点, which comes before the filter in the tree. The screen isn't copied while the filter is
// off.
class 屏幕滤镜 : public ColorBlock {
public:
	bool 效果启用() const { return _效果启用; }
	void 设置效果启用(bool 是否启用);

	Ref<ScreenCopy> 屏幕拷贝节点;

	void enter() override;
	void field_changed(Id field) override;
	FIELDS(屏幕滤镜, ColorBlock, 屏幕拷贝节点)

protected:
	// Writes the filter's settings into its own material.
	virtual void 写入参数(Material& 材质) const = 0;
	void 同步材质();

private:
	void 刷新启用状态();
	Res<Material> _材质;
	bool _效果启用 = true;
};

// All effects of an old CRT screen.
class crt滤镜 : public 屏幕滤镜 {
public:
	double 效果总强度 = 0.75;
	Color 整体色调{0.92, 0.88, 0.78, 1};
	double 色调强度 = 0.12, 亮度 = 1, 对比度 = 1.06, 饱和度 = 0.92;
	double 桶形畸变 = 0.04, 色差强度 = 0.002;
	double 扫描线密度 = 240, 扫描线粗细 = 0.5, 扫描线强度 = 0.3, 扫描线滚动速度 = 0;
	double 格栅强度 = 0.12, 格栅像素宽度 = 3;
	double 暗角强度 = 0.35, 暗角范围 = 0.6;
	double 噪点强度 = 0.03, 闪烁强度 = 0.02, 闪烁速度 = 9;
	void 设置整体色调(const Color& 颜色);

	FIELDS(crt滤镜, 屏幕滤镜, 效果总强度, 整体色调, 色调强度, 亮度, 对比度, 饱和度, 桶形畸变, 色差强度, 扫描线密度,
	       扫描线粗细, 扫描线强度, 扫描线滚动速度, 格栅强度, 格栅像素宽度, 暗角强度, 暗角范围, 噪点强度, 闪烁强度,
	       闪烁速度)

protected:
	void 写入参数(Material& 材质) const override;
};

// A light CRT filter with lines, a little bend and darker corners. The player can switch it on in the settings.
class 轻量crt滤镜 : public 屏幕滤镜 {
public:
	Vec2 虚拟分辨率{360, 780};
	double 扫描线强度 = 0.5, 畸变强度 = 0.05, 暗角强度 = 0.5, 暗角浓度 = 0.3, 格栅强度 = 0.05, 亮度提升 = 1.2;

	void enter() override;
	FIELDS(轻量crt滤镜, 屏幕滤镜, 虚拟分辨率, 扫描线强度, 畸变强度, 暗角强度, 暗角浓度, 格栅强度, 亮度提升)

protected:
	void 写入参数(Material& 材质) const override;

private:
	void 绑定游戏设置();
};
