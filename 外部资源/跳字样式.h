#pragma once
#include "engine/core/resource.h"

class TextLook;

// One kind of floating number: how it looks and how it flies. It is thrown up, falls back and fades.
class 跳字样式 : public Resource {
public:
	Res<TextLook> 字样;
	bool 重要 = false; // replaces an unimportant number when too many are on the screen

	// Units: pixels and seconds
	double 存续时间 = 1.15;
	double 水平漂移速度 = 8; // highest speed to either side
	double 最小上抛速度 = 140, 最大上抛速度 = 165, 下落重力 = 240;
	double 淡出开始比例 = 0.58;        // share of 存续时间 after which it fades
	double 震颤幅度 = 0, 震颤频率 = 0; // sideways; gets weaker with time

	FIELDS(跳字样式, Resource, 字样, 重要, 存续时间, 水平漂移速度, 最小上抛速度, 最大上抛速度, 下落重力, 淡出开始比例,
	       震颤幅度, 震颤频率)
};
