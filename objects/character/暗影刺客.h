#pragma once
#include "code/战斗/敌人.h"

class Area;
class PackedScene;
class 暗影突击特效;

// Fights with a knife. If no hero is within its reach, he vanishes, dashes to the nearest one and strikes him. He can
// do that 突击最大次数 times.
class 暗影刺客 : public 敌人 {
public:
	int 获取已使用突击次数() const { return _已使用次数; }
	double 获取突击冷却剩余时间() const { return _冷却剩余时间; }
	bool 是否正在暗影突击() const { return _正在突击; }

	void 处理受击反馈(const Record& 攻击数据, const HitResult& 结果) override;
	void 设置控制状态来源(Id 来源标识, bool 是否启用) override;
	void 开始死亡流程(const Record& 攻击数据 = {}) override;

	// --- The dash, in s and px
	int 突击最大次数 = 3;
	double 突击冷却 = 3; // from the start of one dash to the start of the next
	double 突击持续时间 = 0.1;
	double 突击停靠距离 = 18; // how far before the hero he stops
	double 突击伤害 = 15, 突击击退值 = 150;
	double 突击命中距离 = 30; // a hero farther away at the end of the dash isn't hit
	Res<PackedScene> 突击特效场景;
	// If these are empty, the nodes with the usual names are used.
	Ref<Area> 远程攻击范围; // how far he dashes
	Ref<Ray> 近战检测射线;  // he uses the knife against a hero whom this ray meets

	void enter() override;
	void exit() override;
	void fixed(double delta) override;
	FIELDS(暗影刺客, 敌人, 突击最大次数, 突击冷却, 突击持续时间, 突击停靠距离, 突击伤害, 突击击退值, 突击命中距离,
	       突击特效场景, 远程攻击范围, 近战检测射线)

private:
	bool 尝试突击();
	bool 近处有英雄();
	战斗者* 查找突击目标() const;
	void 到达();
	void 尝试命中();
	void 取消突击();
	void 结束突击();
	void 结束特效();

	int _已使用次数 = 0;
	double _冷却剩余时间 = 0;
	bool _正在突击 = false;
	double _方向 = 1;
	Ref<战斗者> _目标;
	Ref<暗影突击特效> _特效;
};
