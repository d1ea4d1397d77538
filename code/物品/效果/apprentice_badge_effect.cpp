#include "code/战斗/攻击键.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_context.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/物品/equip_node.h"

namespace {
constexpr Key<bool> 已结算{"学徒徽记已结算"}; // true in the data of an attack that has already got the bonus

// Active skills do more damage, but have a longer cool-down.
class ApprenticeBadgeEffect : public EquipmentEffectResource {
	double 主动技能伤害倍率 = 0.15, 主动技能冷却倍率 = 0.2; // 0.15: 15 % more

	bool 应用重铸(Id 重铸标识) override {
		if (重铸标识 == "badge_diligence")
			主动技能伤害倍率 = 0.18, 主动技能冷却倍率 = 0.3;
		else if (重铸标识 == "badge_focus")
			主动技能伤害倍率 = 0.2, 主动技能冷却倍率 = 0.1;
		else
			return false;
		return true;
	}

	void 装备时生效(EquipNode& 装备组件) override {
		if (auto 技能 = 装备组件.find<SkillCaster>("../SkillCaster"))
			技能->skill_cast.connect(*this, &ApprenticeBadgeEffect::延长冷却, Ref(装备组件));
	}
	void 卸下时失效(EquipNode& 装备组件) override {
		if (auto 技能 = 装备组件.find<SkillCaster>("../SkillCaster"))
			技能->skill_cast.disconnect(*this, &ApprenticeBadgeEffect::延长冷却, Ref(装备组件));
	}
	void 延长冷却(const SkillData& 技能, const SkillContext& context, Ref<EquipNode>& 装备组件) {
		auto& 施法 = context.effect_data;
		if (!技能.是否主动技能() || !技能.占用技能槽 || 施法.is_relic_echo || 施法.is_followup_cast) return;
		if (context.释放器()->延长施法冷却(施法.cast_uid, 1 + 主动技能冷却倍率))
			报告圣遗物实际触发(*装备组件, "主动技能施放");
	}

	void 修改造成伤害前(Node*, Record& 攻击数据, EquipNode&) override {
		auto 技能 = 攻击数据.get(攻击键::技能数据);
		if (!技能 || !技能->是否主动技能() || 攻击数据.get(已结算)) return;
		攻击数据.set(攻击键::基础伤害, 攻击数据.get(攻击键::基础伤害) * (1 + 主动技能伤害倍率));
		攻击数据.set(已结算, true);
	}

	FIELDS(ApprenticeBadgeEffect, EquipmentEffectResource, 主动技能伤害倍率, 主动技能冷却倍率)
};

DEFINE_FIELDS(ApprenticeBadgeEffect, field_range("主动技能伤害倍率", 0, 10), field_range("主动技能冷却倍率", 0, 10))
}
