#include "code/事件系统/encounter_event_resource.h"
#include "code/事件系统/事件进程.h"
#include "code/战斗/stats.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_context.h"
#include "code/物品/equip_node.h"
#include "engine/tree/tree.h"

namespace {
// In a fight, every 触发所需主动技能次数-th active skill is cast a second time. The second cast is weaker and costs
// nothing, but makes the skill's cool-down longer.
class EchoBoneBellEffect : public EquipmentEffectResource {
	int 触发所需主动技能次数 = 3;
	double 回声延迟 = 0.4, 回声效果倍率 = 0.45;
	double 第三次技能冷却倍率 = 1.2;

	bool 应用重铸(Id 重铸标识) override {
		if (重铸标识 == "bell_echo")
			回声效果倍率 = 0.65, 第三次技能冷却倍率 = 1.4;
		else if (重铸标识 == "bell_haste")
			触发所需主动技能次数 = 2, 回声效果倍率 = 0.35, 第三次技能冷却倍率 = 1.1;
		else
			return false;
		return true;
	}

	void 装备时生效(EquipNode& 装备组件) override {
		_技能 = 装备组件.find<SkillCaster>("../SkillCaster");
		if (!_技能) return;
		_技能->skill_cast.connect(*this, &EchoBoneBellEffect::技能已释放, Ref(装备组件));
		if (auto 属性 = 装备组件.获取属性节点()) 属性->死亡.connect(*this, &EchoBoneBellEffect::从头数起);
		if (auto 进程 = singleton<事件进程>(装备组件))
			进程->事件完成.connect(*this, [this](const EncounterEventResource& 事件) {
				if (事件.事件类型 == EventType::ENEMY) 从头数起();
			});
	}
	void 卸下时失效(EquipNode&) override {
		ConnectionBase::end_all(*this);
		从头数起();
	}

	void 技能已释放(const SkillData& 技能, const SkillContext& context, Ref<EquipNode>& 装备组件) {
		auto& 施法 = context.effect_data;
		if (!技能.是否主动技能() || !技能.占用技能槽 || 施法.is_relic_echo || 施法.is_followup_cast) return;
		if (++_次数 < 触发所需主动技能次数) return;
		// A skill that is switched on and off can't be repeated. The count isn't reset after such a skill, so the next
		// active skill is repeated instead.
		if (!_技能->请求圣遗物回声施法(施法.skill_slot_index, context.skill_data, context.skill_level, 回声延迟,
		                               回声效果倍率))
			return;
		_次数 = 0;
		_技能->延长施法冷却(施法.cast_uid, 第三次技能冷却倍率);
		报告圣遗物实际触发(*装备组件, "技能回声");
	}
	void 从头数起() {
		_次数 = 0;
		if (_技能) _技能->取消全部圣遗物回声施法();
	}

	Ref<SkillCaster> _技能;
	int _次数 = 0;
	FIELDS(EchoBoneBellEffect, EquipmentEffectResource, 触发所需主动技能次数, 回声延迟, 回声效果倍率,
	       第三次技能冷却倍率)
};

DEFINE_FIELDS(EchoBoneBellEffect, field_range("触发所需主动技能次数", 1, 99), field_range("回声延迟", 0, 10),
              field_range("回声效果倍率", 0, 10), field_range("第三次技能冷却倍率", 1, 10))
}
