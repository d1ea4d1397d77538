#pragma once
#include "engine/system/random.h"
#include "objects/character/状态敌人.h"

enum class ForwardDirection : std::uint8_t;

// Flies at the party until it bumps into somebody. It strikes him once, flies back for a moment, and comes again.
class 蝙蝠 : public 状态敌人 {
public:
	enum State : int { 前进, 反飞, 受伤, 死亡 };

	蝙蝠() : 状态敌人(受伤, 死亡) {}

	double 撞击基础伤害 = 6, 撞击击退值 = 120;
	double 反飞最短时间 = 1, 反飞最长时间 = 3;

	void ready() override;
	void transition_state(int from, int to) override;
	void tick_physics(int state, double delta) override;
	FIELDS(蝙蝠, 状态敌人, 撞击基础伤害, 撞击击退值, 反飞最短时间, 反飞最长时间)

protected:
	int 选择状态(int state) override;
	void 中断动作() override;
	bool _should_play_idle_animation() const override { return true; }

private:
	HurtBox* 碰到的对手() const;
	void 尝试撞击();
	void 开始反飞();
	void 飞向(ForwardDirection 方向);

	double _反飞剩余时间 = 0;
	ForwardDirection _原始前进方向{}; // direction towards the heroes
	Random _随机;
};
