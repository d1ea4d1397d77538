#include "code/状态系统/armor_break_chain_status_effect_data.h"
#include "code/audio/sound_manager.h"
#include "code/战斗/basic_move_node.h"
#include "code/战斗/hurt_box.h"
#include "code/战斗/stats.h"
#include "code/战斗/在场.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/状态系统/status_controller.h"
#include "code/状态系统/status_instance.h"

DEFINE_FIELDS(ArmorBreakChainStatusEffectData, field_range("默认传递半径", 0, 500), field_range("向上弹起倍率", 0, 10),
              field_range("传递伤害比例", 0, 5))

// The last update, with no time left, comes just before the status ends; one that is taken away earlier never bursts.
void ArmorBreakChainStatusEffectData::更新(StatusController& 控制器, StatusInstance& 实例, double 经过时间) const {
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

void ArmorBreakChainStatusEffectData::造成伤害(StatusController& 控制器, const StatusInstance& 实例, Vec2 位置) const {
	auto& 连锁 = *实例.技能上下文.连锁;
	double 伤害 = 连锁.伤害 * 传递伤害比例;
	auto 受击框 = 控制器.parent()->child<HurtBox>("HurtBox");
	if (!受击框 || 伤害 <= 0) return;

	Record 攻击 = 实例.状态伤害(伤害, "技能", "armor_break_chain");
	攻击.set(攻击键::技能数据, 连锁.技能数据);
	攻击.set(攻击键::技能等级, 连锁.技能等级);
	攻击.set(攻击键::施法编号, 连锁.施法编号);
	受击框->受到武器伤害(攻击);
	if (auto 声音 = singleton<SoundManager>(控制器)) 声音->play_sfx_at("SFX_SKILL_POJIA_CRUSH", 位置, 0, 0.035);
}

void ArmorBreakChainStatusEffectData::传染范围内敌人(Vec2 中心, double 半径, std::shared_ptr<破甲连锁> 连锁,
                                                     Node* 来源角色, const Res<StatusData>& 状态数据, double 持续时间) {
	if (!来源角色 || !来源角色->tree() || !状态数据) return;
	constexpr double 最短持续时间 = 0.05;
	std::vector<Ref<Stats>> 目标;
	for (Node2D& 敌人 : 在场敌人<Node2D>(*来源角色->tree()).除了(来源角色).圆内(中心, 半径)) {
		if (敌人.in_group(分组::主角色) || std::ranges::count(连锁->已传染, 敌人.object_id())) continue;
		连锁->已传染.push_back(敌人.object_id());
		目标.push_back(敌人.child<Stats>("Stats"));
	}
	for (auto& 属性 : 目标)
		if (auto 状态 = 属性 ? 属性->获取状态管理器() : nullptr)
			状态->添加状态(状态数据, std::max(持续时间, 最短持续时间), 来源角色, 状态上下文(连锁));
}
