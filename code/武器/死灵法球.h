#pragma once
#include "code/武器/魔法球.h"

// An orb that leaves puffs of dark smoke behind.
class 死灵法球 : public 定点魔法球 {
public:
	死灵法球() { 锁定瞄准点偏移 = {0, 10}; }
	void 初始化投射物(const 投射物配置& 配置) override;
	void 命中结算() override;

	Res<PackedScene> 黑烟场景;
	double 黑烟生成间隔 = 0.09;
	Vec2 黑烟生成范围{4, 3}; // px to each side
	int 命中额外黑烟次数 = 2;
	Color 黑烟起始颜色{0.12, 0.07, 0.16, 0.9}, 黑烟中段颜色{0.055, 0.025, 0.075, 0.68},
	    黑烟末尾颜色{0.01, 0.01, 0.015, 0};

	void fixed(double delta) override;
	FIELDS(死灵法球, 定点魔法球, 黑烟场景, 黑烟生成间隔, 黑烟生成范围, 命中额外黑烟次数, 黑烟起始颜色, 黑烟中段颜色,
	       黑烟末尾颜色)

private:
	void 生成黑烟();
	double _黑烟计时 = 0;
};
