#pragma once
#include "engine/draw/particles.h"

// A small flame of square pixels. Its fields say how it burns. The settings of the emitter are computed from them when
// it enters the tree.
class 篝火火焰粒子 : public Particles {
public:
	Color 火焰颜色_内焰{1, 0.95, 0.36, 1}, 火焰颜色_中焰{1, 0.42, 0.08, 1}, 火焰颜色_外焰{0.72, 0.08, 0.03, 0.9};
	double 燃烧速率 = 1;
	int 粒子数量 = 96;
	double 粒子寿命 = 0.78, 喷发随机性 = 0.62;
	double 像素颗粒大小 = 3, 火焰宽度 = 14, 火焰高度 = 38, 横向摇摆 = 9, 湍流强度 = 4;
	double 预热秒数 = 0.8;

	bool 自动播放() const { return _自动播放; }
	void 设置自动播放(bool 是否播放); // can also start and stop a flame that is in the tree

	void enter() override;
	std::optional<Rect> drawn_area() const override;
	FIELDS(篝火火焰粒子, Particles, 火焰颜色_内焰, 火焰颜色_中焰, 火焰颜色_外焰, 燃烧速率, 粒子数量, 粒子寿命,
	       喷发随机性, 像素颗粒大小, 火焰宽度, 火焰高度, 横向摇摆, 湍流强度, 预热秒数)

private:
	void 应用粒子设置();
	Res<ParticleFlight> 创建飞行方式() const;
	bool _自动播放 = true;
};
