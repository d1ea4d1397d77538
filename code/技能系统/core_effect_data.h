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

// The data of a hero's core effect while the effect runs, in a struct that each kind of effect defines. The state is
// empty while no effect runs; an effect ends by emptying it.
//
//     auto& 这次 = 状态.开始<风暴>();               // in trigger()
//     if (auto 这次 = 状态.取得<风暴>()) …          // later; null when the effect has ended
//     状态.清空();                                  // the effect ends
//
// An effect can end during its own hit: the victim may strike back and kill the hero. So call 取得 again after each
// hit. A reference from before the hit stays valid, but its fields are reset.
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

// Data for one attempt to start a full core's effect. `can_trigger` may change it; `trigger` then gets the changed
// data.
struct 核心触发 {
	战斗者& caster;
	战斗者* target = nullptr; // the latest enemy whom an active skill of the hero has hit; null if that enemy is gone
	Vec2 hit_position;        // the place of the latest hit by a skill; zero if none has hit in this encounter
	int core_level = 1;
	Id core_branch_id;
	bool different_skill_triggered = false; // two different active skills have hit in this encounter
	Id first_hit_skill_id;                  // despite its name: the active skill of the latest hit
};

// Describes a hit by which an active skill of the hero has done damage.
struct 核心命中事实 {
	const SkillData& source_skill_data;
	int cast_uid = 0; // 0: unknown
	战斗者& target;
	Vec2 hit_position;
	战斗者& caster;
};

// What a core does when it is full. Heroes with the same core share this object, and it never changes; the data of a
// running effect are in 核心状态. All functions run in fixed steps. Each kind of effect is one .cpp in 效果/, for
// example:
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
	// --- Starting. While the core is full and its hero is alive and in a fight, can_trigger is called every second and
	// after each hit of an active skill, until the effect starts.
	virtual bool can_trigger(CoreController& 控制器, 核心触发& 触发, const 核心状态& 状态) const { return false; }
	// Starts the effect and returns true. If the effect can't start, returns false and leaves the state empty. If the
	// effect has ended by the end of the call, the result is true and the state is empty.
	virtual bool trigger(CoreController& 控制器, const 核心触发& 触发, 核心状态& 状态) const { return false; }

	// --- While the effect runs
	virtual void process(CoreController& 控制器, double delta, 核心状态& 状态) const {}
	virtual void on_skill_cast(CoreController& 控制器, const SkillData& 技能, const SkillContext& context,
	                           核心状态& 状态) const {} // called after the effects of an active skill have begun
	virtual void modify_outgoing_attack_data(CoreController& 控制器, 战斗者& 目标, Record& 攻击数据,
	                                         核心状态& 状态) const {}
	// Called after every hit by the hero that did damage, including the core's own hits.
	virtual void on_direct_hit(CoreController& 控制器, 战斗者& 目标, const Record& 攻击数据, const HitResult& 结果,
	                           核心状态& 状态) const {}
	// Called when a hit is about to interrupt the hero. Return true to prevent the interruption.
	virtual bool consume_hit_interrupt_guard(CoreController& 控制器, 核心状态& 状态) const { return false; }

	// --- Called even while the effect doesn't run
	virtual void on_skill_fact(CoreController& 控制器, const 核心命中事实& 事实, 核心状态& 状态) const {}
	// Ends the effect early, because the fight has ended or the hero has died or lost the core. Must undo all changes
	// and end pictures and sounds.
	virtual void cancel(CoreController& 控制器, 核心状态& 状态) const {}

	FIELDS(CoreEffectData, Resource)

protected:
	// --- Helpers for all kinds of effects
	// Shows 表现 at 世界位置, else at the target, else at the hero. Returns null if nothing is shown. To end 表现
	// later, keep a Ref to the result.
	static Node2D* 播放核心表现(const Res<SkillVfxData>& 表现, 战斗者& 施法者, 战斗者* 目标 = nullptr,
	                            Vec2 世界位置 = {});
	static void 清理持续核心表现(const Ref<Node2D>& 特效);
	static void 播放核心音效(战斗者& 施法者, Id 音效标识, Vec2 位置, double 随机音高范围, int 最小间隔毫秒);
	static 普攻数值 普通攻击(const 战斗者& 施法者); // default numbers if the hero has no weapon
	// Data for a hit by the core itself: it charges no core, triggers no passives, and doesn't count as a skill's hit.
	static Record 核心攻击数据(战斗者& 施法者, double 基础伤害, Id 攻击类型 = "核心");
	static void 晕眩(战斗者& 目标, double 秒数, 战斗者& 施法者); // does nothing if 秒数 is 0 or less
};
