#pragma once
#include "code/战斗/hit_result.h"
#include "code/技能系统/runtime/普攻数值.h"
#include "engine/core/record.h"
#include "engine/core/resource.h"

class CoreController;
class Node2D;
class SkillContext;
class SkillData;
class SkillVfxData;
class 战斗者;

// What the effect of a hero's core remembers while it runs: a struct of the effect's own. It is empty while no effect
// runs, and an effect ends by emptying it.
//
//     auto& 这次 = 状态.开始<风暴>();               // in trigger()
//     if (auto 这次 = 状态.取得<风暴>()) …          // later; null where it doesn't run
//     状态.清空();                                  // it is over
//
// Every hit can end the effect that deals it: its victim strikes back, and the hero falls. So ask again after a hit.
// The struct stays where it is and is as new then, so that whoever still holds it reads no freed memory.
class 核心状态 {
public:
	bool 为空() const { return !_进行中; }
	template <class T> T& 开始() {
		清空();
		_进行中 = true;
		if (!dynamic_cast<内容<T>*>(_内容.get())) _内容 = std::make_unique<内容<T>>();
		return static_cast<内容<T>&>(*_内容).值;
	}
	template <class T> T* 取得() {
		auto 自己的 = _进行中 ? dynamic_cast<内容<T>*>(_内容.get()) : nullptr;
		return 自己的 ? &自己的->值 : nullptr;
	}
	void 清空() {
		if (std::exchange(_进行中, false)) _内容->重置();
	}

private:
	struct 任意内容 {
		virtual ~任意内容() = default;
		virtual void 重置() = 0;
	};
	template <class T> struct 内容 final : 任意内容 {
		void 重置() override { 值 = T(); }
		T 值;
	};
	std::unique_ptr<任意内容> _内容;
	bool _进行中 = false;
};

// One attempt of a full core to act. What `can_trigger` writes into it, `trigger` finds there.
struct 核心触发 {
	战斗者& caster;
	战斗者* target = nullptr; // whom his latest active skill has hit, if that one is still there
	Vec2 hit_position;        // and where; zero where there was no such hit in this encounter
	int core_level = 1;
	Id core_branch_id;
	bool different_skill_triggered = false; // two different active skills have hit in this encounter
	Id first_hit_skill_id;                  // the active skill that hit last: the one that has filled the core
};

// An active skill of the hero has hurt somebody.
struct 核心命中事实 {
	const SkillData& source_skill_data;
	int cast_uid = 0; // 0 where the hit names none
	战斗者& target;
	Vec2 hit_position;
	战斗者& caster;
};

// What a core does when it is full. Heroes with the same core share it, and it never changes: what one activation has
// to remember lies in its state. All runs in fixed steps. A kind of effect is one .cpp in 效果/:
//
//     namespace {
//     struct 护盾 { double 剩余 = 6; };
//     class ShieldCoreEffectData : public CoreEffectData {
//     public:
//         Res<SkillVfxData> 释放表现;
//         bool can_trigger(CoreController&, 核心触发&, const 核心状态& 状态) const override { return 状态.为空(); }
//         bool trigger(CoreController& 控制器, const 核心触发& 触发, 核心状态& 状态) const override {
//             状态.开始<护盾>().剩余 = 控制器.参数("shield_duration", 6);
//             …
//             return true;
//         }
//         void process(CoreController& 控制器, double delta, 核心状态& 状态) const override {
//             if ((状态.取得<护盾>()->剩余 -= delta) <= 0) cancel(控制器, 状态);
//         }
//         void cancel(CoreController&, 核心状态& 状态) const override { …, 状态.清空(); }
//         FIELDS(ShieldCoreEffectData, CoreEffectData, 释放表现)
//     };
//     DEFINE_FIELDS(ShieldCoreEffectData)
//     }
class CoreEffectData : public Resource {
public:
	// --- It is full, and the hero lives and is in a fight. Asked again a second later, and after each hit of an active
	// skill, until it acts.
	virtual bool can_trigger(CoreController& 控制器, 核心触发& 触发, const 核心状态& 状态) const { return false; }
	// False: it can't after all, and the state is still empty. True with an empty state: it has done all its work.
	virtual bool trigger(CoreController& 控制器, const 核心触发& 触发, 核心状态& 状态) const { return false; }

	// --- While it runs
	virtual void process(CoreController& 控制器, double delta, 核心状态& 状态) const {}
	virtual void on_skill_cast(CoreController& 控制器, const SkillData& 技能, const SkillContext& context,
	                           核心状态& 状态) const {} // an active one; its effects have begun
	virtual void modify_outgoing_attack_data(CoreController& 控制器, 战斗者& 目标, Record& 攻击数据,
	                                         核心状态& 状态) const {}
	virtual void on_direct_hit(CoreController& 控制器, 战斗者& 目标, const Record& 攻击数据, const HitResult& 结果,
	                           核心状态& 状态) const {} // any hit of his with damage, also the core's own
	// A hit is about to throw him out of what he does; true keeps him in it.
	virtual bool consume_hit_interrupt_guard(CoreController& 控制器, 核心状态& 状态) const { return false; }

	// --- At any time, also when it doesn't run
	virtual void on_skill_fact(CoreController& 控制器, const 核心命中事实& 事实, 核心状态& 状态) const {}
	// It has to end, whatever it does: the fight is over, the hero falls, the core goes. Takes back all that it has
	// changed, and ends what is still seen and heard of it.
	virtual void cancel(CoreController& 控制器, 核心状态& 状态) const {}

	FIELDS(CoreEffectData, Resource)

protected:
	// --- For all kinds
	// At the place, else at the target, else at the hero; null where nothing is shown. Who wants to end it keeps a Ref.
	static Node2D* 播放核心表现(const Res<SkillVfxData>& 表现, 战斗者& 施法者, 战斗者* 目标 = nullptr,
	                            Vec2 世界位置 = {});
	static void 清理持续核心表现(const Ref<Node2D>& 特效);
	static void 播放核心音效(战斗者& 施法者, Id 音效标识, Vec2 位置, double 随机音高范围, int 最小间隔毫秒);
	static 普攻数值 普通攻击(const 战斗者& 施法者); // he has one without a weapon, too
	// A hit of the core's own: it charges no core, wakes no passives, and doesn't count as that of a skill.
	static Record 核心攻击数据(战斗者& 施法者, double 基础伤害, Id 攻击类型 = "核心");
	static void 晕眩(战斗者& 目标, double 秒数, 战斗者& 施法者); // 0 or less: not at all
};
