#pragma once
#include "objects/组件/通用/循环动效.h"

enum class 晃动起始 : std::uint8_t { 正角, 负角 };
ENUM_NAMES(晃动起始, 正角, 负角)

// Swings its target to and fro around its current angle.
class 晃动节点 : public 循环动效 {
public:
	void 开始晃动() { 开始(); }
	void 停止晃动() { 停止(停止时复位); }
	void 停止晃动并回到基准角度() { 停止(true); }
	void 停止晃动但保持当前角度() { 停止(false); }
	void 重启晃动() { 重启(); }
	void 设置基准为当前角度() { 设置基准(); }

	std::optional<double> 自定义基准角度; // degrees, like all angles here; empty: the target's angle
	double 晃动角度 = 6;                  // how far it swings to each side
	double 单程时间 = 0.22;
	double 正角停留 = 0, 负角停留 = 0;
	晃动起始 起始方向 = 晃动起始::正角;
	bool 启动时先设置到起始角 = true;

	FIELDS(晃动节点, 循环动效, 自定义基准角度, 晃动角度, 单程时间, 正角停留, 负角停留, 起始方向, 启动时先设置到起始角)

private:
	bool 有幅度() const override { return 晃动角度 > 0; }
	Id 属性(const CanvasNode&) const override { return "rotation"; }
	void 已取基准() override;
	void 编排(Tween& 循环, CanvasNode& 目标) override;
};
