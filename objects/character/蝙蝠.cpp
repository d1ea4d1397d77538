#include "objects/character/蝙蝠.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "code/战斗/命中几何.h"
#include "code/战斗/敌人招式.h"
#include "engine/physics/ray.h"
#include "engine/tree/tree.h"

DEFINE_FIELDS(蝙蝠, field_range("撞击基础伤害", 0, 999999), field_range("撞击击退值", 0, 999999),
              field_range("反飞最短时间", 1, 10), field_range("反飞最长时间", 1, 10))

void 蝙蝠::ready() {
	状态敌人::ready();
	_随机.seed(tree()->random().bits());
	if (移动节点) {
		移动节点->控制模式 = ControlMode::AUTO_ROLE;
		移动节点->自动职业类型 = AutoRole::WARRIOR;
		_原始前进方向 = 移动节点->自动前进方向;
	}
	// The ray is switched off, because a bat that detects a target would stop in front of it.
	if (敌人检测射线) {
		敌人检测射线->enabled = false;
		敌人检测射线->mask = 0;
	}
}

// --- States

int 蝙蝠::选择状态(int) { return _反飞剩余时间 > 0 ? 反飞 : 前进; }

void 蝙蝠::transition_state(int from, int to) {
	if (to == 前进) 飞向(_原始前进方向);
	状态敌人::transition_state(from, to);
}

void 蝙蝠::tick_physics(int state, double delta) {
	_反飞剩余时间 = std::max(_反飞剩余时间 - delta, 0.0);
	状态敌人::tick_physics(state, delta);
	if (state == 前进) 尝试撞击();
}

void 蝙蝠::中断动作() {
	_反飞剩余时间 = 0;
	飞向(_原始前进方向);
}

// --- Bumping into somebody

HurtBox* 蝙蝠::碰到的对手() const {
	for (auto& 接触 : contacts())
		if (HurtBox* 受击区域 = 碰到的受击框(接触.who.get(), *this)) return 受击区域;
	return nullptr;
}

void 蝙蝠::尝试撞击() {
	HurtBox* 受击区域 = 碰到的对手();
	Stats* 对手 = 查找属性(受击区域);
	if (!对手 || !对手->是否存活() || !节奏.update_agility_opening_wait_for_target(0, 对手)) return;
	Record 攻击数据 = 敌人招式::攻击数据(
	    *this, {.伤害 = 撞击基础伤害, .击退值 = 撞击击退值, .方向 = 移动节点 ? 移动节点->获取朝向符号() : 1});
	受击区域->受到武器伤害(攻击数据);
	开始反飞(); // the bat flies back even if reflected damage has hurt it
}

void 蝙蝠::开始反飞() {
	auto [最短, 最长] = std::minmax(反飞最短时间, 反飞最长时间);
	_反飞剩余时间 = _随机.real(最短, 最长);
	飞向(_原始前进方向 == ForwardDirection::LEFT ? ForwardDirection::RIGHT : ForwardDirection::LEFT);
}

void 蝙蝠::飞向(ForwardDirection 方向) {
	if (移动节点) 移动节点->自动前进方向 = 方向;
}
