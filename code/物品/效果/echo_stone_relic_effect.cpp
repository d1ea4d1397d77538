#include "code/战斗/命中判断.h"
#include "code/战斗/攻击键.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/物品/equip_node.h"

namespace {
// Every cast makes the wearer's next normal attack stronger; echoes and follow-ups count as casts. If that attack hits
// several enemies, only the first one takes more damage.
class EchoStoneRelicEffect : public EquipmentEffectResource {
	double 每层追加比例 = 0.3;
	int 最大蓄层数 = 1;

	bool 应用重铸(Id 重铸标识) override {
		if (重铸标识 == "echo_double")
			最大蓄层数 = 2;
		else if (重铸标识 == "echo_deep")
			每层追加比例 = 0.45;
		else
			return false;
		return true;
	}

	void 装备时生效(EquipNode& 装备组件) override {
		if (auto 技能 = 装备组件.find<SkillCaster>("../SkillCaster"))
			技能->skill_cast.connect(*this, &EchoStoneRelicEffect::蓄层);
	}
	void 卸下时失效(EquipNode& 装备组件) override {
		_层数 = 0;
		if (auto 技能 = 装备组件.find<SkillCaster>("../SkillCaster"))
			技能->skill_cast.disconnect(*this, &EchoStoneRelicEffect::蓄层);
	}
	void 蓄层() { _层数 = std::min(_层数 + 1, 最大蓄层数); }

	void 修改造成伤害前(Node*, Record& 攻击数据, EquipNode& 装备组件) override {
		const double 伤害 = 攻击数据.get(攻击键::基础伤害), 追加 = 伤害 * 每层追加比例 * _层数;
		if (追加 <= 0 || !是否普通攻击(攻击数据)) return;
		_层数 = 0;
		攻击数据.set(攻击键::基础伤害, 伤害 + 追加);
		报告圣遗物实际触发(装备组件, "回响释放");
	}

	int _层数 = 0;
	FIELDS(EchoStoneRelicEffect, EquipmentEffectResource, 每层追加比例, 最大蓄层数)
};

DEFINE_FIELDS(EchoStoneRelicEffect, field_range("每层追加比例", 0, 3), field_range("最大蓄层数", 1, 9))
}
