#include "code/战斗/basic_move_node.h"
#include "code/战斗/stats.h"
#include "code/战斗/命中判断.h"
#include "code/战斗/在场.h"
#include "code/战斗/敌人.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/普攻数值.h"
#include "code/技能系统/skill_vfx_data.h"
#include "code/技能系统/效果/低血姿态.h"
#include "code/技能系统/效果/施法战果.h"
#include "code/物品/物品目录.h"
#include "code/状态系统/status_data.h"
#include "engine/tree/tree.h"

namespace {
enum class BranchType : std::uint8_t { 死斗, 活泉, 共鸣, 寻宝, 先机, 连乘, 震甲 };
ENUM_NAMES(BranchType, 死斗, 活泉, 共鸣, 寻宝, 先机, 连乘, 震甲)

// The branches into which passive skills evolve. 分支类型 chooses one; each uses its own fields.
class EvolutionBranchPassiveEffectData : public PassiveSkillEffectData {
public:
	BranchType 分支类型 = BranchType::死斗;

	double 低血阈值 = 0.3, 低血攻击间隔倍率 = 0.625, 低血直接伤害倍率 = 1.15;
	Res<StatusData> 死斗状态显示;

	double 活泉间隔 = 3, 活泉恢复比例 = 0.03, 活泉护甲上限比例 = 0.06;

	int 共鸣第一阈值 = 2, 共鸣第二阈值 = 3; // how many enemies one cast must hit
	double 共鸣另一技能缩短秒数 = 1.5;

	double 寻宝经济物双倍概率 = 0.3;

	double 先机窗口时长 = 3, 先机冷却 = 6;
	double 先机伤害倍率 = 1.25, 先机移动倍率 = 1.1, 先机敏捷倍率 = 1.5;

	double 连乘单异常倍率 = 1.25, 连乘双异常倍率 = 1.35;
	int 连乘触发层数 = 2;
	double 连乘追加普攻比例 = 0.5;

	double 震甲护甲获取倍率 = 1.35, 震甲防御倍率 = 1.2;
	double 震甲吸收阈值比例 = 0.08; // absorbed damage that sets off the burst, as a share of his maximum health
	double 震甲范围 = 72, 震甲伤害普攻比例 = 0.5, 震甲击退 = 200, 震甲冷却 = 5;
	Res<SkillVfxData> 震甲爆发表现;

	Id 晕眩状态标识 = "stunned", 易伤状态标识 = "armor_break_vulnerable", 灼烧状态标识 = "burning";
	bool 启用击杀恢复 = false; // for all branches: killing an enemy who has one of the statuses above heals the hero
	double 击杀恢复生命比例 = 0.05;

	std::array<Id, 3> 异常状态() const { return {晕眩状态标识, 易伤状态标识, 灼烧状态标识}; }
	std::unique_ptr<被动运行时> 创建运行时() const override;
	FIELDS(EvolutionBranchPassiveEffectData, PassiveSkillEffectData, 分支类型, 低血阈值, 低血攻击间隔倍率,
	       低血直接伤害倍率, 死斗状态显示, 活泉间隔, 活泉恢复比例, 活泉护甲上限比例, 共鸣第一阈值, 共鸣第二阈值,
	       共鸣另一技能缩短秒数, 寻宝经济物双倍概率, 先机窗口时长, 先机冷却, 先机伤害倍率, 先机移动倍率, 先机敏捷倍率,
	       连乘单异常倍率, 连乘双异常倍率, 连乘触发层数, 连乘追加普攻比例, 震甲护甲获取倍率, 震甲防御倍率,
	       震甲吸收阈值比例, 震甲范围, 震甲伤害普攻比例, 震甲击退, 震甲冷却, 震甲爆发表现, 晕眩状态标识, 易伤状态标识,
	       灼烧状态标识, 启用击杀恢复, 击杀恢复生命比例)
};
DEFINE_FIELDS(EvolutionBranchPassiveEffectData, field_range("低血阈值", 0, 1), field_range("低血攻击间隔倍率", 0.05, 2),
              field_range("低血直接伤害倍率", 1, 3), field_range("活泉间隔", 0.1, 30),
              field_range("活泉恢复比例", 0, 1), field_range("活泉护甲上限比例", 0, 1),
              field_range("共鸣第一阈值", 1, 20), field_range("共鸣第二阈值", 1, 20),
              field_range("共鸣另一技能缩短秒数", 0, 10), field_range("寻宝经济物双倍概率", 0, 1),
              field_range("先机窗口时长", 0.1, 10), field_range("先机冷却", 0.1, 30), field_range("先机伤害倍率", 1, 5),
              field_range("先机移动倍率", 0.05, 3), field_range("先机敏捷倍率", 0, 5),
              field_range("连乘单异常倍率", 1, 5), field_range("连乘双异常倍率", 1, 5),
              field_range("连乘触发层数", 1, 20), field_range("连乘追加普攻比例", 0, 5),
              field_range("震甲护甲获取倍率", 0, 5), field_range("震甲防御倍率", 0, 10),
              field_range("震甲吸收阈值比例", 0, 1), field_range("震甲范围", 0, 500),
              field_range("震甲伤害普攻比例", 0, 5), field_range("震甲击退", 0, 9999), field_range("震甲冷却", 0, 30),
              field_range("击杀恢复生命比例", 0, 1))

template <class 基类 = 被动运行时> class 分支 : public 被动<EvolutionBranchPassiveEffectData, 基类> {
public:
	using 被动<EvolutionBranchPassiveEffectData, 基类>::被动;
	void on_enemy_defeated(战斗者& 敌人, const Record&) override {
		auto& 配置 = this->配置();
		if (配置.启用击杀恢复) this->try_heal_on_enemy_defeated(敌人, 配置.异常状态(), 配置.击杀恢复生命比例);
	}

protected:
	// Attacks by cores don't get bonuses from branches.
	static bool 可强化(const Record& 攻击数据) {
		return 是否直接攻击(攻击数据) && 攻击数据.get(攻击键::来源系统) != 攻击来源::核心;
	}
	// Strikes the target once more, even if he is still invincible after the previous hit. No passive reacts to this
	// blow, and it charges no core. The push moves the target even if he dodges the blow.
	bool 追加一击(战斗者& 目标, double 普攻比例, double 击退力度 = 0) {
		auto& 主人 = *this->主人();
		Record 攻击;
		攻击.set(攻击键::基础伤害, 获取普攻伤害(主人) * 普攻比例);
		攻击.set(攻击键::攻击类型, "被动追加");
		攻击.set(攻击键::攻击者, 主人);
		攻击.set(攻击键::攻击者属性, 主人.属性节点);
		for (auto 键 : {攻击键::禁止暴击, 攻击键::忽略无敌, 攻击键::阻断被动触发, 攻击键::禁止核心充能})
			攻击.set(键, true);
		Ref<战斗者> 仍在 = 目标;
		auto 结果 = 击中(目标, 攻击);
		if (击退力度 > 0 && 仍在 && 仍在->移动节点)
			仍在->移动节点->施加击退(仍在->world_position().x < 主人.world_position().x ? -1 : 1, 击退力度, 0.5);
		return 结果 && 有效命中(*结果);
	}
};

// --- 死斗: faster and stronger attacks with little health left

class 死斗 : public 分支<低血姿态> {
public:
	死斗() : 分支("dead_fight", false) {}

private:
	double 血量阈值() const override { return 配置().低血阈值; }
	void 应用姿态() override { 属性()->设置攻击间隔倍率来源(来源, 配置().低血攻击间隔倍率); }
	Res<StatusData> 姿态状态() const override { return 配置().死斗状态显示; }
	void modify_outgoing_attack_data(战斗者&, Record& 攻击数据) override {
		if (是否低血() && 可强化(攻击数据)) 放大伤害(攻击数据, 配置().低血直接伤害倍率);
	}
};

// --- 活泉: regular healing; what exceeds full health becomes armour

class 活泉 : public 分支<> {
	void on_process(double delta) override {
		if (!到时(_计时, delta, 配置().活泉间隔) || !属性()->是否存活()) return;
		double 数量 = 属性()->最大血量 * 配置().活泉恢复比例;
		double 溢出 = 数量 - (属性()->最大血量 - 属性()->血量);
		bool 恢复了 = 恢复生命(配置().活泉恢复比例, "vital_spring");
		if (溢出 > 0) 恢复了 |= 增加护甲(属性()->计算护甲获取量(溢出));
		if (恢复了) 报告视觉触发("周期恢复");
	}
	bool 增加护甲(double 数量) {
		double 上限 = 属性()->最大血量 * 配置().活泉护甲上限比例;
		double 之前 = 属性()->获取护甲值来源(来源);
		if (之前 >= 上限) return false;
		属性()->设置最大护甲值来源(来源, 上限);
		属性()->设置护甲值来源(来源, std::min(之前 + 数量, 上限));
		return true;
	}
	double _计时 = 0;
};

// --- 共鸣: casts that hit several enemies restore energy

class 共鸣 : public 分支<> {
	void on_skill_cast(const SkillData& 技能, const SkillContext& context) override {
		if (!技能.是否主动技能() || context.effect_data.cast_uid <= 0) return;
		auto& 战果 = _战果表.记录命中(context);
		int 命中数 = int(战果.命中目标.size());
		int 档位 = 命中数 >= 配置().共鸣第二阈值 ? 2 : 命中数 >= 配置().共鸣第一阈值 ? 1 : 0;
		int 已得 = std::exchange(战果.已得档位, std::max(战果.已得档位, 档位));
		if (档位 <= 已得) return;
		bool 有收益 = 恢复精力(档位 - 已得);
		if (已得 == 0) 报告事实(SkillFactIds::PASSIVE_TRIGGER, "resonance");
		if (档位 == 2) 有收益 |= 释放器->缩短其他主动技能冷却(技能, 配置().共鸣另一技能缩短秒数);
		if (有收益) 报告视觉触发("共鸣收益", {视觉触发键::种类::施法, std::uint64_t(context.effect_data.cast_uid)});
	}
	void on_enemy_defeated(战斗者& 敌人, const Record& 攻击数据) override {
		分支::on_enemy_defeated(敌人, 攻击数据);
		if (!是否自己攻击(攻击数据) || !是否主动施法(攻击数据)) return;
		if (std::exchange(_战果表.获取(攻击数据.get(攻击键::施法编号)).击杀已结算, true)) return;
		if (恢复精力(攻击数据.get(攻击键::实际精力消耗))) 报告视觉触发("击杀返还", 攻击视觉键(攻击数据));
	}
	施法战果表 _战果表;
};

// --- 寻宝: items that are only good for selling may drop twice

class 寻宝 : public 分支<> {
	int modify_item_drop_count_bonus(const Node& 敌人, const 物品定义& 物品) override {
		auto 目录 = singleton<物品目录>(*释放器);
		if (!目录 || !目录->是经济物品(物品) || !抽中(配置().寻宝经济物双倍概率)) return 0;
		报告事实(SkillFactIds::EXTRA_LOOT_TRIGGERED, "treasure_double");
		报告视觉触发("额外掉落", 敌人视觉键(敌人));
		return 1;
	}
};

// --- 先机: a stronger first blow when he meets a new enemy

class 先机 : public 分支<> {
	static constexpr Key<bool> 先机候选{"先机候选"};

	void on_attach() override { 主人()->节奏.重新接敌.connect(*this, &先机::on接敌); }
	void 更新加成() override {
		属性()->设置敏捷倍率来源(来源, 配置().先机敏捷倍率);
		if (auto 移动 = 主人()->移动节点.get()) 移动->设置移动速度倍率来源(来源, 配置().先机移动倍率);
	}
	void on接敌() {
		if (_冷却 > 0) return;
		_窗口 = 配置().先机窗口时长;
		报告事实(SkillFactIds::REENGAGED, "initiative");
	}
	void on_process(double delta) override {
		_冷却 = std::max(_冷却 - delta, 0.0);
		_窗口 = std::max(_窗口 - delta, 0.0);
	}
	void on_enemy_encounter_started(const EncounterEventResource&, 视觉触发键 遭遇) override {
		报告视觉触发("常驻属性生效", 遭遇);
	}
	void modify_outgoing_attack_data(战斗者&, Record& 攻击数据) override {
		if (_窗口 <= 0 || _冷却 > 0 || !可强化(攻击数据)) return;
		放大伤害(攻击数据, 配置().先机伤害倍率);
		攻击数据.set(先机候选, true);
	}
	void on_direct_hit(战斗者& 目标, const Record& 攻击数据, const HitResult&) override {
		if (!攻击数据.get(先机候选)) return;
		_窗口 = 0;
		_冷却 = 配置().先机冷却;
		if (auto 对手 = dynamic_cast<敌人*>(&目标)) 对手->重置攻击连击(true);
		报告视觉触发("先机命中", 攻击视觉键(攻击数据));
	}

	double _窗口 = 0, _冷却 = 0;
};

// --- 连乘: more damage to enemies with bad statuses, and extra blows

class 连乘 : public 分支<> {
	static constexpr Key<int> 连乘异常数{"连乘异常数"};
	struct 层数 {
		Ref<战斗者> 目标;
		int 数量 = 0;
	};

	void modify_outgoing_attack_data(战斗者& 目标, Record& 攻击数据) override {
		int 异常数 = 可强化(攻击数据) ? 持有状态数(目标, 配置().异常状态()) : 0;
		if (异常数 == 0) return;
		放大伤害(攻击数据, 异常数 >= 2 ? 配置().连乘双异常倍率 : 配置().连乘单异常倍率);
		攻击数据.set(连乘异常数, 异常数);
	}
	void on_direct_hit(战斗者& 目标, const Record& 攻击数据, const HitResult&) override {
		int 异常数 = 攻击数据.get(连乘异常数);
		auto 已有 = std::ranges::find(_层数, &目标, [](auto& 一个) { return 一个.目标.get(); });
		if (异常数 == 0) {
			if (已有 != _层数.end()) _层数.erase(已有);
			return;
		}
		报告视觉触发("异常增伤", 攻击视觉键(攻击数据));
		if (已有 == _层数.end()) 已有 = _层数.insert(_层数.end(), {目标});
		已有->数量 += std::min(异常数, 2);
		if (已有->数量 < 配置().连乘触发层数) return;
		已有->数量 = 0;
		追加一击(目标, 配置().连乘追加普攻比例);
	}
	void on_process(double) override {
		std::erase_if(_层数,
		              [&](auto& 一个) { return !一个.目标.alive() || 持有状态数(*一个.目标, 配置().异常状态()) == 0; });
	}

	std::vector<层数> _层数;
};

// --- 震甲: a burst around him when his armour has absorbed enough damage

class 震甲 : public 分支<> {
	void on_attach() override { 属性()->护甲吸收伤害.connect(*this, &震甲::on护甲受击); }
	void 更新加成() override {
		属性()->设置护甲获取倍率来源(来源, 配置().震甲护甲获取倍率);
		属性()->设置防御倍率来源(来源, 配置().震甲防御倍率);
	}
	void on_process(double delta) override { _冷却 = std::max(_冷却 - delta, 0.0); }
	void on护甲受击(double 吸收量, double, double) {
		double 阈值 = 属性()->最大血量 * 配置().震甲吸收阈值比例;
		_已吸收 = std::min(_已吸收 + 吸收量, 阈值);
		if (_已吸收 < 阈值 || _冷却 > 0) return;
		_已吸收 = 0;
		_冷却 = 配置().震甲冷却;
		爆发();
	}
	void 爆发() {
		播放表现(配置().震甲爆发表现, *主人());
		bool 命中了 = false;
		for (战斗者& 敌人 : 在场敌人(*释放器->tree()).圆内(主人()->world_position(), 配置().震甲范围))
			命中了 |= 追加一击(敌人, 配置().震甲伤害普攻比例, 配置().震甲击退);
		报告事实(SkillFactIds::ARMOR_GAIN_AMPLIFIED, "armor_shock");
		if (命中了) 报告视觉触发("震甲爆发");
	}

	double _已吸收 = 0, _冷却 = 0;
};

template <class 种类> std::unique_ptr<被动运行时> 新建() { return std::make_unique<种类>(); }

std::unique_ptr<被动运行时> EvolutionBranchPassiveEffectData::创建运行时() const {
	constexpr std::unique_ptr<被动运行时> (*各分支[])() = {新建<死斗>, 新建<活泉>, 新建<共鸣>, 新建<寻宝>,
	                                                       新建<先机>, 新建<连乘>, 新建<震甲>};
	return 各分支[std::size_t(分支类型)]();
}
}
