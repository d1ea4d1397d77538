#pragma once
#include "engine/draw/camera.h"

// Has two far landscapes and shows the one that belongs to the run's difficulty.
class 视差背景切换 : public Parallax {
public:
	Ref<CanvasNode> 常规背景, 哥布林聚落背景;
	Id 哥布林聚落难度标识 = "goblin_settlement";
	// The layers in front of the landscape; in the goblin settlement they are tinted by its light.
	std::vector<Ref<CanvasNode>> 近景;
	Color 哥布林聚落光线;
	bool 输出调试日志 = false;

	void ready() override;
	FIELDS(视差背景切换, Parallax, 常规背景, 哥布林聚落背景, 哥布林聚落难度标识, 近景, 哥布林聚落光线, 输出调试日志)

private:
	void _应用难度背景();
	Id _解析本局难度标识() const;
};
