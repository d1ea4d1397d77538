#pragma once
#include "objects/组件/通用/货币计数面板.h"

enum class 永久货币类型 : std::uint8_t { 渡鸦铜币, 奇迹晶石 };
ENUM_NAMES(永久货币类型, 渡鸦铜币, 奇迹晶石)
enum class 永久货币来源 : std::uint8_t { 永久持有量, 本局收集量 };
ENUM_NAMES(永久货币来源, 永久持有量, 本局收集量)

// Shows one of the two permanent currencies: the amount that the player owns, or the amount collected in this run.
class 渡鸦铜币面板 : public 货币计数面板 {
public:
	void 绑定数据来源();
	void 同步当前数量(bool 使用动画 = false);

	永久货币类型 显示货币 = 永久货币类型::渡鸦铜币;
	永久货币来源 面板数据来源 = 永久货币来源::永久持有量;
	Ref<Label> 数量标签;

	void ready() override;
	FIELDS(渡鸦铜币面板, 货币计数面板, 显示货币, 面板数据来源, 数量标签)

private:
	std::int64_t 当前数量() const;
	void 数量变化(std::int64_t 数量);
	void 本局数量变化(std::int64_t 渡鸦铜币, std::int64_t 奇迹晶石);
	void 本局开始();
};
