#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/被动运行时.h"
#include "code/核心/global_data.h"
#include "engine/tree/tree.h"

namespace {
// Enemies that the hero kills give more gold and drop more items.
class ThiefHandPassiveEffectData : public PassiveSkillEffectData {
public:
	std::vector<double> 触发概率表{0.2}, 额外金币表{3};
	std::vector<double> 点金额外金币表{0}; // given for every kill, whatever 触发概率表 says
	std::vector<double> 物品掉落概率倍率表{1};
	double 击杀恢复概率 = 0, 击杀恢复生命比例 = 0;
	std::unique_ptr<被动运行时> 创建运行时() const override;
	FIELDS(ThiefHandPassiveEffectData, PassiveSkillEffectData, 触发概率表, 额外金币表, 点金额外金币表,
	       物品掉落概率倍率表, 击杀恢复概率, 击杀恢复生命比例)
};
DEFINE_FIELDS(ThiefHandPassiveEffectData, field_range("击杀恢复概率", 0, 1), field_range("击杀恢复生命比例", 0, 1))

class 窃贼之手 : public 被动<ThiefHandPassiveEffectData> {
	void on_enemy_defeated(战斗者& 敌人, const Record& 攻击数据) override {
		if (!是否自己攻击(攻击数据)) return;
		if (抽中(配置().击杀恢复概率) && 恢复生命(配置().击杀恢复生命比例, "thief_hand_blood"))
			报告视觉触发("击杀恢复");
		bool 得到金币 = 摸出金币(本级(配置().点金额外金币表));
		if (抽中(本级(配置().触发概率表, 0.2))) 得到金币 |= 摸出金币(本级(配置().额外金币表, 1));
		if (得到金币) 报告视觉触发("额外金币", 敌人视觉键(敌人));
	}
	bool 摸出金币(double 数量) {
		auto 本局 = singleton<GlobalData>(*释放器);
		if (!本局 || 数量 < 1) return false;
		本局->增加金币(std::int64_t(数量));
		报告事实(SkillFactIds::EXTRA_LOOT_TRIGGERED, "thief_hand");
		return true;
	}
	double 掉落倍率() const { return std::max(本级(配置().物品掉落概率倍率表, 1), 0.0); }
	double modify_item_drop_chance_multiplier(double 当前倍率) override { return 当前倍率 * 掉落倍率(); }
	void on_enemy_encounter_started(const EncounterEventResource&, 视觉触发键 遭遇) override {
		if (掉落倍率() > 1) 报告视觉触发("掉率生效", 遭遇);
	}
};

std::unique_ptr<被动运行时> ThiefHandPassiveEffectData::创建运行时() const { return std::make_unique<窃贼之手>(); }
}
