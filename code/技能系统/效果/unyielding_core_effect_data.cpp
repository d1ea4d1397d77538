#include "code/战斗/stats.h"
#include "code/战斗/在场.h"
#include "code/战斗/攻击键.h"
#include "code/技能系统/skill_data.h"
#include "code/技能系统/skill_vfx_data.h"
#include "code/技能系统/核心/core_controller.h"
#include "engine/time/timeline.h"

namespace {
constexpr double 震荡参考半径 = 72; // px; the radius for which the shockwave's picture is drawn
constexpr Key<Id> 到期的核心{"核心"};

enum class 抗打断状态 : std::uint8_t { 未得到, 可用, 已用 };
struct 护盾 {
	Id 来源; // the id of the shield's armour
	double 剩余时间 = 0, 数额 = 0, 回复比例 = 0;
	Id 首个技能;
	bool 已震开 = false, 已破 = false;
	抗打断状态 抗打断 = 抗打断状态::未得到;
	Ref<Node2D> 屏障;
};

// Gives the hero armour for some seconds; a part of the armour left at the end heals him. After his first cast during
// that time, the next hit can't interrupt him. Once he has hit with two different skills, a shockwave hits the enemies
// around.
class UnyieldingCoreEffectData : public CoreEffectData {
public:
	bool can_trigger(CoreController&, 核心触发& 触发, const 核心状态& 状态) const override {
		return 状态.为空() && 触发.caster.属性节点;
	}
	bool trigger(CoreController& 控制器, const 核心触发& 触发, 核心状态& 状态) const override;
	void process(CoreController& 控制器, double delta, 核心状态& 状态) const override;
	void on_skill_fact(CoreController& 控制器, const 核心命中事实& 事实, 核心状态& 状态) const override;
	void on_skill_cast(CoreController&, const SkillData&, const SkillContext&, 核心状态& 状态) const override;
	bool consume_hit_interrupt_guard(CoreController& 控制器, 核心状态& 状态) const override;
	void cancel(CoreController& 控制器, 核心状态& 状态) const override;

	Res<SkillVfxData> 释放表现, 持续屏障表现, 抗打断表现, 连携震荡表现, 破盾表现, 自然结束表现;

	FIELDS(UnyieldingCoreEffectData, CoreEffectData, 释放表现, 持续屏障表现, 抗打断表现, 连携震荡表现, 破盾表现,
	       自然结束表现)

private:
	auto 护甲监听(CoreController& 控制器) const {
		return [this, 谁 = &控制器] { 核对破盾(*谁); };
	}
	void 核对破盾(CoreController& 控制器) const;
	void 自然到期(CoreController& 控制器, 核心状态& 状态) const;
	void 收起(CoreController& 控制器, 核心状态& 状态) const; // ends everything except the armour
	void 震荡(CoreController& 控制器, 战斗者& 主人, double 伤害倍率) const;
	// True if an enemy took damage.
	static bool 震开周围(const CoreController& 控制器, 战斗者& 主人, double 伤害倍率, double 半径);
};
DEFINE_FIELDS(UnyieldingCoreEffectData)

// --- The shield

bool UnyieldingCoreEffectData::trigger(CoreController& 控制器, const 核心触发& 触发, 核心状态& 状态) const {
	auto& 主人 = 触发.caster;
	auto& 属性 = *主人.属性节点;
	auto& 这次 = 状态.开始<护盾>();
	这次.来源 = Id("unyielding_core_shield:" + std::to_string(控制器.object_id()));
	这次.数额 = 属性.最大血量 * 控制器.参数("shield_max_hp_ratio", 0.12);
	这次.剩余时间 = 控制器.参数("shield_duration", 6);
	这次.回复比例 = 控制器.参数("residual_heal_ratio", 0.35);
	这次.首个技能 = 触发.first_hit_skill_id;
	属性.设置最大护甲值来源(这次.来源, 这次.数额);
	属性.设置护甲值来源(这次.来源, 这次.数额);
	属性.护甲吸收伤害.connect(控制器, 护甲监听(控制器));

	播放核心表现(释放表现, 主人, &主人);
	播放核心音效(主人, "SFX_CORE_UNYIELDING_CAST", 主人.world_position(), 0.02, 120);
	这次.屏障 = 播放核心表现(持续屏障表现, 主人, &主人);
	return true;
}

void UnyieldingCoreEffectData::process(CoreController& 控制器, double delta, 核心状态& 状态) const {
	auto& 这次 = *状态.取得<护盾>();
	这次.剩余时间 -= delta;
	if (这次.剩余时间 <= TimePassed::rounding) 自然到期(控制器, 状态);
}

// Ends the core early when hits have used up the shield's armour.
void UnyieldingCoreEffectData::核对破盾(CoreController& 控制器) const {
	auto& 状态 = 控制器.核心效果状态;
	auto 这次 = 状态.取得<护盾>();
	auto& 主人 = *控制器._get_character_node();
	if (!这次 || 主人.属性节点->获取护甲值来源(这次->来源) > 0 || std::exchange(这次->已破, true)) return;
	double 伤害倍率 = 控制器.参数("broken_shockwave_damage_ratio", 0);
	if (伤害倍率 > 0) {
		播放核心表现(破盾表现, 主人, &主人, 主人.world_position());
		震荡(控制器, 主人, 伤害倍率);
	}
	cancel(控制器, 状态);
}

// Ends the core when its time has run out. Empties the state before the shield's armour is removed. Otherwise a
// listener could strike at that moment, and the enemy's counter-blow would end the core a second time.
void UnyieldingCoreEffectData::自然到期(CoreController& 控制器, 核心状态& 状态) const {
	auto& 主人 = *控制器._get_character_node();
	auto& 属性 = *主人.属性节点;
	const Id 来源 = 状态.取得<护盾>()->来源;
	const double 回复比例 = 状态.取得<护盾>()->回复比例;
	收起(控制器, 状态);
	Record 说明;
	说明.set(攻击键::来源系统, 攻击来源::核心);
	说明.set(到期的核心, "unyielding");
	double 回复 = 属性.自然到期护甲值来源(来源, 说明) * 回复比例;
	if (回复 > 0) 属性.恢复血量(回复);
	播放核心表现(自然结束表现, 主人, &主人);
}

void UnyieldingCoreEffectData::cancel(CoreController& 控制器, 核心状态& 状态) const {
	auto 这次 = 状态.取得<护盾>();
	if (!这次) return;
	const Id 来源 = 这次->来源;
	收起(控制器, 状态);
	控制器._get_character_node()->属性节点->移除护甲值来源(来源);
}

void UnyieldingCoreEffectData::收起(CoreController& 控制器, 核心状态& 状态) const {
	清理持续核心表现(状态.取得<护盾>()->屏障);
	控制器._get_character_node()->属性节点->护甲吸收伤害.disconnect(控制器, 护甲监听(控制器));
	状态.清空();
}

// --- While the shield lasts

void UnyieldingCoreEffectData::on_skill_cast(CoreController&, const SkillData&, const SkillContext&,
                                             核心状态& 状态) const {
	auto& 抗打断 = 状态.取得<护盾>()->抗打断;
	if (抗打断 == 抗打断状态::未得到) 抗打断 = 抗打断状态::可用;
}

bool UnyieldingCoreEffectData::consume_hit_interrupt_guard(CoreController& 控制器, 核心状态& 状态) const {
	auto& 抗打断 = 状态.取得<护盾>()->抗打断;
	if (抗打断 != 抗打断状态::可用) return false;
	抗打断 = 抗打断状态::已用;
	auto& 主人 = *控制器._get_character_node();
	播放核心表现(抗打断表现, 主人, &主人);
	return true;
}

void UnyieldingCoreEffectData::on_skill_fact(CoreController& 控制器, const 核心命中事实& 事实, 核心状态& 状态) const {
	auto 这次 = 状态.取得<护盾>();
	Id 技能 = 事实.source_skill_data.标识;
	if (!这次 || 这次->已震开 || 技能.empty()) return;
	if (这次->首个技能.empty()) 这次->首个技能 = 技能;
	if (这次->首个技能 == 技能) return;
	这次->已震开 = true;
	震荡(控制器, 事实.caster, 控制器.参数("shockwave_damage_ratio", 0.3));
}

void UnyieldingCoreEffectData::震荡(CoreController& 控制器, 战斗者& 主人, double 伤害倍率) const {
	const Vec2 处 = 主人.world_position();
	const double 半径 = 控制器.参数("shockwave_radius", 震荡参考半径);
	if (auto 特效 = 播放核心表现(连携震荡表现, 主人, &主人, 处)) 特效->set_scale(特效->scale() * (半径 / 震荡参考半径));
	播放核心音效(主人, "SFX_CORE_UNYIELDING_SHOCK", 处, 0.03, 100);

	const bool 有人受伤 = 震开周围(控制器, 主人, 伤害倍率, 半径);
	auto 这次 = 控制器.核心效果状态.取得<护盾>();
	if (!这次) return; // an enemy has struck back and broken the shield
	auto& 属性 = *主人.属性节点;
	double 消耗 = 这次->数额 * 控制器.参数("shockwave_armor_cost_ratio", 0.25);
	属性.设置护甲值来源(这次->来源, std::max(属性.获取护甲值来源(这次->来源) - 消耗, 0.0));
	double 回复 = 有人受伤 ? 属性.最大血量 * 控制器.参数("shockwave_heal_ratio", 0) : 0;
	if (回复 > 0) 属性.恢复血量(回复);
}

bool UnyieldingCoreEffectData::震开周围(const CoreController& 控制器, 战斗者& 主人, double 伤害倍率, double 半径) {
	Record 攻击 = 核心攻击数据(主人, 普通攻击(主人).基础伤害 * 伤害倍率, "技能");
	攻击.set(攻击键::暴击伤害倍率, 1);
	攻击.set(攻击键::强制击退反馈, true);
	攻击.set(攻击键::击退值, 控制器.参数("shockwave_knockback", 220));
	const Vec2 处 = 主人.world_position();
	bool 有人受伤 = false;
	for (战斗者& 敌人 : 在场敌人(*主人.tree()).圆内(处, 半径)) {
		if (控制器.核心效果状态.为空()) break;
		攻击.set(攻击键::击退方向, 敌人.world_position().x < 处.x ? -1 : 1);
		auto 结果 = 击中(敌人, 攻击);
		有人受伤 |= 结果 && 结果->最终伤害 > 0;
	}
	return 有人受伤;
}
}
