#pragma once
#include "engine/draw/particles.h"

// Colours that replace a puff's own.
struct 黑烟配置 {
	std::optional<Color> 起始颜色, 中段颜色, 末尾颜色;
};

// A puff of dark smoke: some squares that burst out, rise, shrink and fall apart. A puff from the pool plays when it is
// handed out, and sends 需要回收 at its end. Any other puff plays as soon as it enters the tree, and frees itself at
// its end.
class 死灵黑烟 : public Particles {
public:
	Signal<死灵黑烟&> 需要回收;

	void 激活(Vec2 全局位置); // restarts a puff that is already playing
	bool 是否激活中() const { return _激活中; }
	void 设置黑烟配置(const 黑烟配置& 配置);

	bool 池托管 = false; // set this before the puff enters the tree

	Color 起始颜色{0.12, 0.07, 0.16, 0.9}, 中段颜色{0.055, 0.025, 0.075, 0.68}, 末尾颜色{0.01, 0.01, 0.015, 0};
	int 粒子数量 = 10;
	double 粒子寿命 = 0.34;
	Vec2 生成区域{8, 6};
	double 最小像素尺寸 = 2, 最大像素尺寸 = 4;
	double 上浮速度 = 16;
	// How the puff falls apart.
	int 像素切片 = 3;
	double 像素消散强度 = 0.82, 总体透明度 = 1;

	void ready() override;
	FIELDS(死灵黑烟, Particles, 起始颜色, 中段颜色, 末尾颜色, 粒子数量, 粒子寿命, 生成区域, 最小像素尺寸, 最大像素尺寸,
	       上浮速度, 像素切片, 像素消散强度, 总体透明度)

private:
	void 应用粒子设置();
	void 应用像素消散材质();
	void 定时回收(int 代次);

	bool _激活中 = false;
	int _回收代次 = 0; // number of the latest play; the timers of earlier ones are ignored
};
