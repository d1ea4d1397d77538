#include "code/战斗/stats.h"
#include "code/战斗/在场.h"
#include "code/战斗/战斗者.h"
#include "code/战斗/攻击键.h"
#include "code/技能系统/runtime/skill_caster.h"
#include "code/技能系统/runtime/skill_context.h"
#include "code/技能系统/runtime/技能攻击键.h"
#include "code/技能系统/skill_vfx_data.h"
#include "code/物品/equip_node.h"
#include "engine/time/timer.h"

namespace {
constexpr Id 治疗来源 = "hungry_chalice_healing", 护甲来源 = "hungry_chalice_armor";

// The wearer gets less health from healing, but a part of the healing becomes armour for some seconds. When that time
// is over, the remaining armour bursts and hurts the enemies nearby. When armour from another effect
// runs out, the rest of that armour bursts as well.
class HungryChaliceEffect : public EquipmentEffectResource {
	double 直接治疗倍率 = 0.75;
	// Share of the healing, before any factor changes it. The wearer gets this armour even at full health.
	double 治疗转护甲比例 = 0.25;
	double 圣杯护甲最大生命上限比例 = 0.25;
	double 圣杯护甲持续时间 = 6; // seconds since the last heal
	double 爆发范围 = 80, 剩余护甲伤害比例 = 4;
	Res<SkillVfxData> 爆发表现;

	bool 应用重铸(Id 重铸标识) override {
		if (重铸标识 == "chalice_overflow")
			直接治疗倍率 = 0.65, 治疗转护甲比例 = 圣杯护甲最大生命上限比例 = 0.35;
		else if (重铸标识 == "chalice_revenge")
			圣杯护甲持续时间 = 4, 剩余护甲伤害比例 = 6;
		else
			return false;
		return true;
	}

	void 装备时生效(EquipNode& 装备组件) override {
		_装备组件 = 装备组件;
		_属性 = 装备组件.获取属性节点();
		if (!_属性) return;
		开始计时();
		_属性->设置受到治疗倍率来源(治疗来源, 直接治疗倍率);
		_属性->治疗结算完成.connect(*this, &HungryChaliceEffect::转为护甲);
		_属性->来源型护甲自然到期.connect(*this, &HungryChaliceEffect::护甲到期);
		_属性->死亡.connect(*this, &HungryChaliceEffect::失去护甲);
		// When the first of two heroes falls, 死亡 isn't emitted: this hero waits to be revived at a rest station.
		_属性->等待休息站复活状态变化.connect(*this, &HungryChaliceEffect::失去护甲);
	}
	void 卸下时失效(EquipNode&) override {
		ConnectionBase::end_all(*this);
		if (!_属性) return;
		失去护甲();
		_计时->free_later();
		_属性->移除受到治疗倍率来源(治疗来源);
	}

	// --- The remaining time of the armour; it doesn't run while the wearer's skills are paused
	void 开始计时() {
		_计时 = _装备组件->make_child<Timer>("饥饿圣杯计时");
		_计时->once = _计时->fixed_time = true;
		_计时->timeout.connect(*this, [this] { _属性->自然到期护甲值来源(护甲来源); });
		auto 技能 = _装备组件->find<SkillCaster>("../SkillCaster");
		if (!技能) return;
		技能->技能暂停状态变化.connect(*this, &HungryChaliceEffect::暂停计时);
		暂停计时(技能->技能运行是否暂停());
	}
	void 暂停计时(bool 是否暂停) { _计时->set_pause_mode(是否暂停 ? PauseMode::Disabled : PauseMode::Inherit); }

	// --- Armour
	void 转为护甲(const 治疗结果& 结果) {
		auto& 属性 = *_属性;
		const double 上限 = 属性.最大血量 * 圣杯护甲最大生命上限比例, 原有 = 属性.获取护甲值来源(护甲来源);
		if (结果.基础治疗量 <= 0 || 上限 <= 0 || !属性.是否存活()) return;
		const double 现有 = std::min(原有 + 属性.计算护甲获取量(结果.基础治疗量 * 治疗转护甲比例), 上限);
		属性.设置最大护甲值来源(护甲来源, 上限);
		属性.设置护甲值来源(护甲来源, 现有);
		_计时->start(圣杯护甲持续时间);
		if (现有 > 原有) 报告圣遗物实际触发(*_装备组件, "治疗转护甲");
	}
	void 失去护甲() {
		_计时->stop();
		_属性->移除护甲值来源(护甲来源);
	}

	// --- The burst
	void 护甲到期(Id, double 剩余护甲, const Record&) {
		auto 英雄 = dynamic_cast<战斗者*>(_装备组件->获取持有者());
		if (!仍存活(英雄) || 剩余护甲伤害比例 <= 0) return;
		生成表现(*英雄, 爆发表现, SkillContext(英雄, {}, nullptr));
		if (爆发(*英雄, 剩余护甲 * 剩余护甲伤害比例)) 报告圣遗物实际触发(*_装备组件, "护甲爆发");
	}
	// Returns whether anybody was hurt.
	bool 爆发(战斗者& 英雄, double 伤害) const {
		Record 攻击;
		攻击.set(攻击键::基础伤害, 伤害);
		攻击.set(攻击键::攻击类型, "圣遗物");
		攻击.set(攻击键::攻击者, &英雄);
		攻击.set(攻击键::攻击者属性, 英雄.属性节点);
		for (auto 键 : {攻击键::禁止暴击, 攻击键::忽略无敌, 攻击键::不触发无敌帧, 攻击键::跳过装备命中特效,
		                攻击键::跳过装备任意伤害特效, 攻击键::阻断被动触发, 攻击键::禁止核心充能})
			攻击.set(键, true);
		const Vec2 中心 = 英雄.world_position();
		bool 打伤了 = false;
		for (战斗者& 敌人 : 在场敌人(*英雄.tree()).圆内(中心, 爆发范围)) {
			攻击.set(攻击键::击退方向, 敌人.world_position().x < 中心.x ? -1 : 1);
			auto 结果 = 击中(敌人, 攻击);
			打伤了 |= 结果 && 结果->最终伤害 > 0;
		}
		return 打伤了;
	}

	Ref<EquipNode> _装备组件;
	Ref<Stats> _属性;
	Ref<Timer> _计时; // runs until the armour bursts
	FIELDS(HungryChaliceEffect, EquipmentEffectResource, 直接治疗倍率, 治疗转护甲比例, 圣杯护甲最大生命上限比例,
	       圣杯护甲持续时间, 爆发范围, 剩余护甲伤害比例, 爆发表现)
};

DEFINE_FIELDS(HungryChaliceEffect, field_range("直接治疗倍率", 0, 10), field_range("治疗转护甲比例", 0, 10),
              field_range("圣杯护甲最大生命上限比例", 0, 1), field_range("圣杯护甲持续时间", 0, 60),
              field_range("爆发范围", 0, 9999), field_range("剩余护甲伤害比例", 0, 10))
}
