#include "code/audio/sound_manager.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/状态系统/status_controller.h"
#include "code/状态系统/status_instance.h"
#include "code/状态系统/破甲连锁.h"

namespace {
// When the status runs out, the fighter's armour bursts: he takes damage and is thrown up, and enemies nearby get the
// status.
class ArmorBreakChainStatusEffectData : public StatusEffectData {
	double 默认传递半径 = 50;
	double 向上弹起倍率 = 2;
	double 传递伤害比例 = 1; // share of 破甲连锁::伤害

	// Acts only in the last update, when no time is left. If the status is removed earlier, nothing bursts.
	void 更新(StatusController& 控制器, StatusInstance& 实例, double 经过时间) const override {
		auto 连锁 = 实例.技能上下文.连锁;
		if (实例.剩余时间 > 0 || !连锁) return;
		auto 属性 = 控制器.获取属性节点();
		auto 角色 = dynamic_cast<Node2D*>(控制器.parent());
		if (!属性 || !属性->是否存活() || !角色) return;

		Vec2 位置 = 角色->world_position();
		造成伤害(控制器, 实例, 位置);
		传染范围内敌人(位置, 连锁->传递半径.value_or(默认传递半径), 连锁, 实例.获取来源<Node>(),
		               连锁->状态 ? 连锁->状态 : 实例.状态数据, 实例.总持续时间);
		auto 移动节点 = 属性->是否存活() ? 角色->child<BasicMoveNode>("Basic_move_node") : nullptr;
		if (移动节点) 移动节点->施加击退(1, 0, 向上弹起倍率);
	}

	void 造成伤害(StatusController& 控制器, const StatusInstance& 实例, Vec2 位置) const {
		auto& 连锁 = *实例.技能上下文.连锁;
		double 伤害 = 连锁.伤害 * 传递伤害比例;
		auto 受击框 = 控制器.parent()->child<HurtBox>("HurtBox");
		if (!受击框 || 伤害 <= 0) return;

		Record 攻击 = 实例.状态伤害(伤害, "技能", "armor_break_chain");
		攻击.set(攻击键::技能数据, 连锁.技能数据);
		攻击.set(攻击键::技能等级, 连锁.技能等级);
		攻击.set(攻击键::施法编号, 连锁.施法编号);
		受击框->受到武器伤害(攻击);
		播放音效(控制器, "SFX_SKILL_POJIA_CRUSH", 位置);
	}

	FIELDS(ArmorBreakChainStatusEffectData, StatusEffectData, 默认传递半径, 向上弹起倍率, 传递伤害比例)
};

DEFINE_FIELDS(ArmorBreakChainStatusEffectData, field_range("默认传递半径", 0, 500), field_range("向上弹起倍率", 0, 10),
              field_range("传递伤害比例", 0, 5))
}
