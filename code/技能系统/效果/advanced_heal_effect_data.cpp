#include "code/战斗/stats.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/技能效果运行器.h"
#include "code/技能系统/runtime/技能治疗.h"
#include "engine/time/timeline.h"

namespace {
constexpr Id 来源系统 = "advanced_heal";

// Heals the caster immediately, and again at each of 持续治疗时间点. Healing beyond full health becomes armour. The
// caster also gets temporary armour for a share of the health that he was missing.
class AdvancedHealEffectData : public SkillEffectData {
public:
	void apply(SkillContext& context) const override;

	// If 立即治疗比例 is above 0, this share of the caster's maximum health replaces 立即治疗量.
	double 立即治疗量 = 18, 立即治疗比例 = 0;
	double 溢出转护甲比例 = 0, 护甲最大生命上限比例 = 0;
	std::vector<double> 持续治疗时间点; // seconds after the cast
	double 每次持续治疗量 = 0, 每次持续治疗比例 = 0;
	double 已损失生命转护甲比例 = 0, 已损失护甲持续时间 = 0;
	double 已损失护甲最大生命上限比例 = 0; // 0: no limit

	FIELDS(AdvancedHealEffectData, SkillEffectData, 立即治疗量, 立即治疗比例, 溢出转护甲比例, 护甲最大生命上限比例,
	       持续治疗时间点, 每次持续治疗量, 每次持续治疗比例, 已损失生命转护甲比例, 已损失护甲持续时间,
	       已损失护甲最大生命上限比例)

private:
	void 溢出转护甲(const SkillContext& context, Stats& 属性, double 溢出治疗量) const;
	void 已损失转护甲(const SkillContext& context, Stats& 属性, double 已损失生命) const;
};

DEFINE_FIELDS(AdvancedHealEffectData, field_range("立即治疗量", 0, 9999), field_range("立即治疗比例", 0, 1),
              field_range("溢出转护甲比例", 0, 1), field_range("护甲最大生命上限比例", 0, 1),
              field_range("每次持续治疗量", 0, 9999), field_range("每次持续治疗比例", 0, 1),
              field_range("已损失生命转护甲比例", 0, 2), field_range("已损失护甲持续时间", 0, 60),
              field_range("已损失护甲最大生命上限比例", 0, 2))

class MissingHealthArmorRunner : public 限时加成 {
public:
	using 限时加成::限时加成;
	void refresh(double 护甲, double 持续时间) {
		持续(std::max(持续时间, 0.1));
		auto& 属性 = *context.获取攻击者属性();
		属性.设置最大护甲值来源(name(), 护甲);
		属性.设置护甲值来源(name(), 护甲);
	}

private:
	void 收回(Stats& 属性, bool 到期) override {
		if (!到期) return void(属性.移除护甲值来源(name()));
		Record 上下文;
		上下文.set(攻击键::来源系统, "missing_health_armor");
		属性.自然到期护甲值来源(name(), 上下文);
	}
};

class PeriodicHealRunner : public 技能效果运行器 {
public:
	PeriodicHealRunner(const SkillContext& context, std::vector<double> 时间点, double 治疗量, double 治疗比例)
	    : 技能效果运行器(context), _时间点(std::move(时间点)), _治疗量(治疗量), _治疗比例(治疗比例) {
		std::ranges::sort(_时间点);
	}
	void ready() override {
		if (auto 技能 = 释放器()) 技能->即将存档.connect(*this, [this] { 运行(_时间点.back()); });
	}

private:
	void 运行(double delta) override {
		_经过时间 += delta;
		while (_下一次 < _时间点.size() && _时间点[_下一次] <= _经过时间 + TimePassed::rounding) {
			_下一次++;
			治疗();
		}
		if (_下一次 == _时间点.size()) free_later();
	}
	void 治疗() {
		auto 属性 = context.获取攻击者属性();
		if (!属性 || !属性->是否存活()) return;
		double 基础 = _治疗比例 > 0 ? 属性->最大血量 * _治疗比例 : _治疗量;
		if (技能治疗(context, *属性, 基础, 治疗键::周期治疗).实际恢复量 <= 0) return;
		if (auto 技能 = 释放器()) 技能->报告核心充能事实(context, SkillFactIds::PERIODIC_HEAL, 来源系统);
	}

	std::vector<double> _时间点;
	std::size_t _下一次 = 0;
	double _治疗量, _治疗比例, _经过时间 = 0;
};

Id 来源标识(std::string_view 前缀, const SkillContext& context) {
	Id 技能 = context.skill_data ? context.skill_data->获取skill_id() : 来源系统;
	return Id(std::string(前缀) + ":" + 技能.str());
}

void AdvancedHealEffectData::apply(SkillContext& context) const {
	Stats* 属性 = context.获取攻击者属性();
	if (!属性) return;
	double 已损失生命 = std::max(属性->最大血量 - 属性->血量, 0.0);
	auto 结果 = 技能治疗(context, *属性, 立即治疗比例 > 0 ? 属性->最大血量 * 立即治疗比例 : 立即治疗量);
	溢出转护甲(context, *属性, 结果.溢出治疗量);
	宣告治疗(context, *context.caster, 结果.实际恢复量, 来源系统);
	已损失转护甲(context, *属性, 已损失生命);
	if (!持续治疗时间点.empty() && (每次持续治疗量 > 0 || 每次持续治疗比例 > 0))
		context.caster->add(
		    std::make_unique<PeriodicHealRunner>(context, 持续治疗时间点, 每次持续治疗量, 每次持续治疗比例));
}

// The new armour is added to the armour from earlier casts, up to the limit.
void AdvancedHealEffectData::溢出转护甲(const SkillContext& context, Stats& 属性, double 溢出治疗量) const {
	double 上限 = 属性.最大血量 * 护甲最大生命上限比例;
	double 护甲 = std::min(属性.计算护甲获取量(溢出治疗量 * 溢出转护甲比例), 上限);
	if (护甲 <= 0) return;
	Id 来源 = 来源标识("advanced_heal", context);
	属性.设置最大护甲值来源(来源, 上限);
	属性.设置护甲值来源(来源, std::min(属性.获取护甲值来源(来源) + 护甲, 上限));
}

void AdvancedHealEffectData::已损失转护甲(const SkillContext& context, Stats& 属性, double 已损失生命) const {
	double 护甲 = 属性.计算护甲获取量(已损失生命 * 已损失生命转护甲比例 * context.获取通用技能效果倍率());
	if (已损失护甲最大生命上限比例 > 0) 护甲 = std::min(护甲, 属性.最大血量 * 已损失护甲最大生命上限比例);
	if (护甲 <= 0 || 已损失护甲持续时间 <= 0) return;
	Id 来源 = 来源标识("missing_health_armor", context);
	限时加成::取得<MissingHealthArmorRunner>(context, 来源).refresh(护甲, 已损失护甲持续时间);
}
}
