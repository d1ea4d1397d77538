#pragma once
#include "code/战斗/血怒.h"
#include "objects/character/兽人战士.h"

// Fights like 兽人战士. He also has a rage, in which he loses health until he dies.
class 哥布林战士 : public 兽人战士, public 血怒字段 {
public:
	void 开始死亡流程(const Record& 攻击数据 = {}) override;

	double 血怒破甲率倍率 = 2;

	void ready() override;
	void exit() override;
	FIELDS(哥布林战士, 兽人战士, 血怒破甲率倍率)

private:
	void 结束血怒();

	血怒 _血怒{*this, *this, "goblin_warrior_blood_rage"};
	double _平时破甲率 = 0; // value of 破甲率 before the rage; restored when the rage ends
};
