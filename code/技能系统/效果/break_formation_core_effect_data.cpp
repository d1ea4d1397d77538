#include "code/战斗/basic_move_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/命中判断.h"
#include "code/战斗/攻击键.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/技能系统/skill_vfx_data.h"
#include "code/技能系统/核心/core_controller.h"
#include "code/状态系统/状态管理器.h"
#include "engine/time/timeline.h"

namespace {
constexpr Id 双震分支 = "double_stun", 压制分支 = "suppression";
constexpr Vec2 震击位置{0, -80}; // px from the feet of the enemy who is hit

struct 压制 {
	Ref<战斗者> 目标;
	double 剩余时间;
};
struct 破阵 {
	Id 分支;
	Ref<Node2D> 蓄势;
	bool 已震一次 = false;
	std::optional<压制> 压制中;
};

// Waits for the hero's next normal attack that does damage, and stuns the enemy. With 双震分支 it stuns twice. With
// 压制分支 the hero's normal attacks hurt the stunned enemy more until the stun ends.
class BreakFormationCoreEffectData : public CoreEffectData {
public:
	bool can_trigger(CoreController&, 核心触发&, const 核心状态& 状态) const override { return 状态.为空(); }
	bool trigger(CoreController& 控制器, const 核心触发& 触发, 核心状态& 状态) const override;
	void process(CoreController& 控制器, double delta, 核心状态& 状态) const override;
	void modify_outgoing_attack_data(CoreController& 控制器, 战斗者& 目标, Record& 攻击数据,
	                                 核心状态& 状态) const override;
	void on_direct_hit(CoreController& 控制器, 战斗者& 目标, const Record& 攻击数据, const HitResult& 结果,
	                   核心状态& 状态) const override;
	void cancel(CoreController& 控制器, 核心状态& 状态) const override;

	Res<SkillVfxData> 蓄势表现, 第一次震击表现, 第二次强震表现;

	FIELDS(BreakFormationCoreEffectData, CoreEffectData, 蓄势表现, 第一次震击表现, 第二次强震表现)

private:
	static bool 是否普攻(const Record& 攻击数据, const Node* 主人);
	void 震晕(战斗者& 主人, 战斗者& 目标, double 秒数, const Res<SkillVfxData>& 表现) const {
		晕眩(目标, 秒数, 主人);
		播放核心表现(表现, 主人, &目标, 目标.world_position() + 震击位置);
	}
	static void 击飞(const CoreController& 控制器, const 战斗者& 主人, 战斗者& 目标);
};
DEFINE_FIELDS(BreakFormationCoreEffectData)

bool BreakFormationCoreEffectData::是否普攻(const Record& 攻击数据, const Node* 主人) {
	return 是否武器攻击(攻击数据) && !攻击数据.get(攻击键::禁止核心充能) && 主人 &&
	       攻击数据.get(攻击键::攻击者).get() == 主人;
}

bool BreakFormationCoreEffectData::trigger(CoreController& 控制器, const 核心触发& 触发, 核心状态& 状态) const {
	auto& 这次 = 状态.开始<破阵>();
	这次.分支 = 控制器.当前核心分支ID;
	这次.蓄势 = 播放核心表现(蓄势表现, 触发.caster, &触发.caster);
	播放核心音效(触发.caster, "SFX_CORE_BREAK_READY", 触发.caster.world_position(), 0.02, 120);
	return true;
}

void BreakFormationCoreEffectData::modify_outgoing_attack_data(CoreController& 控制器, 战斗者& 目标, Record& 攻击数据,
                                                               核心状态& 状态) const {
	auto& 压制中 = 状态.取得<破阵>()->压制中;
	if (!压制中 || 压制中->剩余时间 <= 0 || 压制中->目标.get() != &目标) return;
	if (!是否普攻(攻击数据, 控制器._get_character_node())) return;
	double 倍率 = std::max(控制器.参数("normal_attack_multiplier", 2), 0.0);
	攻击数据.set(攻击键::基础伤害, 攻击数据.get(攻击键::基础伤害) * 倍率);
}

void BreakFormationCoreEffectData::on_direct_hit(CoreController& 控制器, 战斗者& 目标, const Record& 攻击数据,
                                                 const HitResult&, 核心状态& 状态) const {
	auto 主人 = 控制器._get_character_node();
	if (!是否普攻(攻击数据, 主人)) return;
	播放核心音效(*主人, "SFX_CORE_BREAK_STUN", 目标.world_position(), 0.025, 80);
	auto& 这次 = *状态.取得<破阵>();
	if (这次.分支 == 压制分支) {
		double 秒数 = 控制器.参数("stun_duration", 2);
		震晕(*主人, 目标, 秒数, 第一次震击表现);
		清理持续核心表现(std::exchange(这次.蓄势, {}));
		这次.压制中 = {目标, 秒数};
	} else if (这次.分支 != 双震分支) {
		震晕(*主人, 目标, 控制器.参数("stun_duration", 1), 第一次震击表现);
		cancel(控制器, 状态);
	} else if (!std::exchange(这次.已震一次, true)) {
		震晕(*主人, 目标, 控制器.参数("first_stun_duration", 1), 第一次震击表现);
	} else {
		震晕(*主人, 目标, 控制器.参数("second_stun_duration", 2), 第二次强震表现);
		击飞(控制器, *主人, 目标);
		cancel(控制器, 状态);
	}
}

void BreakFormationCoreEffectData::击飞(const CoreController& 控制器, const 战斗者& 主人, 战斗者& 目标) {
	if (!目标.移动节点) return;
	目标.移动节点->施加击退(目标.world_position().x < 主人.world_position().x ? -1 : 1,
	                        std::max(控制器.参数("second_knockback", 700), 0.0),
	                        std::max(控制器.参数("second_lift_ratio", 0.8), 0.0));
}

// Ends the core when the suppression's time has run out or the enemy is no longer stunned. Until the suppression
// begins, the core has no time limit.
void BreakFormationCoreEffectData::process(CoreController& 控制器, double delta, 核心状态& 状态) const {
	auto& 压制中 = 状态.取得<破阵>()->压制中;
	if (!压制中) return;
	压制中->剩余时间 -= delta;
	auto 目标 = 压制中->目标.alive();
	auto 目标状态 = 目标 && 目标->属性节点 ? 目标->属性节点->获取状态管理器() : nullptr;
	if (压制中->剩余时间 <= TimePassed::rounding || !目标状态 || !目标状态->拥有状态(晕眩状态标识))
		cancel(控制器, 状态);
}

void BreakFormationCoreEffectData::cancel(CoreController&, 核心状态& 状态) const {
	if (auto 这次 = 状态.取得<破阵>()) 清理持续核心表现(这次->蓄势);
	状态.清空();
}
}
