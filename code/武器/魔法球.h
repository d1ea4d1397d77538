#pragma once
#include "code/武器/飞行投射物.h"

class SoundNode2D;
struct HitResult;

// The projectile of a staff. It follows its target, hits once and disappears. If the target is gone, it looks for
// another one. It flies through everybody else.
class 魔法球 : public 飞行投射物 {
public:
	void 初始化投射物(const 投射物配置& 配置) override;
	// Jumps to the target, hurts it and ends.
	virtual void 命中结算();

	double 重量 = 1, 单位重量速度贡献 = 220, 最小飞行速度 = 260; // px/s
	// The normal time of a flight is distance / speed. An orb that has flown 最长飞行时长倍率 times as long hits its
	// target immediately, however far away the target is.
	double 最短飞行时间 = 0.08, 最长飞行时长倍率 = 3;
	// An orb within this distance of its target has arrived. A hurt box without an enabled shape counts as a circle
	// with this radius.
	double 命中判定距离 = 6;
	bool 自动跟踪敌人 = true, 目标丢失后自动换目标 = true;
	double 重新索敌半径 = 220;
	Res<PackedScene> 命中光场景; // the light must free itself

	void ready() override;
	void fixed(double delta) override;
	FIELDS(魔法球, 飞行投射物, 重量, 单位重量速度贡献, 最小飞行速度, 最短飞行时间, 最长飞行时长倍率, 命中判定距离,
	       自动跟踪敌人, 目标丢失后自动换目标, 重新索敌半径, 命中光场景)

protected:
	virtual void 命中结算后处理(HurtBox& 受击区域, const HitResult& 结算结果) {}

private:
	void 跟踪目标();
	void 搜索新目标();
	void 转向(Vec2 路);
	bool 已到达() const;
	void 显示命中光();

	std::uint32_t _攻击遮罩 = 0;
	double _速度 = 0, _飞行时间上限 = 0, _已飞行时间 = 0;
	bool _已命中 = false;
	Ref<SoundNode2D> _飞行音效;
};

// An orb that flies to the place where its target was at the launch.
class 定点魔法球 : public 魔法球 {
public:
	void 初始化投射物(const 投射物配置& 配置) override;
	Vec2 获取当前目标位置(Vec2 默认值) const override;

	Vec2 锁定瞄准点偏移;

	FIELDS(定点魔法球, 魔法球, 锁定瞄准点偏移)

private:
	std::optional<Vec2> _锁定点;
};
