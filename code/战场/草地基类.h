#pragma once
#include "engine/physics/area.h"

class Material;
class Shader;
class Sprite;

// A tuft of grass. Fighters who run through it push a damped spring, and the spring bends its picture. A tuft at rest,
// with nobody in it, costs no time.
class 草地基类 : public Area {
public:
	// --- For 草节点, which places the tufts
	void 设置草体形变启用(bool 启用);
	void 设置对象池状态(bool 启用); // true: it is placed and visible; false: it waits in the pool
	void 重置草体();

	Ref<Sprite> 草体精灵; // by default the tuft's first sprite
	Res<Shader> 草地着色器;
	Res<Material> 静止材质; // shared by all tufts at rest, so that they are drawn together
	bool 启用草体形变 = true;
	double 最大偏转 = 1;
	double 弹簧刚度 = 36, 弹簧阻尼 = 6.5;
	double 接触冲击力 = 6; // how fast the grass bends when a fighter comes in
	double 速度取样上限 = 180;

	void ready() override;
	void fixed(double delta) override;
	FIELDS(草地基类, Area, 草体精灵, 草地着色器, 静止材质, 启用草体形变, 最大偏转, 弹簧刚度, 弹簧阻尼, 接触冲击力,
	       速度取样上限)

private:
	void 角色进入(Body& 身体);
	// The sign of a fighter's speed along x; 0 if he stands still or isn't a fighter.
	double 移动方向(const Body* 身体) const;
	void 写入形变();

	Res<Material> _草地材质; // its own material, so that other tufts don't bend with it
	double _偏转 = 0, _偏转速度 = 0;
};
